#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/re_engagement/re_engagement_notifications.h"

namespace lumora {
namespace {

class InitializeReEngagementNotificationsManagerCommand : public SimpleCommand {
 public:
  std::string Description() const override { return "Initialize Re-Engagement notifications manager"; }
  void Inject(Injector& needs) { needs(manager); }
  void Run() override { manager->Initialize(); }

 private:
  std::shared_ptr<IReEngagementNotificationsManager> manager;
};

struct ReEngagementNotificationsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    project.Bind<Container>("ReEngagementNotificationsModuleContainer").Instance(module.Unowned());
    module.Bind<IMapper<QVConfigGroup, ReEngagementNotificationsConfig>>().To<ReEngagementNotificationsConfigMapper>();
    BindNode<ReEngagementNotificationsConfig>(module, "local_notifications_module_config");
    Provide<ReEngagementNotificationsManager, IReEngagementNotificationsManager>(module);
    AddCommand<InitializeReEngagementNotificationsManagerCommand>(module);
  }
};

}  // namespace

// Reminders for players who stay away.
ModuleLibrary ReEngagementModule() {
  return Library<ReEngagementNotificationsProjectInstaller, ReEngagementNotificationsPlayerProfile>(
      "Zembla-Modules-ReEngagementNotifications");
}

}  // namespace lumora
