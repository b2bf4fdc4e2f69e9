#pragma once
#include <string>
#include <vector>

#include "engine/geometry/curve.h"
#include "engine/widgets/pointer.h"
#include "story/ui/mission_bubbles/cost_element.h"

namespace lumora {

class Button;
class Camera;
class MapObject;
struct ILocalizationManager;

// The bubble over a map object that offers a mission. Its animator follows "ShowBubble", "HasEnoughResources" and
// "JustBecameAffordable"; the clip of the trigger "StartMission" has to call OnStartMissionAnimationComplete.
class MapObjectBubbleView final : public Component, public IPointerDrag {
 public:
  Event<MapObjectBubbleView&> OnCLick;  // on it or on its object
  bool TimerPaused = false;

  void Initialize(BubbleData data, MapObject& target, const std::string& destinationName);
  const BubbleData& DataEntity() const { return dataEntity; }
  void UpdateView();
  void OnStart();  // plays the animation with which its mission starts
  bool IsStarting() const { return startMissionAnimationIsActive; }
  Rect PlaceOnScreen() const;  // of all of it, also while it swells

  void OnBubbleClick();
  void OnStartMissionAnimationComplete() { startMissionAnimationIsActive = false; }
  void OnJustBecameAffordableAnimationComplete() { SetJustBecameAffordable(false); }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Update() override;
  void Drag(const Pointer&) override { dragStarted = true; }
  void DragEnd(const Pointer&) override { dragStarted = false; }

 private:
  void SetJustBecameAffordable(bool just);
  void UpdateCost();
  void UpdateBubbleAnimations();
  void UpdatePosition();
  void UpdateMapObjectAnimation();
  void UpdateTimerText();

  bool showAvailableAmount = false, colorizeMissingAmount = false;
  Ref<Animator> mapObjectBubbleAnimator;
  std::vector<MapObjectBubbleViewCostElements> costElements;
  Ref<Button> hitArea;
  Ref<Text> timerText;   // both may be left out
  Ref<Object> freeMark;  // shows for a mission that costs nothing

  std::shared_ptr<ILocalizationManager> localization;
  BubbleData dataEntity;
  Ref<MapObject> targetObject;
  MapObjectBubbleState bubbleStateLast = MapObjectBubbleState::Locked;
  int mapObjectAnimation = 0;
  bool missionStarted = false, startMissionAnimationIsActive = false, justBecameAffordable = false, dragStarted = false;
};

struct ScalerOnCameraSizeData : Asset {
  Curve ScaleCurve;  // over the camera's orthographic size; without keys it is 1
  float ScaleModifier = 1;
  void Describe(Fields& fields) override;
};

// Scales its object with the zoom of the main camera.
class ScalerOnCameraSize final : public Component {
 public:
  void Describe(Fields& fields) override { fields("scalerData", scalerData); }
  void Created() override;
  void LateUpdate() override;

 private:
  std::shared_ptr<ScalerOnCameraSizeData> scalerData;
  Ref<Camera> camera;
  float lastProcessedSize = -1;
};

}  // namespace lumora
