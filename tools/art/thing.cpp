/*
 * Turns the written description of a thing into solids, an outline for taps and orders for its
 * sprites. Reading happens once, in the constructor, and leaves a list of looks, each with its
 * layers of JSON from the most general to its own. SolidsOf builds the shapes of a look from these
 * layers whenever they are needed, and both HitArea and the ordered pictures start from it. The
 * orders are painted later, so they carry copies of the thing and the look, but still point to the
 * JSON, the source and the library.
 */
#include "tools/art/thing.h"

namespace lumora::art {
namespace {

// Both lists must keep the order of their enums, since the index of a name is cast to the enum and
// back. The names also go into recipes and the endings of sprites.
constexpr std::string_view KindNames[] = {"furniture", "hung", "wall", "floor"};
constexpr std::string_view FacingNames[] = {"front", "turned", "back"};

constexpr float Farthest = 20;  // cells: a slip of the pen must not ask for a picture that fills the memory

int ReadCells(const Json& number) {
  if (number.Int() < 1 || number.Int() > 12) number.Fail("expected 1 to 12 cells");
  return number.Int();
}

}  // namespace

Thing::Thing(std::string name, const Json& written, const Source& source, const Library& library)
    : name(std::move(name)), written(&written), source(&source), library(&library) {
  source.Blame([this] { Read(); });
}

void Thing::Read() {
  AllowKeys(*written, "size kind views colors shapes looks");
  if (const Json* size = written->Find("size")) {
    // Called for its check alone, before the two items are taken one by one.
    ReadVec2(*size);
    width = ReadCells(size->Items()[0]);
    depth = ReadCells(size->Items()[1]);
  }
  // Read before the views, because a floor refuses them.
  if (const Json* named = written->Find("kind")) kind = Kind(ReadChoice(*named, KindNames));
  if (const Json* views = written->Find("views"))
    for (const Json& view : views->Items()) {
      if (kind == Kind::Floor) view.Fail("a floor has one view");
      facings.push_back(Facing(ReadChoice(view, FacingNames)));
    }
  const Json* all = written->Find("looks");
  if (!all || all->Members().empty()) return looks.push_back({"", name, {written}});
  for (const auto& [lookName, own] : all->Members()) {
    AllowKeys(own, "like worn colors shapes");
    // Another look is always put in second place, and the next "like" is read from there. If
    // "worn" is like "round" and "round" like "plain", the layers become the thing, plain, round,
    // worn. A look that is already in the list would make this go on forever, so it is refused.
    std::vector<const Json*> layers{written, &own};
    while (const Json* like = layers[1]->Find("like")) {
      const Json* other = all->Find(like->Text());
      if (!other) like->Fail("there is no look \"" + like->Text() + '"');
      if (std::ranges::count(layers, other)) like->Fail("the look \"" + like->Text() + "\" is like itself");
      layers.insert(layers.begin() + 1, other);
    }
    // Only the look's own "worn" counts, not that of a look it is like.
    looks.push_back({lookName, name + '/' + lookName, layers, FlagOr(own, "worn", false)});
  }
}

Solids Thing::SolidsOf(const Look& look, Facing facing, float detail) const {
  Solids solids;
  source->Blame([&] {
    Style style{.library = *library, .worn = look.worn, .detail = detail};
    // The colours of all layers are gathered before any shape is read, so a colour set by a look
    // also reaches the shapes that are written for the thing itself.
    for (const Json* layer : look.layers) style.colors = style.With(*layer).colors;
    for (const Json* layer : look.layers)
      if (const Json* shapes = layer->Find("shapes"))
        std::ranges::move(ReadShapes(*shapes, style), std::back_inserter(solids));
    if (solids.empty()) look.layers.back()->Fail("there are no shapes to draw");
    // The comparison is turned around so that a length that is not a number fails too.
    for (const Solid& solid : solids)
      for (const Form::Corner& corner : solid.form.corners)
        if (!(corner.position.Length() < Farthest)) look.layers.back()->Fail("a shape lies far from the footprint");
  });
  Matrix place;
  if (look.worn && kind == Kind::Furniture)
    place = {{1, 0, -0.035f / width}, {0, 1, 0}, {0.045f, -0.02f, 0.98f}};  // it sags
  // The sagging is applied first, so it turns along with the thing. This matrix exchanges x and y.
  if (facing == Facing::Turned) place = Matrix{{0, 1, 0}, {1, 0, 0}} * place;
  // Half a turn about the origin leaves the footprint, and the move brings it back: with 2 by 1
  // cells, the corner (2, 1) goes to (-2, -1) and then to (0, 0).
  if (facing == Facing::Back) place = Moved(Vec3(width, depth)) * Turned({0, 0, 180}) * place;
  for (Solid& solid : solids) {
    solid.Move(place);
    if (kind == Kind::Wall || kind == Kind::Floor) solid.pattern.period = Vec2(width, kind == Kind::Floor ? depth : 0);
  }
  return solids;
}

Outline Thing::HitArea(const Look& look) const {
  constexpr int Directions = 12;
  const Matrix toPixels = View().ToPixels();
  std::vector<Vec2> seen, farthest;
  for (const Solid& solid : SolidsOf(look))
    for (auto [point, normal] : solid.form.corners) {
      // Walls are written longer than their footprint, and what stands out must not take taps
      // meant for the neighbour.
      if (kind == Kind::Wall || kind == Kind::Floor) point.x = std::clamp<float>(point.x, 0, width);
      if (kind == Kind::Floor) point.y = std::clamp<float>(point.y, 0, depth);
      seen.push_back(toPixels.Point(point).XY() / MapPixelsPerUnit);
    }
  // Keeps the farthest point in each of twelve directions, 30 degrees apart, so the outline gets
  // twelve points at most before duplicates are dealt with. There must be at least one corner to
  // choose from.
  for (int i = 0; i < Directions; ++i) {
    const Vec2 toward{std::cos(i * 2 * Pi / Directions), std::sin(i * 2 * Pi / Directions)};
    farthest.push_back(std::ranges::max(seen, {}, [&](Vec2 point) { return Dot(point, toward); }));
  }
  return Outline::Around(std::move(farthest));
}

std::string Thing::EndingOf(Facing facing) {
  return facing == Facing::Front ? "" : '_' + std::string(FacingNames[int(facing)]);
}

View Thing::ViewOf(const Solids& solids, Facing facing) const {
  using enum View::Shadow;
  View view{.shadow = kind == Kind::Furniture ? Cast : kind == Kind::Wall ? AtItsFoot : None};
  if (kind == Kind::Floor) view.crop = {-0.5f, -0.5f, 1, 1};
  if (kind == Kind::Wall) {
    const bool isTurned = facing == Facing::Turned;
    // Finds how far the first shape comes forward. For a width of 2 and a front at 0.25, the sides
    // are -0.25 and 1.75 cells, or -1.75 and 0.25 when turned, since a point lies x - y cells to
    // the right.
    float front = depth;
    for (const auto& [point, normal] : solids[0].form.corners) front = std::min(front, isTurned ? point.x : point.y);
    front = std::max(front, 0.f);  // trims stand out of the walls of a house, which all meet at 0
    view.sides = (isTurned ? Vec2(front - width, front) : Vec2(-front, width - front)) * CellEdge;
  }
  return view;
}

void Thing::OrderPictures(Product& product) const {
  for (const Look& look : looks) {
    // Whatever changes the picture must be in this text, as an unchanged recipe is not painted
    // again.
    std::string recipe = std::to_string(width) + ' ' + std::to_string(depth) + std::string(KindNames[int(kind)]);
    for (const Json* layer : look.layers)
      for (const char* key : {"colors", "shapes", "worn"})
        if (const Json* value = layer->Find(key)) recipe += library->Spelled(*value);
    // Of what is found worn, the other looks are seen later, if ever.
    const bool comesLater = looks.front().worn && &look != &looks.front();
    // Sprites with the same page name share textures. An empty name gives the sprite a texture of
    // its own, while the cells of a floor that comes later still share pages among themselves.
    const std::string pages = !comesLater ? "painted" : kind == Kind::Floor ? look.sprite + "/painted" : "";
    const auto order = [&](const std::string& ending, Facing facing, Vec3 cell) {
      product.pictures.push_back({look.sprite + ending, recipe + ending,
                                  [=, *this] {
                                    Solids solids = SolidsOf(look, facing);
                                    // Brings the middle of the cell to the origin, where the crop
                                    // of a floor lies. Other kinds pass no cell and stay in place.
                                    for (Solid& solid : solids) solid.Move(Moved(-cell));
                                    return Paint(solids, ViewOf(solids, facing));
                                  },
                                  MapPixelsPerUnit, pages});
    };
    // A floor of 2 by 1 cells orders "/0_0" around (0.5, 0.5) and "/1_0" around (1.5, 0.5).
    if (kind == Kind::Floor)
      for (int x = 0; x < width; ++x)
        for (int y = 0; y < depth; ++y)
          order('/' + std::to_string(x) + '_' + std::to_string(y), Facing::Front, Vec3(x + 0.5f, y + 0.5f));
    else
      for (const Facing facing : facings) order(EndingOf(facing), facing, {});
  }
}

}  // namespace lumora::art
