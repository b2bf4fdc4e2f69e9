#pragma once
#include <memory>
#include <optional>

#include "engine/animation/animator.h"
#include "engine/widgets/canvas.h"
#include "framework/contracts/callbacks.h"
#include "modules/tutorial_engine/element_placement.h"

namespace lumora {

// Carries the elements of a tutorial and keeps the player's taps from what lies below, with an Image on its own object.
class MapTutorialCanvas final : public Component {
 public:
  Event<Vec2> OnClick;  // where a finger was lifted
  Event<> OnFrame;      // once everything else has moved

  void Describe(Fields&) override {}
  void Update() override;
  void LateUpdate() override { OnFrame.Fire(); }
};

// One thing that a step shows.
class MapTutorialBehaviourElement : public Component {
 public:
  void Place(std::unique_ptr<BaseElementPlacementHandler> handler);
  virtual void UpdatePosition();
  bool TargetWasUpdated() { return placement && placement->TargetWasUpdated(); }

  // Each calls back when the element has come or gone.
  virtual void OnStepStarted(Callback callback) { Call(callback); }
  virtual void OnStepFinished(Callback callback) { Call(callback); }

  void Describe(Fields&) override {}

 protected:
  std::unique_ptr<BaseElementPlacementHandler> placement;
};

// Comes and goes with the states "Open" and "Close" of its animator, as far as it has them.
class MapTutorialAnimatorElement : public MapTutorialBehaviourElement {
 public:
  void OnStepStarted(Callback callback) override { InvokeAfterAnimation("Open", std::move(callback)); }
  void OnStepFinished(Callback callback) override { InvokeAfterAnimation("Close", std::move(callback)); }

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void InvokeAfterAnimation(AnimatorId state, Callback callback);
  Ref<Animator> animator;
};

// Goes around what it stands on, whatever its size.
class MapTutorialFrame final : public MapTutorialAnimatorElement {
 public:
  void UpdatePosition() override;
  void Describe(Fields& fields) override;

 private:
  float margin = 24;
};

// Stands where it is told unless it would hide a frame: then above or below that, where there is more room. It never
// leaves the screen.
class MapTutorialSpeech final : public MapTutorialAnimatorElement {
 public:
  void UpdatePosition() override;
  void Describe(Fields& fields) override;

 private:
  float distance = 36;
};

// Darkens the whole screen around its rectangle, whose corners are round and whose edge is soft.
class WindowShade final : public Graphic {
 public:
  WindowShade() { takesTouches = false; }
  void Describe(Fields& fields) override;
  void Draw(DrawList& list, const Color& shade, float scale) override;

 private:
  float radius = 60, softness = 12;
};

}  // namespace lumora
