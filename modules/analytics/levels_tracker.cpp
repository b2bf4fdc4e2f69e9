/*
 * Keeps the record of one attempt at a puzzle level and sends events when its board is set up,
 * when extra moves are bought and when it ends. Opening a level clears the counts, setting it up
 * reads the goals, and later signals add progress; that order is needed. Goals live in
 * targetTypesToData under their report key, so setup and progress must arrive at the same key for
 * the same goal. DescribeGoals and DescribeProgress write the map as JSON texts, for the events
 * and for the payment data alike.
 */
#include "modules/analytics/levels_tracker.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <typeindex>

#include "base/json.h"
#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "modules/puzzle/puzzle_level.h"
#include "puzzle/features/bonuses/combinations.h"
#include "puzzle/features/bubble.h"
#include "puzzle/features/harvest/drop_piece.h"
#include "puzzle/features/obstacles/mobile_blocker.h"
#include "puzzle/features/obstacles/radio.h"
#include "puzzle/pieces/obstacles/crate_and_ore.h"
#include "puzzle/view/match3_controller.h"
#include "sdk/session/analytics/qv_analytics_generated.h"

namespace lumora {
namespace {

using puzzle::GameBoardCollectableTarget;

// Named because two places use them: the table of goal keys and the handler for lost strength,
// which has no target to derive a key from.
constexpr const char *CrateKey = "crate_target", *GoldenOreKey = "golden_nugget";

// The exact class counts: two bombs together are no bomb. Empty for what is not reported.
std::string BonusTypeToKey(const std::string& type) {
  using namespace puzzle;
  // Built once, at the first call, and looked up by full class name, so a class missing here
  // simply goes unreported.
  static const std::map<std::string, const char*> keys{
      {ClassOf<BulbBonusComponent>().fullName, "bulb_bonus"},
      {ClassOf<BombBonusComponent>().fullName, "bomb_bonus"},
      {ClassOf<RocketBonusComponent>().fullName, "rocket_bonus"},
      {ClassOf<BombPlusRocketBonusComponent>().fullName, "bomb_plus_rocket_bonus"},
      {ClassOf<BombPlusBombBonusComponent>().fullName, "bomb_plus_bomb_bonus"},
      {ClassOf<RocketPlusRocketBonusComponent>().fullName, "rocket_plus_rocket_bonus"},
      {ClassOf<BulbPlusBombComponent>().fullName, "bulb_plus_bomb_bonus"},
      {ClassOf<BulbPlusRocketComponent>().fullName, "bulb_plus_rocket_bonus"},
      {ClassOf<BulbPlusBulbComponent>().fullName, "bulb_plus_bulb_bonus"},
  };
  const auto found = keys.find(type);
  return found == keys.end() ? "" : found->second;
}

// Gives the key under which a goal is stored and reported, or an empty text when it has none.
// Callers must check for that before they touch the map.
std::string GetKeyForQuestTarget(const puzzle::QuestTargetBase& target) {
  using namespace puzzle;
  // Colour goals share one class and differ by their colour, so the key is built from it: red
  // gives "Red_target". Two goals of one colour therefore get the same key.
  if (const auto* const ofColour = dynamic_cast<const ColorPieceCollectedTarget*>(&target))
    return std::string(ToString(ofColour->ColorId)) + "_target";
  static const std::map<std::type_index, const char*> keys{
      {typeid(BubbleCollectedTarget), "buble_target"},  // the spelling that the reports know
      {typeid(TicketCollectedTarget), "ticket_target"}, {typeid(RadioNoteCollectedTarget), "radio_target"},
      {typeid(GoldenOreCollectedTarget), GoldenOreKey}, {typeid(CrateCollectedTarget), CrateKey},
      {typeid(DropPieceCollectedTarget), "drop_piece"},
  };
  // Compares the exact dynamic type. A class derived from a listed one is not found and needs an
  // entry of its own.
  const auto found = keys.find(typeid(target));
  return found == keys.end() ? "" : found->second;
}

std::string NameOfClass(const puzzle::QuestTargetBase& target) { return std::string(ShortName(target.FullName())); }

// Bonuses without a key are dropped here, so the maps hold only names that the reports know.
void Count(OrderedMap<std::string, int>& amounts, const std::string& bonusType) {
  if (const std::string key = BonusTypeToKey(bonusType); !key.empty()) ++amounts[key];
}

// With no entries this gives an empty object, "{}", not an empty text.
std::string TextOf(const OrderedMap<std::string, int>& amounts) {
  Json text = Json::Object();
  for (const auto& [key, amount] : amounts) text[key] = amount;
  return text.Write(true);
}

// Cut, not rounded.
double RoundTo2Points(float frameRate) {
  // The whole part is split off first: 59.876 gives 59 and 0.876, then 87.6, cut to 87, and so
  // 59.87.
  const float whole = std::floor(frameRate);
  return whole + std::floor((frameRate - whole) * 100) / 100;
}

}  // namespace

void AnalyticsLevelsTracker::Inject(Injector& needs) { needs(world); }

// --- the attempt

void AnalyticsLevelsTracker::OnLevelOpened(const OnZudaDerLevelOpenedSignal& signal) {
  createdBonusNameToAmount.Clear();
  activatedBonusNameToAmount.Clear();
  // Forgotten here, so that a reward from an earlier attempt cannot show up in this one's end
  // event.
  levelRewardTransaction = nullptr;
  purchaseCount = takenMoves = 0;
  timeLevelStarted = world->clock.real;
  // The starting point for counting moves: a later amount counts as a move only if it is below
  // this one.
  availableMoves = signal.AwailableMoves;
  levelNum = signal.LevelNum;
  levelVer = static_cast<int>(signal.LevelVer);
  // A new id for each opening, so that the events of one attempt can be told from those of the
  // next try at the same level.
  attemptId = Guid::New().Text();
}

void AnalyticsLevelsTracker::OnZudaDerLevelInited(const OnZudaDerLevelInitedSignal& signal) {
  // Goals belong to the board, not to the opening, so they are cleared here, just before they are
  // read.
  targetTypesToData.Clear();
  // Has to run before ParseCrates, which adds strength only to entries that already exist.
  ParseTargets(*signal.Level);
  ParseCrates(*signal.Level);
  QVAnalyticsGenerated::LevelData event{
      .Level = levelNum, .LevelVer = levelVer, .LevelPassed = false, .MovesAvailable = availableMoves, .ActionType = 1};
  DescribeGoals(event);
  QVAnalyticsGenerated::SubmitLevel(event);
}

// Serves both a won and a lost level; the signal type only has to offer the config, the level
// number and the two frame rates.
template <class Signal>
void AnalyticsLevelsTracker::ReportEnd(const Signal& signal, bool passed) {
  const auto level = PuzzleLevel(signal.LevelConfig);
  if (!level) return;  // another game's
  // Level and version come from the signal and its config, while moves, time and goals come from
  // what the tracker has gathered.
  QVAnalyticsGenerated::LevelData event{.Level = signal.LevelNum,
                                        .LevelVer = static_cast<int>(level->Version),
                                        .LevelPassed = passed,
                                        .MovesTaken = takenMoves,
                                        .ActionType = 2,
                                        .MinFPS = RoundTo2Points(signal.MinFps),
                                        .AvgFPS = RoundTo2Points(signal.AvgFps),
                                        .SecondsPlayed = static_cast<int>(world->clock.real - timeLevelStarted)};
  // A lost level leaves the remaining moves and the goods unset, so its event has no such fields.
  if (passed) {
    event.MovesAvailable = availableMoves;
    Describe(levelRewardTransaction, event);
  }
  DescribeGoals(event);
  DescribeProgress(event);
  QVAnalyticsGenerated::SubmitLevel(event);
}

void AnalyticsLevelsTracker::OnLevelMovesChanged(const OnLevelMovesChangedSignal& signal) {
  // A fall counts as one move, however large it is: 20 to 18 adds one. Bought moves raise the
  // amount and add none. The comparison must come before the new amount is stored.
  if (signal.MovesAmount < availableMoves) ++takenMoves;
  availableMoves = signal.MovesAmount;
}

void AnalyticsLevelsTracker::OnBuyExtraMove(const OnLevelBuyExtraMovesSignal& signal) {
  // Tells the moves left before the purchase, because availableMoves may already include the
  // bought ones. The purchase count goes up first, so the first purchase of an attempt is told as
  // 1.
  QVAnalyticsGenerated::ExtraMoveData event{.Level = levelNum,
                                            .LevelVer = levelVer,
                                            .ActionType = 3,
                                            .MovesAvailable = availableMovesBeforeOOM,
                                            .MovesTaken = takenMoves,
                                            .MovesAdded = signal.ExtraMoves,
                                            .PurchaseCount = ++purchaseCount};
  Describe(signal.Transaction, event);
  DescribeGoals(event);
  DescribeProgress(event);
  QVAnalyticsGenerated::SubmitExtraMove(event);
}

QVPaymentsGenerated::AnalyticsData AnalyticsLevelsTracker::GetCurrentLevelPaymentsAnalyticsData() {
  // Only reads the state and sends nothing, so it can be asked at any point of an attempt without
  // changing the counts.
  QVPaymentsGenerated::AnalyticsData event{.Level = levelNum, .LevelVer = levelVer, .MovesTaken = takenMoves};
  DescribeGoals(event);
  DescribeProgress(event);
  return event;
}

// --- what happens on the board

void AnalyticsLevelsTracker::OnBonusCreated(const OnBonusCreatedSignal& signal) {
  Count(createdBonusNameToAmount, signal.BonusType);
}
void AnalyticsLevelsTracker::OnBonusActivated(const OnBonusActivatedSignal& signal) {
  Count(activatedBonusNameToAmount, signal.BonusType);
}

void AnalyticsLevelsTracker::OnLevelTargetComplete(const OnLevelTargetCompleteSignal& signal) {
  // A missing result, a missing target and a target of another kind all end up as null and share
  // the error below.
  const auto* const target = signal.ChipCollectedResult
                                 ? dynamic_cast<const GameBoardCollectableTarget*>(signal.ChipCollectedResult->Target)
                                 : nullptr;
  if (!target)
    return ZemblaLogger::LogError("it must be type ChipCollectedResult passe to OnLevelTargetCompleteSignal");
  const std::string key = GetKeyForQuestTarget(*target);
  if (key.empty())
    return ZemblaLogger::LogWarning("OnLevelTargetComplete: can't find analytic key for target " +
                                    NameOfClass(*target));
  if (TargetData* const data = targetTypesToData.Find(key)) {
    // Takes over the target's own running amount instead of adding to it, so a repeated signal
    // does no harm.
    data->Collected = target->CurrentAmount();
  } else {
    ZemblaLogger::LogError("OnLevelTargetComplete: can't find data for key: " + key);
  }
}

void AnalyticsLevelsTracker::OnLevelStrengthDecrease(const OnLevelStrengthDecreaseSignal& signal) {
  // Only crates and golden ore are followed by strength; other obstacles return here without a
  // word.
  const bool isCrate = signal.ObstacleType == TypeName<CrateObstacleTier>();
  if (!isCrate && signal.ObstacleType != TypeName<GoldenOreTier>()) return;
  // Adds one per signal, whatever amount it carries. If the level has no such goal, nothing is
  // stored, since Find creates no entry.
  if (TargetData* const data = targetTypesToData.Find(isCrate ? CrateKey : GoldenOreKey)) ++data->StrengthCollect;
}

// --- the level's goals

void AnalyticsLevelsTracker::ParseTargets(const puzzle::Match3Level& level) {
  for (const auto& goal : level.QuestTargets) {
    // Goals that are not collected from the board, or that have no key, are left out silently and
    // take no place in the reports.
    const auto* const target = dynamic_cast<const GameBoardCollectableTarget*>(goal.get());
    const std::string key = target ? GetKeyForQuestTarget(*target) : "";
    if (key.empty()) continue;
    // The first goal of a key stays: red 10 followed by red 5 is reported as 10, with an error in
    // the log.
    if (targetTypesToData.Contains(key)) {
      ZemblaLogger::LogError("it seems we have several the same types of quest target for level " +
                             std::to_string(levelNum) + " version: " + std::to_string(levelVer));
    } else {
      // The index operator creates the entry; its other numbers keep the defaults of TargetData
      // until progress comes in.
      targetTypesToData[key].Required = target->TargetAmount;
    }
  }
}

// Sums the strength of the crates on the board into the goal that collects them: two crates of
// strength 1 and 3 give 4.
void AnalyticsLevelsTracker::ParseCrates(const puzzle::Match3Level& level) {
  for (const auto& slot : level.Slots) {
    // A slot may be missing, or be there without a chip; both are passed over.
    const puzzle::Match3Chip* const chip = slot ? slot->Chip() : nullptr;
    const auto* const crate = chip ? chip->GetComponent<puzzle::CrateComponent>() : nullptr;
    if (!crate) continue;
    // The first goal that accepts the chip gets the strength, so a crate is not counted for two
    // goals.
    const auto target = std::ranges::find_if(level.QuestTargets, [&](const auto& goal) {
      return dynamic_cast<const GameBoardCollectableTarget*>(goal.get()) && goal->IsCollectable(chip);
    });
    // A crate that no goal asks for is just an obstacle and not worth a message.
    if (target == level.QuestTargets.end()) continue;
    const std::string key = GetKeyForQuestTarget(**target);
    if (key.empty()) {
      ZemblaLogger::LogError("For collected target " + NameOfClass(**target) + " no analytic key were found");
    } else if (TargetData* const data = targetTypesToData.Find(key)) {
      data->GoalStrength += crate->CurrentStrength();
    } else {
      ZemblaLogger::LogError("quest target was not instantiated for key: " + key);
    }
  }
}

// --- as events tell it

template <class Event>
void AnalyticsLevelsTracker::DescribeGoals(Event& event) const {
  // Goals go by their place in the map, starting at 1, and the three texts use the same number for
  // the same goal.
  Json types = Json::Object(), amounts = Json::Object(), strengths = Json::Object();
  int index = 0;
  for (const auto& [key, data] : targetTypesToData) {
    const std::string place = std::to_string(++index);
    types[place] = key;
    amounts[place] = data.Required;
    // Goals without strength are left out, but the index has moved on: with red first and a crate
    // second, the text holds only "2".
    if (data.GoalStrength > 0) strengths[place] = data.GoalStrength;
  }
  event.PathId = 1;
  event.LevelAttemptId = attemptId;
  event.TargetType = types.Write(true);
  event.TargetGoal = amounts.Write(true);
  event.TargetStrengthGoal = strengths.Write(true);
}

// Walks the same map in the same way as DescribeGoals, so that place 2 here is place 2 there. A
// change to the numbering has to be made in both.
template <class Event>
void AnalyticsLevelsTracker::DescribeProgress(Event& event) const {
  Json amounts = Json::Object(), strengths = Json::Object();
  int index = 0;
  for (const auto& [key, data] : targetTypesToData) {
    const std::string place = std::to_string(++index);
    amounts[place] = data.Collected;
    // Tests the strength to be reached, not the strength removed, so an untouched crate goal still
    // appears, with 0.
    if (data.GoalStrength > 0) strengths[place] = data.StrengthCollect;
  }
  event.TargetCollected = amounts.Write(true);
  event.TargetStrengthCollected = strengths.Write(true);
  event.BonusesCreated = TextOf(createdBonusNameToAmount);
  event.EffectsActivated = TextOf(activatedBonusNameToAmount);
}

}  // namespace lumora
