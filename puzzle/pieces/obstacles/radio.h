#pragma once
#include <functional>
#include <optional>

#include "engine/objects/bound_event.h"
#include "puzzle/animations/animation.h"
#include "puzzle/features/obstacles/radio.h"
#include "puzzle/view/board/chip_views.h"

// Radios, and the notes that they play.
namespace lumora {

class PathMovementView;

class RadioChipView final : public BaseChipView {
 public:
  static constexpr const char* POOL_KEY = "RadioPoolKey";
  void PlayCollect();
  void Describe(Fields& fields) override { fields("animator", animator); }
  std::string PoolKey() const override { return POOL_KEY; }
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Animator> animator;
};

// Comes out of its radio with an animation of its own, if it has one, and then flies to its goal.
class NoteView final : public IPoolable {
 public:
  static constexpr const char* POOL_KEY = "NotePoolKey";

  // Without a goal it is complete as soon as it is out.
  void PlayFlyAnimation(Vec3 startPosition, std::optional<Vec3> scorePanelPosition, std::function<void()> complete);
  void MoveToScorePanel();  // called by the animation

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return POOL_KEY; }

 private:
  BoundEvent<> StartPlayFlyAnimation, FinishFlyAnimation;
  Ref<Object> movemantObject;
  Ref<PathMovementView> movementHelper;
  std::optional<Vec3> scorePanelPosition;
  std::function<void()> complete;
};

// A note flies to its goal.
class PlayActivateRadioAnimation final : public Animation<puzzle::RadioActivatedViewResult> {
  void Play(const puzzle::RadioActivatedViewResult& radio, const Cue& cue) override;
};

}  // namespace lumora
