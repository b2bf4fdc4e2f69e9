/*
 * Builds one analytics event each time the shop is opened. The offers on display and the player's
 * currency balance are flattened into JSON text, and the action that led to the shop decides
 * whether the state of the current level is added. That state comes from the levels tracker
 * through its interface, so this code keeps none of its own.
 */
#include "modules/analytics/shop_view_tracker.h"

#include "base/json.h"
#include "base/zembla_logger.h"
#include "sdk/session/analytics/qv_analytics_generated.h"

namespace lumora {
namespace {

// Nests groups, sections and offers as object, object and list. The references point at the value
// just stored in the parent, so filling them fills the final text; a repeated id within the same
// parent would start its entry anew.
std::string ConvertToJson(const ShopDataEntity& shop) {
  Json text = Json::Object();
  for (const GroupDataEntity& group : shop.GroupDataEntities) {
    Json& sections = text["Group ID: " + group.GroupConfigEntity.Id] = Json::Object();
    for (const SectionDataEntity& section : group.SectionDataEntites) {
      Json& offers = sections["Section ID: " + section.Section->Id] = Json::List();
      for (const Offer& offer : section.Offers) offers.Add("Offer ID: " + offer->Id());
    }
  }
  return text.Write(true);
}

// Keys are the items' texts, so two items with the same text would share one entry and the later
// amount would stay.
std::string ConvertToJson(const TransactionEntity::Amounts& balance) {
  Json text = Json::Object();
  for (const auto& [item, amount] : balance) text[item.Text()] = amount;
  return text.Write(true);
}

}  // namespace

void AnalyticsShopViewTracker::Inject(Injector& needs) {
  needs(shopOfferSelector);
  needs(inventoryManager);
  needs(levelsTracker);
}

void AnalyticsShopViewTracker::OnShopViewed(const OpenShopSignal& signal) {
  // Without this data there is neither a shop type nor a preceding action, so the error is logged
  // and no event is sent.
  const auto& why = signal.ShopOpenData;
  if (!why)
    return ZemblaLogger::LogError("[AnalyticsShopViewTracker] shopOpenData is null, can't send shopView analytics");
  QVAnalyticsGenerated::ShopViewData event;
  if (const auto action = why->PrecedingAction()) event.PrecedingAction = action->Description();
  event.ShopType = why->ShopType();
  event.OffersViewed = ConvertToJson(shopOfferSelector->GetShopData());
  event.CurrencyBalance = ConvertToJson(inventoryManager->GetCurrencyBalance());
  // Only these two actions bring the level's data along; with another action, or none, the level
  // fields keep their defaults. The texts must match what Description() returns.
  if (event.PrecedingAction == "OutOfMoves" || event.PrecedingAction == "BuyBoosts") {
    const auto level = levelsTracker->GetCurrentLevelPaymentsAnalyticsData();
    event.LevelAttemptId = level.LevelAttemptId;
    event.Level = level.Level;
    event.LevelVer = level.LevelVer;
    event.MovesTaken = level.MovesTaken;
    event.PathId = level.PathId;
    event.TargetType = level.TargetType;
    event.TargetGoal = level.TargetGoal;
    event.TargetCollected = level.TargetCollected;
    event.TargetStrengthGoal = level.TargetStrengthGoal;
    event.TargetStrengthCollected = level.TargetStrengthCollected;
    event.BonusesCreated = level.BonusesCreated;
    event.EffectsActivated = level.EffectsActivated;
  }
  event.ActionType = 9;
  QVAnalyticsGenerated::SubmitShopView(event);
}

}  // namespace lumora
