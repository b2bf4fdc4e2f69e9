/*
 * Wires chest reminders into the project. The installer binds the config, the scheduler and the
 * soft prompt manager, and its handlers translate chest and permission signals into calls on the
 * last two. A started wait schedules reminders and asks for permission at once, whereas an unlock
 * by currency only notes that the question is due and leaves it until the opening flow has
 * finished.
 */
#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/chest_notifications/chest_notifications_scheduler.h"

namespace lumora {
namespace {

// Asks the player for the permission to remind, at moments that have to do with chests.
class ChestsLocalNotificationSoftPromptManager : public IChestsLocalNotificationSoftPromptManager {
 public:
  void Inject(Injector& needs) { needs(signalBus); }

  // A wait that begins while a prompt is still due replaces its source and uses it up: the prompt
  // is fired now with StartTimedUnlock, and closing the popup later shows nothing more.
  void OnChestUnlockWaitStarted(const Guid&) override {
    promptSource = LocalNotificationsRequestPromptSource::StartTimedUnlock;
    Show();
  }
  // Only marks the prompt as due, so that it does not appear over the chest's opening.
  void OnChestUnlockedByCurrency() override {
    promptSource = LocalNotificationsRequestPromptSource::AfterChestPEF;
    waitingToDisplaySoftPrompt = true;
  }
  // Called after each finished opening flow, so the flag is what separates chests unlocked by
  // currency from the rest.
  void OnChestViewPopupAnimationClosed() override {
    if (waitingToDisplaySoftPrompt) Show();
  }

 private:
  void Show() {
    // Cleared before firing, so a handler that leads back here finds no prompt due.
    waitingToDisplaySoftPrompt = false;
    signalBus->Fire(ShowLocalNotificationSoftPromptSignal{"ChestPrompt", promptSource});
  }

  std::shared_ptr<SignalBus> signalBus;
  LocalNotificationsRequestPromptSource promptSource = LocalNotificationsRequestPromptSource::StartTimedUnlock;
  bool waitingToDisplaySoftPrompt = false;
};

// The scheduler hears of focus changes only once this has run; the signal handlers below reach it
// without waiting for that.
class InitializeChestLocalNotificationCommand : public SimpleCommand {
 public:
  std::string Description() const override { return "Initialize chests local notification scheduler manager"; }
  void Inject(Injector& needs) { needs(scheduler); }
  void Run() override { scheduler->Initialize(); }

 private:
  std::shared_ptr<IChestsLocalNotificationSchedulerManager> scheduler;
};

struct ChestLocalNotificationProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    using Scheduler = ChestsLocalNotificationSchedulerManager;
    using SoftPrompt = ChestsLocalNotificationSoftPromptManager;
    project.Bind<Container>("ChestLocalNotificationModuleContainer").Instance(module.Unowned());
    module.Bind<IMapper<QVConfigGroup, ChestNotificationsConfig>>().To<ChestNotificationsConfigMapper>();
    BindNode<ChestNotificationsConfig>(module, "local_notifications_module_config");
    Provide<Scheduler, IChestsLocalNotificationSchedulerManager>(module);
    // One handler sets the flag for the prompt and another reads it, so each Get must return the
    // same object.
    Provide<SoftPrompt, IChestsLocalNotificationSoftPromptManager>(module);
    AddCommand<InitializeChestLocalNotificationCommand>(module);

    // The signal comes once the wait is running, and Reschedule needs the chest's remaining time
    // to work out both deliveries.
    Handle<OnChestUnlockWaitStarted>(module, [](Container& module, const auto& signal) {
      module.Get<Scheduler>()->Reschedule(signal.ChestGuid);
      module.Get<SoftPrompt>()->OnChestUnlockWaitStarted(signal.ChestGuid);
    });
    Handle<OnChestUnlockedByCurrency>(
        module, [](Container& module, const auto&) { module.Get<SoftPrompt>()->OnChestUnlockedByCurrency(); });
    // Once the chest is being opened, a reminder that it can be claimed would be pointless, so its
    // notifications are withdrawn.
    Handle<StartChestOpeningFlowSignal>(module, [](Container& module, const auto& signal) {
      module.Get<Scheduler>()->Cancel(signal.ChestOpeningFlowEntity->ChestInstanceId());
    });
    Handle<OnChestOpeningFlowFinished>(
        module, [](Container& module, const auto&) { module.Get<SoftPrompt>()->OnChestViewPopupAnimationClosed(); });
    // Covers chests that were already unlocking when permission was given. Repeated grants do not
    // pile up reminders, since Reschedule cancels a chest's earlier ones first.
    Handle<LocalNotificationsPermissionsChangedSignal>(module, [](Container& module, const auto& signal) {
      if (signal.PermissionsQueryResult.PermissionGranted) module.Get<Scheduler>()->ScheduleForAllChests();
    });
  }
};

}  // namespace

// Reminders of chests.
ModuleLibrary ChestNotificationsModule() {
  // The profile type is listed with the installer because the scheduler keeps the ids of its
  // notifications in it.
  return Library<ChestLocalNotificationProjectInstaller, ChestLocalNotificationPlayerProfile>(
      "Zembla-Modules-ChestLocalNotifications");
}

}  // namespace lumora
