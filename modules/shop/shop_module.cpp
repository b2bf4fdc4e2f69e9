#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "engine/time/tween.h"
#include "framework/module_frame/bindings.h"
#include "modules/shop/payments_setup.h"
#include "modules/shop/shop_manager.h"
#include "modules/shop/shop_purchaser.h"
#include "modules/shop/unasked_purchases.h"

namespace lumora {
namespace {

// Start-up goes on while the store answers. One that is away is asked again until it does: the prices wait for it, and
// whatever was paid for before.
class InitializeStoreCommand : public SimpleCommand {
 public:
  void Inject(Injector& needs) {
    needs(shopManager);
    needs(world);
  }
  int Order() const override { return -8; }
  std::string Description() const override { return "Initialize store"; }
  void Run() override {
    shopManager->InitializeStore(
        [] { ZemblaLogger::Log("Initialized store"); },
        [](const std::exception& error) { ZemblaLogger::LogError("Failed to init store: {0}", {error.what()}); });
    world->routines.Run([known = std::weak_ptr(shopManager), &tweens = world->Use<Tweens>()]() -> Routine {
      constexpr double Pause = 15;  // time in the background counts, too
      for (;;) {
        co_await Done(tweens.Wait(Pause).Unscaled());
        const auto shop = known.lock();
        if (!shop || shop->IsInitialized()) co_return;
        shop->InitializeStore({}, {});
      }
    });
  }

 private:
  std::shared_ptr<IShopManager> shopManager;
  std::shared_ptr<World> world;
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
