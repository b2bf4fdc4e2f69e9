/*
 * Declares the pooled arrow view, one template for each direction, and the animation that sends it
 * across the board.
 */
#pragma once
#include "engine/draw/renderers.h"
#include "puzzle/animations/animation.h"
#include "puzzle/features/magic/enchant_lines.h"
#include "puzzle/view/board/animated_view.h"

// The arrow of light that enchants a row or a column.
namespace lumora {

class ParticleSystem;

// Key() reads this by the number of the direction, so the order here must be that of the enum.
template <>
inline constexpr std::string_view EnumNames<puzzle::EnchantedLine::Direction>[] = {"Top", "Bottom", "Left", "Right"};

class EnchancedArrowView final : public AnimatedView {
 public:
  static std::string Key(puzzle::EnchantedLine::Direction direction);
  // Inactive children count too, because the fades are set up while the arrow is still hidden.
  SpriteRenderer& ArrowRenderer() const { return *Arrow->InChildren<SpriteRenderer>(Include::Inactive); }
  SpriteRenderer& GlowRenderer() const { return *glowContainer->InChildren<SpriteRenderer>(Include::Inactive); }
  void SetVisible(bool isVisible);

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return Key(currentDirection); }
  void CheckContent(ContentCheck& check) const override;

  Ref<Object> Arrow, glowContainer;  // the glow is one cell long, and ends at the arrow
  Ref<ParticleSystem> sparkles;

 private:
  // Set in each template; PoolKey() builds the key from it, which must equal the one Play asks
  // for.
  puzzle::EnchantedLine::Direction currentDirection = puzzle::EnchantedLine::Direction::Top;
};

class PlayEnchancedArrow final : public Animation<puzzle::EnchantedLine> {
  void Play(const puzzle::EnchantedLine& line, const Cue& cue) override;
  static void AnimateArrowBackgroundGlow(EnchancedArrowView& arrow, const Tween& flight, double seconds, Vec3 way);
};

}  // namespace lumora
