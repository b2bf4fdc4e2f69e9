#pragma once
#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "modules/event_sales/event_sales.h"

namespace lumora {

// One package of a sale.
class SalePackageView final : public Component {
 public:
  Ref<Button> buyButton;

  void Show(const QVPackage& package, IItemsIconsManager& icons);
  void Describe(Fields& fields) override;

 private:
  Ref<Text> title, price;
  std::vector<Ref<Image>> icons;  // of its goods; those without one are hidden, with their amounts
  std::vector<Ref<Text>> amounts;
};

// Shows each package with its price. While one is being bought, nothing else can be tapped.
class PackagesSalePopup final : public BaseSkinnableSalePopup {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void OnPurchaseStartedHandler() override { SetBusy(false); }
  void OnPurchaseCompletedHandler(bool success) override;

 private:
  void Initialized() override;
  void SetBusy(bool busy);

  Ref<Text> title;
  Ref<Object> packagesContainer, busyObject;
  std::shared_ptr<Template> packageTemplate;
  std::shared_ptr<Container> container;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;
};

// A plain look for trying sales out.
class SkinnableSaleForTestPopup final : public BaseSkinnableSalePopup {
 public:
  void BuyRandomPackage();
  void Describe(Fields& fields) override;
  void OnPurchaseStartedHandler() override {}
  void OnPurchaseCompletedHandler(bool success) override { Call(OnPurchaseCompleted, *this, success); }
};

}  // namespace lumora
