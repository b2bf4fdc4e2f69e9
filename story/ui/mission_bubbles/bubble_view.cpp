/*
 * Shows a bubble over its map object and keeps it in step with a BubbleData that it shares with
 * others. Initialize has to come first, since UpdateView reads the data unchecked, while the
 * frame's Update waits for it. UpdateView carries changed data to the costs, both animators and
 * the timer; Update only advances the cost elements, follows the object and counts down.
 * Separately, ScalerOnCameraSize sizes an object by the camera's zoom.
 */
#include "story/ui/mission_bubbles/bubble_view.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/views.h"
#include "framework/views/move_along_curve.h"
#include "framework/views/ui_utils.h"
#include "story/map/objects/map_object.h"

namespace lumora {

void MapObjectBubbleView::Describe(Fields& fields) {
  fields("showAvailableAmount", showAvailableAmount);
  fields("colorizeMissingAmount", colorizeMissingAmount);
  fields("mapObjectBubbleAnimator", mapObjectBubbleAnimator);
  fields("costElements", costElements);
  fields("hitArea", hitArea);
  fields("timerText", timerText);
  fields("freeMark", freeMark);
  fields.Operation("OnStartMissionAnimationComplete", &MapObjectBubbleView::OnStartMissionAnimationComplete);
  fields.Operation("OnJustBecameAffordableAnimationComplete",
                   &MapObjectBubbleView::OnJustBecameAffordableAnimationComplete);
}

void MapObjectBubbleView::Inject(Injector& needs) { needs(localization); }

void MapObjectBubbleView::CheckContent(ContentCheck& check) const {
  if (!mapObjectBubbleAnimator || !hitArea) check.Refuse(*this, "a mapObjectBubbleAnimator and a hitArea are needed");
  if (const auto* touches = Owner().Get<InteractionSettingsComponent>(); !touches || touches->blocksOtherInteraction)
    check.Refuse(*this, "without an InteractionSettingsComponent that lets touches through, no drag can begin on it");
  check.MustSay(*this, "StartMission");
  check.MustCall(*this, "OnStartMissionAnimationComplete");
}

void MapObjectBubbleView::Initialize(BubbleData data, MapObject& target, const std::string& destinationName) {
  dataEntity = std::move(data);
  targetObject = target;
  // Taken over before the first UpdateView, so that the initial state never looks like a step
  // back.
  bubbleStateLast = dataEntity->State;
  Owner().name = "MapObjectBubble_" + target.Owner().name;
  // A destination on an inactive child counts too; only if there is none does the bubble itself
  // become one.
  auto* const destination = Owner().InChildren<MoveAlongCurveDestination>(Include::Inactive);
  (destination ? *destination : Owner().Add<MoveAlongCurveDestination>()).DestinationName = destinationName;
  target.model.availableForInteraction = true;
  // Both clicks end in OnCLick, but only the one on the hit area passes the drag filter of
  // OnBubbleClick.
  Keep(target.OnCLick.On([this] { OnCLick.Fire(*this); }));
  Keep(hitArea->onClick.On([this] { OnBubbleClick(); }));
  UpdateView();
}

void MapObjectBubbleView::UpdateView() {
  UpdateCost();
  UpdateBubbleAnimations();
  UpdatePosition();
  UpdateMapObjectAnimation();
  UpdateTimerText();
  // Stored last, because UpdateMapObjectAnimation still compares with the state before.
  bubbleStateLast = dataEntity->State;
}

void MapObjectBubbleView::Update() {
  if (!dataEntity) return;
  // The flag set here stays until the animator's clip calls
  // OnJustBecameAffordableAnimationComplete.
  for (auto& element : costElements)
    if (element.Advance(static_cast<float>(GetWorld().clock.delta))) SetJustBecameAffordable(true);
  UpdatePosition();
  UpdateTimerText();
}

void MapObjectBubbleView::OnBubbleClick() {
  // Swallows the click that belongs to a drag and clears the mark, so the next click counts again.
  if (!std::exchange(dragStarted, false)) OnCLick.Fire(*this);
}

void MapObjectBubbleView::OnStart() {
  // Never reset, which keeps a mission that is not repeatable from showing its bubble again. The
  // trigger is set once, even if this is called again while the animation runs.
  missionStarted = true;
  if (!std::exchange(startMissionAnimationIsActive, true)) mapObjectBubbleAnimator->SetTrigger("StartMission");
}

Rect MapObjectBubbleView::PlaceOnScreen() const {
  const Ref<Camera> camera = Camera::Main(GetWorld());
  const Vec2 size = hitArea->Owner().GetPlace().size * Owner().LocalScale().XY();
  // The position is the middle of the lower edge: at (10, 5) a size of 2 by 3 reaches from 9 to 11
  // and from 5 to 8 before it is projected.
  const Vec2 low = camera->WorldToScreen(Owner().Position() - Vec3{size.x / 2, 0});
  return Rect::Between(low, camera->WorldToScreen(Owner().Position() + Vec3{size.x / 2, size.y}));
}

void MapObjectBubbleView::SetJustBecameAffordable(bool just) {
  justBecameAffordable = just;
  UpdateBubbleAnimations();
}

void MapObjectBubbleView::UpdateCost() {
  const auto& lines = dataEntity->ResourceRequirements;
  if (freeMark) freeMark->SetActive(lines.empty());
  for (size_t i = 0; i < costElements.size(); ++i) {
    // Elements left over are reset: with three elements and two lines, the third one.
    if (i >= lines.size()) {
      costElements[i].Reset();
    } else {
      costElements[i].Initialize(showAvailableAmount, colorizeMissingAmount);
      costElements[i].Set(lines[i]);
    }
  }
}

void MapObjectBubbleView::UpdateBubbleAnimations() {
  const bool shows = dataEntity->IsOffered() && (!missionStarted || dataEntity->InfoEntity->Repeatable);
  // Affordability is held back while a cost element is still animating, even if the amounts
  // already suffice.
  const bool isAffordable = shows && dataEntity->HasEnoughResources() &&
                            std::ranges::none_of(costElements, &MapObjectBubbleViewCostElements::IsAnimationActive);
  mapObjectBubbleAnimator->SetBool("ShowBubble", shows);
  mapObjectBubbleAnimator->SetBool("HasEnoughResources", isAffordable);
  mapObjectBubbleAnimator->SetBool("JustBecameAffordable", isAffordable && justBecameAffordable);
}

void MapObjectBubbleView::UpdatePosition() {
  if (!targetObject) return;
  const Vec3 place = (targetObject->BubbleTarget ? *targetObject->BubbleTarget : targetObject->Owner()).Position();
  if (Owner().Position() != place) Owner().SetPosition(place);
}

void MapObjectBubbleView::UpdateMapObjectAnimation() {
  if (!targetObject) return;
  // Relies on the enum's order: going from Completed back to Unlocked is a fall from 2 to 1, and
  // the object's animator starts afresh.
  if (dataEntity->State < bubbleStateLast)
    if (auto* animator = targetObject->Owner().InChildren<Animator>()) animator->Rebind();
  if (dataEntity->IsHidden || startMissionAnimationIsActive) return;
  const int number = dataEntity->GetCurrentMapObjectAnimation();
  // A number below 1 leaves the remembered one alone, and an unchanged number is not set again: 2,
  // 0, 2 sets the state once.
  if (number >= 1 && std::exchange(mapObjectAnimation, number) != number) targetObject->SetAnimationState(number);
}

void MapObjectBubbleView::UpdateTimerText() {
  if (TimerPaused || !timerText) return;
  const double now = GetWorld().clock.real, left = dataEntity->AvailableCompleteTime - now;
  // The text is empty outside the window and in its last second. With a window from 100 to 160, at
  // 130 it shows 30 seconds, at 159.5 nothing.
  const bool counts = dataEntity->InfoEntity->Repeatable && dataEntity->AvailableStartTime <= now && left >= 1;
  timerText->text = counts ? UIUtils::TimeSpanToText(std::chrono::duration<double>(left), *localization) : "";
}

void ScalerOnCameraSizeData::Describe(Fields& fields) {
  fields("ScaleCurve", ScaleCurve);
  fields("ScaleModifier", ScaleModifier);
}

void ScalerOnCameraSize::Created() {
  if (scalerData) return;
  ZemblaLogger::LogError("Camera scaler data is null");
  // Only this component goes; its object stays at the scale it has.
  GetWorld().Destroy(*this);
}

void ScalerOnCameraSize::LateUpdate() {
  if (!camera) camera = Camera::Main(GetWorld());
  // The camera is looked for until there is one, and the scale is worked out only when the zoom
  // has changed.
  if (!camera || !scalerData || camera->orthographicSize == lastProcessedSize) return;
  lastProcessedSize = camera->orthographicSize;
  const Curve& curve = scalerData->ScaleCurve;
  // A curve value of 0.5 with a modifier of 2 gives a scale of 1.
  const float scale = (curve.keys.empty() ? 1 : curve.At(lastProcessedSize)) * scalerData->ScaleModifier;
  Owner().SetLocalScale({scale, scale, scale});
}

}  // namespace lumora
