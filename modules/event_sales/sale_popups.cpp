#include "modules/event_sales/sale_popups.h"

#include <random>

#include "engine/objects/template.h"
#include "framework/contracts/views.h"

namespace lumora {

void SalePackageView::Describe(Fields& fields) {
  fields("buyButton", buyButton);
  fields("title", title);
  fields("price", price);
  fields("icons", icons);
  fields("amounts", amounts);
}

void SalePackageView::Show(const QVPackage& package, IItemsIconsManager& pictures) {
  title->text = package.LocalizedInfo.LocalizedTitle;
  price->text = package.LocalizedInfo.LocalizedPriceString;
  for (size_t i = 0; i < icons.size() && i < amounts.size(); ++i) {
    const bool isThere = i < package.Goods.size();
    icons[i]->Owner().SetActive(isThere);
    amounts[i]->Owner().SetActive(isThere);
    if (!isThere) continue;
    icons[i]->sprite = pictures.GetIconSprite(package.Goods[i].ItemId);
    amounts[i]->text = std::to_string(package.Goods[i].Amount);
  }
}

void PackagesSalePopup::Describe(Fields& fields) {
  BaseSkinnableSalePopup::Describe(fields);
  fields("title", title);
  fields("packagesContainer", packagesContainer);
  fields("busyObject", busyObject);
  fields("packageTemplate", packageTemplate);
}

void PackagesSalePopup::Inject(Injector& needs) {
  needs(container);
  needs(localization);
  needs(itemsIconsManager);
}

void PackagesSalePopup::Initialized() {
  if (title) title->text = localization->GetTranslation(Data()->Title);
  for (const QVPackage& package : Data()->PackageId) {
    auto& view = *Instantiate(*container, *packageTemplate, packagesContainer.Get()).Get<SalePackageView>();
    view.Show(package, *itemsIconsManager);
    Keep(view.buyButton->onClick.On([this, id = package.Id] {
      if (!OnPurchaseStarted || busyObject->IsActive()) return;
      SetBusy(true);
      OnPurchaseStarted(*this, id);
    }));
  }
  SetBusy(false);
}

void PackagesSalePopup::SetBusy(bool busy) { busyObject->SetActive(busy); }

void PackagesSalePopup::OnPurchaseCompletedHandler(bool success) {
  SetBusy(false);
  Call(OnPurchaseCompleted, *this, success);
}

void SkinnableSaleForTestPopup::Describe(Fields& fields) {
  BaseSkinnableSalePopup::Describe(fields);
  fields.Operation("BuyRandomPackage", &SkinnableSaleForTestPopup::BuyRandomPackage);
}

void SkinnableSaleForTestPopup::BuyRandomPackage() {
  const auto& packages = Data()->PackageId;
  if (!OnPurchaseStarted || packages.empty()) return;
  static std::mt19937 dice{std::random_device()()};
  OnPurchaseStarted(*this, packages[std::uniform_int_distribution<size_t>(0, packages.size() - 1)(dice)].Id);
}

}  // namespace lumora
