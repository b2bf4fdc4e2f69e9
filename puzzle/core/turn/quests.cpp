/*
 * Feeds board events to the level's goals, cell by cell, and queues one event when all of them are
 * complete. The colour goal works in two steps: a destroyed piece is noted under its cell, and a
 * score event counts only if its own cell has such a note. OnTurnEnded drops the notes.
 */
#include "puzzle/core/turn/quests.h"

#include <algorithm>
#include <typeinfo>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/level.h"
#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/turn/score.h"

namespace lumora::puzzle {

// ---- ColorPieceCollectedTarget ----

bool ColorPieceCollectedTarget::IsCollectable(const Match3Chip* chip) const {
  const auto* colour = chip ? chip->GetComponent<ColorPieceMatchingComponent>() : nullptr;
  return colour && colour->MatchingType == ColorId;
}

void ColorPieceCollectedTarget::Count(GameBoardResults& results, const GameBoardBaseEvent& event, Match3Slot& slot) {
  if (const auto* destroyed = event.As<ChipDestroyedEvent>()) {
    const Match3Chip* chip = destroyed->DestroyedChip;
    // A cell can lose several pieces in one turn. The older note goes even when the new piece has
    // another colour, or the new score would be credited to the earlier piece.
    std::erase_if(destroyedChips, [&](const Destroyed& earlier) { return earlier.position == slot.Pos; });
    if (IsCollectable(chip)) destroyedChips.push_back({slot.Pos, chip->ChipId});
  } else if (const auto* scored = event.As<ScoreCalculatedEvent>()) {
    auto found = std::ranges::find(destroyedChips, event.slot->Pos, &Destroyed::position);
    if (found == destroyedChips.end()) return;
    // A group reports its whole sum through one cell: pieces scoring 1, 1 and 3 arrive as one
    // event and add 5 here, not 3.
    currentAmount += scored->ScoreValue;
    results.AddViewResult(ChipCollectedResult{0, slot.Pos, this, found->chipId, currentAmount, scored->ScoreValue});
  }
}

void ColorPieceCollectedTarget::Describe(DocumentFields& fields) {
  fields.Field("TargetAmount", TargetAmount);
  fields.Field("ColorId", ColorId);
}

// ---- QuestManager ----

QuestManager::QuestManager(Match3Level& level, Match3GameBoard& board) : QuestTargets(level.QuestTargets) {
  for (const auto& target : QuestTargets) target->Init(board);
}

bool QuestManager::IsAllQuestsComplete() const {
  // True for an empty list too, so a level without goals is complete at the first check.
  return std::ranges::all_of(QuestTargets, [](const auto& target) { return target->IsComplete(); });
}

void QuestManager::ProcessGameboardFinished(const GameBoardProcessFinishedEvent&) {
  for (const auto& target : QuestTargets) {
    if (!target->IsComplete()) target->OnTurnEnded(Results());
  }
}

void QuestManager::Show(QuestTargetBase& target, const GameBoardBaseEvent& event) {
  for (Match3Slot* slot : event.AffectedSlots) target.IsCompleteCheck(Results(), event, *slot);
}

void QuestManager::Process(const GameBoardBaseEvent& event) {
  for (const auto& target : QuestTargets) Show(*target, event);
  CheckAllTargets();
}

void QuestManager::ProcessBonusActivation(const ActivateBonusTargetEvent& event) {
  if (!event.BonusTarget) return;
  const QuestTargetBase& bonus = *event.BonusTarget;
  for (const auto& target : QuestTargets) {
    // Exact types are compared: a goal of a class derived from the bonus's does not match.
    if (const QuestTargetBase& own = *target; typeid(own) != typeid(bonus)) continue;
    Show(*target, event);
    CheckAllTargets();
  }
}

void QuestManager::CheckAllTargets() {
  if (allTargetsAchieved || !IsAllQuestsComplete()) return;
  allTargetsAchieved = true;
  Queue<AllTargetsAchievedEvent>();
}

}  // namespace lumora::puzzle
