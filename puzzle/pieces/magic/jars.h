#pragma once
#include <array>
#include <functional>
#include <string>

#include "engine/draw/renderers.h"
#include "engine/widgets/text.h"
#include "puzzle/animations/board/destruction.h"
#include "puzzle/features/harvest/jars.h"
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

  // --- the label. It only counts down: a piece may enter long after a later hit.
  void SetScore(int newScore);
  void ShowHit(int newScore);      // 0 shows as nothing
  void ShowEntered(int newScore);  // 0 switches the label off

  void PlayUncorked() { Play("Uncorked"); }
  void PlayChipEnter() { Trigger("PlayChipEnterTrigger"); }
  void PlayCorked() { Play("Corked"); }
  void StartPlayMatchPop() { Play("MatchPop"); }
  void StartPlayCollect() { Play("Collect"); }
  void StartPlayShatter() { Play("Shatter"); }
  void SetSortingLayer(SortingLayer layer);
  void RestoreDefaultSortingLayers();
  Object& Holder() const { return *Owner().FindChild("PIECE"); }  // where pieces wait for their turn

  // --- The rules destroy a full jar before its pieces set out. It stays until all that holds it has let go.
  void Hold() { ++holds; }
  void Release();
  void LeaveWhenReleased(std::function<void()> leave);

  void Describe(Fields& fields) override;
  void Created() override;
  std::string PoolKey() const override { return poolKeyPrefix + POOL_KEY; }
  void OnAddToPool(Object& poolRoot) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::array<Drawable*, 4> Parts() const;  // null where the template has none

  std::string poolKeyPrefix = "Rainbow";
  Ref<SpriteRenderer> jarBody, jarBodyTop, jarCork;
  Ref<Canvas> jarCounter;
  Ref<Text> label;
  std::array<SortingLayer, 4> defaultLayers;
  int score = 0, holds = 0;
  std::function<void()> leaving;
};

// Carries a piece into a jar. The piece sorts as its carrier does: above everything, and at last behind the glass.
class RainbowJarPieceCollectionEffect final : public PlainEffectView<RainbowJarPieceCollectionEffect> {
 public:
  static constexpr const char* POOL_KEY = "RainbowJarPieceCollectionEffect";
  void Intro(Object& piece);
  void FlyToJar() { Animator->Play("Fly to jar"); }
  void EnterJar();

  void Describe(Fields& fields) override { fields("animator", Animator); }
  void CheckContent(ContentCheck& check) const override;

 private:
  Object& Carrier() const { return *Owner().FindChild("PIECE"); }
  Ref<lumora::Animator> Animator;
};

// --- animations

class PlayUpdateRainbowJarLabelAnimation final : public Animation<puzzle::UpdateRainbowJarLabelViewResult> {
  void Play(const puzzle::UpdateRainbowJarLabelViewResult& result, const Cue& cue) override;
};

class RainbowJarUncorkAnimation final : public Animation<puzzle::RainbowJarUncorkAnimationResult> {
  void Play(const puzzle::RainbowJarUncorkAnimationResult& result, const Cue& cue) override;
};

// All pieces of a match fly to the jar together, and enter it one by one.
class NewRainbowJarCollectAnimation final : public Animation<puzzle::RainbowJarCollectChipViewResult> {
  static constexpr double introAnimationLength = 0.2, flyAnimationLength = 0.33;
  static constexpr double pieceEnterDelay = 0.33, enterAnimationLength = 0.16;
  void Play(const puzzle::RainbowJarCollectChipViewResult& result, const Cue& cue) override;
};

class RainbowJarCorkAnimation final : public Animation<puzzle::RainbowJarCorkAnimationResult> {
  static constexpr double corkAnimationDuration = 0.333, scoreAnimationDuration = 0.2;
  void Play(const puzzle::RainbowJarCorkAnimationResult& result, const Cue& cue) override;
};

// It pops, and flies to its goal.
struct DestroyRainbowJarAsTarget final : IDestroySubAnimation {
  bool CanApplyAnimationToChipView(const ChipViewContainer& chip) const override;
  void AddToSequence(const Cue& cue, const puzzle::DestroyChipResult& result, Match3SlotView& slot) override;
};

// It shatters.
struct DestroyRainbowJarAsNotATarget final : IDestroySubAnimation {
  bool CanApplyAnimationToChipView(const ChipViewContainer& chip) const override;
  void AddToSequence(const Cue& cue, const puzzle::DestroyChipResult& result, Match3SlotView& slot) override;
};

}  // namespace lumora
