/*
 * Takes a map scene from its configurations into play and back to the start. Each call of
 * GameStateMachine::Process lets the current state work and, once that reports itself ready for
 * exit, moves to the first successor that can be activated. The handlers are made once, share one
 * AppServices and are used again on every round. Configuration has to come before play, because
 * PlayGameState reads the game configuration to decide where assets come from. What a state builds
 * in StartState serves its processing until EndState gives it up.
 */
#include "story/shell/game_states.h"

#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "story/groundwork/config_service.h"
#include "story/groundwork/story_assets.h"
#include "story/map/camera/camera_controller.h"
#include "story/map/camera/game_input.h"
#include "story/map/isometric_world.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/people/character_assets.h"
#include "story/missions/story_service.h"
#include "story/shell/app_services.h"
#include "story/shell/editor/story_resources.h"
#include "story/ui/panels/ui_navigation.h"
#include "story/ui/speech/bubble_manager.h"

namespace lumora {

void ConfigGameState::StartState() {
  services->InitializeConfigService();
  // Subscribes before LoadConfigs, so that a load which ends at once is heard too. ProcessState
  // does nothing here, which leaves this callback as the only way out of the state.
  loading = services->Config->OnConfigsLoaded.On([this] { isReadyForExit = true; });
  services->Config->LoadConfigs();
}

// --- editing

void EditorGameState::ProcessState() { isReadyForExit = root.GetWorld().isPlaying; }

void EditorGameState::SetupDefaultPosition() { root.SetLocalPosition({}); }

void EditorGameState::SetupCamera() {
  Camera* camera = Camera::Main(root.GetWorld());
  if (!camera) {
    camera = &root.GetWorld().Create("Main Camera").Add<Camera>();
    camera->Owner().SetPosition({0, 0, -10});
    camera->orthographicSize = 4;
  }
  camera->clears = true;
  // GetOrAdd keeps a repeated setup from giving the camera a second controller.
  camera->Owner().GetOrAdd<CameraController>().SetCurrentCamera(*camera);
}

// --- playing

void PlayGameState::StartState() {
  // A reference, so the default model made below lands in the service itself, and later readers of
  // gameConfig find it as well.
  auto& config = services->Config->gameConfig;
  if (!config) {
    ZemblaLogger::LogError("There is no " + std::string(GameConfigModel::Path));
    config = std::make_shared<GameConfigModel>();
  }
  // Has to be set before StoryInitialize and StartWorld, since both choose their source of assets
  // by it.
  useAssetBundles = config->loadAssetsFromAssetBundles;
  if (services->ReloadProcess) {
    services->ReloadGameServices();
  } else {
    services->InitializeGameServices();
  }
  if (useAssetBundles) services->Assets->PrepareAssets();

  // Made ahead of the story service, which takes the pointer in its constructor.
  inputController = std::make_shared<GameInputController>();
  inputController->Initialize(*services);
  const std::shared_ptr<IStoryService> story = StoryInitialize();
  // Whatever fails, the story has to hear of the map: the loading screen waits for that.
  log::Guarded([this] { StartWorld(); });
  // Runs after StartWorld, so objects that it has added by then are found too. Each injection is
  // guarded by itself: one that throws does not keep the service from the rest.
  for (auto* wanting : root.GetWorld().All<IStoryServiceInjectable>())
    log::Guarded([&] { wanting->InjectServices(story); });
  if (const auto panels = services->UINavigation) {
    panels->OpenHudPanel();
    clicks.push_back(
        inputController->OnObjectClick.On([panels](auto& object) { panels->ProcessClickOnObject(&object); }));
  }
  clicks.push_back(inputController->OnObjectClick.On([](UpgradableMapObject& object) { object.NotifyOnClick(); }));
}

std::shared_ptr<IStoryService> PlayGameState::StoryInitialize() {
  services->SetupUpgradeMissionView();
  std::shared_ptr<ICharacterAssetsService> characters;
  if (useAssetBundles) {
    const auto people = std::make_shared<BundleCharactersAssetsService>(services->Assets->GetCharacterBundles());
    if (root.GetWorld().Use<Assets>().usesThreads) people->Prepare();
    characters = people;
  } else {
    // The loader keeps a reference to the world's EditorResourceService, so it may be called only
    // while that exists.
    characters = std::make_shared<EditorCharacterAssetsService>(
        [&editor = root.GetWorld().Use<EditorResourceService>()](const auto& name) { return editor.LoadNpc(name); });
  }
  return std::make_shared<StoryService>(inputController, characters, services);
}

void PlayGameState::StartWorld() {
  auto* const map = root.InChildren<IsometricWorld>();
  // Without a map StartState still goes on to the injection and the panels; only the world stays
  // unbuilt.
  if (!map) return ZemblaLogger::LogError("There is no IsometricWorld below " + root.name);
  useAssetBundles ? map->StartWorldWithProgress(*services) : map->StartEditorPlayWorld(*services);
}

void PlayGameState::ProcessState() {
  isReadyForExit = !root.GetWorld().isPlaying;
  // The local copy keeps the controller alive through ProcessInput, even if a handler ends this
  // state and clears the field.
  if (const auto input = inputController) input->ProcessInput();
}

void PlayGameState::ProcessStateLate() {
  if (services->BubbleManager) services->BubbleManager->LateUpdate();
}

void PlayGameState::EndState() {
  // The handlers go first, because the story service was given the same controller and may outlast
  // this field.
  clicks.clear();
  inputController = nullptr;
  if (services->AssetBundles) services->AssetBundles->UnloadVarovUvazedeAssetBundles();
}

// --- the machine

static std::vector<GameStateType> SuccessorsOf(GameStateType state) {
  using enum GameStateType;
  // Editor is listed before Play but refuses activation, so Config leads to Play. Play leads back
  // to Default, which starts the next round.
  return state == Default ? std::vector{Config} : state == Config ? std::vector{Editor, Play} : std::vector{Default};
}

// The order has to match GameStateType, since State uses the enum value as index: Play is 3 and
// finds the fourth handler.
GameStateMachine::GameStateMachine(const std::shared_ptr<AppServices>& services, Object& root)
    : root(root),
      stateHandlers{std::make_unique<BaseGameState>(services, root), std::make_unique<ConfigGameState>(services, root),
                    std::make_unique<EditorGameState>(services, root),
                    std::make_unique<PlayGameState>(services, root)} {}

void GameStateMachine::Process() {
  Current().ProcessState();
  if (!Current().isReadyForExit) return;
  for (const GameStateType next : SuccessorsOf(currentStateType)) {
    // If no successor is ready, the state stays current and is asked again at the next call.
    if (!State(next).IsReadyForActivation()) continue;
    Current().EndState();
    currentStateType = next;
    // The handler may still carry the flag from its last round. It is cleared before StartState,
    // because ConfigGameState can set it from within that call.
    Current().isReadyForExit = false;
    Current().StartState();
    return OnStateChangedAction.Fire(next);
  }
}

void GameStateMachine::EditorProcess() {
  if (!root.GetWorld().isPlaying) Process();
}

}  // namespace lumora
