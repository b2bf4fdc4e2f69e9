#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/view/effects/effects.h"

// Bombs of the boosters fall on one piece. What they destroy leaves the board by itself.
namespace lumora {

struct SuperGlintBombDropEffect final : PlainEffectView<SuperGlintBombDropEffect> {
  static constexpr const char* POOL_KEY = "SuperGlintBombDropEffect";
  void CheckContent(ContentCheck& check) const override;
};
struct SuperGlintChipBombedEffect final : PlainEffectView<SuperGlintChipBombedEffect> {
  static constexpr const char* POOL_KEY = "SuperGlintChipBombedEffect";
  void CheckContent(ContentCheck& check) const override;
};
struct SuperGlintChipDestroyedInBlastwaveEffect final : PlainEffectView<SuperGlintChipDestroyedInBlastwaveEffect> {
  static constexpr const char* POOL_KEY = "SuperGlintChipDestroyedInBlastwaveEffect";
  void CheckContent(ContentCheck& check) const override;
};
struct BombStardustTileView final : PlainEffectView<BombStardustTileView> {
  static constexpr const char* POOL_KEY = "BombStardustTile";
};

class BombDropEffectView final : public PlainEffectView<BombDropEffectView> {
 public:
  static constexpr const char* POOL_KEY = "BombDropEffect";
  void Explode();
  void CheckContent(ContentCheck& check) const override;
  void Describe(Fields& fields) override { fields("animator", animator); }

 private:
  Ref<Animator> animator;
};

class SuperGlintBombStar final : public PlainEffectView<SuperGlintBombStar> {
 public:
  static constexpr const char* POOL_KEY = "SuperGlintBombStar";
  void SwapColorsAndMaterials(puzzle::ChipMatching colour);
  void CheckContent(ContentCheck& check) const override;
  void Describe(Fields& fields) override;

 private:
  std::vector<Ref<ChipFXcolorSwapper>> colorSwappers;
  std::vector<Ref<ChipFXmaterialSwapper>> materialSwappers;
};

// It explodes, sends a star to every other piece of the same colour, and each of them goes up in a wave.
class PlaySuperGlintBombDropAnimation final : public Animation<puzzle::SuperGlintBombDropResult> {
 public:
  using Rules = puzzle::SuperGlintBombComponent;
  static constexpr double detonationTime = Rules::detonationTime / 1000.0, explosionDuration = 0.73;  // seconds
  static constexpr double starFlightTime = Rules::starFlightTime / 1000.0;
  static constexpr double starEffectDuration = 0.6, starEffectFadeInOutDuration = 0.1;
  static constexpr double blastwaveDesctructionEffecDuration = Rules::blastwaveDesctructionEffecDuration / 1000.0;

 private:
  void Play(const puzzle::SuperGlintBombDropResult& drop, const Cue& cue) override;
};

// A bomb that explodes and leaves some stardust. Unused in this game.
struct BombDropResult {
  float ExplodeDelay = 0;  // seconds more than it always takes
  Vec2Int Pos;
};
class PlayBombDropAnimation final : public Animation<BombDropResult> {
 public:
  static constexpr double detonationTime = 1.2, explosionDuration = 1, stardustDuration = 1.1;  // seconds

 private:
  void Play(const BombDropResult& drop, const Cue& cue) override;
};

}  // namespace lumora
