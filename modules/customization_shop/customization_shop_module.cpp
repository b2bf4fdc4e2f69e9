#include "framework/module_frame/bindings.h"
#include "modules/customization_shop/customization_manager.h"
#include "sdk/economy/payments/qv_payments.h"

namespace lumora {
namespace {

// When the game has died before it heard that a look was paid for, the purchase comes again.
class LateCustomizations {
 public:
  void Inject(Injector& needs) { needs(module); }
  void OnSdkStarts(const OnBeforeQVSDKInitSignal&) {
    arriving = QVPayments::OnUnprocessedPaymentComplete().On([this](const QVUnprocessedPurchaseInfo& purchase) {
      module->Get<CustomizationManager>()->UnlockPaidFor(purchase.Package.Id);
    });
  }

 private:
  std::shared_ptr<Container> module;
  Subscription arriving;
};

struct CustomizationProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    using Entities = DefaultScriptableObjectRepository<CustomizationEntity, CustomizationEntityScriptableObject>;
    project.Rebind<IRepository<CustomizationEntity>>()
        .By([](const Request& request) {
          const auto entities = std::make_shared<Entities>("CustomizationConfig");
          request.from.Inject(*entities);
          return entities;
        })
        .Single();
    module.Bind<CustomizationManager>().ToSelf();
    Provide<LateCustomizations>(module);
    Handle(module, &LateCustomizations::OnSdkStarts);
    project.Bind<Container>("CustomizationModuleSubContainer").Instance(module.Unowned());
  }
};

}  // namespace

ModuleLibrary CustomizationShopModule() {
  return Library<CustomizationProjectInstaller, CustomizationPlayerProfile, CustomizationEntityScriptableObject>(
      "Zembla-Modules-Customization");
}

}  // namespace lumora
