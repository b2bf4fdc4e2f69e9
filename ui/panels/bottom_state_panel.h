#pragma once
#include <memory>
#include <string>

#include "engine/objects/object.h"

namespace lumora {

class SignalBus;

// A button for a screen. It looks different while that one is open.
class ScreenStateIcon final : public Component {
 public:
  void Highlight(bool on);
  void Describe(Fields& fields) override;

 private:
  Ref<Object> activeSceneObject, passiveSceneObject;
};

// The bar at the bottom of the map, which leads to the shop, the map and the inventory.
class BottomStatePanelView final : public Component {
 public:
  void ShowBottomBar(bool show) { Owner().SetActive(show); }
  ScreenStateIcon* GetIconByScreenIdentity(const std::string& identity) const;  // null for any other screen

  void OnShopIconClick() { Open(shopScreenName); }
  void OnMapIconCLick() { Open(mapScreenName); }
  void OnInventoryIconClick() { Open(inventoryScreenName); }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  void Open(const std::string& screen);

  std::string shopScreenName, mapScreenName, inventoryScreenName;
  Ref<ScreenStateIcon> shopIcon, mapIcon, inventoryIcon;
  std::shared_ptr<SignalBus> signalBus;
};

// A tap only asks for a screen. Its button is highlighted once it tells that it has opened.
class BottomStatePanelViewManager {
 public:
  explicit BottomStatePanelViewManager(BottomStatePanelView& view) : view(view) {}
  void ShowButtonPanel(bool show) { view->ShowBottomBar(show); }
  void OnScreenOpened(const std::string& identity);

 private:
  void OpenScreen(ScreenStateIcon& icon);

  Ref<BottomStatePanelView> view;
  Ref<ScreenStateIcon> currentIcon;
};

}  // namespace lumora
