#include "modules/event_sales/sale_popups.h"

#include <random>

#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "framework/contracts/services.h"
#include "framework/views/ui_utils.h"

namespace lumora {

void SalePackageView::Ware::Describe(Fields& fields) {
  fields("Container", Container);
  fields("Icon", Icon);
  fields("AmountText", AmountText);
}

void SalePackageView::Describe(Fields& fields) {
  fields("buyButton", buyButton);
  fields("title", title);
  fields("price", price);
  fields("wares", wares);
}

void SalePackageView::Show(const QVPackage& package, IItemsIconsManager& pictures) {
  tag.Show(package.Id, title, price);
  for (size_t i = 0; i < wares.size(); ++i) {
    wares[i].Container->SetActive(i < package.Goods.size());
    if (i >= package.Goods.size()) continue;
    wares[i].Icon->sprite = pictures.GetIconSprite(package.Goods[i].ItemId);
    wares[i].AmountText->text = std::to_string(package.Goods[i].Amount);
  }
}

void PackagesSalePopup::Describe(Fields& fields) {
  BaseSkinnableSalePopup::Describe(fields);
  fields("title", title);
  fields("timeLeft", timeLeft);
  fields("packagesContainer", packagesContainer);
  fields("busyObject", busyObject);
  fields("packageTemplate", packageTemplate);
}

void PackagesSalePopup::Inject(Injector& needs) {
  needs(container);
  needs(time);
  needs(localization);
  needs(itemsIconsManager);
}

size_t PackagesSalePopup::Places() const { return packageTemplate->Top().Get<SalePackageView>()->Places(); }

void PackagesSalePopup::Initialized() {
  title->text = localization->GetTranslation(Data()->Title);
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

void PackagesSalePopup::SetBusy(bool busy) {
  busyObject->SetActive(busy);
  if (busy) UIUtils::FadeIn(*busyObject);
}

void PackagesSalePopup::Update() {
  if (!PopupDataEntity()) return;  // a picture of the template has none
  const TimeSpan left = Data()->Ends - time->GetCurrentTime();
  if (timeLeft) timeLeft->text = UIUtils::EndsInToText(left, *localization);
  if (left <= TimeSpan() && !busyObject->IsActive()) Close();
}

void PackagesSalePopup::OnPurchaseCompletedHandler(bool success) {
  SetBusy(false);
  Call(OnPurchaseCompleted, *this, success);
}

void PackagesSalePopup::CheckContent(ContentCheck& check) const {
  BaseSkinnableSalePopup::CheckContent(check);
  check.MustCall(*this, "Close");
  if (!title || !packagesContainer || !busyObject || !packageTemplate || !packageTemplate->Top().Get<SalePackageView>())
    check.Refuse(*this, "a title, a container, something for the time of a purchase and a template are needed");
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
