#pragma once
#include <memory>
#include <vector>

#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"
#include "framework/views/template_screen.h"
#include "modules/inventory_views/inventory_items.h"

namespace lumora {

// One item with its amount.
class InventoryCellView final : public Component, public ISetable<InventoryItemEntity> {
 public:
  void Set(const InventoryItemEntity& item) override;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(localization); }

 private:
  Ref<Text> amountLabel, nameLabel;
  Ref<Image> icon;
  std::shared_ptr<ILocalizationManager> localization;
};

// The cells of some items, below one object.
struct InventoryCells {
  Ref<Object> cellsContainer;
  std::shared_ptr<Template> cellTemplate;
  std::shared_ptr<Container> container;

  void Describe(Fields& fields);
  void Show(const std::vector<InventoryItemEntity>& items);
};

struct InventoryPopupViewEntity {
  std::vector<InventoryItemEntity> Items;
};
class InventoryPopupView final : public Popup<"InventoryPopup", InventoryPopupViewEntity> {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(cells.container); }

 private:
  void Initialized() override { cells.Show(Data().Items); }
  InventoryCells cells;
};

class InventoryScreenView final : public Component {
 public:
  void SetItems(const std::vector<InventoryItemEntity>& items) { cells.Show(items); }

  void Describe(Fields& fields) override { cells.Describe(fields); }
  void Inject(Injector& needs) override { needs(cells.container); }

 private:
  InventoryCells cells;
};

// The button on the HUD.
class InventoryButton final : public Component {
 public:
  void Click();

  void Describe(Fields& fields) override { fields.Operation("Click", &InventoryButton::Click); }
  void Inject(Injector& needs) override { needs(signalBus); }

 private:
  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora
