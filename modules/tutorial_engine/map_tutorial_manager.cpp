#include "modules/tutorial_engine/map_tutorial_manager.h"

#include <algorithm>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/draw/drawing.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "engine/widgets/pointer.h"
#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/views/look_first.h"

namespace lumora {

constexpr const char* CanvasTemplate = "MapTutorialCanvas";

void MapTutorialManager::Inject(Injector& needs) {
  needs(container);
  needs(world);
  needs(signalBus);
  needs(profile);
  needs(map);
}

// --- progress

bool MapTutorialManager::IsTutorialCompleted(const std::string& id) {
  return std::ranges::count(profile->GetOrEmpty<TutorialProgressPlayerProfile>()->CompletedTutorials, id) > 0;
}

void MapTutorialManager::ClearTutorialProgress(const std::string& id) {
  auto& completed = profile->GetOrEmpty<TutorialProgressPlayerProfile>()->CompletedTutorials;
  const auto found = std::ranges::find(completed, id);
  if (found == completed.end()) return;
  completed.erase(found);
  profile->Save();
}

void MapTutorialManager::SaveCompletedTutorial() {
  if (IsTutorialCompleted(currentTutorial->TutorialId)) return;
  profile->GetOrEmpty<TutorialProgressPlayerProfile>()->CompletedTutorials.push_back(currentTutorial->TutorialId);
  profile->Save();
}

// --- tutorials

void MapTutorialManager::TryToShowTutorial(const std::string& id) {
  if (TutorialInPlaying() || !isEnabled || IsTutorialCompleted(id)) return;
  const auto tutorials = container->Find<MapTutorials>();
  currentTutorial = tutorials ? tutorials->Find(id) : nullptr;
  if (!currentTutorial) return ZemblaLogger::LogError("MapTutorialManager:: Can't find tutorial \"" + id + "\".");
  InternalShowCurrentTutorial();
}

void MapTutorialManager::InternalShowCurrentTutorial() {
  if (!container->Get<ISceneObjectsCache>()->Get(CanvasTemplate)) return;
  Object& made = InstantiateCached(*container, CanvasTemplate);
  canvas = made.Get<MapTutorialCanvas>();
  if (!canvas) return world->Destroy(made);
  canvasEvents.clear();
  canvasEvents.push_back(canvas->OnClick.On([this](Vec2 position) { OnCanvasClicked(position); }));
  canvasEvents.push_back(canvas->OnFrame.On([this] { OnFrame(); }));
  currentStepIndex = 0;
  state = TutorialState::Playing;
  PlayCurrentStep();
}

bool MapTutorialManager::StopCurrentTutorial() {
  if (!TutorialInPlaying()) return false;
  DestroyCanvasAndResetState();
  currentTutorial = nullptr;
  return true;
}

bool MapTutorialManager::RestartCurrentTutorial() {
  if (!TutorialInPlaying()) return false;
  DestroyCanvasAndResetState();
  InternalShowCurrentTutorial();
  return true;
}

void MapTutorialManager::DestroyCanvasAndResetState() {
  ++stepNumber;
  state = TutorialState::None;
  endStepHandler = nullptr;
  canvasEvents.clear();
  instantiatedElements.clear();  // they are on the canvas
  if (canvas) {
    canvas->Owner().SetActive(false);  // it covers nothing from now on
    world->Destroy(canvas->Owner());
  }
  canvas = nullptr;
  currentStepIndex = 0;
}

// Whatever is wrong with a step, the player can go on.
template <class Work>
void MapTutorialManager::Guard(Work work) {
  try {
    work();
  } catch (const std::exception& error) {
    ZemblaLogger::LogError(error.what());
    StopCurrentTutorial();
  }
}

// --- a step

void MapTutorialManager::PlayCurrentStep() {
  isShown = isEnding = isHandling = false;
  missingFor = 0;
  if (currentStepIndex >= currentTutorial->Steps.size()) {
    SaveCompletedTutorial();
    StopCurrentTutorial();
    return;
  }
  Guard([this] {
    endStepHandler = BaseEndStepConditionChecker::Make(CurrentStep().EndStepCondition, *canvas, signalBus);
    showsFrom = world->clock.now + CurrentStep().WaitForSecondsBeforeStep;
    ShowOrWait(map->StateOf(CurrentStep(), canvas->Owner()));
  });
}

void MapTutorialManager::OnFrame() {
  if (isEnding) return;
  const StepState now = map->StateOf(CurrentStep(), canvas->Owner());
  if (!isShown) return Guard([&] { ShowOrWait(now); });
  now == StepState::Open ? TrackPositions() : HideStep();
}

void MapTutorialManager::ShowOrWait(StepState now) {
  const bool turns = map->TurnsTo(CurrentStep());
  const bool isReady = now == StepState::Open && !turns;
  Block(isReady);
  missingFor = now == StepState::Missing && !turns && map->IsAtRest() ? missingFor + world->clock.delta : 0;
  if (isReady && world->clock.now >= showsFrom) PlayCurrentStepInternal();
  if (missingFor >= Patience) EndStep();
}

void MapTutorialManager::Block(bool blocks) {
  canvas->Owner().Get<Image>()->SetEnabled(blocks && !CurrentStep().otherSettings.EnableAllInput);
}

void MapTutorialManager::PlayCurrentStepInternal() {
  ++stepNumber;
  isShown = true;
  const bool comesByItself = !world->Use<Ui>().IsAnswering();
  if (comesByItself && !CurrentStep().otherSettings.EnableAllInput) LetLookFirst(*world);
  buttonsAvailableForClick.InitialCache(*world, CurrentStep().DontBlockedButtonsDuringStep);
  for (const TutorialElementInformation& information : CurrentStep().Elements) {
    auto handler = BaseElementPlacementHandler::Make(*world, information.Placement);
    Object* const made = information.Template ? &world->Clone(information.Template->Top(), &canvas->Owner()) : nullptr;
    auto* const element = made ? made->Get<MapTutorialBehaviourElement>() : nullptr;
    if (!element) throw std::runtime_error("MapTutorialManager:: an element has no template that can be shown");
    instantiatedElements.push_back(element);
    element->Place(std::move(handler));
  }
  if (instantiatedElements.empty()) return OnOpeningStepFinished();
  const Callback onStarted = InvokeAfterAll([this] { OnOpeningStepFinished(); });
  for (const auto& element : std::vector(instantiatedElements)) element->OnStepStarted(onStarted);
}

Callback MapTutorialManager::InvokeAfterAll(Callback callback) {
  return [this, callback = std::move(callback), step = stepNumber, count = std::make_shared<size_t>(0)] {
    if (step == stepNumber && ++*count == instantiatedElements.size()) callback();
  };
}

void MapTutorialManager::OnOpeningStepFinished() {
  state = TutorialState::WaitForEndStepCondition;
  if (std::exchange(isHandling, true)) return;
  endStepHandler->StartHandling([this, on = canvas] {
    if (on && on == canvas) EndStep();  // what the tap did may have stopped the tutorial
  });
}

// It cannot be done any more, perhaps only for a while.
void MapTutorialManager::HideStep() {
  ++stepNumber;
  isShown = false;
  state = TutorialState::Playing;
  Block(false);
  if (!endStepHandler->WaitsUnseen()) {
    endStepHandler->Dispose();
    isHandling = false;
  }
  for (const auto& element : std::exchange(instantiatedElements, {}))
    element->OnStepFinished([this, element] { world->Destroy(element->Owner()); });
}

void MapTutorialManager::EndStep() {
  endStepHandler->Dispose();
  isEnding = true;
  state = TutorialState::Playing;
  // What the last tap has begun may lead away at once.
  if (++currentStepIndex == currentTutorial->Steps.size()) SaveCompletedTutorial();
  if (instantiatedElements.empty()) return PlayCurrentStep();
  const Callback onFinished = InvokeAfterAll(world->Use<Ui>().Later([this] {
    for (const auto& element : std::exchange(instantiatedElements, {})) world->Destroy(element->Owner());
    PlayCurrentStep();
  }));
  for (const auto& element : std::vector(instantiatedElements)) element->OnStepFinished(onFinished);
}

// --- frame by frame

void MapTutorialManager::OnCanvasClicked(Vec2 position) {
  if (state != TutorialState::WaitForEndStepCondition) return;
  buttonsAvailableForClick.UpdateCacheIfSomeObjectsDoesNotExistAnymore(*world);
  const std::vector<Object*> buttons = buttonsAvailableForClick.SceneObjects();
  if (buttons.empty()) return;
  Ui& ui = world->Use<Ui>();
  for (const UiHit& hit : ui.HitsAt(position))
    if (std::ranges::count(buttons, hit.object)) ui.Tap(*hit.object, position);
}

void MapTutorialManager::TrackPositions() {
  const Camera* const camera = Camera::Main(*world);
  if (!camera) return;
  const View view{camera->Owner().Position(), world->Use<Drawing>().ScreenSize(), camera->orthographicSize};
  const bool hasMoved = std::exchange(lastView, view) != view;
  if (!hasMoved &&
      std::ranges::none_of(instantiatedElements, [](auto& element) { return element->TargetWasUpdated(); }))
    return;
  for (const auto& element : instantiatedElements) element->UpdatePosition();
}

}  // namespace lumora
