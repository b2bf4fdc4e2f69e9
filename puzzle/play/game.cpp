#include "puzzle/play/game.h"

#include <algorithm>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/turn/end_game.h"
#include "puzzle/core/turn/shuffle.h"
#include "puzzle/core/turn/turn_cycle.h"
#include "puzzle/features/bonuses/bonus_rules.h"
#include "puzzle/level/chip_factory.h"

namespace lumora::puzzle {

std::string_view ToString(Outcome outcome) {
  constexpr std::string_view Names[] = {"playing", "won", "out of moves", "stuck"};
  return Names[size_t(outcome)];
}

Game::Game(std::shared_ptr<Match3Level> level, int32_t seed, Watcher watcher, ILoger* loger)
    : watcher(std::move(watcher)) {
  core.Services().Add<IChipFactory>().To<ChipFactory>();
  core.Services().Add<IBonusRules>().To<BonusRules>();
  RegisterTileTapManagers(core);
  if (loger) core.SetLoger(*loger);
  core.InitCore(std::move(level), seed);
  Play(core.Start());
}

bool Game::Tap(Vec2Int cell) {
  ChipClickAction tap(cell);
  return Do(tap);
}

bool Game::Do(IAction& action) {
  if (core.State() != CoreState::WaitForInput) return false;
  ++taps;
  const GameBoardResults* phase = core.ProcessAction(action);
  const bool applied = core.State() == CoreState::ComputingNotComplete;
  Play(phase);
  return applied;
}

void Game::Play(const GameBoardResults* phase) {
  while (phase) {
    for (const ViewResult* result : phase->GetViewResults()) {
      hash = (hash ^ result->Hash() ^ uint64_t(uint32_t(result->StartTimestamp))) * 0x9E3779B97F4A7C15u;
      if (result->As<VictoryAnimationResult>()) outcome = Outcome::Won;
      if (result->As<LoseGameResult>()) outcome = Outcome::Stuck;
      if (result->As<EndGamePopupViewResult>()) outcome = Outcome::OutOfMoves;
      if (result->As<ShufflePopup>()) ++shuffles;
    }
    if (watcher) watcher(*phase);
    phase = core.State() == CoreState::ComputingNotComplete ? core.ContinueCompute() : nullptr;
  }
}

uint64_t Game::Hash() const { return (hash ^ core.Fingerprint()) * 0x9E3779B97F4A7C15u; }

int Game::MovesLeft() { return core.Manager<MovesCounterManager>().MovesAmount; }
int Game::MovesTaken() { return core.Manager<MovesCounterManager>().MovesAmountInitial - MovesLeft(); }

std::vector<Move> Moves(const Match3GameBoard& board) {
  std::vector<Move> moves;
  std::vector<const Group*> seen;
  for (const Match3Slot* slot : board.AllSlots()) {
    const Match3Chip* chip = slot->Chip();
    if (!chip) continue;
    ChipClickAction tap(slot->Pos);
    if (!slot->CanApplyAction(&tap)) continue;
    if (chip->HasComponent<BonusComponent>()) {
      moves.push_back({slot->Pos, 0, ChipMatching::Bonus});
      continue;
    }
    const Group* group = slot->CurrentGroup;
    if (!group || group->Slots.size() < 2 || std::ranges::find(seen, group) != seen.end()) continue;
    seen.push_back(group);
    moves.push_back({slot->Pos, int(group->Slots.size()), group->matchingType});
  }
  return moves;
}

Vec2Int RandomPlayer(const Game& game, Match3Random& random) {
  const std::vector<Move> moves = Moves(game.Board());
  return moves.empty() ? Vec2Int{-1, -1} : moves[size_t(random.NextInt(int32_t(moves.size())))].cell;
}

Vec2Int GreedyPlayer(const Match3GameBoard& board) {
  const auto worth = [&](const Move& move) {
    if (move.size == 0) return 7;
    const bool wanted = std::ranges::any_of(board.Level.QuestTargets, [&](const auto& goal) {
      const auto* ofColour = dynamic_cast<const ColorPieceCollectedTarget*>(goal.get());
      return ofColour && ofColour->ColorId == move.colour && !ofColour->IsComplete();
    });
    return move.size * (wanted ? 2 : 1);
  };
  const std::vector<Move> moves = Moves(board);
  const auto best = std::ranges::max_element(moves, {}, worth);
  return best == moves.end() ? Vec2Int{-1, -1} : best->cell;
}

}  // namespace lumora::puzzle
