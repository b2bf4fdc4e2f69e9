/*
 * Turns JSON lists of shapes into solids, and lists of marks into what is painted on them.
 * ReadShapes works out the copies of a shape, reads the shape afresh for each through
 * ReadUnplaced, and moves the result by PlaceOf and then by the matrix of the copy. A "group" or
 * "use" leads back into ReadShapes, with a Style that carries colours, depth and the number of the
 * copy inward. A mistake is thrown from the JSON value that holds it, and ReadPart ties it to the
 * file of the part.
 */
#include "tools/art/shapes.h"

#include <utility>

#include "tools/art/painting/tones.h"

namespace lumora::art {
namespace {

// ReadChoice answers with an index into these lists, which is then cast to Side or compared with
// Style::worn. Their order therefore matters: "new" has to stay 0 and "worn" 1.
constexpr std::string_view SideNames[] = {"front", "left", "top"}, Conditions[] = {"new", "worn"};
const std::string OutlineKeys = "on rect round ellipse path";
// The blank in front lets this be appended to another list of keys, as AllowKeys splits at blanks.
const std::string PlacingKeys = " scale turn at ring repeat copies mirror only";

Side SideOf(const Json& owner) { return owner.Find("on") ? Side(ReadChoice(owner.At("on"), SideNames)) : Side::Front; }

// The first numbers give a place, the others sizes.
std::vector<float> ReadMeasures(const Json& list, size_t places, size_t count, size_t orCount = 0) {
  const std::vector<float> numbers = ReadNumbers(list, count, orCount);
  // Places may be 0 or negative, sizes may not: with 3 places, a box may begin at x = -1 but not
  // have a width of -1.
  for (size_t i = places; i < numbers.size(); ++i) ReadPositive(list.Items()[i]);
  return numbers;
}

int ReadCount(const Json& number, int least = 1) {
  if (number.Int() < least || number.Int() > 200)
    number.Fail("expected a count from " + std::to_string(least) + " to 200");
  return number.Int();
}

Outline ReadOutline(const Json& owner) {
  if (const Json* rect = owner.Find("rect")) {
    const auto n = ReadMeasures(*rect, 2, 4);
    return Outline::Rectangle({n[0], n[1], n[2], n[3]}, NumberOr(owner, "round", 0));
  }
  if (const Json* ellipse = owner.Find("ellipse")) {
    const auto n = ReadMeasures(*ellipse, 2, 3, 4);
    // With three numbers n.back() is n[2] again, which makes a circle; with four it is the second
    // radius.
    return Outline::Ellipse({n[0], n[1]}, {n[2], n.back()});
  }
  if (!owner.Find("path")) owner.Fail("expected a \"rect\", an \"ellipse\" or a \"path\"");
  const auto path = Outline::Path(owner.At("path").Text());
  if (!path) owner.At("path").Fail("a path begins with M, goes on with L, Q or C, and may end with Z");
  return *path;
}

std::pair<Vec3, Vec3> ReadBall(const Json& list) {
  const auto n = ReadMeasures(list, 3, 4, 6);
  return {{n[0], n[1], n[2]}, n.size() == 4 ? Vec3(n[3], n[3], n[3]) : Vec3(n[3], n[4], n[5])};
}

template <class Point>
std::vector<Point> ReadLine(const Json& list, Point (*read)(const Json&)) {
  std::vector<Point> points;
  for (const Json& item : list.Items()) {
    points.push_back(read(item));
    // Only neighbours are compared, so a line may come back to an earlier point.
    if (points.size() > 1 && points.back() == points.end()[-2]) item.Fail("this point is the same as the last");
  }
  if (points.size() < 2) list.Fail("expected two points or more");
  return points;
}

Form LatheAt(Vec3 foot, std::span<const Vec2> profile, const Json& shape, const Style& style) {
  // The 0 stands for "sides" not being given; a written count has to be 3 or more.
  Form form = Lathe(profile, shape.Find("sides") ? ReadCount(shape.At("sides"), 3) : 0, style.detail);
  form.Move(Moved(foot));
  return form;
}

// One row for each form: the key that names it, the further keys that it alone allows, and its
// reader, which gets the value of that key and the whole shape. A new form needs a row here, and
// its keys listed, or AllowKeys refuses them.
struct FormKind {
  const char *name, *keys;
  Form (*read)(const Json& value, const Json& shape, const Style& style);
};
const FormKind FormKinds[] = {
    {"box", "round",
     [](const Json& value, const Json& shape, const Style& style) {
       const auto n = ReadMeasures(value, 3, 6);
       return Box({n[0], n[1], n[2]}, {n[3], n[4], n[5]}, NumberOr(shape, "round", 0.03f), style.detail);
     }},
    {"ball", "",
     [](const Json& value, const Json&, const Style& style) {
       const auto [middle, radii] = ReadBall(value);
       return Ball(middle, radii, style.detail);
     }},
    {"cylinder", "sides",
     [](const Json& value, const Json& shape, const Style& style) {
       const auto n = ReadMeasures(value, 3, 5, 6);
       const Vec2 low{n[3], 0}, high{n.size() == 6 ? n[5] : n[3], n[4]};
       // The rounding of the upper edge is at most a third of the top radius and of the height, so
       // that small cylinders keep a wall and a top. For radius 0.5 and height 2 it is 0.02: the
       // wall ends at (0.5, 1.98), the top begins at (0.48, 2), and the point between them is
       // pulled from (0.49, 1.99) towards the corner, to (0.494, 1.994).
       const float round = std::min({0.02f, high.x / 3, high.y / 3});
       // With less detail the wall is one straight piece without a rounded edge.
       if (style.detail < 1) return LatheAt({n[0], n[1], n[2]}, {{low, high}}, shape, style);
       const Vec2 below = Lerp(high, low, round / high.y), inside = high - Vec2{round, 0};
       const Vec2 profile[] = {low, Lerp(low, high, 0.5f), below, Lerp(Lerp(below, inside, 0.5f), high, 0.4f), inside};
       return LatheAt({n[0], n[1], n[2]}, profile, shape, style);
     }},
    {"lathe", "profile sides",
     [](const Json& value, const Json& shape, const Style& style) {
       return LatheAt(ReadVec3(value), ReadLine(shape.At("profile"), ReadVec2), shape, style);
     }},
    {"tube", "radius",
     [](const Json& value, const Json& shape, const Style& style) {
       const Json& radius = shape.At("radius");
       // A list is measured against its own length, so several radii pass whatever their number.
       // An empty list counts as 1 and so fails in ReadNumbers; 0 marks a single number.
       const size_t count = radius.IsList() ? std::max<size_t>(radius.Items().size(), 1) : 0;
       return Tube(ReadLine(value, ReadVec3),
                   count ? ReadMeasures(radius, 0, count) : std::vector{ReadPositive(radius)}, style.detail);
     }},
    {"slab", "on rect round ellipse path",
     [](const Json& value, const Json& shape, const Style&) {
       const auto n = ReadMeasures(value, 1, 2);
       const Outline outline = ReadOutline(shape);
       if (outline.Area() == 0) shape.Fail("this outline encloses nothing");
       Form form = Slab(outline, n[1]);
       // The matrix on the right acts first: the slab is shifted along its own thickness and only
       // then laid on its side.
       form.Move(FromSide(SideOf(shape)) * Moved({0, 0, n[0]}));
       return form;
     }},
    {"leaves", "bears count colors",
     [](const Json& value, const Json&, const Style& style) {
       const auto [middle, radii] = ReadBall(value);
       return Leaves(middle, radii, style.worn);
     }},
};

Pattern ReadPattern(const Json& list, const Solid& solid, const Style& style) {
  const std::vector<Json>& items = list.Items();
  if (items.size() != 2 && items.size() != 3) list.Fail("a pattern is its name, its size, and perhaps a colour");
  return {Pattern::Kind(ReadChoice(items[0], Pattern::Names)), ReadPositive(items[1]),
          items.size() == 3 ? style.ColorOf(items[2]) : Shaded(solid.color, 0.5f), solid.form.Middle()};
}

template <class Read = decltype(&ReadShapes)>
auto ReadPart(const Json& name, Style style, Read read = ReadShapes) {
  // The style is a copy, so depth grows along one chain of parts and not between neighbours.
  // Twelve parts within each other pass and the next one fails, which ends a part that uses
  // itself.
  if (++style.depth > 12) name.Fail("the part \"" + name.Text() + "\" uses itself");
  const Library::Part part = style.library.PartNamed(name);
  // Mistakes inside the part are told with the part's file, while an unknown name, thrown above,
  // belongs to the file that uses it. Blame catches JsonError alone, so an outer Blame lets the
  // finished ArtError through.
  return part.source->Blame([&] { return read(*part.value, style); });
}

void AddMoved(Solids& all, Solids more, const Matrix& by) {
  for (Solid& solid : more) all.emplace_back(std::move(solid)).Move(by);
}

// The solids of one shape where it is written, and the point that it turns around.
std::pair<Solids, Vec3> ReadUnplaced(const Json& shape, const Style& style) {
  for (const char* key : {"group", "use"})
    if (const Json* inner = shape.Find(key)) {
      AllowKeys(shape, key + (" colors" + PlacingKeys));
      // Text names a part and anything else is read as a list in place. The empty point makes the
      // whole turn and scale around its own origin, not around a middle.
      return {inner->IsText() ? ReadPart(*inner, style.With(shape)) : ReadShapes(*inner, style.With(shape)), {}};
    }
  const auto kind = std::ranges::find_if(FormKinds, [&](const FormKind& one) { return shape.Find(one.name); });
  if (kind == std::end(FormKinds))
    shape.Fail("expected a box, ball, cylinder, lathe, tube, slab, leaves, group or use");
  AllowKeys(shape, kind->name + (*kind->keys ? " " + std::string(kind->keys) : "") + " color pattern marks glow line" +
                       PlacingKeys);

  Solid solid{kind->read(shape.At(kind->name), shape, style), style.ColorOf(shape.At("color"))};
  // ReadPattern takes its default colour and its middle from the solid, so form and colour have to
  // be set before.
  if (const Json* pattern = shape.Find("pattern")) solid.pattern = ReadPattern(*pattern, solid, style);
  if (const Json* marks = shape.Find("marks")) solid.marks = ReadMarks(*marks, style);
  solid.glows = FlagOr(shape, "glow", false);
  solid.hasLine = FlagOr(shape, "line", true);
  solid.isLeaves = shape.Find("leaves");
  // Wear comes after the fields are read, because it changes them: a worn lamp no longer glows.
  if (style.worn) Wear(solid);
  // Taken before the solid is moved away, and from this form alone, so what grows on leaves does
  // not shift the turning point.
  const Vec3 middle = solid.form.Middle();
  Solids solids{std::move(solid)};
  if (const Json* bears = shape.Find("bears"); bears && !style.worn) {
    // Counting goes on from the shape's own copy, so that lists of colours take turns among the
    // parts that grow here.
    Style each = style.With(shape);
    const auto [at, radii] = ReadBall(shape.At("leaves"));
    for (const Matrix& place : PlacesOnLeaves(at, radii, ReadCount(shape.At("count")))) {
      AddMoved(solids, ReadPart(*bears, each), place);
      ++each.copy;
    }
  }
  return {std::move(solids), middle};
}

// Matrices act from right to left: the middle goes to the origin, is scaled and turned there, and
// goes back with "at" added. A unit box at the origin with "scale" 2 and "at" [0, 0, 5] keeps its
// middle at x = 0.5 and then reaches from -0.5 to 1.5.
Matrix PlaceOf(const Json& shape, Vec3 middle) {
  Matrix place = Moved(-middle);
  if (const Json* scale = shape.Find("scale")) {
    const auto n = scale->IsList() ? ReadMeasures(*scale, 0, 3) : std::vector(3, ReadPositive(*scale));
    place = Scaled({n[0], n[1], n[2]}) * place;
  }
  if (const Json* turn = shape.Find("turn")) place = Turned(ReadVec3(*turn)) * place;
  return Moved(middle + (shape.Find("at") ? ReadVec3(shape.At("at")) : Vec3())) * place;
}

std::vector<Matrix> CopiesOf(const Json& shape) {
  std::vector<Matrix> copies(1);
  // Replaces the list by `count` versions of it, each new matrix acting after those already there.
  // The keys thus multiply, in the fixed order below and not as written: a ring of 3 with a mirror
  // gives 6. Earlier copies vary fastest, which also settles who gets which colour.
  const auto times = [&](int count, auto placeOf) {
    const std::vector<Matrix> before = std::exchange(copies, {});
    for (int i = 0; i < count; ++i)
      for (const Matrix& copy : before) copies.push_back(placeOf(i) * copy);
  };
  if (const Json* ring = shape.Find("ring"))
    times(ReadCount(*ring), [&](int i) { return Turned({0, 0, 360.f * i / ring->Int()}); });
  if (const Json* repeat = shape.Find("repeat")) {
    const auto n = ReadNumbers(*repeat, 4);
    times(ReadCount(repeat->Items()[0]), [&](int i) { return Moved(Vec3(n[1], n[2], n[3]) * i); });
  }
  // The shape itself stays as number 0, so two listed places give three copies.
  if (const Json* list = shape.Find("copies"))
    times(list->Items().size() + 1, [&](int i) { return Moved(i ? ReadVec3(list->Items()[i - 1]) : Vec3()); });
  // Flipping x and then moving by twice the mirror's x takes x to 2m - x: with the mirror at 2, 1
  // lands on 3.
  if (const Json* mirror = shape.Find("mirror"))
    times(2, [&](int i) { return i ? Moved({2 * mirror->Float(), 0}) * Scaled({-1, 1, 1}) : Matrix(); });
  return copies;
}

}  // namespace

Color Style::ColorOf(const Json& name) const {
  // The copy's number picks from the list and wraps around. An empty list is kept out, as the
  // remainder by 0 is undefined.
  if (name.IsList() && !name.Items().empty()) return ColorOf(name.Items()[copy % name.Items().size()]);
  const std::string& text = name.Text();
  const std::string plain = text.substr(0, text.find_first_of("+-"));
  Color color;
  // Names from "colors" hide those of the palette.
  if (const auto own = colors.find(plain); own != colors.end())
    color = own->second;
  else if (const Json* known = library.palette.Find(plain); !known || !Color::Parse(known->Text(), color))
    name.Fail("there is no colour \"" + plain + '"');
  for (const char sign : text.substr(plain.size())) {
    if (sign != '+' && sign != '-') name.Fail("only + and - may follow the name of a colour");
    // Each sign works on the result of the one before, so "honey--" is darkened twice.
    color = Toned(color, sign == '+' ? 0.25f : -0.35f);
  }
  return color;
}

Style Style::With(const Json& owner) const {
  Style inner = *this;
  if (const Json* named = owner.Find("colors"))
    for (const auto& [name, value] : named->Members()) inner.colors[name] = ColorOf(value);
  return inner;
}

Solids ReadShapes(const Json& list, const Style& style) {
  Solids all;
  for (const Json& shape : list.Items()) {
    if (const Json* only = shape.Find("only"); only && bool(ReadChoice(*only, Conditions)) != style.worn) continue;
    Style each = style;
    for (const Matrix& copy : CopiesOf(shape)) {
      // Read again for each copy, since its number may change the colours inside.
      auto [solids, middle] = ReadUnplaced(shape, each);
      AddMoved(all, std::move(solids), copy * PlaceOf(shape, middle));
      ++each.copy;
    }
  }
  return all;
}

std::vector<Mark> ReadMarks(const Json& list, const Style& style) {
  std::vector<Mark> marks;
  for (const Json& mark : list.Items()) {
    if (const Json* name = mark.Find("use")) {
      AllowKeys(mark, "use");
      std::ranges::move(ReadPart(*name, style, ReadMarks), std::back_inserter(marks));
      continue;
    }
    AllowKeys(mark, OutlineKeys + " color opacity stroke repeat mirror");
    const Json* repeat = mark.Find("repeat");
    const auto step = repeat ? ReadNumbers(*repeat, 3) : std::vector(3, 0.f);
    Style each = style;
    // The copy's number rises with each repeat but not for the mirrored twin, so a pair shares its
    // colour.
    for (int i = 0; i < (repeat ? ReadCount(repeat->Items()[0]) : 1); ++i, ++each.copy)
      for (int mirrored = 0; mirrored <= FlagOr(mark, "mirror", false); ++mirrored)
        marks.push_back({ReadOutline(mark), each.ColorOf(mark.At("color")).WithAlpha(NumberOr(mark, "opacity", 1)),
                         NumberOr(mark, "stroke", 0), SideOf(mark), Vec2{mirrored ? -step[1] : step[1], step[2]} * i,
                         bool(mirrored)});
  }
  return marks;
}

}  // namespace lumora::art
