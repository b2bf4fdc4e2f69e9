#include "framework/module_frame/bindings.h"
#include "modules/player_notifications/notification_manager.h"

namespace lumora {
namespace {

struct NotificationsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<NotificationUpdaterFactory>().ToSelf();
    Provide<NotificationEntityFactory, INotificationEntityFactory>(module);
    Provide<NotificationManager, INotificationManager>(module);
  }
};

}  // namespace

// Notifications that the backend sends to players: all lives are back, a time bonus waits.
ModuleLibrary PlayerNotificationsModule() {
  return Library<NotificationsProjectInstaller>("Zembla-Modules-Notifications");
}

}  // namespace lumora
