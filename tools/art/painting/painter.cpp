/*
 * Paints solids into a trimmed texture with light, outlines, ground shadow and glow. Building a
 * Painter sizes the picture and fills a grid of samples with the nearest surfaces; Finish then
 * colours the pixels from that grid, lays the shadow beneath them and the shine above, and cuts
 * off empty borders. The order matters: sampling needs the matrices from sizing, and outlines need
 * the finished grid because they look at neighbouring samples. Depths are counted in cells and not
 * in pixels, so their limits hold at any pixelsPerCell.
 */
#include "tools/art/painting/painter.h"

#include <utility>

#include "tools/art/painting/raster.h"
#include "tools/art/painting/sky.h"
#include "tools/art/painting/tones.h"

namespace lumora::art {
namespace {

constexpr float Margin = 0.42f;  // cells around the solids, for shadow and shine

// Layers of colour over each other, kept multiplied by how much they cover.
struct Coat {
  Vec3 color;
  float cover = 0;

  static Coat Of(const Color& color, float cover) { return {Vec3(color.r, color.g, color.b) * cover, cover}; }
  Coat Over(const Coat& below) const { return {color + below.color * (1 - cover), cover + below.cover * (1 - cover)}; }
  Coat operator/(float count) const { return {color / count, cover / count}; }
  // Blur keeps a running sum, so a coat has to be added, taken away again and divided like a
  // number.
  void operator+=(const Coat& other) { color += other.color, cover += other.cover; }
  void operator-=(const Coat& other) { color -= other.color, cover -= other.cover; }
  Pixel ToPixel() const {
    const Vec3 plain = color / std::max(cover, 1e-4f);
    return Pixel::Of({Clamp01(plain.x), Clamp01(plain.y), Clamp01(plain.z), Clamp01(cover)});
  }
};

class Painter {
 public:
  Painter(const Solids& solids, const View& view)
      : solids(solids), view(view), sky(solids, view.sun, view.pixelsPerCell * 0.42f), eye(Pointing(view.toEye)) {
    Frame();
    Look();
    for (int i = 0; i < 12; ++i) {
      const float reach = view.line * view.samples * (i < 8 ? 1 : 0.5f), angle = i * Pi / (i < 8 ? 4 : 2);
      around.push_back({int(std::lround(reach * std::cos(angle))), int(std::lround(reach * std::sin(angle)))});
    }
  }

  Painting Finish() const {
    Raster<Coat> coats(width, height), shine(width, height);
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) PaintPixel(x, y, coats(x, y), shine(x, y));
    if (view.shadow != View::Shadow::None) LayShadow(coats);
    if (shines) {
      Blur(shine, int(view.pixelsPerCell * 0.12f));
      for (size_t i = 0; i < coats.values.size(); ++i) {
        // Full shine ends at 1 / (8 * 0.42), about 0.3 of cover, while a faint 0.1 is raised to
        // 0.14.
        const float thinner = 1 + 7 * shine.values[i].cover;  // much of it must not hide the light itself
        coats.values[i] = (shine.values[i] / (thinner * 0.42f)).Over(coats.values[i]);
      }
    }
    return Trimmed(coats);
  }

 private:
  struct Sample {
    const Solid* solid = nullptr;
    float depth = -1e9f;
    Vec3 normal;
  };

  void Frame() {
    const Matrix toPixels = view.ToPixels();
    Extent extent;
    for (const Solid& solid : solids)
      for (auto [point, normal] : solid.form.corners) {
        if (const auto& crop = view.crop)
          point = {std::clamp(point.x, crop->x, crop->Max().x), std::clamp(point.y, crop->y, crop->Max().y), point.z};
        extent.Add(toPixels.Point(point));
        // Follows the sun's ray down to the ground: with the default sun, a corner 2 cells up
        // lands 0.6 cells further along x. The sun's z divides here, so it must not be 0.
        if (view.shadow == View::Shadow::Cast) extent.Add(toPixels.Point(point - view.sun * (point.z / view.sun.z)));
      }
    if (view.sides)
      extent.least.x = view.sides->x * view.pixelsPerCell, extent.most.x = view.sides->y * view.pixelsPerCell;
    const float margin = view.shadow != View::Shadow::None || shines ? Margin * view.pixelsPerCell : view.line + 3;
    origin = {std::ceil(margin - extent.least.x),
              std::ceil(view.bottom ? -*view.bottom * view.pixelsPerCell : margin - extent.least.y)};
    width = int(origin.x + extent.most.x + margin);
    height = int(origin.y + extent.most.y + margin);
    toSamples = Scaled({float(view.samples), float(view.samples), 1}) * Moved(origin) * toPixels;
    fromSamples = toSamples.Inverse();
  }

