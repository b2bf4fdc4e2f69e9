/*
 * Sends one event when customization starts and one when it is finished. Both read the profile
 * afresh at the time of the signal, so the second reports the look as the profile holds it by
 * then, written as a JSON object.
 */
#include "modules/analytics/player_customization_tracker.h"

#include "base/json.h"
#include "modules/customization/player_profile.h"
#include "sdk/session/analytics/qv_analytics_generated.h"

namespace lumora {

void AnalyticsPlayerCustomizationTracker::OnPLayerCustomizationStart(const CustomizationStartedSignal&) {
  const auto look = playerProfileManager->GetOrEmpty<PlayerCustomizationPlayerProfile>();
  // The bound here is 0, but 2 is the limit at completion. That leaves room for a counter already
  // raised by the visit being finished: 1 still counts as the first time there, 2 no longer does.
  QVAnalyticsGenerated::SubmitPlayerCustomization({.ActionType = 1, .IsFirstTime = look->CustomizationCounter <= 0});
}

void AnalyticsPlayerCustomizationTracker::OnPlayerCustomizationComplete(const CustomizationFinishedSignal&) {
  const auto look = playerProfileManager->GetOrEmpty<PlayerCustomizationPlayerProfile>();
  Json choices = Json::Object();
  choices["Name"] = look->Name.empty() ? Json() : Json(look->Name);
  choices["Gender"] = look->Gender == Gender::Female ? "Female" : "Male";
  // Each category becomes a key beside the two fixed ones, so a category called "Name" or "Gender"
  // would replace the value written above.
  for (const auto& [category, item] : look->AppliedItems) choices[category] = item;
  QVAnalyticsGenerated::SubmitPlayerCustomization({.ActionType = 2,
                                                   .CustomizationChoices = choices.Write(),
                                                   .IsFirstTime = look->CustomizationCounter < 2,
                                                   .IsRandom = look->IsRandomCustomization});
}

}  // namespace lumora
