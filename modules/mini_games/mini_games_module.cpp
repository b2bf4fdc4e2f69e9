/*
 * Wires the mini-games into the project: it provides their managers, connects the signals to them
 * and changes scenes behind a loading screen. A launch suspends the missions and loads the game's
 * scene; an exit loads the map, and the missions resume through MiniGameRewardFlyOffManager once
 * that screen has closed. Both ways go through LoadBehindScreen, which lends its command to the
 * project for the time of one screen.
 */
#include "engine/objects/scenes.h"
#include "framework/contracts/story.h"
#include "framework/module_frame/bindings.h"
#include "modules/mini_games/mini_game_launcher.h"
#include "modules/mini_games/mini_game_reward_popup.h"
#include "modules/mini_games/ready_callout.h"
#include "story/shell/story_commands.h"

namespace lumora {
namespace {

class LoadMiniGameSceneCommand final : public SimpleCommand {
 public:
  std::string SceneName;

  void Inject(Injector& needs) { needs(sceneManager); }
  int Order() const override { return 10000; }
  std::string Description() const override { return "Loading Scene For Mini game"; }
  // SceneName has to be set before the loading screen runs the command.
  void Run() override { sceneManager->Load(SceneName, LoadMode::Single, {}); }

 private:
  std::shared_ptr<ISceneManager> sceneManager;
};

// Shows a loading screen, which runs this command among its own.
template <class Command>
void LoadBehindScreen(Container& module, const std::string& reason, std::shared_ptr<Command> command,
                      Callback onClosed = {}) {
  Container& project = ProjectOf(module);
  // Bound before Show, so that the screen finds it among the project's commands.
  project.Bind<ICommand>().Instance(std::move(command));
  module.Get<ILoadingViewManager>()->Show(
      {reason, nullptr}, {}, [weak = project.weak_from_this(), onClosed = std::move(onClosed)](BasePopup*) {
        // Taken back when the screen closes, or the next screen would run it too. The pointer is
        // weak because the project may be gone by then; onClosed is called in either case.
        if (const auto project = weak.lock()) project->UnbindTo<ICommand, Command>();
        Call(onClosed);
      });
}

void OnLoadMiniGameScene(Container& module, const LoadMiniGameSceneSignal& signal) {
  // Nothing here lifts this again. The missions stay suspended through the whole game until
  // ResumeMissions is called on the map.
  module.Get<SignalBus>()->Fire(SetMissionsSuspendedStateSignal{true});
  const auto command = module.Get<LoadMiniGameSceneCommand>();
  command->SceneName = signal.MiniGameInfo->MiniGameType()->MiniGameSceneName();
  LoadBehindScreen(module, LoadingContextEntity::DIRECTION_TO_MINI_GAME, command);
}

void OnExitMiniGameScene(Container& module, const ExitMiniGameSceneSignal&) {
  // The callback holds the manager itself, so it stays alive until the screen has closed.
  LoadBehindScreen(module, LoadingContextEntity::DIRECTION_TO_MAP, module.Get<PreloadVarovUvazedeSceneCommand>(),
                   [rewards = module.Get<MiniGameRewardFlyOffManager>()] { rewards->ResumeMissions(); });
}

void MiniGameSignalsInstaller(Container& module) {
  Handle<PreloaderExitFlowParametrizedSignal>(module, [](Container& module, const auto&) {
    module.Get<MiniGameConsumer>();  // ready before the first mission ends
    module.Get<MiniGameLauncher>();
  });
  Handle(module, &MiniGameConsumer::OnMissionNodeCompleted);
  Handle(module, &MiniGameConsumer::OnMiniGameStarted);
  Handle(module, &MiniGameLauncher::OnMiniGameInitialized);
  Handle<LoadMiniGameSceneSignal>(module, OnLoadMiniGameScene);
  Handle<ExitMiniGameSceneSignal>(module, OnExitMiniGameScene);
  Handle(module, &MiniGameRewardFlyOffManager::OnLoadingComplete);
}

struct MiniGameProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "mini_game_view");
    InstallConfig<class MiniGamePopupConfigInstallerCommand>(module, "PopupsConfig");
    Provide<MiniGameLauncher, IMiniGameLauncher>(module);
    Provide<MiniGameConsumer, IMiniGameConsumer>(module);
    Provide<MiniGameRewardFlyOffManager>(module);
    module.Bind<LoadMiniGameSceneCommand>().ToSelf();
    module.Bind<PreloadVarovUvazedeSceneCommand>().ToSelf();
    MiniGameSignalsInstaller(module);
  }
};

}  // namespace

// Leads from a mission into a mini-game, if the player holds a ticket, and back to the story.
ModuleLibrary MiniGamesModule() {
  using View = MiniGameRewardPopupView;
  ModuleLibrary library = Library<MiniGameProjectInstaller, View, ReadyCallout>("Zembla-Modules-MiniGames");
  // Winning and losing have their own popup ids but share one view class, so both contents need
  // the fields and the operation that this class checks for.
  for (const char* id : {View::WinPopupId, View::LosePopupId}) library.popups.push_back({id, &ClassInfo::Of<View>()});
  return library;
}

}  // namespace lumora