  void Look() {
    samples = Raster<Sample>(width * view.samples, height * view.samples);
    for (const Solid& solid : solids)
      Scan(solid.form, toSamples, samples.width, samples.height,
           [&](int x, int y, float depth, const uint32_t* corners, Vec3 shares) {
             // Keeps the surface nearest the eye. Scan may hit one sample from two triangles, and
             // depths that tie within 0.0001 go to the later one.
             if (depth < samples(x, y).depth - 1e-4f) return;
             const auto normal = [&](int i) { return solid.form.corners[corners[i]].normal; };
             samples(x, y) = {&solid, depth, normal(0) * shares.x + normal(1) * shares.y + normal(2) * shares.z};
           });
  }

  Vec3 PointOf(int x, int y, float depth) const { return fromSamples.Point({x + 0.5f, y + 0.5f, depth}); }

  bool Shows(Vec3 point, float bleed) const {
    const auto& crop = view.crop;
    return !crop || Rect{crop->x - bleed, crop->y - bleed, crop->width + 2 * bleed, crop->height + 2 * bleed}.Contains(
                        point.XY());
  }

  // Both ends are rounded alike and the right one is left out, so with no bleed, strips that share
  // an end neither overlap nor leave a gap.
  bool Shows(int column, int bleed) const {
    const auto end = [this](float cells) { return int(std::lround(origin.x + cells * view.pixelsPerCell)); };
    return !view.sides || (column >= end(view.sides->x) - bleed && column < end(view.sides->y) + bleed);
  }

  // The nearest of the other solids close by, if its outline falls on this sample.
  const Sample* LineAt(int x, int y) const {
    const Sample *own = &samples(x, y), *found = nullptr;
    for (const auto& [right, up] : around) {
      if (!samples.Has(x + right, y + up)) continue;
      const Sample& other = samples(x + right, y + up);
      if (other.solid == own->solid || !other.solid || !other.solid->hasLine) continue;
      // Where two meet, the line belongs to the one that stands out of the other's skin.
      const Vec3 step = PointOf(x + right, y + up, other.depth) - PointOf(x, y, own->depth);
      const bool joined = view.joinsLikeColors && own->solid && own->solid->color == other.solid->color;
      // An empty sample takes the line of whichever solid was found. Otherwise, past a gap of 0.06
      // cells, the line goes to the solid nearer the eye. Within the gap it goes to the later one
      // in memory, so that two neighbours do not both draw it, unless that one sinks more than
      // 0.02 cells under this sample's skin. Joined solids get no line within their gap, which is
      // a narrower 0.035.
      const bool inFront =
          !own->solid || (std::abs(other.depth - own->depth) > (joined ? 0.035f : 0.06f)
                              ? other.depth > own->depth
                              : !joined && other.solid > own->solid && Dot(step, own->normal) > -0.02f);
      if (inFront && (!found || other.depth > found->depth)) found = &other;
    }
    return found;
  }

  // Works in the directions of the picture: light comes from the upper left whatever view.sun is,
  // and the sun acts through shadow alone. For a unit normal, light stays between about -0.76 and
  // 0.76.
  Color Lit(const Solid& solid, Color color, Vec3 normal, float shadow) const {
    const float right = Dot(normal, eye.x), up = Dot(normal, eye.y), facing = Dot(normal, eye.z);
    if (solid.glows) return Lerp(color, {1, 0.97f, 0.72f}, 0.72f * Ramp(0.6f, 1.05f, facing));
    const float light = 0.62f * up - 0.42f * right + 0.12f * facing;
    if (solid.isLeaves) {
      const Color deep = color * (color.g > color.r ? Color{0.5f, 0.66f, 0.72f} : Color{0.84f, 0.62f, 0.72f});
      color = Lerp(color, {1, 0.97f, 0.62f}, 0.42f * Ramp(0.25f, 0.8f, light));
      return Lerp(color, deep, Clamp01(0.85f * Ramp(0.25f, -0.5f, light) + 0.55f * shadow));
    }
    if (solid.isSkin)
      return Shaded(Lighter(color, 0.16f * Ramp(0.2f, 0.7f, light)), 0.36f * Ramp(-0.1f, -0.6f, light) + 0.3f * shadow);
    color = Shaded(Lighter(color, 0.2f * Ramp(0.15f, 0.65f, light)), 0.62f * Ramp(0, -1, light) + 0.5f * shadow);
    // The three factors form a unit vector, so the gleam begins about 26 degrees away from it and
    // is full at about 8.
    const float gleam = Ramp(0.9f, 0.99f, -0.26f * right + 0.42f * up + 0.87f * facing);
    return Lighter(color, gleam * (1 - shadow) * (solid.isWorn ? 0.1f : 0.3f));
  }

