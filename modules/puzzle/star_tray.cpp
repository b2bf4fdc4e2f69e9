#include "modules/puzzle/star_tray.h"

#include "engine/services/container.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

void StarTray::Inject(Injector& needs) {
  needs(inventory);
  needs(signalBus);
  needs.Optional(hudModule, "HudModuleContainer");
}

void StarTray::Created() {
  if (hudModule) return Owner().SetActive(false);
  Keep(signalBus->On<InventoryUpdatedSignal>([this](auto&) { Count(); }));
  Count();
}

void StarTray::Count() { amount->text = std::to_string(inventory->AmountOf(QVInventoryItemsGenerated::Star_Id)); }

}  // namespace lumora
