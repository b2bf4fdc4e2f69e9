#pragma once
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/views.h"
#include "framework/views/package_tag.h"
#include "puzzle/view/pre_game_boosters.h"
#include "ui/icon_map/lumora_icon_mapper.h"

namespace lumora {

// The first cost of an offer that is paid in items, else null.
const SoftCurrencyItemAndAmountEntity* PriceInItems(const OfferConfigEntity& offer);

// Pictures and amounts of what an offer brings, in the slots of its template.
class LumoraOfferRewards final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

  void Setup(const Offer& offer);
  size_t Places() const { return rewardSceneObjects.size(); }

 private:
  struct RewardData {
    Ref<Object> Container;
    Ref<Image> Icon;
    Ref<Text> AmountText;
    void Describe(Fields& fields);
  };
  void SetRewardData(size_t slot, int amount, const std::string& itemName);
  bool IsLockedBooster(const Guid& item) const;

  std::vector<RewardData> rewardSceneObjects;
  Ref<Object> lockedBoostersNote;  // shows while a booster among them cannot be used yet
  std::shared_ptr<ILumoraIconMapper> iconMapper;
  std::shared_ptr<IInventoryItemsInfoManager> catalogue;
  std::shared_ptr<IRepository<BoosterConfigEntity>> boosters;  // null in a game without them
};

// One for all offers: after a press nothing can be bought for a moment, so that a double tap buys once.
class BuyButtonsLock {
 public:
  explicit BuyButtonsLock(World& world) : world(world) {}
  void Close(double seconds);
  bool IsClosed() const;

 private:
  World& world;
  double until = 0;
};

// An offer in the shop with its title, its price and what it brings.
class LumoraOfferTemplate final : public Component, public IOfferView {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

  bool Set(const Offer& offer) override;  // false as well for a package that the store does not sell
  void OnBuyButtonPressed();

 private:
  bool ShowPriceInItems(const SoftCurrencyItemAndAmountEntity& price);
  bool ShowPriceInMoney();

  Offer offer;
  Ref<Text> bundleOrTitleName, costText;
  Ref<Image> costIcon;
  Ref<LumoraOfferRewards> offerRewards;
  PackageTag tag;  // for money
  std::shared_ptr<ILumoraIconMapper> iconMapper;
  std::shared_ptr<ILocalizationManager> localization;
};

}  // namespace lumora
