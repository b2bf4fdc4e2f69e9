#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "puzzle/core/events/results.h"
#include "puzzle/core/matching/chip_matching.h"

namespace lumora::puzzle {

class DocumentFields;
class Match3GameBoard;

// One goal of a level. It is shown the events that count for goals and says when it is reached.
class QuestTargetBase {
 public:
  virtual ~QuestTargetBase() = default;

  void Init(Match3GameBoard& onBoard) { board = &onBoard; }
  bool IsComplete() const { return isComplete; }
  // Shows it an event at one of the event's cells.
  bool IsCompleteCheck(GameBoardResults& results, const GameBoardBaseEvent& event, Match3Slot& slot) {
    return isComplete = CheckTarget(results, event, slot);
  }
  virtual void OnTurnEnded(GameBoardResults& /*results*/) {}

  // Whether this piece counts for the goal, and the colour of which all do.
  virtual bool IsCollectable(const Match3Chip* /*chip*/) const { return false; }
  virtual std::optional<ChipMatching> CollectedColour() const { return std::nullopt; }

  virtual std::string_view FullName() const = 0;  // in level documents
  virtual void Describe(DocumentFields& /*fields*/) {}

 protected:
  virtual bool CheckTarget(GameBoardResults& results, const GameBoardBaseEvent& event, Match3Slot& slot) = 0;

  Match3GameBoard* board = nullptr;

 private:
  bool isComplete = false;
};

// A goal that counts up to an amount.
class GameBoardCollectableTarget : public QuestTargetBase {
 public:
  explicit GameBoardCollectableTarget(int32_t targetAmount = 0) : TargetAmount(targetAmount) {}

  int32_t TargetAmount;
  int32_t CurrentAmount() const { return currentAmount; }

 protected:
  bool CheckTarget(GameBoardResults& results, const GameBoardBaseEvent& event, Match3Slot& slot) final {
    Count(results, event, slot);
    return currentAmount >= TargetAmount;
  }
  // Adds what the event is worth to currentAmount, and the view results that show it.
  virtual void Count(GameBoardResults& results, const GameBoardBaseEvent& event, Match3Slot& slot) = 0;

  int32_t currentAmount = 0;
};

}  // namespace lumora::puzzle
