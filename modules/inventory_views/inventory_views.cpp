#include "modules/inventory_views/inventory_views.h"

#include "engine/services/signals.h"

namespace lumora {

void InventoryCellView::Describe(Fields& fields) {
  fields("amountLabel", amountLabel);
  fields("nameLabel", nameLabel);
  fields("icon", icon);
}

void InventoryCellView::Set(const InventoryItemEntity& item) {
  amountLabel->text = "x " + std::to_string(item.Amount);
  nameLabel->text = localization->GetTranslation(item.Name);
  icon->sprite = item.Icon;
  icon->Owner().SetActive(item.Icon != nullptr);
}

void InventoryCells::Describe(Fields& fields) {
  fields("cellsContainer", cellsContainer);
  fields("cellTemplate", cellTemplate);
}

void InventoryCells::Show(const std::vector<InventoryItemEntity>& items) {
  cellsContainer->DestroyChildren();
  for (const InventoryItemEntity& item : items)
    Instantiate(*container, *cellTemplate, cellsContainer.Get()).Get<InventoryCellView>()->Set(item);
}

void InventoryPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  cells.Describe(fields);
}

void InventoryButton::Click() { signalBus->Fire(OpenInventoryButtonClickedSignal{}); }

}  // namespace lumora
