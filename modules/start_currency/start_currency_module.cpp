#include <climits>

#include "framework/contracts/inventory.h"
#include "framework/module_frame/bindings.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

struct GrandStartCurrencyPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<GrandStartCurrencyPlayerProfile> FullName =
      "Zembla.Modules.GrandStartCurrency.Entities.GrandStartCurrencyPlayerProfile";
  bool WasGranted = false;
  void Describe(Fields& fields) override { fields("WasGranted", WasGranted); }
  bool Merge(const BasePlayerProfile&) override { return false; }
};

class GrandStartCurrencyCommand : public BaseCommand {
 public:
  int Order() const override { return 1001; }  // after the login, which may bring the profile of an earlier install
  std::string Description() const override { return "Grand Reward On Start"; }
  void Inject(Injector& needs) {
    needs(itemsManager);
    needs(profileManager);
  }
  Routine Execute() override {
    const auto profile = profileManager->GetOrEmpty<GrandStartCurrencyPlayerProfile>();
    if (!profile->WasGranted) {
      for (const auto& item : QVInventoryItems::GetAllAvailableItems())
        itemsManager->GrantItem({item->Id, item->InitialAmount}, "");
      profile->WasGranted = true;
      profileManager->Save();
    }
    co_await NextFrame();
    FireOnCompleteEvent();
  }

 private:
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IPlayerProfileManager> profileManager;
};

struct GrandStartCurrencyCommandInstaller : BaseProjectInstaller {
  static constexpr int Order = INT_MAX;
  void InstallModuleBindings(Container& module, Container&) override { AddCommand<GrandStartCurrencyCommand>(module); }
};

}  // namespace

// Gives a new player the initial amount of every item, once.
ModuleLibrary StartCurrencyModule() {
  return Library<GrandStartCurrencyCommandInstaller, GrandStartCurrencyPlayerProfile>(
      "Zembla-Modules-GrandStartCurrency");
}

}  // namespace lumora
