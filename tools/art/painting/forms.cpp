/*
 * Builds boxes, balls, turned profiles, tubes and slabs out of triangles, and joins, moves and
 * welds them. Curved skins are laid down as rows of corners, each row running counter-clockwise
 * and the next one lying further along, and Weave then joins the rows at the end of the list; this
 * order is what turns the triangles outward. Lathe passes its profile through Smoothed and
 * WithNormals before it is revolved, Tube shares the first of these and Slab the second. At a hard
 * edge a corner stands twice, with a normal for each side.
 */
#include "tools/art/painting/forms.h"

#include <utility>

namespace lumora::art {
namespace {

// This is about 44 degrees: a gentler bend is shaded as round, a stronger one as an edge.
constexpr float Sharp = 0.72f;  // the cosine of the bend from which a corner stays a corner

// Halving before the cut to int and doubling after it keeps the count even. At detail 1 a radius
// of 0.1 gives 12 + 9 = 21, which becomes 20; a radius of 0.5 gives 57, which is held at 48.
int StepsAround(float radius, float detail) { return std::clamp(int((12 + radius * 90) * detail / 2) * 2, 6, 48); }

// Joins the last corners, which stand in rows of equal length, to a skin.
void Weave(Form& form, size_t rows, size_t length, bool closed) {
  // The rows must be the last corners added, with nothing after them, since their start is counted
  // back from the end.
  const size_t first = form.corners.size() - rows * length;
  const auto add = [&](size_t a, size_t b, size_t c) {
    const Vec3 from = form.corners[a].position;
    // Rows that shrink to a point, and corners that stand twice, give triangles without area. They
    // are left out here, so the makers need no special case for poles and edges.
    if (Cross(form.corners[b].position - from, form.corners[c].position - from).Length() > 1e-8f)
      form.triangles.insert(form.triangles.end(), {uint32_t(a), uint32_t(b), uint32_t(c)});
  };
  for (size_t row = 0; row + 1 < rows; ++row)
    for (size_t i = 0; i + !closed < length; ++i) {
      // In a closed row the remainder leads from the last corner back to the first; an open row
      // stops one corner earlier.
      const size_t a = first + row * length + i, b = first + row * length + (i + 1) % length;
      add(a, b, b + length);
      add(a, b + length, a + length);
    }
}

// Points between the given ones, on a line that runs through them all and bends gently where it is not `sharp`.
std::vector<Vec3> Smoothed(std::span<const Vec3> points, float sharp, float detail) {
  std::vector<Vec3> line{points[0]};
  for (size_t i = 0; i + 1 < points.size(); ++i) {
    const Vec3 from = points[i], to = points[i + 1], along = (to - from).Normalized();
    // At a gentle bend both neighbouring pieces get the same mean direction, so they meet without
    // a kink. At a sharp one each keeps its own direction, and the corner stays.
    const auto lean = [&](Vec3 other) { return Dot(other, along) > sharp ? (other + along).Normalized() : along; };
    const Vec3 leaving = i ? lean((from - points[i - 1]).Normalized()) : along;
    const Vec3 arriving = i + 2 < points.size() ? lean((points[i + 2] - to).Normalized()) : along;
    const float third = (to - from).Length() / 3;
    // Handles that agree take one step straight to the next point. Otherwise the detail decides: 1
    // gives 5 steps, 1.5 gives 7, and a small one still gives 1.
    const int steps = leaving == arriving ? 1 : std::max(1, int(5 * detail));
    for (int step = 1; step <= steps; ++step) {
      const float t = float(step) / steps, u = 1 - t;
      line.push_back(from * (u * u * u) + (from + leaving * third) * (3 * u * u * t) +
                     (to - arriving * third) * (3 * u * t * t) + to * (t * t * t));
    }
  }
  return line;
}

// The points of a flat line with the directions to its right; a sharp corner stands twice.
std::vector<Form::Corner> WithNormals(std::span<const Vec3> line, bool closed) {
  const size_t count = line.size();
  const auto right = [&](size_t from) {
    const Vec3 along = (line[(from + 1) % count] - line[from]).Normalized();
    return Vec3(along.y, -along.x);
  };
  std::vector<Form::Corner> corners;
  for (size_t i = 0; i < count; ++i) {
    // An open line has no piece before its first point or after its last, so each end uses the one
    // piece it touches.
    const Vec3 before = right(i || closed ? (i + count - 1) % count : 0);
    const Vec3 after = i + 1 < count || closed ? right(i) : before;
    if (Dot(before, after) > Sharp)
      corners.push_back({line[i], (before + after).Normalized()});
    else
      corners.insert(corners.end(), {{line[i], before}, {line[i], after}});
  }
  return corners;
}

Form Revolved(std::span<const Form::Corner> profile, int steps, bool flat) {
  Form form;
  // A flat side is nearest to the axis at its middle, so its corners are pushed outward. With four
  // sides the half step is 45 degrees and the reach about 1.41: radius 1 puts the corners at 1.41
  // and the middles of the sides at 1.
  const float step = 2 * Pi / steps, reach = flat ? 1 / std::cos(step / 2) : 1;
  for (const auto& [point, normal] : profile)
    for (int i = 0; i < steps; ++i)
      for (int end = 0; end <= flat; ++end) {
        // A flat side has two corners of its own, half a step to either side of its facing. Their
        // normals follow the facing, not the angle, so the side is shaded evenly.
        const float facing = i * step, angle = facing + (flat ? (end - 0.5f) * step : 0), radius = point.x * reach;
        form.corners.push_back({{radius * std::sin(angle), -radius * std::cos(angle), point.y},
                                {normal.x * std::sin(facing), -normal.x * std::cos(facing), normal.y}});
      }
  Weave(form, profile.size(), steps * (1 + flat), true);
  return form;
}

}  // namespace

void Form::Add(const Form& other) {
  // The indices are shifted by the number of corners present so far, so this has to come before
  // the other form's corners are inserted.
  for (const uint32_t corner : other.triangles) triangles.push_back(corner + corners.size());
  corners.insert(corners.end(), other.corners.begin(), other.corners.end());
}

void Form::Move(const Matrix& by) {
  const float volume = Dot(Cross(by.x, by.y), by.z);
  // Normals need the inverse transpose, or a stretched form would be lit askew: doubling x halves
  // the x of a normal before it is normalized. The matrix must not flatten the form, as its volume
  // is the divisor.
  const Matrix normals{Cross(by.y, by.z) / volume, Cross(by.z, by.x) / volume, Cross(by.x, by.y) / volume};
  for (Corner& corner : corners) corner = {by.Point(corner.position), normals.Direction(corner.normal).Normalized()};
  // A mirroring matrix turns the triangles inside out. Reversing the whole list reverses each
  // group of three, which turns them back.
  if (volume < 0) std::ranges::reverse(triangles);
}

void Form::Weld() {
  const std::vector<Corner> all = std::exchange(corners, {});
  for (uint32_t& index : triangles) {
    // Corners must agree in position and normal together, so the twins at a hard edge stay apart.
    // Only corners named by a triangle are looked up, which is how the others drop out.
    const auto alike = std::ranges::find_if(corners, [&, own = all[index]](const Corner& other) {
      return (other.position - own.position).Length() + (other.normal - own.normal).Length() < 1e-4f;
    });
    const uint32_t place = alike - corners.begin();
    if (place == corners.size()) corners.push_back(all[index]);
    index = place;
  }
}

// This is the centre of the bounds, not the mean of the corners, so crowded corners do not pull it
// aside. The form must have at least one corner.
Vec3 Form::Middle() const {
  Vec3 middle;
  for (float Vec3::*axis : {&Vec3::x, &Vec3::y, &Vec3::z}) {
    const auto [least, most] = std::ranges::minmax(corners, {}, [&](const Corner& one) { return one.position.*axis; });
    middle.*axis = (least.position.*axis + most.position.*axis) / 2;
  }
  return middle;
}

// A ball, pulled apart into its eighths.
Form Box(Vec3 corner, Vec3 size, float round, float detail) {
  // A rounding above half the shortest side would make the inner box negative, so it is held
  // there.
  round = std::min({round, size.x / 2, size.y / 2, size.z / 2});
  const int steps = std::max(1, int((round > 0.05f ? 5 : 3) * detail));
  const Vec3 inner = size / 2 - Vec3(round, round, round);
  Form form;
  const auto addRow = [&](float rise, float up, float spread) {
    for (int quarter = 0; quarter < 4; ++quarter)
      for (int step = 0; step <= steps; ++step) {
        const float angle = (quarter + float(step) / steps) * Pi / 2;
        const Vec3 normal{std::cos(angle) * std::cos(rise), std::sin(angle) * std::cos(rise), std::sin(rise)};
        const Vec3 side{quarter == 0 || quarter == 3 ? spread : -spread, quarter < 2 ? spread : -spread, up};
        form.corners.push_back({corner + size / 2 + inner * side + normal * round, normal});
      }
  };
  // The first and last rows have no spread and lie in the middle of the bottom and the top; they
  // close the two faces. The two rows at rise 0 between them span the upright walls.
  addRow(-Pi / 2, -1, 0);
  for (int step = -steps; step <= 0; ++step) addRow(step * Pi / 2 / steps, -1, 1);
  for (int step = 0; step <= steps; ++step) addRow(step * Pi / 2 / steps, 1, 1);
  addRow(Pi / 2, 1, 0);
  // The counts must match the rows added above: with 5 steps these are 14 rows of 24 corners.
  Weave(form, 2 * steps + 4, 4 * (steps + 1), true);
  return form;
}

Form Ball(Vec3 middle, Vec3 radii, float detail) {
  const int steps = StepsAround(std::max({radii.x, radii.y, radii.z}), detail), rows = std::max(4, steps / 2);
  std::vector<Form::Corner> profile;
  for (int row = 0; row <= rows; ++row) {
    const Vec3 point{std::sin(row * Pi / rows), -std::cos(row * Pi / rows)};
    profile.push_back({point, point});
  }
  Form form = Revolved(profile, steps, false);
  // The ball is made with radius 1 and stretched afterwards; Move corrects the normals for unequal
  // radii.
  form.Move(Moved(middle) * Scaled(radii));
  return form;
}

Form Lathe(std::span<const Vec2> profile, int sides, float detail) {
  std::vector<Vec3> points(profile.begin(), profile.end());
  // A profile that starts or ends away from the axis gets a point on it, which closes the form
  // with a flat disc.
  if (points.front().x > 0) points.insert(points.begin(), Vec3(0, points.front().y));
  if (points.back().x > 0) points.push_back({0, points.back().y});
  const float widest = std::ranges::max(profile, {}, &Vec2::x).x;
  return Revolved(WithNormals(Smoothed(points, Sharp, detail), false), sides ? sides : StepsAround(widest, detail),
                  sides);
}

Form Tube(std::span<const Vec3> points, std::span<const float> radii, float detail) {
  // With -0.5, bends of less than 120 degrees are smoothed; only sharper turns keep their corner.
  const std::vector<Vec3> line = Smoothed(points, -0.5f, detail * 1.5f);
  const int steps = StepsAround(std::ranges::max(radii), detail), capRows = detail < 1 ? 2 : 4;
  const size_t last = line.size() - 1;
  Form form;
  Vec3 across = Pointing(line[1] - line[0]).x;
  for (size_t i = 0; i <= last; ++i) {
    const Vec3 along = (line[std::min(i + 1, last)] - line[i - (i > 0)]).Normalized();
    // The direction across is carried from point to point and only freed of its part along the
    // line. Choosing it anew at each point could twist the skin.
    across = (across - along * Dot(across, along)).Normalized();
    // With three radii, a quarter of the way along the line's points gives place 0.5, the mean of
    // the first two.
    const float place = float(i) / last * (radii.size() - 1);
    const float radius = Lerp(radii[size_t(place)], radii[size_t(std::ceil(place))], place - std::floor(place));
    // The first point also gets the rows of its round cap before its ring, and the last point gets
    // them after it.
    for (int row = i ? 0 : -capRows; row <= (i == last ? capRows : 0); ++row)
      for (int step = 0; step < steps; ++step) {
        const float rise = row * Pi / 2 / capRows, angle = step * 2 * Pi / steps;
        const Vec3 normal = (across * std::cos(angle) + Cross(along, across) * std::sin(angle)) * std::cos(rise) +
                            along * std::sin(rise);
        form.corners.push_back({line[i] + normal * radius, normal});
      }
  }
  Weave(form, form.corners.size() / steps, steps, true);
  return form;
}

Form Slab(const Outline& outline, float thickness) {
  std::vector<Vec3> line(outline.Points().begin(), outline.Points().end());
  Form face{.triangles = outline.Fill()};
  for (const Vec3 point : line) face.corners.push_back({point, {0, 0, 1}});
  Form form = face;
  form.Move(Moved({0, 0, thickness}));
  // Mirroring in z turns the copy's normals and triangles downward, so it becomes the underside at
  // height 0.
  face.Move(Scaled({1, 1, -1}));
  form.Add(face);

  // WithNormals points to the right of the way, which is outside only when the outline runs
  // counter-clockwise.
  if (outline.Area() < 0) std::ranges::reverse(line);
  const std::vector<Form::Corner> rim = WithNormals(line, true);
  for (const float height : {0.f, thickness})
    for (const auto& [point, normal] : rim) form.corners.push_back({{point.x, point.y, height}, normal});
  Weave(form, 2, rim.size(), true);
  return form;
}

Matrix Turned(Vec3 degrees) {
  const Vec3 angle = degrees * DegreesToRadians;
  const Vec3 c{std::cos(angle.x), std::cos(angle.y), std::cos(angle.z)};
  const Vec3 s{std::sin(angle.x), std::sin(angle.y), std::sin(angle.z)};
  return Matrix{{c.z, s.z, 0}, {-s.z, c.z, 0}, {0, 0, 1}} * Matrix{{c.y, 0, -s.y}, {0, 1, 0}, {s.y, 0, c.y}} *
         Matrix{{1, 0, 0}, {0, c.x, s.x}, {0, -s.x, c.x}};
}

Matrix Pointing(Vec3 toward) {
  // The helper axis must not be parallel to z, or the cross product vanishes; within about 2.6
  // degrees of the vertical, y takes its place. Straight up gives the unit matrix.
  const Vec3 z = toward.Normalized(), x = Cross(std::abs(z.z) < 0.999f ? Vec3(0, 0, 1) : Vec3(0, 1, 0), z).Normalized();
  return {x, Cross(z, x), z};
}

}  // namespace lumora::art
