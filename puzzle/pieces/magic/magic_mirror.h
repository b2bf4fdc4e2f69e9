#pragma once
#include <memory>
#include <vector>

#include "engine/draw/renderers.h"
#include "engine/widgets/text.h"
#include "puzzle/animations/animation.h"
#include "puzzle/features/magic/magic_mirror.h"
#include "puzzle/view/board/animated_view.h"
#include "puzzle/view/board/chip_views.h"

// Magic mirrors, and the bolts between them.
namespace lumora {

// Shows the piece that it wants and how many of them. What is new comes in on renderers of its own; those that are seen
// all the time take it over when it has arrived.
class MagicMirrorView final : public AnimatedViewOf<MagicMirrorView> {
 public:
  static constexpr const char* POOL_KEY = "MagicMirrorView";
  void Activate(puzzle::ChipMatching target);
  void Switch(puzzle::ChipMatching newTarget);
  void Explode() { Trigger("Explode"); }
  void SetInitialCounter(int strength);
  void SetCounter(int strength);  // 0 shows as nothing

  void Describe(Fields& fields) override;
  void OnAddToPool(Object& poolRoot) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::shared_ptr<Sprite> GetSprite(puzzle::ChipMatching colour) const;
  struct ColorSprite {
    puzzle::ChipMatching color = puzzle::ChipMatching::None;
    std::shared_ptr<Sprite> sprite;
    void Describe(Fields& fields);
  };
  std::vector<ColorSprite> sprites;
  Ref<Text> newCounterText, counterText;
  Ref<SpriteRenderer> newPieceRenderer, currentPieceRenderer;
};

// Flies from one mirror to another. Whoever sends it gives it back to the pool.
class MagicMirrorEnergyBoltView final : public PictureViewOf<MagicMirrorEnergyBoltView> {
 public:
  static constexpr const char* POOL_KEY = "MagicMirrorEnergyBoltView";
  void TransferBolt(Vec3 targetPos);
  void OnAddToPool(Object& poolRoot) override;

 private:
  Routine Transfer(Vec3 targetPos);
};

class PlayMagicMirrorActivateAnimation final : public Animation<puzzle::MagicMirrorActivateViewResult> {
  void Play(const puzzle::MagicMirrorActivateViewResult& result, const Cue& cue) override;
};

class PlayMagicMirrorChangeTargetAnimation final : public Animation<puzzle::MagicMirrorChangeTargetViewResult> {
  void Play(const puzzle::MagicMirrorChangeTargetViewResult& result, const Cue& cue) override;
};

// Also takes it off its cell: no other result tells that a mirror is gone.
class PlayMagicMirrorDestroyedAnimation final : public Animation<puzzle::MagicMirrorDestroyedViewResult> {
  static constexpr double explosionAnimTime = 2;
  void Play(const puzzle::MagicMirrorDestroyedViewResult& result, const Cue& cue) override;
};

class PlayTransferMagicMirrorEnergyBoltAnimation final
    : public Animation<puzzle::TransferMagicMirrorEnergyBoltViewResult> {
  void Play(const puzzle::TransferMagicMirrorEnergyBoltViewResult& result, const Cue& cue) override;
};

}  // namespace lumora
