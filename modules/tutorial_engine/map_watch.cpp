/*
 * Tells whether a tutorial step can be done at this moment, and takes the camera to what the step
 * points at. Signals keep a few flags about the map, and StateOf joins them with the open popup
 * and with what lies on the screen, reading all of it afresh on each call. TurnsTo remembers the
 * last view and when it changed, so it has to be called repeatedly to notice that the camera has
 * come to rest.
 */
#include "modules/tutorial_engine/map_watch.h"

#include <algorithm>

#include "engine/device/input.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/services.h"
#include "framework/contracts/story.h"
#include "framework/views/look_first.h"
#include "modules/tutorial_engine/element_placement.h"
#include "modules/tutorial_engine/scene_paths.h"
#include "modules/tutorial_engine/tutorial_steps.h"
#include "story/map/camera/camera_controller.h"
#include "ui/hud/hud_state_machine.h"
#include "ui/hud/hud_view_manager.h"

namespace lumora {
namespace {

// What the player has to reach: what he taps, or else what the elements stand on.
std::vector<std::string> ButtonsOf(const MapTutorialStep& step) {
  // A click condition decides alone: the unblocked buttons count only for steps that end in
  // another way.
  const auto* const click = dynamic_cast<const ClickOnAnyButtonCondition*>(step.EndStepCondition.get());
  return click ? click->SceneObjectsToClick : step.DontBlockedButtonsDuringStep;
}

// Elements with another kind of placement, such as a place on the screen, stand on no object and
// add nothing.
std::vector<std::string> AnchorsOf(const MapTutorialStep& step) {
  std::vector<std::string> anchors;
  for (const TutorialElementInformation& element : step.Elements) {
    if (const auto* rect = dynamic_cast<const ElementRectTransformPlacement*>(element.Placement.get()))
      anchors.push_back(rect->AnchorSceneObject);
    if (const auto* thing = dynamic_cast<const ElementWorldObjectPlacement*>(element.Placement.get()))
      anchors.push_back(thing->AnchorSceneObject);
  }
  return anchors;
}

// The top object counts as below itself, and null is below nothing.
bool IsBelow(const Object* object, const Object& top) {
  while (object && object != &top) object = object->Parent();
  return object != nullptr;
}

bool Shows(const Object* anchor) { return anchor && anchor->IsActive() && anchor->WorldScale().x != 0; }

// Only the centre counts: a thing half beyond the edge is still in sight.
bool IsInSight(const Rect& place, World& world) {
  const Vec2 screen = world.Use<Drawing>().ScreenSize(), middle = place.Center();
  return Rect{0, 0, screen.x, screen.y}.Contains(middle);
}

}  // namespace

void MapWatch::Inject(Injector& needs) {
  needs(container);
  needs(world);
  needs(signalBus);
  needs(missions);
  needs.Optional(popups);
  needs.Optional(preloader);
  On<StartTaskAnimationStarted>([this](auto&) { isPaying = true; });
  On<StartTaskAnimationFinished>([this](auto&) { isPaying = false; });
  On<StartCollectingRewardsSignal>([this](auto&) { isCollecting = true; });
  On<EndCollectingRewardsSignal>([this](auto&) { isCollecting = false; });
  // Leaving ends whatever ran on the map. A flag whose closing signal never came would otherwise
  // keep the map closed after the return.
  On<OnLoadingStartedSignal>([this](auto&) {
    isElsewhere = true;
    isPaying = isCollecting = false;
  });
  On<OnLoadingCompleteSignal>([this](auto& signal) { isElsewhere = !signal.LoadingContextEntity.LeadsToMap(); });
}

BasePopup* MapWatch::Popup() const { return popups ? popups->CurrentOpenedPopup() : nullptr; }

bool MapWatch::IsChoosing() const {
  const auto hud = container->Find<Container>("HudModuleContainer");  // a game may be without one
  return hud && hud->Get<HudStateMachine>()->CurrentStateType() == HudStateStatus::Upgrades;
}

// The preloader is held weakly, and one that is gone counts as not preloading.
bool MapWatch::IsMapOpen() const {
  const auto preloads = preloader.lock();
  return !missions->Running() && !IsChoosing() && !isPaying && !isCollecting && !isElsewhere &&
         !(preloads && preloads->IsPreloading());
}

// Stricter than IsMapOpen: a popup leaves the map open, because a step may point into that popup.
bool MapWatch::IsAtRest() const { return IsMapOpen() && !Popup(); }

// Relies on the order of StepState, with Open lowest and Missing highest. Every anchor must do, so
// the worst counts, but one button is enough, so the best counts. With open anchors, one covered
// button and one open one, the step is open; a missing anchor makes it missing whatever the
// buttons say.
StepState MapWatch::StateOf(const MapTutorialStep& step, const Object& tutorialCanvas) const {
  if (!IsMapOpen()) return StepState::Covered;
  const std::vector<std::string> buttons = ButtonsOf(step), anchors = AnchorsOf(step);
  if (buttons.empty() && anchors.empty()) return Popup() ? StepState::Covered : StepState::Open;
  StepState worst = StepState::Open, best = buttons.empty() ? StepState::Open : StepState::Missing;
  for (const std::string& path : anchors) worst = std::max(worst, StateOfAnchor(FindSceneObjectByPath(*world, path)));
  for (const std::string& path : buttons)
    if (const Object* const button = FindSceneObjectByPath(*world, path); button && button->IsActive())
      best = std::min(best, StateOfButton(*button, tutorialCanvas));
  return std::max(worst, best);
}

StepState MapWatch::StateOfAnchor(const Object* anchor) const {
  if (!Shows(anchor)) return StepState::Missing;
  // While a popup is open, only what belongs to it can be pointed at.
  if (const BasePopup* popup = Popup(); popup && !IsBelow(anchor, popup->Owner())) return StepState::Covered;
  const auto place = PlaceOnScreen(*anchor);
  return place && IsInSight(*place, *world) ? StepState::Open : StepState::Missing;
}

StepState MapWatch::StateOfButton(const Object& button, const Object& tutorialCanvas) const {
  const auto* const control = button.InParents<Control>();
  const auto place = PlaceOnScreen(button);
  if ((control && (!control->IsWorking() || !control->CanInteract())) || !place || place->width < 1)
    return StepState::Missing;
  // Unlike an anchor, a button out of sight is covered and not missing.
  if (!IsInSight(*place, *world)) return StepState::Covered;
  // Finds the nearest object upwards that takes clicks, so a hit on a button's label counts as a
  // hit on the button.
  const auto hears = [](const Object& object) {
    const auto* const click = dynamic_cast<const Component*>(object.InParents<IPointerClick>());
    return click ? &click->Owner() : nullptr;
  };
  for (const UiHit& hit : world->Use<Ui>().HitsAt(place->Center())) {
    // The tutorial's own canvas and the first look lie over the target themselves; without this
    // the step would cover what it asks for. The first other hit decides.
    if (IsBelow(hit.object, tutorialCanvas) || hit.object->Get<FirstLook>()) continue;
    return hears(*hit.object) == hears(button) ? StepState::Open : StepState::Covered;
  }
  return StepState::Covered;
}

// --- the camera

bool MapWatch::TurnsTo(const MapTutorialStep& step) {
  constexpr double Rest = 1;  // seconds, after which a finger that still touches drags nothing
  auto* const camera = world->First<CameraController>();
  const auto place = camera && IsAtRest() ? PlaceOnMap(step) : std::nullopt;
  if (!place) return false;
  const Vec2 view = camera->Owner().Position().XY();
  if (std::exchange(lastView, view) != view) movedAt = world->clock.now;
  const double still = world->clock.now - movedAt;
  // With a finger down, 0.4 seconds of stillness still mean waiting, while 1.2 do not. Without a
  // finger, waiting ends as soon as the view stands still.
  if (still == 0 || (still < Rest && world->Use<Input>().IsDown())) return true;

  const auto* const hud = world->First<HudViewManager>();
  const Rect part = hud ? hud->MapPart() : Rect::Between({}, world->Use<Drawing>().ScreenSize());
  const auto middle = [](const Rect& of) { return Rect::Between(of.Center(), of.Center()); };
  if (part.Contains(place->Min()) && part.Contains(place->Max())) return false;
  // Both rectangles are shrunk to their centres, so the camera aligns the middles and does not try
  // to fit the size.
  camera->BringInto(middle(part), middle(*place));
  return camera->IsTaken();
}

std::optional<Rect> MapWatch::PlaceOnMap(const MapTutorialStep& step) const {
  std::optional<Rect> all;
  for (const std::string& path : AnchorsOf(step)) {
    const Object* const anchor = FindSceneObjectByPath(*world, path);
    // One hidden anchor cancels the journey, as the step could not be shown at its end anyway.
    if (!Shows(anchor)) return {};
    const Canvas* const canvas = Canvas::Topmost(*anchor);
    // Things on a screen canvas do not move with the camera, so they have no say in where it goes.
    if (canvas && canvas->mode != CanvasMode::World) continue;
    const auto place = PlaceOnScreen(*anchor);
    all = all && place ? all->With(*place) : place;
  }
  return all;
}

}  // namespace lumora
