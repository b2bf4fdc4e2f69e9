#pragma once
#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"
#include "framework/views/package_tag.h"
#include "modules/event_sales/event_sales.h"

namespace lumora {

// One package of a sale.
class SalePackageView final : public Component {
 public:
  struct Ware {
    Ref<Object> Container;
    Ref<Image> Icon;
    Ref<Text> AmountText;
    void Describe(Fields& fields);
  };
  Ref<Button> buyButton;

  void Show(const QVPackage& package, IItemsIconsManager& icons);
  size_t Places() const { return wares.size(); }
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { tag.Inject(needs); }

 private:
  Ref<Text> title, price;
  std::vector<Ware> wares;  // places for its goods; the empty ones are hidden
  PackageTag tag;
};

// Shows each package with its price until the sale ends. While one is being bought, nothing else can be tapped.
class PackagesSalePopup final : public BaseSkinnableSalePopup {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Update() override;
  void OnPurchaseStartedHandler() override { SetBusy(false); }
  void OnPurchaseCompletedHandler(bool success) override;
  void CheckContent(ContentCheck& check) const override;
  size_t Places() const;  // for goods of a package

 private:
  void Initialized() override;
  void SetBusy(bool busy);

  Ref<Text> title, timeLeft;  // the latter may be left out
  Ref<Object> packagesContainer, busyObject;
  std::shared_ptr<Template> packageTemplate;
  std::shared_ptr<Container> container;
  std::shared_ptr<ITimeManager> time;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;
};

// A plain look for trying sales out. Unused in this game.
class SkinnableSaleForTestPopup final : public BaseSkinnableSalePopup {
 public:
  void BuyRandomPackage();
  void Describe(Fields& fields) override;
  void OnPurchaseStartedHandler() override {}
  void OnPurchaseCompletedHandler(bool success) override { Call(OnPurchaseCompleted, *this, success); }
};

}  // namespace lumora
