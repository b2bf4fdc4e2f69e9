#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/local_notifications/notifications_scheduler.h"
#include "modules/local_notifications/permissions_handler.h"
#include "modules/local_notifications/permissions_queriers.h"
#include "modules/local_notifications/soft_prompt.h"

namespace lumora {
namespace {

struct LocalNotificationsAttributionHandler : ILocalNotificationsAttributionHandler {};

struct LocalNotificationsSettingsInstallerCommand : BaseInstallScriptableObjectCommand {
  int Order() const override { return -2; }  // right before the scheduler needs it
  std::string Name() const override { return "LocalNotificationsSettingsConfig"; }
  std::string AssetBundlePath() const override { return "local_notifications_module"; }
};

// Runs before the modules that schedule at their start: they take old notifications back, and the one that brought the
// player in may be among them.
template <class Contract>
class InitializeCommand : public SimpleCommand {
 public:
  int Order() const override { return -1; }
  void Inject(Injector& needs) { needs(service); }
  void Run() override { service->Initialize(); }

 private:
  std::shared_ptr<Contract> service;
};
struct InitializeLocalNotificationNotificationSchedulerCommand : InitializeCommand<ILocalNotificationsScheduler> {
  std::string Description() const override { return "Initialize local notifications scheduler"; }
};
struct InitializeLocalNotificationsPermissionsHandlerCommand
    : InitializeCommand<ILocalNotificationsPermissionsHandler> {
  std::string Description() const override { return "Initialize local notifications permissions handler"; }
};
struct InitializeLocalNotificationsPlatformPermissionsQuerierCommand
    : InitializeCommand<ILocalNotificationsPermissionsPlatformQuerier> {
  std::string Description() const override { return "Initialize local notifications platform permissions querier"; }
};

class LocalNotificationsUpdateTraitsCommand : public SimpleCommand {
 public:
  std::string Description() const override { return "Updating notification permissions traits"; }
  void Inject(Injector& needs) { needs(signalBus); }
  void Run() override { signalBus->Fire(LocalNotificationsUpdateTraitsSignal{}); }

 private:
  std::shared_ptr<SignalBus> signalBus;
};

struct LocalNotificationsModuleInstaller : BaseProjectInstaller {
  static constexpr int Order = -100;
  void InstallModuleBindings(Container& module, Container& project) override {
    using Scheduler = LocalNotificationsScheduler;
    using SoftPrompt = LocalNotificationsSoftPromptController;
    project.Bind<Container>(LocalNotificationsModuleContainer).Instance(module.Unowned());
    LoadFrom(module, "lumora_local_notifications_module");
    module.Bind<LocalNotificationsSettingsConfig>().ToSelf().Single();
    module.Bind<IMapper<QVConfigGroup, LocalNotificationsConfigEntity>>().To<LocalNotificationsConfigEntityMapper>();
    BindNode<LocalNotificationsConfigEntity>(module, LocalNotificationsNode);
    Provide<LocalNotificationsAndroidPermissionsQuerier, ILocalNotificationsPermissionsPlatformQuerier>(module);
    Provide<LocalNotificationsPermissionsHandler, ILocalNotificationsPermissionsHandler>(module);
    Provide<LocalNotificationsAttributionHandler, ILocalNotificationsAttributionHandler>(module);
    Provide<SoftPrompt, ILocalNotificationsSoftPromptController>(module);
    Provide<Scheduler, ILocalNotificationsScheduler>(module);

    AddCommand<LocalNotificationsSettingsInstallerCommand>(module);
    AddCommand<InitializeLocalNotificationNotificationSchedulerCommand>(module);
    AddCommand<InitializeLocalNotificationsPermissionsHandlerCommand>(module);
    AddCommand<InitializeLocalNotificationsPlatformPermissionsQuerierCommand>(module);
    InstallConfig<class LocalNotificationsInstallScriptableObjectCommand>(module, "LumoraSoftPromptPopupsConfig");
    AddCommand<LocalNotificationsUpdateTraitsCommand>(module);

    Handle<LocalNotificationsEnabledSettingChange>(module, [](Container& module, const auto& signal) {
      if (!signal.AreLocalNotificationsAllowed) module.Get<Scheduler>()->CancelAllScheduledNotifications();
    });
    Handle<ShowLocalNotificationSoftPromptSignal>(module, [](Container& module, const auto& signal) {
      module.Get<SoftPrompt>()->TryDisplaySoftPrompt(signal.PopupId, signal.PromptSource, {});
    });
  }
};

}  // namespace

// The reminders that the device shows while the game is closed, and the question whether the player wants them.
ModuleLibrary LocalNotificationsModule() {
  return Library<LocalNotificationsModuleInstaller, LocalNotificationsSettingsInstaller, LocalNotificationPlayerProfile,
                 LocalNotificationSoftPromptView>("Zembla-Modules-LocalNotifications");
}

}  // namespace lumora
