#pragma once
#include <array>
#include <string>

#include "engine/draw/renderers.h"
#include "engine/widgets/text.h"
#include "puzzle/view/board/animated_view.h"
#include "puzzle/view/effects/effects.h"

// Rainbow jars and honey jars, and what flies into them.
namespace lumora {

// A jar that collects pieces; its label tells how many it still wants. Rainbow jars and honey jars differ in the
// template alone.
class RainbowJarChipView final : public AnimatedView {
 public:
  static constexpr const char* POOL_KEY = "JarChipView";
  static constexpr const char* animationLayerName = "ChipFlyTargetArea";  // while pieces fly into it

  void SetScore(int score);
  void StartPlayMatchPop() { Play("MatchPop"); }
  void PlayUncorked() { Play("Uncorked"); }
  void PlayCorked() { Play("Corked"); }
  void SetSortingLayer(SortingLayer layer);
  void RestoreDefaultSortingLayers();

  void Describe(Fields& fields) override;
  void Created() override;
  std::string PoolKey() const override { return poolKeyPrefix + POOL_KEY; }
  void CheckContent(ContentCheck& check) const override;

 private:
  std::array<Drawable*, 4> Parts() const;  // null where the template has none

  std::string poolKeyPrefix = "Rainbow";
  Ref<SpriteRenderer> jarBody, jarBodyTop, jarCork;
  Ref<Canvas> jarCounter;
  Ref<Text> label;
  std::array<SortingLayer, 4> defaultLayers;
};

struct RainbowJarPieceCollectionEffect final : PlainEffectView<RainbowJarPieceCollectionEffect> {
  static constexpr const char* POOL_KEY = "RainbowJarPieceCollectionEffect";
  Ref<lumora::Animator> Animator;
  void Describe(Fields& fields) override { fields("animator", Animator); }
};

}  // namespace lumora
