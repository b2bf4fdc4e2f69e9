/*
 * Declares the analytics events a game can submit, as plain structs paired with static functions
 * that take them by const reference. A caller fills in the fields it knows, by name, and hands the
 * struct to the matching function; no object of the outer struct is needed and it holds no data of
 * its own. Since the fields are optional, a given 0, false or empty text still counts as a value,
 * unlike a field left unset. Designated initialisers must follow the order of declaration, so
 * moving a field can stop callers from compiling.
 */
#pragma once
#include <optional>
#include <string>
#include <vector>

namespace lumora {

// The name alone is enough to declare Events(); code that calls it needs the full type.
struct DeclaredEvent;

// The game's analytics events, written by hand in the form that the backend's own tool gives them; hence the name. A
// field without a value is left out.
//
//   QVAnalyticsGenerated::SubmitLevel({.Level = 3, .LevelPassed = true});
struct QVAnalyticsGenerated {
  using Int = std::optional<int>;
  using Number = std::optional<double>;
  using Flag = std::optional<bool>;
  using Text = std::optional<std::string>;

  static std::vector<DeclaredEvent> Events();  // all of them, their fields without values

  struct LevelData {
    Int Level, LevelVer;
    Flag LevelPassed;
    Int MovesAvailable, MovesTaken, ActionType;
    Number MinFPS, AvgFPS;
    Int PathId, SecondsPlayed;
    // Balances and targets are text, so a caller turns its numbers into strings first.
    Text TransactionId, LevelAttemptId, CurrencyBalance, CurrencySource, CurrencySink, TargetType, TargetGoal,
        TargetCollected, TargetStrengthGoal, TargetStrengthCollected, BonusesCreated, EffectsActivated;
  };
  static void SubmitLevel(const LevelData& data);

  struct MissionData {
    Text MissionId;
    Int ActionType;
    Text TransactionId, CurrencyBalance, CurrencySource, CurrencySink, ChapterId;
    Int MissionType;
    Number MinFPS, AvgFPS;
    // IsRepeatable is an Int and not a Flag, so a true given here is stored as 1.
    Int IsRepeatable, EngageCounter, CooldownTime, TimeLimit, UnlocksNextArea;
  };
  static void SubmitMission(const MissionData& data);

  struct CurrencyData {
    Text TransactionId, CurrencyBalance, CurrencySource, CurrencySink, LevelAttemptId;
  };
  static void SubmitCurrency(const CurrencyData& data);

  // Many fields are shared with LevelData but stand in another order: ActionType comes before
  // MovesAvailable here and after MovesTaken there. An initialiser copied from one to the other
  // may need its fields rearranged.
  struct ExtraMoveData {
    Int Level, LevelVer, PathId, ActionType, MovesAvailable, MovesTaken;
    Text TransactionId, LevelAttemptId, CurrencyBalance, CurrencySource, CurrencySink, TargetType, TargetGoal,
        TargetCollected, TargetStrengthGoal, TargetStrengthCollected, BonusesCreated, EffectsActivated;
    Int MovesAdded, PurchaseCount;
  };
  static void SubmitExtraMove(const ExtraMoveData& data);

  struct FTUEData {
    Int ActionType;
    Text TransactionId, CurrencyBalance, CurrencySource, CurrencySink, FtueId;
    Int StepId;
  };
  static void SubmitFTUE(const FTUEData& data);

  // LevelAttemptId comes ahead of Level here, so {.LevelAttemptId = id, .Level = 3} is in order
  // and the reverse is not.
  struct ShopViewData {
    Text PrecedingAction, MiscInfo, ShopType, OffersViewed, LevelAttemptId;
    Int Level, LevelVer, MovesTaken, PathId;
    Text CurrencyBalance, TargetType, TargetGoal, TargetCollected, TargetStrengthGoal, TargetStrengthCollected,
        BonusesCreated, EffectsActivated;
    Int ActionType;
    Text CurrencySink, CurrencySource, TransactionId;
  };
  static void SubmitShopView(const ShopViewData& data);

  struct SoftCurrencyExchangeData {
    Text LevelAttemptId, PrecedingAction, MiscInfo, ShopType, GroupId, SectionId, OfferId;
    Int Level, LevelVer, MovesTaken, PathId;
    Text TransactionId, CurrencyBalance, CurrencySource, CurrencySink, TargetType, TargetGoal, TargetCollected,
        TargetStrengthGoal, TargetStrengthCollected, BonusesCreated, EffectsActivated;
    Int ActionType;
    Text PackageId;
  };
  static void SubmitSoftCurrencyExchange(const SoftCurrencyExchangeData& data);

  struct BonusGameData {
    Text BonusGameId;
    // BonusGamePassed is an Int, where LevelPassed in LevelData is a Flag.
    Int BonusGamePassed, ActionType;
    Text CurrencyBalance, CurrencySource, CurrencySink, TransactionId;
    Int Counter;
  };
  static void SubmitBonusGame(const BonusGameData& data);

  struct ChestData {
    Int ChestType, ChestAction, ActionType;
    Text CurrencyBalance, CurrencySource, CurrencySink, TransactionId;
    Int SlotPosition, NumChestSlotsFilled;
  };
  static void SubmitChest(const ChestData& data);

  struct PlayerCustomizationData {
    Int ActionType;
    Text CustomizationChoices;
    Int IsFirstTime, IsRandom;
    // CurrencySink stands before CurrencySource, the other way round from LevelData. Both are
    // Text, so values given without names could be swapped without a compiler error.
    Text CurrencyBalance, CurrencySink, CurrencySource, TransactionId;
  };
  static void SubmitPlayerCustomization(const PlayerCustomizationData& data);

  struct NotificationRequestData {
    Int IsAccepted, PromptSource;
    Text CurrencyBalance, CurrencySink, CurrencySource, TransactionId;
  };
  static void SubmitNotificationRequest(const NotificationRequestData& data);

  struct NotificationLoginData {
    Int LoginType, PromptSource;
    Text CurrencyBalance, CurrencySink, CurrencySource, TransactionId;
  };
  static void SubmitNotificationLogin(const NotificationLoginData& data);

  struct RelicTrailCompleteData {
    Int GameEventId, PelagonVersion, Tier, CoinsCollected, SkippedTier;
    Text TransactionId, CurrencyBalance, CurrencySource, CurrencySink;
  };
  static void SubmitRelicTrailComplete(const RelicTrailCompleteData& data);

  struct RelicTrailCollectRewardData {
    // RewardTier and Tier are separate values of the same type; naming them at the call keeps them
    // apart.
    Int RewardTier, GameEventId, PelagonVersion, Tier;
    Text TransactionId, CurrencyBalance, CurrencySource, CurrencySink;
  };
  static void SubmitRelicTrailCollectReward(const RelicTrailCollectRewardData& data);

  struct RelicTrailSkipTierData {
    Int GameEventId, PelagonVersion, Tier, CoinsCollected;
    Text TransactionId, CurrencyBalance, CurrencySource, CurrencySink;
  };
  static void SubmitRelicTrailSkipTier(const RelicTrailSkipTierData& data);
};

}  // namespace lumora
