/*
 * Holds what the renderers have in common and draws sprites, lines and trails. Each Draw selects
 * texture, material and block through Use before it adds quads to the list. Lines and trails share
 * AddBand for their shape and AroundAll for their bounds, and hand them small functions that tell
 * where a point lies and, for the band, its width and colour. A line shows the points it was
 * given, while a trail gathers its own in LateUpdate.
 */
#include "engine/draw/renderers.h"

#include <algorithm>

#include "engine/objects/world.h"

namespace lumora {

// --- common to all

Material& Renderer::OwnMaterial(size_t index) {
  if (materials.size() <= index) materials.resize(index + 1);
  std::shared_ptr<Material>& material = materials[index];
  // Only a material that this renderer did not copy itself is replaced. A second call thus returns
  // the same copy, while one set in between by SetMaterial is copied in its turn, and its other
  // users see no change.
  if (!material || std::ranges::find(own, material) == own.end()) {
    material = (material ? material : Material::Default())->Copy();
    own.push_back(material);
  }
  return *material;
}

void Renderer::SetMaterial(std::shared_ptr<Material> material) {
  if (materials.empty()) materials.emplace_back();
  materials[0] = std::move(material);
}

void Renderer::Describe(Fields& fields) {
  fields("sortingLayer", sortingLayer);
  fields("sortingOrder", sortingOrder);
  fields("materials", materials);
  fields("block", block);
  fields("receivesShadows", receivesShadows);
}

void Renderer::Use(DrawList& list, const Texture* texture, size_t material) const {
  // A place past the end counts like an empty one.
  list.Use(texture, material < materials.size() ? materials[material].get() : nullptr,
           block.Empty() ? nullptr : &block);
}

template <class Points, class Place>
static Rect AroundAll(const Points& points, float margin, Place place) {
  if (points.empty()) return {};
  // Starting from the first point, not from zero, keeps the origin out of the bounds of something
  // far away.
  Vec2 low = place(points.front()), high = low;
  for (const auto& point : points) {
    const Vec2 at = place(point);
    low = {std::min(low.x, at.x), std::min(low.y, at.y)};
    high = {std::max(high.x, at.x), std::max(high.y, at.y)};
  }
  // The margin is on both sides: from 2 to 5 with a margin of 1 gives a start of 1 and a width of
  // 5.
  return {low.x - margin, low.y - margin, high.x - low.x + 2 * margin, high.y - low.y + 2 * margin};
}

// --- sprites

void SpriteRenderer::Describe(Fields& fields) {
  Renderer::Describe(fields);
  fields("sprite", sprite);
  fields("color", color);
  fields("flipX", flipX);
  fields("flipY", flipY);
  fields("size", size);
}

Rect SpriteRenderer::Bounds() const {
  if (!sprite) return {Owner().Position().x, Owner().Position().y, 0, 0};
  const Vec2 extent = size == Vec2() ? sprite->Size() : size;
  // Flipping mirrors the sprite about its pivot. A width of 4 with the pivot at 0.25 reaches from
  // -1 to 3, and flipped from -3 to 1.
  const Vec2 pivot{flipX ? 1 - sprite->pivot.x : sprite->pivot.x, flipY ? 1 - sprite->pivot.y : sprite->pivot.y};
  return Owner().WorldMatrix().Around(Rect::Between(-(pivot * extent), (Vec2{1, 1} - pivot) * extent));
}

void SpriteRenderer::Draw(DrawList& list) {
  const Sprite* const shown = seen.Of(sprite, list);
  if (!shown || !shown->IsDrawable() || color.a <= 0) return;
  Use(list, shown->texture.get());
  const bool stretched = size != Vec2();
  const Vec2 extent = stretched ? size : shown->Size();
  const Vec2 flip{flipX ? -1.0f : 1.0f, flipY ? -1.0f : 1.0f};
  // A flipped side starts at the opposite edge and has a negative span: in the same example it
  // runs from 1 by -4 to -3, the range that Bounds gives. The texture coordinates can stay as they
  // are.
  const Vec2 low = -(shown->pivot * extent) * flip, span = extent * flip;
  const Matrix& matrix = Owner().WorldMatrix();
  const Vec3 origin = matrix.Point(low), right = matrix.x * span.x, up = matrix.y * span.y;
  const Pixel pixel = Pixel::Of(color);
  // `share` is a part of the whole sprite, from 0 to 1 each way, and `uv` what the texture shows
  // there.
  const auto add = [&](const Rect& share, const Rect& uv) {
    const std::span<Vertex, 4> corners = list.Quad();
    const Vec3 corner = origin + right * share.x + up * share.y, across = right * share.width, over = up * share.height;
    corners[0] = {corner, {uv.x, uv.y}, pixel};
    corners[1] = {corner + over, {uv.x, uv.y + uv.height}, pixel};
    corners[2] = {corner + over + across, {uv.x + uv.width, uv.y + uv.height}, pixel};
    corners[3] = {corner + across, {uv.x + uv.width, uv.y}, pixel};
  };
  if (stretched && shown->border != Vec4()) {
    // The slices are worked out in pixels, hence the factor; 2 units at 100 pixels each are 200.
    for (const Sprite::Slice& slice : shown->Slices(extent * shown->pixelsPerUnit)) add(slice.share, slice.uv);
  } else {
    add({0, 0, 1, 1}, shown->Uv());
  }
}

// --- lines

// A band along points; `look` gives width and colour for the share of the way.
template <class Points, class Place, class Look>
static void AddBand(DrawList& list, const Points& points, bool closed, Place place, Look look) {
  const size_t count = points.size();
  // A single point has no direction in which a band could run.
  if (count < 2) return;
  // Four points make three quads, or four when closed; the last then leads back to point 0 through
  // the remainder in `at`.
  const size_t last = closed ? count : count - 1;  // the band's end
  const auto at = [&](size_t i) { return place(points[i % count]); };
  const auto edge = [&](size_t i) {
    // Half of the way between the directions before and after, so that the band has no gaps in its bends.
    const Vec3 before = i == 0 ? (closed ? at(count - 1) : at(0)) : at(i - 1);
    // The end of a closed band is point 0 again, so point 1 follows it and both ends get the same
    // edge. An open end is followed by itself, which leaves `out` zero, and the direction before
    // decides alone.
    const Vec3 after = i == last ? (closed ? at(1) : at(i)) : at(i + 1);
    const Vec2 in = (at(i) - before).XY().Normalized(), out = (after - at(i)).XY().Normalized();
    const Vec2 along = (in + out).Normalized();
    const Vec2 normal{-along.y, along.x};
    // This is the cosine of half the bend. Dividing by it keeps the band equally wide through a
    // corner: at a right angle it is 0.71, and the edge moves out 1.41 times as far. The limit of
    // 0.5 stops sharp bends from growing long spikes.
    const float lean = std::max(0.5f, Dot(normal, out == Vec2() ? Vec2{-in.y, in.x} : Vec2{-out.y, out.x}));
    return normal / lean;
  };
  for (size_t i = 0; i < last; ++i) {
    const std::span<Vertex, 4> corners = list.Quad();
    for (int end = 0; end < 2; ++end) {
      // Counted in points, not in length: unevenly spaced points stretch the texture and the
      // fading unevenly.
      const float share = static_cast<float>(i + end) / last;
      const auto [width, color] = look(share);
      const Vec3 side = edge(i + end) * (width / 2);
      corners[end ? 3 : 0] = {at(i + end) - side, {share, 0}, Pixel::Of(color)};
      corners[end ? 2 : 1] = {at(i + end) + side, {share, 1}, Pixel::Of(color)};
    }
  }
}

void LineRenderer::Describe(Fields& fields) {
  Renderer::Describe(fields);
  fields("points", points);
  fields("inWorld", inWorld);
  fields("closed", closed);
  fields("startWidth", startWidth);
  fields("endWidth", endWidth);
  fields("widthFactor", widthFactor);
  fields("startColor", startColor);
  fields("endColor", endColor);
}

// Null when the material has no such texture.
static const Texture* MainTexture(const Renderer& renderer) {
  const std::shared_ptr<Texture>* found = renderer.SharedMaterial().properties.textures.Find("_MainTex");
  return found ? found->get() : nullptr;
}

void LineRenderer::Draw(DrawList& list) {
  Use(list, MainTexture(*this));
  AddBand(
      list, points, closed, [&](Vec3 point) { return inWorld ? point : Owner().ToWorld(point); },
      [&](float share) {
        return std::pair(Lerp(startWidth, endWidth, share) * widthFactor, Lerp(startColor, endColor, share));
      });
}

Rect LineRenderer::Bounds() const {
  // The margin is the whole width, not half of it, because AddBand may move an edge out to twice
  // half the width in a sharp bend.
  return AroundAll(points, std::max(startWidth, endWidth) * widthFactor,
                   [&](Vec3 point) { return (inWorld ? point : Owner().ToWorld(point)).XY(); });
}

void TrailRenderer::Describe(Fields& fields) {
  Renderer::Describe(fields);
  fields("time", time);
  fields("pointDistance", pointDistance);
  fields("startWidth", startWidth);
  fields("endWidth", endWidth);
  fields("startColor", startColor);
  fields("endColor", endColor);
  fields("emitting", emitting);
}

void TrailRenderer::Disabled() {
  // Without this, a trail enabled again elsewhere would draw a band from its old place.
  Renderer::Disabled();
  Clear();
}

void TrailRenderer::LateUpdate() {
  const double now = GetWorld().clock.now;
  // Done even when nothing is emitted, so that a trail which was stopped still fades away.
  std::erase_if(points, [&](const Point& point) { return now - point.born > time; });
  if (!emitting) return;
  const Vec3 here = Owner().Position();
  // The newest point follows the object; once it is far enough from the one before, the next one does.
  if (points.size() < 2 || (points[points.size() - 2].position - here).Length() >= pointDistance) {
    points.push_back({here, now});
  } else {
    // The time is renewed as well, so the end at the object does not expire while the object
    // rests.
    points.back() = {here, now};
  }
}

void TrailRenderer::Draw(DrawList& list) {
  Use(list, MainTexture(*this));
  // The points begin with the oldest, so share 0 is the tail: the end values come first here, the
  // other way round than in a line.
  AddBand(
      list, points, false, [](const Point& point) { return point.position; },
      [&](float share) { return std::pair(Lerp(endWidth, startWidth, share), Lerp(endColor, startColor, share)); });
}

Rect TrailRenderer::Bounds() const {
  return AroundAll(points, std::max(startWidth, endWidth), [](const Point& point) { return point.position.XY(); });
}

}  // namespace lumora
