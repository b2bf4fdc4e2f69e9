/*
 * Turns destroyed pieces into score events for the goals and score results for the view. A piece
 * alone reports its own Score, a group is summed by the first piece able to report it, and linked
 * bomb counters report through their shared collection.
 */
#include "puzzle/core/turn/score.h"

namespace lumora::puzzle {

void ScoreComponent::CalculateScore() {
  const auto* enchantment = Chip()->GetComponent<EnchantmentComponent>();
  // A locked enchantment counts as none, so the piece is worth 1.
  Score = enchantment && !enchantment->IsComponentLocked() ? enchantment->PieceScore() : 1;
}

void ScoreTotalCounterComponent::ProcessEvent(GameBoardResults& results, const ChipDestroyedEvent&) {
  const Match3Chip* chip = Chip();
  auto* own = chip ? chip->GetComponent<ScoreComponent>() : nullptr;
  if (!own) return;
  if (!own->IsAffectedByMatch()) {
    if (own->Score >= 1) Report(results, {&Slot()->Pos, 1}, own->Score);
    own->Score = 0;
    return;
  }
  // Returning here leaves the group's scores untouched, so a later piece that has the flag can
  // still report them.
  if (!chip->HasComponent<CollectableFlagComponent>()) return;
  int32_t sum = 0;
  std::vector<Vec2Int> positions;
  positions.reserve(own->SlotsInvolvedInMatch().size());
  for (const Match3Slot* slot : own->SlotsInvolvedInMatch()) {
    auto* score = OnPiece<ScoreComponent>(slot);
    if (!score) continue;  // another bonus was faster than the light bulb that chose the group
    sum += score->Score;
    // The sum takes the score away: with 1, 1 and 3 the first piece reports 5, and the next finds
    // 0 and reports nothing.
    score->Score = 0;
    positions.push_back(slot->Pos);
  }
  if (sum >= 1) Report(results, positions, sum);
}

void ScoreTotalCounterComponent::Report(GameBoardResults& results, std::span<const Vec2Int> positions, int32_t score) {
  results.AddEvent<ScoreCalculatedEvent>(Slot(), 0, score);
  if (SpawnViewResult) results.AddViewResult(ScoreIncreasedResult{results.Keep(positions), score});
}

void BombScoreCounterComponent::BombScoreCounterComponentCollection::Describe(DocumentFields& fields) {
  fields.References("Items", ClassOf<BombScoreCounterComponent>(), Items.size());
  fields.Field("Processed", Processed);
}

void BombScoreCounterComponent::ProcessEvent(GameBoardResults& results, const ChipDestroyedEvent&) {
  if (linked->Processed) return;
  int32_t sum = 0;
  std::vector<Vec2Int> positions;
  std::vector<ScoreComponent*> scores;
  for (const BombScoreCounterComponent* counter : linked->Items) {
    // A linked piece may have left the board already; it has no cell then and is passed over.
    auto* score = counter->Slot() ? counter->Chip()->GetComponent<ScoreComponent>() : nullptr;
    if (!score || score->Score <= 0) continue;
    sum += score->Score;
    positions.push_back(score->Slot()->Pos);
    scores.push_back(score);
  }
  // Processed stays false here, so another linked piece may try again.
  if (scores.empty()) return;
  results.AddViewResult(ScoreIncreasedResult{results.Keep(positions), sum});
  for (ScoreComponent* score : scores) {
    // The flag stays on the piece, so its score goes to the goals once even if it is later linked
    // into another collection.
    if (score->Chip()->HasComponent<BombScoreWasCountedFlag>()) continue;
    score->Chip()->AddComponent<BombScoreWasCountedFlag>();
    results.AddEvent<ScoreCalculatedEvent>(score->Slot(), 0, *score->Score);
  }
  linked->Processed = true;
}

}  // namespace lumora::puzzle
