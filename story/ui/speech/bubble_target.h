#pragma once
#include <deque>

#include "base/interface.h"
#include "engine/objects/object.h"
#include "story/ui/speech/bubble_parameters.h"

namespace lumora {

// What a speech bubble stands over. Places are pixels of the screen.
struct IBubbleTarget : Interface {
  virtual void SetupTarget(const BubblePlacement& placement) = 0;
  virtual Vec2 GetTargetScreenPosition() = 0;      // where the bubble wants to be; ask once a frame
  virtual Vec2 GetRealTargetScreenPosition() = 0;  // where its tail points
  Event<> OnTargetDestroyed;
};

// On the top object of a person; "bubbleTransform" is an object just above the head.
class BubbleTarget final : public Component, public IBubbleTarget {
 public:
  void SetTargetTransform(Object* anchor);

  void SetupTarget(const BubblePlacement& given) override;
  Vec2 GetTargetScreenPosition() override;
  Vec2 GetRealTargetScreenPosition() override;

  void Describe(Fields& fields) override;
  void Destroyed() override { OnTargetDestroyed.Fire(); }
  void Quit() override { isApplicationQuit = true; }

 private:
  Vec3 Anchor() const;
  Vec3 Wanted() const;
  Vec3 Smoothed(Vec3 now);
  Vec2 OnScreen(Vec3 point) const;

  Ref<Object> bubbleTransform;
  BubblePlacement placement;
  Vec3 startWorldPosition;
  std::deque<Vec3> positionHistory;
  bool isApplicationQuit = false;
};

}  // namespace lumora
