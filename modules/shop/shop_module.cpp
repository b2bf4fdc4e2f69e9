#include "base/zembla_logger.h"
#include "framework/module_frame/bindings.h"
#include "modules/shop/payments_setup.h"
#include "modules/shop/shop_manager.h"
#include "modules/shop/shop_purchaser.h"
#include "modules/shop/unasked_purchases.h"

namespace lumora {
namespace {

// Start-up goes on while the store answers.
class InitializeStoreCommand : public SimpleCommand {
 public:
  void Inject(Injector& needs) { needs(shopManager); }
  int Order() const override { return -8; }
  std::string Description() const override { return "Initialize store"; }
  void Run() override {
    shopManager->InitializeStore(
        [] { ZemblaLogger::Log("Initialized store"); },
        [](const std::exception& error) { ZemblaLogger::LogError("Failed to init store: {0}", {error.what()}); });
  }

 private:
  std::shared_ptr<IShopManager> shopManager;
};

struct ShopInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    Provide<ShopPurchaser, IShopPurchaser>(module);
    Provide<ShopManager, IShopManager>(module);
    Provide<UnaskedPurchases>(module);
    Handle(module, &UnaskedPurchases::OnSdkStarts);
    Handle(module, &UnaskedPurchases::OnWelcomed);
    AddCommand<LumoraPaymentsSetupCommand>(module);
    AddCommand<InitializeStoreCommand>(module);
  }
};

}  // namespace

// The device's store, and whatever is bought in the game's shop.
ModuleLibrary ShopModule() { return Library<ShopInstaller, ReceiptValidationSettings>("Zembla-Modules-Shop"); }

}  // namespace lumora
