#include "framework/contracts/levels.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/story.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/bindings.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

// Keeps what the backend knows of the player's progress up to date.
class TraitsUpdaterManager {
 public:
  void Inject(Injector& needs) {
    needs(tasksManager);
    needs(levelManager);
    needs(permissions);
  }
  void OnTasksUpdated(const OnTasksManagerUpdateSignal&) {
    QVTraitsGenerated::Progress::MissionsCompleted.Set(tasksManager->GetVisibleInUICompletedTasksCount());
    QVTraitsGenerated::Progress::RegionsCompleted.Set(tasksManager->CompletedChaptersAmount());
  }
  void OnLevelCompleted(const OnLevelCompletedSignal&) { TellLevel(); }
  // A new install knows the player's levels by his profile alone, which may also come later.
  void OnPreloaderExit(const PreloaderExitFlowParametrizedSignal&) {
    TellLevel();
    following = QVApi::OnProfileUpdate().On([this] { TellLevel(); });
  }
  void OnLevelStarted(const OnLevelStartedSignal&) {
    const auto& played = QVTraitsGenerated::Engagement::TotalGamesPlayed;
    if (const auto games = played.Get()) played.Set(*games + 1);
  }
  void OnNotificationsChanged(const LocalNotificationsUpdateTraitsSignal&) {
    QVTraitsGenerated::PlayerProfile::NotificationsAllowed.Set(permissions->LocalNotificationsAllowed());
    QVTraitsGenerated::PlayerProfile::NotificationsEnabled.Set(permissions->LocalNotificationsEnabled());
  }

 private:
  void TellLevel() { QVTraitsGenerated::Progress::HighestLevel_Player.Set(levelManager->GetCurrentLevelIndex()); }

  std::shared_ptr<ITasksManager> tasksManager;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<ILocalNotificationsPermissionsHandler> permissions;
  Subscription following;
};

struct TraitsUpdaterProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 100;
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<TraitsUpdaterManager>().ToSelf().Single();
    Handle(module, &TraitsUpdaterManager::OnTasksUpdated);
    Handle(module, &TraitsUpdaterManager::OnLevelCompleted);
    Handle(module, &TraitsUpdaterManager::OnPreloaderExit);
    Handle(module, &TraitsUpdaterManager::OnLevelStarted);
    Handle(module, &TraitsUpdaterManager::OnNotificationsChanged);
  }
};

}  // namespace

ModuleLibrary TraitsUpdaterModule() {
  return Library<TraitsUpdaterProjectInstaller>("Zembla-Modules-LumoraTraitsUpdater");
}

}  // namespace lumora