  // Averages the samples of one pixel. Empty ones add nothing but still count, so an edge that
  // covers one sample of four gets a quarter of the cover.
  void PaintPixel(int column, int row, Coat& coat, Coat& shine) const {
    const float count = view.samples * view.samples, pixel = 1 / view.pixelsPerCell;
    const Solid* last = nullptr;  // the samples of a pixel share their shadow
    float shadow = 0;
    for (int y = row * view.samples; y < (row + 1) * view.samples; ++y)
      for (int x = column * view.samples; x < (column + 1) * view.samples; ++x) {
        const Sample &sample = samples(x, y), *line = LineAt(x, y);
        if (!sample.solid && !line) continue;
        const Vec3 point = PointOf(x, y, (line ? *line : sample).depth), normal = sample.normal.Normalized();
        if (!Shows(point, 2.2f * pixel)) continue;
        Coat found;
        if (const Solid* solid = sample.solid) {
          const Vec3 own = PointOf(x, y, sample.depth);
          // Looked up again when the solid differs from that of the last filled sample, so a pixel
          // within one solid costs a single lookup.
          if (std::exchange(last, solid) != solid) shadow = sky.ShadowAt(own, normal);
          found = Coat::Of(Lit(*solid, solid->ColorAt(own, normal, pixel), normal, shadow), 1);
          if (solid->glows) shine += Coat::Of(Lerp(solid->color, {1, 0.9f, 0.45f}, 0.6f), 1 / count);
        }
        if (line) found = Coat::Of(LineOf(line->solid->color), sample.solid ? 0.62f : 0.85f).Over(found);
        coat += found / count;
      }
  }

  void LayShadow(Raster<Coat>& coats) const {
    constexpr int Coarse = 3;
    const auto groundAt = [&](int x, int y) {
      const Vec3 point = PointOf(x * view.samples, y * view.samples, 0);
      return point - view.toEye * (point.z / view.toEye.z);
    };
    Raster<float> cast(width, height), foot(width, height);
    for (int y = 0; y < height && view.shadow == View::Shadow::Cast; ++y)
      for (int x = 0; x < width; ++x)
        cast(x, y) = x % Coarse || y % Coarse ? cast(x - x % Coarse, y - y % Coarse) : sky.SunlessAt(groundAt(x, y));
    Matrix fromBelow = Moved(origin) * view.ToPixels();
    // Height no longer shifts a point in the picture but becomes its depth: the solid is pressed
    // flat onto the ground beneath it, and Scan reports how high each spot was.
    fromBelow.x.z = fromBelow.y.z = 0;
    fromBelow.z = {0, 0, 1};
    for (const Solid& solid : solids) {
      Form underside = solid.form;
      // Reversing the whole list also reverses the winding of each triangle, so Scan keeps the
      // faces that look down.
      std::ranges::reverse(underside.triangles);
      Scan(underside, fromBelow, width, height,
           [&](int x, int y, float above, auto, auto) { foot(x, y) = std::max(foot(x, y), Ramp(0.4f, 0, above)); });
    }
    Blur(cast, 5);
    Blur(foot, view.shadow == View::Shadow::Cast ? 5 : 12);
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        if (Shows(groundAt(x, y), 0) && Shows(x, 0))
          coats(x, y) =
              coats(x, y).Over(Coat::Of(Plum, 0.27f * Ramp(0.08f, 0.7f, cast(x, y)) + 0.2f * Clamp01(foot(x, y) * 2)));
  }

  Painting Trimmed(const Raster<Coat>& coats) const {
    Extent shown;
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        if (coats(x, y).cover > 0.008f && Shows(x, 2)) shown.Add(Vec3(x, y));
    if (shown.least.x > shown.most.x) shown.Add(Vec3());
    // Columns 3 to 7 make a width of 5, hence the added 1. When nothing shows, the one point put
    // in above leaves a single pixel.
    const Vec2 size = shown.most - shown.least + Vec2{1, 1};
    const auto texture = std::make_shared<Texture>(int(size.x), int(size.y));
    auto pixel = texture->Change().begin();
    for (int y = int(shown.least.y); y <= shown.most.y; ++y)
      for (int x = int(shown.least.x); x <= shown.most.x; ++x) *pixel++ = coats(x, y).ToPixel();
    return {texture, origin - shown.least};
  }

  const Solids& solids;
  const View& view;
  const Sky sky;
  const Matrix eye;  // to the right, up, and toward the eye
  // Set before the constructor's body runs, where Frame needs it for the margin.
  const bool shines = std::ranges::any_of(solids, &Solid::glows);
  std::vector<std::pair<int, int>> around;  // the steps to the samples that an outline reaches
  int width = 0, height = 0;
  Vec2 origin;
  Matrix toSamples, fromSamples;
  Raster<Sample> samples{0, 0};
};

}  // namespace

Matrix View::ToPixels() const { return Scaled({pixelsPerCell, pixelsPerCell, 1}) * Pointing(toEye).Inverse(); }

Painting Paint(const Solids& solids, const View& view) { return Painter(solids, view).Finish(); }

}  // namespace lumora::art
