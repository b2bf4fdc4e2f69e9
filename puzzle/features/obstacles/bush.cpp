/*
 * Builds bushes and lets new ones grow after swaps. A successful swipe arms the manager; when the
 * board is stable it picks a cell and sends SpawnNewBushEvent there, unless a BushRemoved came in
 * between. The spawner on that cell swaps the piece for a bush, whose birth time then steers the
 * next choice.
 */
#include "puzzle/features/obstacles/bush.h"

#include <vector>

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/support/random.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

namespace {
ComponentList BushParts() {
  return Parts<BushComponent, ImmovableChipComponent, DestructibleChipComponent, DestructImmediatelyChipComponent,
               DestructChipFinalizerComponent, BushDestructionViewResultsComponent>();
}
}  // namespace

void MakeBush(Match3Chip& chip) {
  // Nothing of the former piece may stay, or it would go on acting beside the parts of the bush.
  chip.RemoveAllComponents();
  for (auto& part : BushParts()) chip.AddComponent(std::move(part));
}

void BushSpawner::SpawnBush(GameBoardResults& results, const SpawnNewBushEvent&) {
  auto bush = std::make_unique<Match3Chip>(GameBoard()->NextBushId++);
  MakeBush(*bush);
  Slot()->SetChip(std::move(bush));
  results.AddViewResult(SpawnNewBushViewResult{Chip(), Slot()->Pos});
  // A grown bush needs its own InitEvent: this sets TimeCreated and spreads the triggers through
  // which it notices matches nearby.
  results.AddEvent<InitEvent>(Slot(), 0);
}

// ---- BushManager ----

void BushManager::ProcessSwipe(const SwipeProcessed& event) {
  if (state != State::WaitingForSwipe || !event.IsSuccess) return;
  shouldSpawnBush = true;
  state = State::AfterSwipeEvent;
}

void BushManager::ProcessGameBoardStable(const GameBoardStableEvent&) {
  if (state != State::AfterSwipeEvent) return;
  // Set before GetSpawner, which may change the state to Disabled; the other order would undo
  // that.
  state = State::WaitingForSwipe;
  if (!shouldSpawnBush) return;
  if (Match3Slot* spawner = GetSpawner()) Results().AddEvent<SpawnNewBushEvent>(spawner, 0);
}

Match3Slot* BushManager::GetSpawner() {
  std::vector<std::pair<int32_t, Match3Slot*>> besideBushes;  // with the birth of the youngest one there
  std::vector<Match3Slot*> alone;
  bool anyBush = false;
  for (Match3Slot* slot : GameBoard().AllSlots()) {
    if (!slot->HasComponent<BushSpawner>()) continue;
    if (OnPiece<BushComponent>(slot)) {
      anyBush = true;
    } else if (const BushComponent* bush = GetLatestBushNearby(slot->Pos)) {
      besideBushes.emplace_back(bush->TimeCreated, slot);
    } else {
      alone.push_back(slot);
    }
  }
  // Only bushes on spawner cells count. No handler leaves Disabled, so growth has ended for good.
  if (!anyBush) {
    state = State::Disabled;
    return nullptr;
  }
  Match3Random& random = GameBoard().Random;
  // Without a free cell beside a bush any free one will do; null means that all spawner cells are
  // taken.
  if (besideBushes.empty()) return alone.empty() ? nullptr : RandomElement(std::span(alone), random);
  // The walk starts at a random place and goes round once. Only a later birth replaces the best,
  // so the start decides between equals: with births 5, 9, 9 a start at 2 keeps the last, a start
  // at 0 takes the middle one.
  size_t first = size_t(random.NextInt()) % besideBushes.size();
  auto best = besideBushes[first];
  for (size_t i = 1; i < besideBushes.size(); ++i) {
    const auto& other = besideBushes[(first + i) % besideBushes.size()];
    if (other.first > best.first) best = other;
  }
  return best.second;
}

const BushComponent* BushManager::GetLatestBushNearby(Vec2Int position) const {
  const BushComponent* latest = nullptr;
  for (Vec2Int step : {Vec2Int::Left, Vec2Int::Up, Vec2Int::Right, Vec2Int::Down}) {
    const Match3Slot* slot = GameBoard()[position + step];
    if (!slot || !slot->HasComponent<BushSpawner>()) continue;
    const auto* bush = OnPiece<BushComponent>(slot);
    if (bush && (!latest || bush->TimeCreated > latest->TimeCreated)) latest = bush;
  }
  return latest;
}

void DefineBush(PieceDefinitions& pieces) {
  pieces.Components<BushComponent, BushDestructionViewResultsComponent, BushSpawner>();
  pieces.Feature("Bush").With(BushParts());
  pieces.Feature("BushSpawner").With<BushSpawner>().NeedsSwaps = true;
}

}  // namespace lumora::puzzle
