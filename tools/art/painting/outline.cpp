/*
 * Makes flat lines and shapes from rectangles, ellipses, path text or loose points, and measures
 * them: distance, area and a filling of triangles. The makers all end in the constructor, which
 * merges repeated points and notes the bounds. Direction is judged by the sign of Bend throughout,
 * so a counter-clockwise outline has a positive area, and Fill turns a clockwise one round before
 * it cuts.
 */
#include "tools/art/painting/outline.h"

#include <numeric>
#include <sstream>

namespace lumora::art {
namespace {

// Above 0 when the way from a over b to c bends to the left.
float Bend(Vec2 a, Vec2 b, Vec2 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

// Each point comes from drawing the handles together pair by pair until one is left. A single
// handle is a straight line and needs one step; more handles get ten. The curve starts at the last
// point present, so the list must not be empty.
void AddCurve(std::vector<Vec2>& points, std::vector<Vec2> handles) {
  const int steps = handles.size() == 1 ? 1 : 10;
  handles.insert(handles.begin(), points.back());
  for (int step = 1; step <= steps; ++step) {
    std::vector<Vec2> between = handles;
    for (size_t left = between.size() - 1; left > 0; --left)
      for (size_t i = 0; i < left; ++i) between[i] = Lerp(between[i], between[i + 1], float(step) / steps);
    points.push_back(between[0]);
  }
}

}  // namespace

Outline::Outline(std::vector<Vec2> run, bool closed) : points(std::move(run)), closed(closed) {
  const auto same = [](Vec2 a, Vec2 b) { return (a - b).Length() < 1e-5f; };
  points.erase(std::unique(points.begin(), points.end(), same), points.end());
  // A closed outline joins its last point to its first by itself, so a repeated start would add an
  // edge without length.
  if (closed && points.size() > 1 && same(points.front(), points.back())) points.pop_back();
  if (!points.empty()) least = most = points[0];
  for (const Vec2 point : points) {
    least = {std::min(least.x, point.x), std::min(least.y, point.y)};
    most = {std::max(most.x, point.x), std::max(most.y, point.y)};
  }
}

Outline Outline::Rectangle(const Rect& place, float round) {
  round = std::min({round, place.width / 2, place.height / 2});
  std::vector<Vec2> points;
  for (int corner = 0; corner < 4; ++corner) {
    const Vec2 middle{corner == 0 || corner == 3 ? place.Max().x - round : place.x + round,
                      corner < 2 ? place.Max().y - round : place.y + round};
    // Each corner is a quarter circle of seven points. With no rounding the seven coincide, and
    // the constructor merges them into one, which leaves four points.
    for (int step = 0; step <= 6; ++step) {
      const float angle = (corner + step / 6.f) * Pi / 2;
      points.push_back(middle + Vec2{std::cos(angle), std::sin(angle)} * round);
    }
  }
  return Outline(std::move(points));
}

Outline Outline::Ellipse(Vec2 middle, Vec2 radii) {
  std::vector<Vec2> points;
  for (int i = 0; i < 36; ++i) points.push_back(middle + Vec2{std::cos(i * Pi / 18), std::sin(i * Pi / 18)} * radii);
  return Outline(std::move(points));
}

std::optional<Outline> Outline::Path(std::string_view text) {
  std::istringstream words{std::string(text)};
  std::vector<Vec2> points;
  char letter = 0;
  while (words >> letter && letter != 'Z') {
    // The place of the letter is also the number of points it reads: L takes 1, Q 2 and C 3. M
    // stands at 0 and is raised to 1.
    const size_t kind = std::string_view("MLQC").find(letter);
    // An M must come first and cannot come again: it is accepted only while there are no points,
    // and the other letters only once there are some.
    if (kind == text.npos || (letter == 'M') != points.empty()) return std::nullopt;
    std::vector<Vec2> handles(std::max<size_t>(kind, 1));
    for (Vec2& handle : handles)
      if (!(words >> handle.x >> handle.y)) return std::nullopt;
    if (letter == 'M')
      points = handles;
    else
      AddCurve(points, handles);
  }
  const bool closed = letter == 'Z';
  // Fewer than two points make no line, and anything written after the Z spoils the path.
  if (points.size() < 2 || words >> letter) return std::nullopt;
  return Outline(std::move(points), closed);
}

Outline Outline::Around(std::vector<Vec2> points) {
  std::ranges::sort(points, {}, [](Vec2 point) { return std::pair(point.x, point.y); });
  std::vector<Vec2> around;
  for (int half = 0; half < 2 && !points.empty(); ++half) {
    const size_t first = around.size();
    // The sorted points are walked once each way, and each walk gives one side of the convex hull.
    // A point that does not make the way bend left is taken out again, also when it lies straight
    // between its neighbours.
    for (const Vec2 point : points) {
      while (around.size() > first + 1 && Bend(around.end()[-2], around.back(), point) <= 0) around.pop_back();
      around.push_back(point);
    }
    // The last point of this side is the first of the other, so it is left for that one to add.
    around.pop_back();
    std::ranges::reverse(points);
  }
  return Outline(std::move(around));
}

float Outline::Distance(Vec2 point) const {
  float nearest = 1e9f;
  bool inside = false;
  for (size_t i = closed ? 0 : 1; i < points.size(); ++i) {
    const Vec2 from = i ? points[i - 1] : points.back(), to = points[i], along = to - from;
    // The foot of the point is held between the ends of the edge; the tiny addend keeps an edge
    // without length from dividing by zero.
    const Vec2 away = point - from - along * Clamp01(Dot(point - from, along) / (Dot(along, along) + 1e-12f));
    nearest = std::min(nearest, Dot(away, away));
    // This counts the edges that cross the level of the point to its right; an odd number means
    // inside. Only a closed outline gives a negative distance.
    if ((from.y > point.y) != (to.y > point.y) && (Bend(from, to, point) > 0) == (along.y > 0)) inside = !inside;
  }
  return std::sqrt(nearest) * (closed && inside ? -1 : 1);
}

float Outline::Area() const {
  float twice = 0;
  // Signed triangles from the first point add up even for hollow shapes, as those that lie outside
  // count against the rest. A counter-clockwise unit square gives 1 + 1 = 2, halved to 1.
  for (size_t i = 2; i < points.size(); ++i) twice += Bend(points[0], points[i - 1], points[i]);
  return twice / 2;
}

std::vector<uint32_t> Outline::Fill() const {
  std::vector<uint32_t> left(points.size()), triangles;
  std::iota(left.begin(), left.end(), 0);
  if (Area() < 0) std::ranges::reverse(left);
  // Cuts off one corner after the other that holds no other point.
  for (size_t at = 0, tries = 0; left.size() > 2 && tries < left.size(); ++at, ++tries) {
    const uint32_t a = left[at % left.size()], b = left[(at + 1) % left.size()], c = left[(at + 2) % left.size()];
    const auto holds = [&](uint32_t other) {
      const Vec2 point = points[other];
      return other != a && other != b && other != c && Bend(points[a], points[b], point) >= 0 &&
             Bend(points[b], points[c], point) >= 0 && Bend(points[c], points[a], point) >= 0;
    };
    // A corner that bends inward cannot be cut off, nor can one whose triangle holds another
    // remaining point, even on its edge.
    if (Bend(points[a], points[b], points[c]) < 0 || std::ranges::any_of(left, holds)) continue;
    triangles.insert(triangles.end(), {a, b, c});
    std::erase(left, b);
    tries = 0;
  }
  return triangles;
}

}  // namespace lumora::art
