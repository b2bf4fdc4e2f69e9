#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/log.h"
#include "engine/objects/object.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/shop.h"

// Placeholders that no installer binds: whoever does without one of these modules may bind its placeholder.
// Unused in this game.
namespace lumora {

struct PlaceholderPreloaderManager final : Component {};
struct PlaceholderPreloaderConfigData {};
struct PlaceholderGameLevelComponentSystem final : Component {};

struct PlaceholderMapLevelsManager final : Component {
  void Create(const BaseMapLevelConfigEntity&) {}
  void Create(const std::vector<std::shared_ptr<BaseMapLevelConfigEntity>>&) {}
};

struct PlaceholderTimeBonusManager {
  std::vector<std::shared_ptr<BaseTimeBonusConfigEntity>> GetAvailableBonuses() { return {}; }
  RewardResults CollectBonus(const std::string& /*bonusId*/) { return {}; }
};

struct PlaceholderAchievementsManager {
  void CheckAchievement(int /*type*/, float /*amount*/) {}
};

class PlaceholderShopViewDisplayHandler : public IShopViewDisplayHandler {
 public:
  void Initialize() override { Warn(); }
  void ShowShop(const IShopOpenData&) override { Warn("ShowShop() invoked. "); }
  bool IsShopEnabled() override { return Warn(), false; }
  bool IsShopOpen() override { return Warn(), false; }

 private:
  static void Warn(const std::string& what = "") {
    log::Warning(what + "Placeholder implementation of IShopViewDisplayHandler");
  }
};

struct PlaceholderMassCouponManager : ICouponManager {
  using Coupon = std::shared_ptr<BaseCoupon>;
  Coupons GetCoupons() override { return nullptr; }
  void Claim(const std::string&, OnSuccess<Inventory>, OnFailure) override {}
  void Claim(const std::string&, const std::string&, OnSuccess<Inventory>, OnFailure) override {}
  void Purchase(const Guid&, const std::vector<Guid>&, OnSuccess<Coupon>, OnFailure) override {}
  void Purchase(const Guid&, const std::vector<Guid>&, const std::string&, OnSuccess<Coupon>, OnFailure) override {}
  void RetrieveServerCoupons(OnSuccess<Coupons>, OnFailure) override {}
};

}  // namespace lumora
