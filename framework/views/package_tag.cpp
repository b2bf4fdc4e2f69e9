#include "framework/views/package_tag.h"

#include "engine/services/container.h"
#include "engine/widgets/controls.h"
#include "sdk/economy/payments/qv_payments.h"

namespace lumora {

void PackageTag::Inject(Injector& needs) {
  needs(signalBus);
  needs(localization);
  needs(shopManager);
}

void PackageTag::Show(const Guid& shown, const Ref<Text>& itsTitle, const Ref<Text>& itsPrice) {
  package = shown;
  title = itsTitle;
  price = itsPrice;
  storeAnswers = signalBus->On<OnStoreInitializedSignal>([this](const auto&) { Write(); });
  Write();
  shopManager->InitializeStore({}, {});  // it may be back by now; one that has answered is not asked again
}

void PackageTag::Write() const {
  const QVStore store = QVPayments::Store();
  const QVPackage* const sold = store.Packages.Find(package);
  const QVLocalizedPackage told = sold ? sold->LocalizedInfo : QVLocalizedPackage();
  const std::string* const ownTitle = sold ? sold->Meta.Find("title") : nullptr;
  const std::string name = told.LocalizedTitle.empty() && ownTitle ? *ownTitle : told.LocalizedTitle;
  if (title && !name.empty()) title->text = localization->GetTranslation(name);
  if (!price) return;
  const bool isKnown = !told.LocalizedPriceString.empty();
  price->text = isKnown ? told.LocalizedPriceString : "—";
  if (auto* const button = price->Owner().InParents<Button>(Include::Inactive)) button->interactable = isKnown;
}

}  // namespace lumora
