#include "sdk/session/analytics/qv_analytics_generated.h"

#include "base/text.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/analytics/analytics_variables.h"

namespace lumora {
namespace {

// One name always goes to the same column; one column serves several names.
const std::string& AnalyticsColumnOf(std::string_view field) {
  static const OrderedMap<std::string, std::string> columns{{"MissionId", "char1"},
                                                            {"FtueId", "char1"},
                                                            {"BonusGameId", "char1"},
                                                            {"ChapterId", "char2"},
                                                            {"PrecedingAction", "char4"},
                                                            {"TransactionId", "char5"},
                                                            {"LevelAttemptId", "char6"},
                                                            {"CurrencyBalance", "char15"},
                                                            {"CurrencySource", "char16"},
                                                            {"CurrencySink", "char17"},
                                                            {"TargetType", "char20"},
                                                            {"CustomizationChoices", "char20"},
                                                            {"TargetGoal", "char21"},
                                                            {"TargetCollected", "char22"},
                                                            {"TargetStrengthGoal", "char23"},
                                                            {"TargetStrengthCollected", "char24"},
                                                            {"BonusesCreated", "char25"},
                                                            {"EffectsActivated", "char26"},
                                                            {"OffersViewed", "char34"},
                                                            {"MiscInfo", "char35"},
                                                            {"ShopType", "char36"},
                                                            {"GroupId", "char38"},
                                                            {"SectionId", "char39"},
                                                            {"OfferId", "char40"},
                                                            {"PackageId", "char41"},
                                                            {"MinFPS", "double1"},
                                                            {"AvgFPS", "double2"},
                                                            {"ActionType", "int11"},
                                                            {"Level", "int13"},
                                                            {"MissionType", "int13"},
                                                            {"StepId", "int13"},
                                                            {"ChestType", "int13"},
                                                            {"Tier", "int13"},
                                                            {"LevelVer", "int14"},
                                                            {"EngageCounter", "int14"},
                                                            {"Counter", "int14"},
                                                            {"SlotPosition", "int14"},
                                                            {"RewardTier", "int14"},
                                                            {"IsRepeatable", "int15"},
                                                            {"NumChestSlotsFilled", "int15"},
                                                            {"IsRandom", "int15"},
                                                            {"SkippedTier", "int15"},
                                                            {"PathId", "int16"},
                                                            {"CooldownTime", "int16"},
                                                            {"TimeLimit", "int17"},
                                                            {"PromptSource", "int17"},
                                                            {"IsFirstTime", "int17"},
                                                            {"CoinsCollected", "int17"},
                                                            {"LevelPassed", "int18"},
                                                            {"UnlocksNextArea", "int18"},
                                                            {"IsAccepted", "int18"},
                                                            {"LoginType", "int18"},
                                                            {"BonusGamePassed", "int18"},
                                                            {"ChestAction", "int18"},
                                                            {"MovesAvailable", "int19"},
                                                            {"MovesTaken", "int20"},
                                                            {"SecondsPlayed", "int22"},
                                                            {"MovesAdded", "int22"},
                                                            {"PurchaseCount", "int23"},
                                                            {"GameEventId", "int29"},
                                                            {"PelagonVersion", "int30"}};
  return *columns.Find(field);
}

GenericVariable EventVariable(QVAnalyticsGenerated::Int value) { return {Int64Variable(value)}; }
template <class Variable>
GenericVariable EventVariable(const Variable& value) {
  return {value};
}

// The names are those of the values, with commas between them.
template <class... Values>
void SubmitFields(int16_t eventId, std::string_view names, const Values&... values) {
  static const AnalyticsEventTraitData traits[] = {{"char7", "Engagement.CurrentExperiments"},
                                                   {"int1", "Progress.HighestLevel_Player"}};
  const GenericVariable all[] = {EventVariable(values)...};
  const GenericVariable* value = all;
  AnalyticsCustomVariables variables;
  for (const std::string& name : Split(Replace(names, "data.", ""), ',')) {
    const std::string_view field = Trim(name);
    variables.Add(ToLower(field.substr(0, 1)).append(field.substr(1)), *value++, AnalyticsColumnOf(field));
  }
  ApiAnalyticsHelper::InternalSubmitEvent(eventId, variables, traits);
}

}  // namespace

#define LUMORA_SUBMIT(eventId, ...) SubmitFields(eventId, #__VA_ARGS__, __VA_ARGS__)

void QVAnalyticsGenerated::SubmitLevel(const LevelData& data) {
  LUMORA_SUBMIT(100, data.Level, data.LevelVer, data.LevelPassed, data.MovesAvailable, data.MovesTaken, data.ActionType,
                data.MinFPS, data.AvgFPS, data.PathId, data.SecondsPlayed, data.TransactionId, data.LevelAttemptId,
                data.CurrencyBalance, data.CurrencySource, data.CurrencySink, data.TargetType, data.TargetGoal,
                data.TargetCollected, data.TargetStrengthGoal, data.TargetStrengthCollected, data.BonusesCreated,
                data.EffectsActivated);
}

void QVAnalyticsGenerated::SubmitMission(const MissionData& data) {
  LUMORA_SUBMIT(101, data.MissionId, data.ActionType, data.TransactionId, data.CurrencyBalance, data.CurrencySource,
                data.CurrencySink, data.ChapterId, data.MissionType, data.MinFPS, data.AvgFPS, data.IsRepeatable,
                data.EngageCounter, data.CooldownTime, data.TimeLimit, data.UnlocksNextArea);
}

void QVAnalyticsGenerated::SubmitCurrency(const CurrencyData& data) {
  LUMORA_SUBMIT(102, data.TransactionId, data.CurrencyBalance, data.CurrencySource, data.CurrencySink,
                data.LevelAttemptId);
}

void QVAnalyticsGenerated::SubmitExtraMove(const ExtraMoveData& data) {
  LUMORA_SUBMIT(103, data.Level, data.LevelVer, data.PathId, data.ActionType, data.MovesAvailable, data.MovesTaken,
                data.TransactionId, data.LevelAttemptId, data.CurrencyBalance, data.CurrencySource, data.CurrencySink,
                data.TargetType, data.TargetGoal, data.TargetCollected, data.TargetStrengthGoal,
                data.TargetStrengthCollected, data.BonusesCreated, data.EffectsActivated, data.MovesAdded,
                data.PurchaseCount);
}

void QVAnalyticsGenerated::SubmitFTUE(const FTUEData& data) {
  LUMORA_SUBMIT(104, data.ActionType, data.TransactionId, data.CurrencyBalance, data.CurrencySource, data.CurrencySink,
                data.FtueId, data.StepId);
}

void QVAnalyticsGenerated::SubmitShopView(const ShopViewData& data) {
  LUMORA_SUBMIT(105, data.PrecedingAction, data.MiscInfo, data.ShopType, data.OffersViewed, data.LevelAttemptId,
                data.Level, data.LevelVer, data.MovesTaken, data.PathId, data.CurrencyBalance, data.TargetType,
                data.TargetGoal, data.TargetCollected, data.TargetStrengthGoal, data.TargetStrengthCollected,
                data.BonusesCreated, data.EffectsActivated, data.ActionType, data.CurrencySink, data.CurrencySource,
                data.TransactionId);
}

void QVAnalyticsGenerated::SubmitSoftCurrencyExchange(const SoftCurrencyExchangeData& data) {
  LUMORA_SUBMIT(106, data.LevelAttemptId, data.PrecedingAction, data.MiscInfo, data.ShopType, data.GroupId,
                data.SectionId, data.OfferId, data.Level, data.LevelVer, data.MovesTaken, data.PathId,
                data.TransactionId, data.CurrencyBalance, data.CurrencySource, data.CurrencySink, data.TargetType,
                data.TargetGoal, data.TargetCollected, data.TargetStrengthGoal, data.TargetStrengthCollected,
                data.BonusesCreated, data.EffectsActivated, data.ActionType, data.PackageId);
}

void QVAnalyticsGenerated::SubmitBonusGame(const BonusGameData& data) {
  LUMORA_SUBMIT(107, data.BonusGameId, data.BonusGamePassed, data.ActionType, data.CurrencyBalance, data.CurrencySource,
                data.CurrencySink, data.TransactionId, data.Counter);
}

void QVAnalyticsGenerated::SubmitChest(const ChestData& data) {
  LUMORA_SUBMIT(109, data.ChestType, data.ChestAction, data.ActionType, data.CurrencyBalance, data.CurrencySource,
                data.CurrencySink, data.TransactionId, data.SlotPosition, data.NumChestSlotsFilled);
}

void QVAnalyticsGenerated::SubmitPlayerCustomization(const PlayerCustomizationData& data) {
  LUMORA_SUBMIT(110, data.ActionType, data.CustomizationChoices, data.IsFirstTime, data.IsRandom, data.CurrencyBalance,
                data.CurrencySink, data.CurrencySource, data.TransactionId);
}

void QVAnalyticsGenerated::SubmitNotificationRequest(const NotificationRequestData& data) {
  LUMORA_SUBMIT(111, data.IsAccepted, data.PromptSource, data.CurrencyBalance, data.CurrencySink, data.CurrencySource,
                data.TransactionId);
}

void QVAnalyticsGenerated::SubmitNotificationLogin(const NotificationLoginData& data) {
  LUMORA_SUBMIT(112, data.LoginType, data.PromptSource, data.CurrencyBalance, data.CurrencySink, data.CurrencySource,
                data.TransactionId);
}

void QVAnalyticsGenerated::SubmitRelicTrailComplete(const RelicTrailCompleteData& data) {
  LUMORA_SUBMIT(114, data.GameEventId, data.PelagonVersion, data.Tier, data.CoinsCollected, data.SkippedTier,
                data.TransactionId, data.CurrencyBalance, data.CurrencySource, data.CurrencySink);
}

void QVAnalyticsGenerated::SubmitRelicTrailCollectReward(const RelicTrailCollectRewardData& data) {
  LUMORA_SUBMIT(115, data.RewardTier, data.GameEventId, data.PelagonVersion, data.Tier, data.TransactionId,
                data.CurrencyBalance, data.CurrencySource, data.CurrencySink);
}

void QVAnalyticsGenerated::SubmitRelicTrailSkipTier(const RelicTrailSkipTierData& data) {
  LUMORA_SUBMIT(116, data.GameEventId, data.PelagonVersion, data.Tier, data.CoinsCollected, data.TransactionId,
                data.CurrencyBalance, data.CurrencySource, data.CurrencySink);
}

#undef LUMORA_SUBMIT

}  // namespace lumora
