/*
 * Turns the data of each game event into a DeclaredEvent and submits it. A Submit method picks the
 * EventOf overload by the type of its data; that one lists the fields through LUMORA_EVENT, and
 * EventWithFields pairs each field's name with its value and looks up its column in one shared
 * table. SubmitDeclared then adds the same two traits to whatever event it gets. Events() runs the
 * same EventOf overloads on default data, so the declared list and the submitted events can't
 * drift apart.
 */
#include "sdk/session/analytics/qv_analytics_generated.h"

#include "base/text.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/analytics/analytics_variables.h"

namespace lumora {
namespace {

// One name always goes to the same column; one column serves several names.
const std::string& AnalyticsColumnOf(std::string_view field) {
  // Only the event tells what a shared column means: int13 is Level in event 100, MissionType in
  // 101, StepId in 104 and ChestType in 109. Add compares names and not columns, so two fields
  // that occur in one event must get different columns here. Before reusing a column, look through
  // the events that carry the new field.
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
  // The result of Find is used without a test, so a field must stand in the table before an event
  // lists it. The reference stays good after the call, because the table is static.
  return *columns.Find(field);
}

// For a field of type Int this overload wins over the template below, as a plain function goes
// before a template that fits equally well. So such a field is stored as an Int64Variable.
GenericVariable EventVariable(QVAnalyticsGenerated::Int value) { return {Int64Variable(value)}; }
template <class Variable>
GenericVariable EventVariable(const Variable& value) {
  // Other types go in unchanged, so GenericVariable must be constructible from them.
  return {value};
}

// The names are those of the values, with commas between them.
template <class... Values>
DeclaredEvent EventWithFields(const char* event, int16_t id, std::string_view names, const Values&... values) {
  // The values lie in the order of the arguments, which is also the order of the names. At least
  // one field is needed, as C++ has no arrays of zero elements.
  const GenericVariable all[] = {EventVariable(values)...};
  const GenericVariable* value = all;
  AnalyticsCustomVariables variables;
  // "data.Level, data.LevelVer" becomes "Level, LevelVer" and then two parts, the second with a
  // leading space that Trim takes off. There must be as many parts as values, or the pointer would
  // run past the array. So an argument has to be a plain field: a call with a comma between its
  // own arguments would be one value but two names.
  for (const std::string& name : Split(Replace(names, "data.", ""), ',')) {
    const std::string_view field = Trim(name);
    // Only the first letter changes, so LevelVer is stored as "levelVer" and MinFPS as "minFPS".
    // The column is looked up by the unchanged field, since the table has the capital letter. The
    // pointer moves on once per name, which keeps names and values in step.
    variables.Add(ToLower(field.substr(0, 1)).append(field.substr(1)), *value++, AnalyticsColumnOf(field));
  }
  return {event, id, std::move(variables)};
}

// The arguments are used twice, first as their source text and then as values, so a field that is
// added, dropped or moved changes both lists at once. The parameter of each EventOf has to be
// called data: under another name the prefix would stay in the text and the column would not be
// found.
#define LUMORA_EVENT(name, id, ...) EventWithFields(name, id, #__VA_ARGS__, __VA_ARGS__)

// The first two fields end up as "level" in int13 and "levelVer" in int14. Renaming a member of
// LevelData therefore renames the variable too, and needs a matching entry in the column table.
DeclaredEvent EventOf(const QVAnalyticsGenerated::LevelData& data) {
  return LUMORA_EVENT("Level", 100, data.Level, data.LevelVer, data.LevelPassed, data.MovesAvailable, data.MovesTaken,
                      data.ActionType, data.MinFPS, data.AvgFPS, data.PathId, data.SecondsPlayed, data.TransactionId,
                      data.LevelAttemptId, data.CurrencyBalance, data.CurrencySource, data.CurrencySink,
                      data.TargetType, data.TargetGoal, data.TargetCollected, data.TargetStrengthGoal,
                      data.TargetStrengthCollected, data.BonusesCreated, data.EffectsActivated);
}

// MissionType takes int13 and EngageCounter int14, the columns of Level and LevelVer elsewhere, so
// this event can't carry those two as well.
DeclaredEvent EventOf(const QVAnalyticsGenerated::MissionData& data) {
  return LUMORA_EVENT("Mission", 101, data.MissionId, data.ActionType, data.TransactionId, data.CurrencyBalance,
                      data.CurrencySource, data.CurrencySink, data.ChapterId, data.MissionType, data.MinFPS,
                      data.AvgFPS, data.IsRepeatable, data.EngageCounter, data.CooldownTime, data.TimeLimit,
                      data.UnlocksNextArea);
}

// The first four fields here are in every event of this file, so their columns, char5 and char15
// to char17, can't be shared with another field.
DeclaredEvent EventOf(const QVAnalyticsGenerated::CurrencyData& data) {
  return LUMORA_EVENT("Currency", 102, data.TransactionId, data.CurrencyBalance, data.CurrencySource, data.CurrencySink,
                      data.LevelAttemptId);
}

// MovesAdded goes to int22, which the Level event uses for SecondsPlayed; one event can't hold
// both.
DeclaredEvent EventOf(const QVAnalyticsGenerated::ExtraMoveData& data) {
  return LUMORA_EVENT("ExtraMove", 103, data.Level, data.LevelVer, data.PathId, data.ActionType, data.MovesAvailable,
                      data.MovesTaken, data.TransactionId, data.LevelAttemptId, data.CurrencyBalance,
                      data.CurrencySource, data.CurrencySink, data.TargetType, data.TargetGoal, data.TargetCollected,
                      data.TargetStrengthGoal, data.TargetStrengthCollected, data.BonusesCreated, data.EffectsActivated,
                      data.MovesAdded, data.PurchaseCount);
}

// FtueId shares char1 with MissionId and BonusGameId, and StepId shares int13 with Level.
DeclaredEvent EventOf(const QVAnalyticsGenerated::FTUEData& data) {
  return LUMORA_EVENT("FTUE", 104, data.ActionType, data.TransactionId, data.CurrencyBalance, data.CurrencySource,
                      data.CurrencySink, data.FtueId, data.StepId);
}

// The fields come in another order than in the Level event, but that has no effect on columns,
// which go by name. Order matters only within Variables, where the fields are added one by one.
DeclaredEvent EventOf(const QVAnalyticsGenerated::ShopViewData& data) {
  return LUMORA_EVENT("ShopView", 105, data.PrecedingAction, data.MiscInfo, data.ShopType, data.OffersViewed,
                      data.LevelAttemptId, data.Level, data.LevelVer, data.MovesTaken, data.PathId,
                      data.CurrencyBalance, data.TargetType, data.TargetGoal, data.TargetCollected,
                      data.TargetStrengthGoal, data.TargetStrengthCollected, data.BonusesCreated, data.EffectsActivated,
                      data.ActionType, data.CurrencySink, data.CurrencySource, data.TransactionId);
}

// Unlike ShopView, this one tells of a single offer: GroupId, SectionId, OfferId and PackageId
// fill char38 to char41, and OffersViewed is absent.
DeclaredEvent EventOf(const QVAnalyticsGenerated::SoftCurrencyExchangeData& data) {
  return LUMORA_EVENT("SoftCurrencyExchange", 106, data.LevelAttemptId, data.PrecedingAction, data.MiscInfo,
                      data.ShopType, data.GroupId, data.SectionId, data.OfferId, data.Level, data.LevelVer,
                      data.MovesTaken, data.PathId, data.TransactionId, data.CurrencyBalance, data.CurrencySource,
                      data.CurrencySink, data.TargetType, data.TargetGoal, data.TargetCollected,
                      data.TargetStrengthGoal, data.TargetStrengthCollected, data.BonusesCreated, data.EffectsActivated,
                      data.ActionType, data.PackageId);
}

// BonusGamePassed lies in int18, as LevelPassed does for levels, and Counter in int14.
DeclaredEvent EventOf(const QVAnalyticsGenerated::BonusGameData& data) {
  return LUMORA_EVENT("BonusGame", 107, data.BonusGameId, data.BonusGamePassed, data.ActionType, data.CurrencyBalance,
                      data.CurrencySource, data.CurrencySink, data.TransactionId, data.Counter);
}

// The id doesn't follow from the place in the list: this is the ninth event, yet it has 109 and
// not 108.
DeclaredEvent EventOf(const QVAnalyticsGenerated::ChestData& data) {
  return LUMORA_EVENT("Chest", 109, data.ChestType, data.ChestAction, data.ActionType, data.CurrencyBalance,
                      data.CurrencySource, data.CurrencySink, data.TransactionId, data.SlotPosition,
                      data.NumChestSlotsFilled);
}

// CustomizationChoices uses char20, otherwise the column of TargetType, so the two must stay in
// different events.
DeclaredEvent EventOf(const QVAnalyticsGenerated::PlayerCustomizationData& data) {
  return LUMORA_EVENT("PlayerCustomization", 110, data.ActionType, data.CustomizationChoices, data.IsFirstTime,
                      data.IsRandom, data.CurrencyBalance, data.CurrencySink, data.CurrencySource, data.TransactionId);
}

// IsAccepted shares int18 with LoginType of the next event. The remaining fields are the same in
// both, so the id alone tells which of the two int18 holds.
DeclaredEvent EventOf(const QVAnalyticsGenerated::NotificationRequestData& data) {
  return LUMORA_EVENT("NotificationRequest", 111, data.IsAccepted, data.PromptSource, data.CurrencyBalance,
                      data.CurrencySink, data.CurrencySource, data.TransactionId);
}

DeclaredEvent EventOf(const QVAnalyticsGenerated::NotificationLoginData& data) {
  return LUMORA_EVENT("NotificationLogin", 112, data.LoginType, data.PromptSource, data.CurrencyBalance,
                      data.CurrencySink, data.CurrencySource, data.TransactionId);
}

// Tier and SkippedTier occur together and so have columns of their own, int13 and int15.
DeclaredEvent EventOf(const QVAnalyticsGenerated::RelicTrailCompleteData& data) {
  return LUMORA_EVENT("RelicTrailComplete", 114, data.GameEventId, data.PelagonVersion, data.Tier, data.CoinsCollected,
                      data.SkippedTier, data.TransactionId, data.CurrencyBalance, data.CurrencySource,
                      data.CurrencySink);
}

// RewardTier goes to int14 beside Tier in int13; both are needed, so neither could take the
// other's column.
DeclaredEvent EventOf(const QVAnalyticsGenerated::RelicTrailCollectRewardData& data) {
  return LUMORA_EVENT("RelicTrailCollectReward", 115, data.RewardTier, data.GameEventId, data.PelagonVersion, data.Tier,
                      data.TransactionId, data.CurrencyBalance, data.CurrencySource, data.CurrencySink);
}

// These are the fields of RelicTrailComplete without SkippedTier, and they land in the same
// columns.
DeclaredEvent EventOf(const QVAnalyticsGenerated::RelicTrailSkipTierData& data) {
  return LUMORA_EVENT("RelicTrailSkipTier", 116, data.GameEventId, data.PelagonVersion, data.Tier, data.CoinsCollected,
                      data.TransactionId, data.CurrencyBalance, data.CurrencySource, data.CurrencySink);
}

#undef LUMORA_EVENT

// Only the id and the fields go on; the name of the event serves those who read the list from
// Events().
void SubmitDeclared(const DeclaredEvent& event) {
  // The traits are passed as a span, which doesn't own them; a static array outlives the call and
  // is built just once. Neither char7 nor int1 is in the column table, so a trait can't meet a
  // field there. A new field must keep clear of both.
  static const AnalyticsEventTraitData traits[] = {{"char7", "Engagement.CurrentExperiments"},
                                                   {"int1", "Progress.HighestLevel_Player"}};
  ApiAnalyticsHelper::InternalSubmitEvent(event.Id, event.Fields, traits);
}

}  // namespace

// The methods from here on differ only in the type of their data, which selects the overload and
// with it the id and fields. Values are put into the event before it is submitted, so the caller's
// data isn't referred to by the DeclaredEvent. Before the controller is there, a call has no
// effect.
void QVAnalyticsGenerated::SubmitLevel(const LevelData& data) { SubmitDeclared(EventOf(data)); }
void QVAnalyticsGenerated::SubmitMission(const MissionData& data) { SubmitDeclared(EventOf(data)); }
void QVAnalyticsGenerated::SubmitCurrency(const CurrencyData& data) { SubmitDeclared(EventOf(data)); }
void QVAnalyticsGenerated::SubmitExtraMove(const ExtraMoveData& data) { SubmitDeclared(EventOf(data)); }
void QVAnalyticsGenerated::SubmitFTUE(const FTUEData& data) { SubmitDeclared(EventOf(data)); }
void QVAnalyticsGenerated::SubmitShopView(const ShopViewData& data) { SubmitDeclared(EventOf(data)); }
void QVAnalyticsGenerated::SubmitSoftCurrencyExchange(const SoftCurrencyExchangeData& data) {
  SubmitDeclared(EventOf(data));
}
void QVAnalyticsGenerated::SubmitBonusGame(const BonusGameData& data) { SubmitDeclared(EventOf(data)); }
void QVAnalyticsGenerated::SubmitChest(const ChestData& data) { SubmitDeclared(EventOf(data)); }
void QVAnalyticsGenerated::SubmitPlayerCustomization(const PlayerCustomizationData& data) {
  SubmitDeclared(EventOf(data));
}
void QVAnalyticsGenerated::SubmitNotificationRequest(const NotificationRequestData& data) {
  SubmitDeclared(EventOf(data));
}
void QVAnalyticsGenerated::SubmitNotificationLogin(const NotificationLoginData& data) { SubmitDeclared(EventOf(data)); }
void QVAnalyticsGenerated::SubmitRelicTrailComplete(const RelicTrailCompleteData& data) {
  SubmitDeclared(EventOf(data));
}
void QVAnalyticsGenerated::SubmitRelicTrailCollectReward(const RelicTrailCollectRewardData& data) {
  SubmitDeclared(EventOf(data));
}
void QVAnalyticsGenerated::SubmitRelicTrailSkipTier(const RelicTrailSkipTierData& data) {
  SubmitDeclared(EventOf(data));
}

// Names, ids, variable names and columns are the real ones, while the values are just those of
// default data. The list is built anew by each call and submits nothing. Since it runs every
// EventOf, a field listed twice in an event would throw here as well. A new event needs its
// EventOf, its Submit method and an entry in this list; without the entry it could be submitted
// but would not be declared.
std::vector<DeclaredEvent> QVAnalyticsGenerated::Events() {
  return {EventOf(LevelData()),
          EventOf(MissionData()),
          EventOf(CurrencyData()),
          EventOf(ExtraMoveData()),
          EventOf(FTUEData()),
          EventOf(ShopViewData()),
          EventOf(SoftCurrencyExchangeData()),
          EventOf(BonusGameData()),
          EventOf(ChestData()),
          EventOf(PlayerCustomizationData()),
          EventOf(NotificationRequestData()),
          EventOf(NotificationLoginData()),
          EventOf(RelicTrailCompleteData()),
          EventOf(RelicTrailCollectRewardData()),
          EventOf(RelicTrailSkipTierData())};
}

}  // namespace lumora
