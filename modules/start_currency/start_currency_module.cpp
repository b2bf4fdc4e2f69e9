#include <climits>

#include "framework/contracts/inventory.h"
#include "framework/module_frame/bindings.h"
#include "framework/profile/claim.h"
#include "modules/start_currency/start_currency_profile.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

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
      const ClaimOf<GrandStartCurrencyPlayerProfile> claim("");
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
