#include "ui/panels/bottom_state_panel.h"

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/services.h"

namespace lumora {

void ScreenStateIcon::Describe(Fields& fields) {
  fields("activeSceneObject", activeSceneObject);
  fields("passiveSceneObject", passiveSceneObject);
}

void ScreenStateIcon::Highlight(bool on) {
  activeSceneObject->SetActive(on);
  passiveSceneObject->SetActive(!on);
}

void BottomStatePanelView::Describe(Fields& fields) {
  fields("shopScreenName", shopScreenName);
  fields("mapScreenName", mapScreenName);
  fields("inventoryScreenName", inventoryScreenName);
  fields("shopIcon", shopIcon);
  fields("mapIcon", mapIcon);
  fields("inventoryIcon", inventoryIcon);
  fields.Operation("OnShopIconClick", &BottomStatePanelView::OnShopIconClick);
  fields.Operation("OnMapIconCLick", &BottomStatePanelView::OnMapIconCLick);
  fields.Operation("OnInventoryIconClick", &BottomStatePanelView::OnInventoryIconClick);
}

void BottomStatePanelView::Inject(Injector& needs) { needs(signalBus); }

void BottomStatePanelView::Open(const std::string& screen) { signalBus->Fire(OpenScreenSignal{screen}); }

ScreenStateIcon* BottomStatePanelView::GetIconByScreenIdentity(const std::string& identity) const {
  if (identity == shopScreenName) return shopIcon.Get();
  if (identity == mapScreenName) return mapIcon.Get();
  if (identity == inventoryScreenName) return inventoryIcon.Get();
  return nullptr;
}

void BottomStatePanelViewManager::OnScreenOpened(const std::string& identity) {
  if (ScreenStateIcon* const icon = view->GetIconByScreenIdentity(identity)) OpenScreen(*icon);
}

void BottomStatePanelViewManager::OpenScreen(ScreenStateIcon& icon) {
  if (currentIcon) currentIcon->Highlight(false);
  currentIcon = icon;
  icon.Highlight(true);
}

}  // namespace lumora
