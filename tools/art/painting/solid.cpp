/*
 * Gives solids their colour at a point, their foliage and their worn look. ColorAt takes the point
 * back into the solid's own space, picks the side it looks to, and lays pattern, marks and stains
 * over each other in that order. Leaves and the places on them are strewn by numbers drawn from
 * their position, so the same place gives the same result.
 */
#include "tools/art/painting/solid.h"

#include "tools/art/painting/patterns.h"
#include "tools/art/painting/tones.h"

namespace lumora::art {
namespace {

constexpr Color Dust{0.7f, 0.655f, 0.69f}, Withered{0.69f, 0.6f, 0.36f};

Vec2 OnSide(Side side, Vec3 point) {
  return side == Side::Top ? point.XY() : Vec2{side == Side::Front ? point.x : point.y, point.z};
}

Color Faded(const Color& color) {
  const float grey = 0.3f * color.r + 0.55f * color.g + 0.15f * color.b;
  return Lerp(Lerp(color, Color{grey, grey * 0.94f, grey * 0.96f}, 0.42f), Dust, 0.24f).WithAlpha(color.a) *
         Color{0.93f, 0.92f, 0.93f};
}

// One of so many directions that are spread evenly, from straight up to straight down.
Vec3 Spread(int index, int count, float twist) {
  // Even steps in z give bands of equal area: 4 directions lie at 0.75, 0.25, -0.25 and -0.75.
  const float z = 1 - 2 * (index + 0.5f) / count, angle = index * 2.39996f + twist, radius = std::sqrt(1 - z * z);
  return {radius * std::cos(angle), radius * std::sin(angle), z};
}

float TwistOf(Vec3 middle) { return middle.x * 17 + middle.y * 31 + middle.z * 7; }

}  // namespace

Matrix FromSide(Side side) {
  if (side == Side::Top) return {};
  return side == Side::Front ? Matrix{{1, 0, 0}, {0, 0, 1}, {0, 1, 0}} : Matrix{{0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
}

float Mark::Cover(Vec2 point, float blur) const {
  point -= offset;
  if (mirrored) point.x = -point.x;
  if (!outline.IsNear(point, stroke + blur)) return 0;
  const float distance = outline.Distance(point);
  // Cover is a half on the edge itself and full half a blur inside. With stroke 0.04 and blur
  // 0.01, a distance of 0.015 gives 0.015 - 0.02 = -0.005, so 0.5 + 0.5 = 1. Blur must be above 0.
  return Clamp01(0.5f - (stroke > 0 ? std::abs(distance) - stroke / 2 : distance) / blur) * color.a;
}

void Solid::Move(const Matrix& by) {
  form.Move(by);
  // The new move is undone before the older ones, so pattern and marks stay at their place on the
  // form.
  toOwn = toOwn * by.Inverse();
}

Color Solid::ColorAt(Vec3 point, Vec3 normal, float blur) const {
  if (pattern.kind == Pattern::Kind::None && marks.empty() && !isWorn) return color;
  const Vec3 own = toOwn.Point(point), facing = toOwn.Direction(normal).Normalized();
  const float x = std::abs(facing.x), y = std::abs(facing.y);
  const Side side = std::abs(facing.z) > std::max(x, y) ? Side::Top : x > y ? Side::Left : Side::Front;
  Color found = Patterned(color, pattern, own, OnSide(side, own));
  // The limit of 0.1 keeps a mark off skin that is nearly edge-on to its side. Later marks lie
  // over earlier ones.
  for (const Mark& mark : marks)
    if ((mark.side == Side::Top ? facing.z : mark.side == Side::Front ? -facing.y : -facing.x) > 0.1f)
      found = Lerp(found, mark.color.WithAlpha(1), mark.Cover(OnSide(mark.side, own), blur));
  return isWorn && !isLeaves ? Stained(found, OnSide(side, own), side == Side::Top, pattern.period) : found;
}

// Each leaf is flat and takes the light as the ball does at its place.
Form Leaves(Vec3 middle, Vec3 radii, bool sparse) {
  const float radius = std::max({radii.x, radii.y, radii.z}), leaf = 0.05f + radius * 0.15f;
  const int count = int((sparse ? 2.2f : 7.5f) * radius * radius / (leaf * leaf)), seed = int(TwistOf(middle) * 10);
  const Form blade = Ball({}, {leaf * (sparse ? 0.55f : 0.85f), leaf, leaf * 0.5f}, 0.55f);
  Form form = Ball(middle, radii * (sparse ? 0.55f : 0.84f), 0.5f);
  // Bending the normals downward makes the painter shade the ball that shows between the leaves.
  for (Form::Corner& corner : form.corners) corner.normal = (corner.normal + Vec3(0, 0, -0.7f)).Normalized();
  for (int i = 0; i < count; ++i) {
    const Vec3 out = Spread(i, count, TwistOf(middle));
    const Vec3 astray = Vec3(Chance(seed, i, 1), Chance(seed, i, 2), Chance(seed, i, 3)) - Vec3(0.5f, 0.5f, 0.5f);
    Form one = blade;
    one.Move(Moved(middle + out * radii * ((sparse ? 0.68f : 0.88f) + astray.x * 0.1f)) *
             Pointing(out + astray * (sparse ? 1.5f : 0.5f) + Vec3(0, 0, 0.45f)));
    for (Form::Corner& corner : one.corners) corner.normal = (out + astray * 0.3f + corner.normal * 0.12f).Normalized();
    form.Add(one);
  }
  return form;
}

std::vector<Matrix> PlacesOnLeaves(Vec3 middle, Vec3 radii, int count) {
  std::vector<Matrix> places;
  for (int i = 0; i < count; ++i) {
    // Uses the first count of half as many directions again, which leaves out the lowest ones: for
    // a count of 4 there are 6, and the last one used has a z of -0.17.
    const Vec3 out = Spread(i, count * 3 / 2, TwistOf(middle) + 1);
    places.push_back(Moved(middle + out * radii + out * 0.03f) * Pointing(out + Vec3(-0.4f, -0.4f, 0.4f)));
  }
  return places;
}

void Wear(Solid& solid) {
  // Without this, a second call would fade the colours again.
  if (solid.isWorn) return;
  if (solid.glows) solid.color = Shaded(Lerp(solid.color, Dust, 0.6f), 0.35f);
  solid.color = solid.isLeaves ? Lerp(solid.color, Withered, 0.8f) : Faded(solid.color);
  solid.pattern.second = Faded(solid.pattern.second);
  for (Mark& mark : solid.marks) mark.color = Faded(mark.color);
  solid.glows = false;
  solid.isWorn = true;
}

}  // namespace lumora::art
