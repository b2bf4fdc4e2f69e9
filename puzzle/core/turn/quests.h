#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/matching/chip_matching.h"
#include "puzzle/core/turn/manager.h"
#include "puzzle/core/turn/quest_target.h"

namespace lumora::puzzle {

// A collected piece flies to its goal, and the goal shows its new count.
struct ChipCollectedResult {
  int32_t InnerDelay;
  Vec2Int slot;
  const QuestTargetBase* Target;
  std::optional<int32_t> DestroyedChipId;
  int32_t CurrentScore;
  int32_t ChipValue;
  std::string ToString(const ViewResult& timed) const;
};

// Collects pieces of one colour. It counts their score, not their number.
class ColorPieceCollectedTarget : public GameBoardCollectableTarget {
 public:
  explicit ColorPieceCollectedTarget(int32_t targetAmount = 0, ChipMatching colorId = ChipMatching::None)
      : GameBoardCollectableTarget(targetAmount), ColorId(colorId) {}

  ChipMatching ColorId;
  bool IsCollectable(const Match3Chip* chip) const override;
  std::optional<ChipMatching> CollectedColour() const override { return ColorId; }
  void OnTurnEnded(GameBoardResults&) override { destroyedChips.clear(); }
  std::string_view FullName() const override { return "M3C.Managers.Quests.Targets.ColorPieceCollectedTarget"; }
  void Describe(DocumentFields& fields) override;

 protected:
  void Count(GameBoardResults& results, const GameBoardBaseEvent& event, Match3Slot& slot) override;

 private:
  struct Destroyed {
    Vec2Int position;
    int32_t chipId;
  };
  std::vector<Destroyed> destroyedChips;  // of its colour, in this turn; at most one for each cell
};

// Shows the level's goals what happens on the board and says once when all are reached.
class QuestManager : public ManagerComponent {
 public:
  QuestManager(Match3Level& level, Match3GameBoard& board);
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Quests.QuestManager");
    is.Priority(8000);
    is.Handles<&QuestManager::ProcessGameboardFinished>();
    is.Handles<&QuestManager::Process>();
    is.Handles<&QuestManager::ProcessBonusActivation>();
  }

  const std::vector<std::shared_ptr<QuestTargetBase>>& QuestTargets;
  bool IsAllQuestsComplete() const;

 private:
  void ProcessGameboardFinished(const GameBoardProcessFinishedEvent& event);
  void Process(const GameBoardBaseEvent& event);  // every event that counts for goals
  void ProcessBonusActivation(const ActivateBonusTargetEvent& event);
  inline void Show(QuestTargetBase& target, const GameBoardBaseEvent& event);
  void CheckAllTargets();

  bool allTargetsAchieved = false;
};

}  // namespace lumora::puzzle
