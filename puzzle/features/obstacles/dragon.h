#pragma once

#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/turn/manager.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

// A dragon sits on four cells; its piece is in the top left one. Whatever happens beside it or hits it makes it fly up.
// While it is in the air, each further hit gives a coin; after a move or two it lands again. All this takes its
// manager, which counts swaps: in levels of taps it stays in the air, and hits give nothing.

struct DragonTakeoffAnimationResult {
  Vec2Int Slot;
};
struct DragonLandingAnimationResult {
  Vec2Int Slot;
};

struct DragonReturnsAfterTurn : GameBoardBaseEvent {};
struct DragonGameFieldProcessingComplete : GameBoardBaseEvent {};
struct RegisterDepartedDragonEvent : GameBoardBaseEvent {};  // for the cells it has left; unused in this game

inline constexpr SpreadSet::Place kDragonBodyPlaces[] = {
    {{0, 0}, Side::Top}, {{1, 0}, Side::Top}, {{0, -1}, Side::Top}, {{1, -1}, Side::Top}};
inline constexpr SpreadSet DragonBoosterSpreadSet = {kDragonBodyPlaces};
inline constexpr SpreadSet::Place kAroundDragonPlaces[] = {
    {{2, 0}, Side::Right}, {{2, -1}, Side::Right}, {{-1, 0}, Side::Left},   {{-1, -1}, Side::Left},
    {{0, 1}, Side::Top},   {{1, 1}, Side::Top},    {{1, -2}, Side::Bottom}, {{0, -2}, Side::Bottom}};
inline constexpr SpreadSet DragonMatchSpreadSet = {kAroundDragonPlaces};

struct DragonCoinCollectedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
};

class DragonComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is);

  Fresh<bool> IsGuarded = true;  // it sits on the board
  Fresh<bool> IsActivatedByBooster = false;
  Fresh<bool> IsActivatedByBoosterWhenGuarded = false;  // until the board is done with that booster

 private:
  void ProcessInit(GameBoardResults& results, const InitEvent& event);
  void ProcessReturn(GameBoardResults& results, const DragonReturnsAfterTurn& event);
  void ProcessComplete(GameBoardResults&, const DragonGameFieldProcessingComplete&) {
    IsActivatedByBoosterWhenGuarded = false;
  }
  void ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event);
  void ProcessDoubleEnchanted(GameBoardResults& results, const DoubleEnchantedTriggeredEvent& event);
  void ProcessDestroyAttempt(GameBoardResults& results, const DestroyAttemptTriggeredEvent& event);
  void Trigger(GameBoardResults& results);

  DestroyAttemptSpreader boosterTriggers{DragonBoosterSpreadSet};
  MatchDoubleEnchantedSpreader matchTriggers{DragonMatchSpreadSet};
  Fresh<std::vector<int32_t>> matchIds;  // that have hit it since it sat down
};

// Marks the other pieces below the dragon.
class DragonBodyComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Dragon.DragonBodyComponent"); }
};

// Lets the dragon land: with the second successful move, or with the first when a booster made it fly.
class DragonManager : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Dragon.DragonManager");
    is.Priority(1000);
    is.Handles<&DragonManager::ProcessGameBoardStable>();
    is.Handles<&DragonManager::ProcessGameBoardProcessFinished>();
    is.Handles<&DragonManager::ProcessSwipe>();
  }

 private:
  void ProcessGameBoardStable(const GameBoardStableEvent& event);
  void ProcessGameBoardProcessFinished(const GameBoardProcessFinishedEvent& event);
  void ProcessSwipe(const SwipeProcessed& event) { successSwipe = event.IsSuccess; }
  DragonComponent* FindDragonComponent() const;

  bool successSwipe = false;
  int turnsCounter = 0;
};

// The dragon's coin flies to its goal.
struct DragonCoinCollectResult {
  Vec2Int Slot;
  const QuestTargetBase* Target;
};

struct DragonCoinCollectedTarget : EventTarget<DragonCoinCollectedTarget, DragonCoinCollectedEvent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const DragonCoinCollectedEvent&, Match3Slot& slot) {
    results.AddViewResult(DragonCoinCollectResult{slot.Pos, this});
    ++currentAmount;
  }
};

}  // namespace lumora::puzzle
