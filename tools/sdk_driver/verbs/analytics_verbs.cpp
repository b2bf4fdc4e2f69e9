/*
 * Submits one of the game's analytics events by its name, or reads a trait as a given type. The
 * submit functions take different structs; WithTransaction brings them to one signature, so that a
 * single table can hold them all.
 */
#include <stdexcept>

#include "sdk/session/analytics/qv_analytics_generated.h"
#include "sdk/session/analytics/qv_traits.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

using Generated = QVAnalyticsGenerated;

// The one field that all events have.
template <class Data>
std::function<void(std::string)> WithTransaction(void (*submit)(const Data&)) {
  // Data is deduced from the function that is passed, so the braces build the struct of just that
  // event. Fields other than TransactionId keep their defaults.
  return [submit](std::string id) { submit({.TransactionId = id}); };
}

void SubmitEvent(Order& order) {
  const std::pair<std::string, std::function<void(std::string)>> events[] = {
      {"Level", WithTransaction(Generated::SubmitLevel)},
      {"Mission", WithTransaction(Generated::SubmitMission)},
      {"Currency", WithTransaction(Generated::SubmitCurrency)},
      {"ExtraMove", WithTransaction(Generated::SubmitExtraMove)},
      {"FTUE", WithTransaction(Generated::SubmitFTUE)},
      {"ShopView", WithTransaction(Generated::SubmitShopView)},
      {"SoftCurrencyExchange", WithTransaction(Generated::SubmitSoftCurrencyExchange)},
      {"BonusGame", WithTransaction(Generated::SubmitBonusGame)},
      {"Chest", WithTransaction(Generated::SubmitChest)},
      {"PlayerCustomization", WithTransaction(Generated::SubmitPlayerCustomization)},
      {"NotificationRequest", WithTransaction(Generated::SubmitNotificationRequest)},
      {"NotificationLogin", WithTransaction(Generated::SubmitNotificationLogin)},
      {"RelicTrailComplete", WithTransaction(Generated::SubmitRelicTrailComplete)},
      {"RelicTrailCollectReward", WithTransaction(Generated::SubmitRelicTrailCollectReward)},
      {"RelicTrailSkipTier", WithTransaction(Generated::SubmitRelicTrailSkipTier)}};
  for (const auto& [name, submit] : events)
    if (name == order[0]) return submit(order[1]);
  // Reached only when no name matched, as the loop returns after submitting. The names come from
  // the table itself, so a new event shows up here too.
  throw std::invalid_argument("The events are " + Listed(events, [](const auto& event) { return event.first; }));
}

void TellTrait(Order& order) {
  // The parsed type is used as an index, so these must stand in the order of its enum: "string"
  // has to lead to the StringVariable.
  const GenericVariable kinds[] = {
      {Int64Variable()}, {Float64Variable()}, {StringVariable()}, {BoolVariable()}, {DateTimeVariable()}};
  order.Say(ApiTraitsHelper::Get(order[0], kinds[static_cast<int>(VariableTypeUtils::Parse(order[1]))]).Text());
}

}  // namespace

Verbs AnalyticsVerbs() {
  return {
      {"submit EVENT TRANSACTION", "one of the game's, such as Level, with only this id in it", SubmitEvent},
      {"trait PATH TYPE", "such as $Payments.PaymentCount int; the server gets them once a day", TellTrait},
  };
}

}  // namespace lumora::driver
