#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/turn/manager.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

// Bushes stand in the way until something hits them. In swap-and-match levels a match beside them does the same, and a
// move that destroys none lets a new one grow, on a cell with a BushSpawner, until all of them are gone.

struct RemoveBushViewResult {
  Vec2Int Position;
};
struct SpawnNewBushViewResult {
  const Match3Chip* Chip;
  Vec2Int Position;
};

struct BushRemoved : GameBoardBaseEvent {};
struct SpawnNewBushEvent : GameBoardBaseEvent {};

class BushComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bush.BushComponent");
    is.Handles<&BushComponent::ProcessInit>();
    is.Handles<&BushComponent::ProcessSuccessMatch>();
    is.Handles<&BushComponent::ProcessDoubleEnchanted>();
    is.Handles<&BushComponent::ClearBush>();
    is.WrittenKey<&BushComponent::TimeCreated>("TimeCreated");
  }
  Fresh<int32_t> TimeCreated = 0;  // milliseconds since the level began

 private:
  void ProcessInit(GameBoardResults& results, const InitEvent&) {
    TimeCreated = results.TotalTime();
    spreader.Spread(*this);
  }
  void ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event) {
    if (spreader.IsValidTriggerEvent(event)) OnNearbyMatch(results);
  }
  void ProcessDoubleEnchanted(GameBoardResults& results, const DoubleEnchantedTriggeredEvent& event) {
    if (spreader.IsValidTriggerEvent(event)) OnNearbyMatch(results);
  }
  void OnNearbyMatch(GameBoardResults& results) { results.AddEvent<ChipDestroyAttempt>(Slot(), 0); }
  void ClearBush(GameBoardResults& results, const ChipDestroyedEvent&) {
    results.AddEvent<BushRemoved>(Slot(), 0);
    spreader.Clear();
  }

  MatchDoubleEnchantedSpreader spreader;
};

// Shows the end of a bush in place of the ordinary one.
class BushDestructionViewResultsComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bush.BushDestructionViewResultsComponent");
    is.Handles<&BushDestructionViewResultsComponent::ProcessChipDestroyed>();
  }
  bool GetLockedComponents(ComponentTypes& locked) const override { return Lock<DestructViewResultsComponent>(locked); }

 private:
  void ProcessChipDestroyed(GameBoardResults& results, const ChipDestroyedEvent&) {
    results.AddViewResult(RemoveBushViewResult{Slot()->Pos});
  }
};

// Makes a bush of the piece, whatever it was.
void MakeBush(Match3Chip& chip);

// Swap-and-match levels: a cell where bushes grow.
class BushSpawner : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bush.BushSpawner");
    is.Handles<&BushSpawner::SpawnBush>();
  }

 private:
  void SpawnBush(GameBoardResults& results, const SpawnNewBushEvent& event);  // in place of the piece there
};

// Decides after each swap whether and where a bush grows: beside the youngest one, if there is room.
class BushManager : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bush.BushManager");
    is.Handles<&BushManager::ProcessSwipe>();
    is.Handles<&BushManager::ProcessGameBoardStable>();
    is.Handles<&BushManager::ProcessBushRemoved>();
  }

 private:
  enum class State { WaitingForSwipe, AfterSwipeEvent, Disabled };

  void ProcessSwipe(const SwipeProcessed& event);
  void ProcessGameBoardStable(const GameBoardStableEvent& event);
  void ProcessBushRemoved(const BushRemoved&) {
    if (state == State::AfterSwipeEvent) shouldSpawnBush = false;
  }
  Match3Slot* GetSpawner();  // null when none is free
  const BushComponent* GetLatestBushNearby(Vec2Int position) const;

  State state = State::WaitingForSwipe;
  bool shouldSpawnBush = true;
};

}  // namespace lumora::puzzle
