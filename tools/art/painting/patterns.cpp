/*
 * Works out the colour of a single point on a surface, for laid patterns and for the stains and
 * cracks of wear. Patterned chooses by kind among rows of pieces, uneven patches, shingles,
 * soft-edged stripes and dots. Their unevenness comes from ChanceGrid, which takes its chances
 * from the place of a field in the grid, so neighbouring points agree on their piece without any
 * stored state.
 */
#include "tools/art/painting/patterns.h"

#include "tools/art/painting/tones.h"

namespace lumora::art {
namespace {

float Fraction(float value) { return value - std::floor(value); }

// Chances for the fields of a grid. They come again after the period, so that tiles meet without a seam.
struct ChanceGrid {
  Vec2 field, period;

  // A period of 1 with fields of a third holds 3 of them, so column 4 becomes 1 and -1 becomes 2.
  // A period under half a field does not repeat. For tiles to meet, the period has to be a whole
  // number of fields.
  float At(float column, float row, int which = 0) const {
    const auto wrapped = [](float index, float count) {
      return int(std::floor(count < 0.5f ? index : index - std::floor(index / std::round(count)) * std::round(count)));
    };
    return Chance(wrapped(std::floor(column), period.x / field.x), wrapped(std::floor(row), period.y / field.y), which);
  }
  // Soft hills and valleys, from 0 to 1.
  float Cloud(Vec2 point, int which = 0) const {
    const float x = point.x / field.x, y = point.y / field.y, u = Ramp(0, 1, Fraction(x)), v = Ramp(0, 1, Fraction(y));
    return Lerp(Lerp(At(x, y, which), At(x + 1, y, which), u), Lerp(At(x, y + 1, which), At(x + 1, y + 1, which), u),
                v);
  }
  // Uneven patches, one in each field: how far it is to the nearest border, and the chance of the patch.
  std::pair<float, float> Patch(Vec2 point) const {
    const Vec2 at{point.x / field.x, point.y / field.y};
    float nearest = 9, next = 9, chance = 0;
    for (int i = 0; i < 9; ++i) {
      const float x = std::floor(at.x) + i % 3 - 1, y = std::floor(at.y) + i / 3 - 1;
      const float distance = (Vec2{x + 0.15f + At(x, y, 1) * 0.7f, y + 0.15f + At(x, y, 2) * 0.7f} - at).Length();
      if (distance < nearest) chance = At(x, y);
      // Next comes before nearest, so that the old nearest can move up: 0.5 and 0.8, met by a
      // distance of 0.3, become 0.3 and 0.5. Half their difference, here 0.1 of a field, then
      // stands for the way to the border. The middles are strewn within their fields, so the nine
      // around the point are enough to try.
      next = std::min(next, std::max(nearest, distance));
      nearest = std::min(nearest, distance);
    }
    return {(next - nearest) * field.x / 2, chance};
  }
};

// One of many pieces that are laid side by side: each has a tone of its own, a light rim, and a joint around it.
Color Laid(const Color& color, const Pattern& pattern, float toJoint, float chance, float joint) {
  const Color piece = Toned(color, (chance - 0.45f) * 0.3f + 0.14f * Ramp(joint + 0.025f, joint, toJoint));
  return Lerp(pattern.second, piece, Ramp(joint - 0.005f, joint + 0.005f, toJoint));
}

Color InRows(const Color& color, const Pattern& pattern, Vec2 flat, Vec2 piece, float shift, float joint) {
  // Each row is moved on by shift pieces. A column fraction of 0.9 lies 0.1 from its border; times
  // the width of the piece this is a length, so joints are equally wide both ways.
  const float row = flat.y / piece.y, column = flat.x / piece.x + std::floor(row) * shift;
  const float toJoint =
      std::min((0.5f - std::abs(Fraction(column) - 0.5f)) * piece.x, (0.5f - std::abs(Fraction(row) - 0.5f)) * piece.y);
  const ChanceGrid chances{piece, pattern.period};
  return Laid(color, pattern, toJoint, chances.At(column, row), joint);
}

Color Shingled(const Color& color, const Pattern& pattern, Vec2 flat) {
  float row = std::floor(flat.y / pattern.size), up = Fraction(flat.y / pattern.size);
  const auto column = [&] { return flat.x / pattern.size + row / 2; };
  const float across = Fraction(column()) - 0.5f, rim = 0.5f - std::sqrt(0.25f - across * across);
  const float above = up - rim;  // how far above the round lower edge of its row
  // The lower edge is a half circle. At 0.3 from the middle it has risen by 0.5 - 0.4 = 0.1, so a
  // point at 0.05 belongs to the row below. column() then reads the changed row, which is shifted
  // by half a piece.
  if (above < 0) row -= 1;
  const Color piece = Toned(color, (Chance(int(std::floor(column())), int(row)) - 0.4f) * 0.3f);
  if (above > 0) return Lighter(piece, 0.2f * Ramp(0.3f, 0, above));
  return Lerp(piece, pattern.second, Ramp(-0.22f, 0, above));
}

float Striped(float value, float share, float edge) {
  return Ramp(share / 2 + edge, share / 2 - edge, std::abs(Fraction(value) - 0.5f));
}

}  // namespace

Color Patterned(const Color& color, const Pattern& pattern, Vec3 point, Vec2 flat) {
  using enum Pattern::Kind;
  const float size = pattern.size, edge = 0.004f / size;
  const auto second = [&](float share) { return Lerp(color, pattern.second, share); };
  const auto grained = [&](Vec2 field) {
    return Toned(color, (ChanceGrid{field, pattern.period}.Cloud(flat) - 0.5f) * 0.11f);
  };
  switch (pattern.kind) {
    case None:
      break;
    case Planks:
      return InRows(grained({0.5f, 0.04f}), pattern, flat, {2, size}, 1.f / 3, 0.007f);
    case Boards:
      // Moved by 8 in rows 32 high, heights from -8 to 24 fall into one row, so the boards there
      // show no joint across.
      return InRows(grained({0.04f, 0.5f}), pattern, flat + Vec2{0, 8}, {size, 32}, 0, 0.007f);
    case Bricks:
      return InRows(color, pattern, flat, {size * 2, size}, 0.5f, 0.011f);
    case Tiles:
      return InRows(color, pattern, flat, {size, size}, 0, 0.009f);
    case Stones: {
      const auto [toJoint, chance] = ChanceGrid{{size, size}, pattern.period}.Patch(flat);
      return Laid(color, pattern, toJoint, chance, 0.016f);
    }
    case Shingles:
      return Shingled(color, pattern, flat);
    case Checks:
      return second((Striped(flat.x / size, 0.5f, edge) + Striped(flat.y / size, 0.5f, edge)) / 2);
    case Stripes:
      return second(Striped(flat.x / size, 0.5f, edge));
    case Bands:
      return second(Striped(point.z / size, 0.4f, edge));
    case Ribs:
      // Size is a share of a full turn here, so 0.05 makes 20 ribs. It has to divide 1 evenly for
      // the last rib to meet the first.
      return second(Striped(std::atan2(point.y - pattern.axis.y, point.x - pattern.axis.x) / (2 * Pi) / size,
                            size < 0.1f ? 0.5f : 0.14f, 0.04f));
    case Dots: {
      const Vec2 at{Fraction(flat.x / size + std::floor(flat.y / size) / 2) - 0.5f, Fraction(flat.y / size) - 0.5f};
      return second(Ramp(0.17f + edge, 0.17f - edge, at.Length()));
    }
    case Lawn:
      return second(Ramp(0.25f, 0.95f,
                         0.7f * ChanceGrid{{size, size}, pattern.period}.Cloud(flat) +
                             0.3f * ChanceGrid{{size / 3, size / 3}, pattern.period}.Cloud(flat, 1)));
  }
  return color;
}

Color Stained(const Color& color, Vec2 flat, bool dusty, Vec2 period) {
  if (period.x == 1) return color;  // the same stain in every cell would be a pattern
  const ChanceGrid wide{{1 / 3.f, 1 / 3.f}, period}, fine{{0.1f, 0.1f}, period};
  const float rough = fine.Cloud(flat), blot = 0.78f * wide.Cloud(flat) + 0.22f * rough;
  Color found = Shaded(color, 0.2f * Ramp(0.66f, 0.69f, blot));
  if (dusty) found = Lerp(found, {0.87f, 0.84f, 0.83f}, 0.3f * Ramp(0.45f, 0.2f, blot));
  // Cracks open where a cloud of their own rises above 0.62, and follow the borders of patches,
  // bent by the fine cloud. Leaving at 0 spares the search through nine fields and a ramp without
  // length.
  const float width = 0.009f * Ramp(0.62f, 0.85f, wide.Cloud(flat, 3));
  if (width <= 0) return found;
  const float toCrack = wide.Patch(flat + Vec2{rough, -rough} * 0.04f).first;
  return Lerp(found, LineOf(color), 0.75f * Ramp(width, width * 0.4f, toCrack));
}

}  // namespace lumora::art
