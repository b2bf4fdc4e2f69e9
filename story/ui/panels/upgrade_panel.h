#pragma once
#include <memory>
#include <vector>

#include "sdk/core/settings/qv_inventory_item.h"
#include "story/map/objects/upgrade_process.h"
#include "story/ui/views/base_view.h"

namespace lumora {

class ChangeViewAnimationController;
class Image;
class Text;
class UINavigationService;
class ViewSpawner;

// One look that is offered.
class UpgradeStateView final : public BaseDataContextView<UpgradeViewItemModel> {
 public:
  void SetSelectHandler(OnSuccess<int> handler) { onSelectStateCallback = std::move(handler); }
  void SelectedState();
  void NotSelectedState();

  void Describe(Fields& fields) override;

 private:
  void OnCreate() override;
  void OnInitialize() override;

  Ref<Button> button;
  Ref<Image> stateIcon, stateBackground;
  std::shared_ptr<Sprite> selectedStateBackground, notSelectedStateBackground;
  OnSuccess<int> onSelectStateCallback;
};

// A choice among an object's looks. Missions hand theirs to the game's HUD instead.
class UpgradePanel final : public BaseDataContextPanel<UpgradeViewModel> {
 public:
  struct Handlers {
    OnSuccess<int> onSelect;  // at once with the first selection, then with every other
    Callback onConfirm, onDiscard;
  };
  void Initialize(UINavigationService& navigation, const UpgradeViewModel& offer, Handlers given);
  using BaseDataContextView::Initialize;

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void OnCreate() override;
  void OnInitialize() override;
  void Select(int index);
  void Decide(const Callback& tell);
  void ShowHudBars(bool shown);

  Ref<ViewSpawner> stateViews;
  Ref<Button> confirmButton, discardButton;
  Ref<ChangeViewAnimationController> changeViewAnimationController;

  std::vector<Ref<UpgradeStateView>> allUpgradeStateViews;
  int currentStateIndex = -1;
  Ref<UINavigationService> uiNavigationService;
  Handlers handlers;
};

// Shows how many of an item there are.
class ResourcePackItemView final : public BaseDataContextView<QVInventoryItem> {
 public:
  void SetAmount(int amount);
  void Describe(Fields& fields) override;

 private:
  Ref<Text> amountText;
};

}  // namespace lumora
