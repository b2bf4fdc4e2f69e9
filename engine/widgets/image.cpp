/*
 * Turns sprites and textures into triangles for the draw list. Image::Draw settles the sprite and
 * its rectangle, then takes one of three ways: a fan for partial fills around the middle, cut
 * slices for sprites with a border, or a single quad. Shares and texture rectangles run from the
 * lower left corner, and the object's world matrix is applied to the finished corners. Texture and
 * material are set with DrawList::Use before vertices are added.
 */
#include "engine/widgets/image.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/particles.h"

namespace lumora {
namespace {

// Paints a part of a rectangle; shares run from its lower left corner.
void AddPart(DrawList& list, const Object& object, const Rect& rect, const Rect& share, const Rect& uv, Pixel pixel) {
  const Matrix& matrix = object.WorldMatrix();
  // Shares scale with the rectangle: with x 10 and width 200, a share from 0.25 of width 0.5 runs
  // from 60 to 160.
  const float left = rect.x + rect.width * share.x, right = left + rect.width * share.width;
  const float bottom = rect.y + rect.height * share.y, top = bottom + rect.height * share.height;
  const std::span<Vertex, 4> corners = list.Quad();
  corners[0] = {matrix.Point({left, bottom}), {uv.x, uv.y}, pixel};
  corners[1] = {matrix.Point({left, top}), {uv.x, uv.y + uv.height}, pixel};
  corners[2] = {matrix.Point({right, top}), {uv.x + uv.width, uv.y + uv.height}, pixel};
  corners[3] = {matrix.Point({right, bottom}), {uv.x + uv.width, uv.y}, pixel};
}

// The share of the whole that shows, for fills along one side.
Rect Filled(FillFrom from, float fill) {
  switch (from) {
    case FillFrom::Right:
      return {1 - fill, 0, fill, 1};
    case FillFrom::Bottom:
      return {0, 0, 1, fill};
    case FillFrom::Top:
      return {0, 1 - fill, 1, fill};
    // Around also lands here when the fill is full, and gets the whole rectangle.
    default:
      return {0, 0, fill, 1};
  }
}

// What a clock's hand has passed over, as a fan of triangles around the middle.
void AddAround(DrawList& list, const Object& object, const Rect& rect, const Rect& uv, float fill, Pixel pixel) {
  const Matrix& matrix = object.WorldMatrix();
  std::vector<Vertex> fan;
  std::vector<uint32_t> indices;
  const auto add = [&](Vec2 share) {
    fan.push_back({matrix.Point(rect.Min() + rect.Size() * share), uv.Min() + uv.Size() * share, pixel});
    // From the third point on, each one closes a triangle with the middle and the point before it.
    if (fan.size() < 3) return;
    const auto last = static_cast<uint32_t>(fan.size() - 1);
    indices.insert(indices.end(), {0, last - 1, last});
  };
  const auto edge = [](float turn) {  // where a hand that points there meets the border
    const Vec2 hand{std::sin(turn * 2 * Pi), std::cos(turn * 2 * Pi)};
    // Dividing by the longer side pushes the hand out to the border: a turn of 0.125 points
    // equally right and up, and gives the corner 1, 1.
    return Vec2{0.5f, 0.5f} + hand / (2 * std::max(std::abs(hand.x), std::abs(hand.y)));
  };
  add({0.5f, 0.5f});
  add(edge(0));
  // These turns point at the four corners. Those already passed need points of their own, or the
  // fan would cut straight across them: a fill of 0.5 adds two, then ends at the middle of the
  // lower side.
  for (const float corner : {0.125f, 0.375f, 0.625f, 0.875f})
    if (corner < fill) add(edge(corner));
  add(edge(fill));
  list.Add(fan, indices);
}

}  // namespace

void Image::Draw(DrawList& list, const Color& shade, float) {
  const Sprite* const shown = seen.Of(Shown(), list);
  // While another sprite than the wanted one is still painted, the rectangle stays as it was for
  // that one, so it isn't stretched into the new shape.
  if (shown == Shown().get()) seenAt = Owner().GetRect();
  if (shown && !shown->IsDrawable()) return;
  const float part = Clamp01(fill);
  if (part <= 0) return;
  Rect rect = seenAt;
  if (shown && keepsAspect && shown->border == Vec4()) {
    const Vec2 own = shown->PixelSize();
    // A sprite of 100 by 50 pixels in a square of 200 gets the factor min(2, 4) = 2 and shows at
    // 200 by 100, centred. The floors keep an empty sprite from dividing by zero.
    const Vec2 size = own * std::min(rect.width / std::max(own.x, 1.0f), rect.height / std::max(own.y, 1.0f));
    const Vec2 corner = rect.Center() - size / 2;
    rect = {corner.x, corner.y, size.x, size.y};
  }
  const Pixel pixel = Pixel::Of(shade);
  list.Use(shown ? shown->texture.get() : nullptr, material.get());
  const Rect uv = shown ? shown->Uv() : Rect{0, 0, 1, 1};
  if (part < 1 && fillFrom == FillFrom::Around) {
    AddAround(list, Owner(), rect, uv, part, pixel);
  } else if (shown && shown->border != Vec4()) {
    const Rect filled = Filled(fillFrom, part);
    for (Sprite::Slice slice : shown->Slices(rect.Size())) {
      // Cuts the slice to the filled share. One from 0.2 to 0.8 under a fill of 0.5 from the left
      // keeps 0.2 to 0.5, and so half of its texture width.
      const Vec2 low{std::max(slice.share.x, filled.x), std::max(slice.share.y, filled.y)};
      const Vec2 high{std::min(slice.share.Max().x, filled.Max().x), std::min(slice.share.Max().y, filled.Max().y)};
      // Besides slices beyond the fill, this drops those without width or height, by which the
      // next line would divide.
      if (low.x >= high.x || low.y >= high.y) continue;
      const Vec2 scale{slice.uv.width / slice.share.width, slice.uv.height / slice.share.height};
      const Vec2 start = slice.uv.Min() + (low - slice.share.Min()) * scale, size = (high - low) * scale;
      AddPart(list, Owner(), rect, {low.x, low.y, high.x - low.x, high.y - low.y}, {start.x, start.y, size.x, size.y},
              pixel);
    }
  } else {
    const Rect filled = Filled(fillFrom, part);
    AddPart(
        list, Owner(), rect, filled,
        {uv.x + uv.width * filled.x, uv.y + uv.height * filled.y, uv.width * filled.width, uv.height * filled.height},
        pixel);
  }
}

void Image::SetNativeSize() {
  if (Shown()) Owner().SetSize(Shown()->PixelSize());
}

// A sprite with a border is made to be stretched, and needs no more room than that.
float Image::PreferredWidth() {
  if (!Shown()) return 0;
  // With a border of 12 in x and 8 in z the width is 20.
  return Shown()->border == Vec4() ? Shown()->PixelSize().x : Shown()->border.x + Shown()->border.z;
}
float Image::PreferredHeight() {
  if (!Shown()) return 0;
  return Shown()->border == Vec4() ? Shown()->PixelSize().y : Shown()->border.y + Shown()->border.w;
}

void ParticleGraphic::Draw(DrawList& list, const Color&, float) {
  if (auto* const particles = Owner().Get<ParticleSystem>()) particles->Draw(list);
}

void RawImage::Draw(DrawList& list, const Color& shade, float) {
  // Without a live texture nothing is painted, unlike an Image without a sprite, which shows plain
  // colour.
  if (!texture || !texture->IsAlive()) return;
  list.Use(texture.get(), material.get());
  AddPart(list, Owner(), Owner().GetRect(), {0, 0, 1, 1}, part, Pixel::Of(shade));
}

void Image::Describe(Fields& fields) {
  Graphic::Describe(fields);
  fields("sprite", sprite);
  fields("overrideSprite", overrideSprite);
  fields("fill", fill);
  fields("fillFrom", fillFrom);
  fields("keepsAspect", keepsAspect);
}
void RawImage::Describe(Fields& fields) {
  Graphic::Describe(fields);
  fields("texture", texture);
  fields("part", part);
}

}  // namespace lumora
