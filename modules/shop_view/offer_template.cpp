/*
 * Fills the view of an offer with its title, price and rewards, and reports presses of its buy
 * button. PriceInItems decides for the price and the rewards alike: with a cost in items both come
 * from the offer's own data, otherwise from the package that the store sells. Inject has to come
 * before Set, which uses the icon mapper and the localization.
 */
#include "modules/shop_view/offer_template.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "sdk/economy/payments/qv_payments.h"

namespace lumora {
namespace {

std::optional<QVPackage> PackageOf(const OfferConfigEntity& offer) {
  const QVStore store = QVPayments::Store();
  // A copy goes out, because what Find points to may not outlive the local store.
  if (const QVPackage* const package = store.Packages.Find(offer.TallyholdPackageId)) return *package;
  ZemblaLogger::LogError("Can't find package id =" + offer.TallyholdPackageId.Text());
  return {};
}

void Show(const Ref<Text>& label, const std::string& text) {
  // An empty text leaves what the label already shows, such as the words of its template.
  if (label && !text.empty()) label->text = text;
}

}  // namespace

// Only the first cost counts, and only above 0: an amount of 5 is a price in items, while 0, no
// costs or no package give null, which callers take as a price in money. The pointer leads into
// the offer and is good only as long as that lives.
const SoftCurrencyItemAndAmountEntity* PriceInItems(const OfferConfigEntity& offer) {
  const auto& package = offer.SoftCurrencyPackage;
  return package && !package->Costs.empty() && package->Costs[0].Amount > 0 ? &package->Costs[0] : nullptr;
}

// --- what it brings

void LumoraOfferRewards::RewardData::Describe(Fields& fields) {
  fields("Container", Container);
  fields("Icon", Icon);
  fields("AmountText", AmountText);
}

void LumoraOfferRewards::Describe(Fields& fields) {
  fields("RewardSceneObjects", rewardSceneObjects);
  fields("lockedBoostersNote", lockedBoostersNote);
}

void LumoraOfferRewards::Inject(Injector& needs) {
  needs(iconMapper);
  needs(catalogue);
  needs.Optional(boosters);
}

void LumoraOfferRewards::Setup(const Offer& offer) {
  if (!offer) return ZemblaLogger::LogError("DoDataInjection() shop offer :- missing offer config");
  // All slots are hidden first, so that a second offer with fewer rewards leaves none of the
  // earlier ones on show.
  for (const RewardData& slot : rewardSceneObjects)
    if (slot.Container) slot.Container->SetActive(false);
  struct Ware {
    Guid id;
    std::string name;
    int amount;
  };
  std::vector<Ware> items;
  if (PriceInItems(*offer)) {
    for (const auto& [item, amount] : offer->SoftCurrencyPackage->Items)
      items.push_back({item->Id, item->Name, amount});
  } else if (const auto package = PackageOf(*offer)) {
    // Goods unknown to the catalogue are dropped here and take up no slot.
    for (const auto& good : package->Goods)
      if (const auto item = catalogue->GetItemById(good.ItemId)) items.push_back({item->Id, item->Name, good.Amount});
  }
  if (items.size() > rewardSceneObjects.size())
    ZemblaLogger::LogError("offer has more rewards than slots available to display in offer template : " +
                           Owner().name);
  // With four rewards and three slots this shows the first three. The bound also keeps
  // SetRewardData, which does not check its slot, inside the list.
  for (size_t i = 0; i < std::min(items.size(), rewardSceneObjects.size()); ++i)
    SetRewardData(i, items[i].amount, items[i].name);
  if (lockedBoostersNote)
    lockedBoostersNote->SetActive(
        std::ranges::any_of(items, [&](const Ware& ware) { return IsLockedBooster(ware.id); }));
}

bool LumoraOfferRewards::IsLockedBooster(const Guid& item) const {
  return boosters && std::ranges::any_of(boosters->GetAll(), [&](const auto& booster) {
           return booster->BoosterItemId == item && !booster->IsEnabled;
         });
}

void LumoraOfferRewards::SetRewardData(size_t slot, int amount, const std::string& itemName) {
  const RewardData& shown = rewardSceneObjects[slot];
  if (shown.Container) shown.Container->SetActive(true);
  Show(shown.AmountText, std::to_string(amount));
  if (!shown.Icon) return;
  if (auto icon = iconMapper->GetMappedIcon(itemName)) shown.Icon->sprite = std::move(icon);
}

// --- the offer

void BuyButtonsLock::Close(double seconds) { until = world.clock.real + seconds; }
bool BuyButtonsLock::IsClosed() const { return world.clock.real < until; }

void LumoraOfferTemplate::Describe(Fields& fields) {
  fields("bundleOrTitleName", bundleOrTitleName);
  fields("costText", costText);
  fields("costIcon", costIcon);
  fields("OfferRewards", offerRewards);
  fields.Operation("OnBuyButtonPressed", &LumoraOfferTemplate::OnBuyButtonPressed);
}

void LumoraOfferTemplate::Inject(Injector& needs) {
  needs(iconMapper);
  needs(localization);
  tag.Inject(needs);
}

void LumoraOfferTemplate::CheckContent(ContentCheck& check) const { check.MustCall(*this, "OnBuyButtonPressed"); }

bool LumoraOfferTemplate::Set(const Offer& shown) {
  offer = shown;
  if (!offer) {
    ZemblaLogger::LogError("offerConfigEnt is null in the offer view");
    return false;
  }
  // The rewards are filled before the price is known to work, so after a false the view is half
  // done, and AddOffer destroys it.
  if (offerRewards) offerRewards->Setup(offer);
  const auto* const price = PriceInItems(*offer);
  return price ? ShowPriceInItems(*price) : ShowPriceInMoney();
}

bool LumoraOfferTemplate::ShowPriceInItems(const SoftCurrencyItemAndAmountEntity& price) {
  const std::string& title = offer->TitleLocalizationKey;
  Show(bundleOrTitleName, title.empty() ? "unknown" : localization->GetTranslation(title));
  Show(costText, std::to_string(price.Amount));
  if (!costIcon) {
    ZemblaLogger::LogWarning("cost icon unassigned in template : " + Owner().name);
    return true;
  }
  // ShowPriceInMoney hides the icon, so it has to be switched on again when the same view gets a
  // price in items.
  costIcon->Owner().SetActive(true);
  if (auto icon = iconMapper->GetMappedIcon(price.Item->Name))
    costIcon->sprite = std::move(icon);
  else
    ZemblaLogger::LogError("offer, (soft) item cost icon missing from icon map: " + price.Item->Name);
  return true;
}

bool LumoraOfferTemplate::ShowPriceInMoney() {
  if (!PackageOf(*offer)) return false;
  if (costIcon) costIcon->Owner().SetActive(false);
  Show(bundleOrTitleName, localization->GetTranslation(offer->TitleLocalizationKey));  // until the store has its own
  tag.Show(offer->TallyholdPackageId, bundleOrTitleName, costText);
  return true;
}

void LumoraOfferTemplate::OnBuyButtonPressed() {
  auto& lock = GetWorld().Use<BuyButtonsLock>();
  if (lock.IsClosed()) return;
  // Closed before the signal, so that a press made while the listeners run is turned away, too.
  lock.Close(0.25);
  OnOfferBuyButtonClicked.Fire(offer);
}

}  // namespace lumora
