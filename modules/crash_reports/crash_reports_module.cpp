#include "framework/module_frame/bindings.h"
#include "framework/module_frame/main_installer.h"
#include "modules/crash_reports/firebase_initialization_manager.h"
#include "modules/crash_reports/firebase_log_manager.h"

namespace lumora {
namespace {

// Does not wait for the service.
class InitializeFirebaseCommand : public SimpleCommand {
 public:
  std::string Description() const override { return "Initializing Firebase"; }
  void Inject(Injector& needs) {
    needs(initializationManager);
    needs(logManager);
  }
  void Run() override {
    initializationManager->StartInitialization();
    logManager->Initialize();
  }

 private:
  std::shared_ptr<FirebaseInitializationManager> initializationManager;
  std::shared_ptr<FirebaseLogManager> logManager;
};

struct FirebaseProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = -1000;
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<FirebaseInitializationManager>()
        .By(OnNewObject<FirebaseInitializationManager>("FirebaseInitializationManager"))
        .Single();
    project.Bind<FirebaseInitializationManager>().From<FirebaseInitializationManager>(module);
    Provide<FirebaseLogManager, FirebaseLogManager>(module);
    AddCommand<InitializeFirebaseCommand>(module);
    module.Get<FirebaseLogManager>();  // hears the errors of the modules that are installed after this one
  }
};

}  // namespace

// Reports the errors of the game's log to the service that the device offers.
ModuleLibrary CrashReportsModule() { return Library<FirebaseProjectInstaller>("Zembla-Modules-Firebase"); }

}  // namespace lumora
