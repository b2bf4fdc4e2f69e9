/*
 * Chooses whether an object shows its inside, its outside or its editor view, and fades between
 * the first two. Views list their render models under states; Process compares the wanted state
 * with the current one, Enter switches, Crossfade moves the alphas, and Refresh writes a whole
 * state anew. The object's updates only set a flag and wake the machine, so the switch itself
 * happens in Process.
 */
#include "story/map/objects/views/outdoor_state_machine.h"

#include <algorithm>

#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "story/groundwork/game_config.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/objects/views/base_object_view.h"

namespace lumora {

void OutdoorStateMachine::Initialize(IServices& services, UpgradableMapObject& object) {
  appServices = &services;
  uObject = object;
  const auto look = [this] {
    isShownFromOutside = uObject->IsUpgradableObjectShownFromOutside();
    SetProcessingIsActive(true);
  };
  updates = object.OnUpdate.On(look);
  // Called once directly, because the object may not report an update for a long time.
  look();
}

// Only the address is stored, so a model must stay where it is for as long as it is listed. A
// world that is not playing processes at once, which makes the addition visible in the editor.
void OutdoorStateMachine::AddRenderer(ObjectViewState state, IViewRenderModel& model) {
  if (!std::ranges::count(Under(state), &model)) Under(state).push_back(&model);
  if (uObject && !uObject->GetWorld().isPlaying) Process();
}

void OutdoorStateMachine::RemoveRenderer(ObjectViewState state, const IViewRenderModel& model) {
  std::erase(Under(state), &model);
}

// It rests while there is nothing to fade; what the object tells of itself wakes it.
void OutdoorStateMachine::Process() {
  using enum ObjectViewState;
  if (!uObject) return;
  const ObjectViewState wanted = !uObject->GetWorld().isPlaying ? Editor : isShownFromOutside ? Outdoor : Indoor;
  // Returning to the inside waits until the outside has faded to nothing, since Crossfade returns
  // true until then. With a transition time of 1 and steps of 0.25, closing gives the alphas 0.25,
  // 0.5, 0.75 and 1, and then the machine rests.
  if (currentStateType == Outdoor && Crossfade()) return SetProcessingIsActive(!isShownFromOutside || outsideAlpha < 1);
  if (currentStateType != wanted) return Enter(wanted);
  // The preview mode is polled, so the machine does not rest in the editor state.
  if (currentStateType == Editor && uObject->IsOutdoorPreviewMode() != outdoorPreviewModeLast) Refresh();
  if (currentStateType == Indoor) SetProcessingIsActive(false);
}

void OutdoorStateMachine::SkipCrossfade() {
  if (!uObject || !isShownFromOutside) return;
  // Enter sets the transition time and resets the progress to 0, so the progress can be moved to
  // the end only after it.
  if (currentStateType != ObjectViewState::Outdoor) Enter(ObjectViewState::Outdoor);
  outsideProgressValue = transitionTime;
  Crossfade();
}

void OutdoorStateMachine::Enter(ObjectViewState state) {
  using enum ObjectViewState;
  // Must be tested before the state is overwritten.
  if (currentStateType == Outdoor) uObject->GetView().DestroyOutsideView();
  currentStateType = state;
  if (state == Outdoor) {
    transitionTime = GameConfigOf(appServices).outdoorIndoorTransitionTime;
    // The progress is divided by this time, so it must not be 0.
    if (transitionTime <= 0) transitionTime = 0.01f;
    outsideProgressValue = outsideAlpha = 0;
    isIndoorRendererVisible = true;
    // The view may make its outside renderer in this call, so the alphas are set afterwards.
    uObject->GetView().PlayOutsideView();
    SetAlpha(Outdoor, 0), SetAlpha(Default, 0), SetAlpha(Indoor, 1);
  }
  Refresh();
  OnStateChangedAction.Fire(state);
}

// It waits for all pictures of the outside: a house that closes has its roof from the first.
bool OutdoorStateMachine::Crossfade() {
  World& world = uObject->GetWorld();
  const float seconds = world.Use<Drawing>().IsWhole() ? world.clock.delta : 0;
  // Both directions use the same progress, so a change of mind at 0.6 fades back from 0.6 without
  // a jump.
  outsideProgressValue =
      std::clamp(outsideProgressValue + (isShownFromOutside ? seconds : -seconds), 0.f, transitionTime);
  UpdateOutsideValue();
  // The inside models are told only when the outside becomes fully opaque or stops being so, and
  // not on each step.
  if (std::exchange(isIndoorRendererVisible, outsideAlpha < 1) != (outsideAlpha < 1))
    Show(ObjectViewState::Indoor, isIndoorRendererVisible ? ObjectViewState::Indoor : ObjectViewState::Outdoor);
  return outsideAlpha > 0;
}

// Inside and outside always add up to 1: a progress of 0.25 in a time of 1 gives 0.25 outside and
// 0.75 inside.
void OutdoorStateMachine::UpdateOutsideValue() {
  if (std::exchange(outsideAlpha, outsideProgressValue / transitionTime) == outsideAlpha) return;
  SetAlpha(ObjectViewState::Outdoor, outsideAlpha);
  SetAlpha(ObjectViewState::Default, outsideAlpha);
  SetAlpha(ObjectViewState::Indoor, 1 - outsideAlpha);
}

// Depends only on the stored state and alphas, so views call it after any change to their
// renderers.
void OutdoorStateMachine::Refresh() {
  using enum ObjectViewState;
  if (currentStateType == Indoor) {
    for (const ObjectViewState entered : {Indoor, IndoorOutdoor, Outdoor, Default}) Show(entered, Indoor);
    SetAlpha(Outdoor, 0), SetAlpha(Default, 1), SetAlpha(Indoor, 1);
  } else if (currentStateType == Outdoor) {
    for (const ObjectViewState entered : {Outdoor, IndoorOutdoor, Default}) Show(entered, Outdoor);
    Show(Indoor, isIndoorRendererVisible ? Indoor : Outdoor);
    SetAlpha(Outdoor, outsideAlpha), SetAlpha(Default, outsideAlpha), SetAlpha(Indoor, 1 - outsideAlpha);
  } else if (currentStateType == Editor) {
    outdoorPreviewModeLast = uObject->IsOutdoorPreviewMode();
    for (IViewRenderModel* model : Under(Editor)) model->SetEditorViewState(outdoorPreviewModeLast ? Outdoor : Indoor);
    Show(Editor, Editor);
  }
}

// The first state picks the list and the second is what its models are told, so inside models can
// be told that the outside is showing.
void OutdoorStateMachine::Show(ObjectViewState entered, ObjectViewState as) {
  for (IViewRenderModel* model : Under(entered)) model->RefreshView(as);
}

void OutdoorStateMachine::SetAlpha(ObjectViewState entered, float alpha) {
  for (IViewRenderModel* model : Under(entered)) model->PlayEffect(GameConfigModel::ALPHA_PROPERTY_NAME, alpha);
}
}  // namespace lumora
