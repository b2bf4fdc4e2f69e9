#include "puzzle/play/game.h"

#include <array>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/turn/end_game.h"
#include "puzzle/core/turn/shuffle.h"
#include "puzzle/core/turn/turn_cycle.h"
#include "puzzle/features/bonuses/bonus_rules.h"
#include "puzzle/level/chip_factory.h"

namespace lumora::puzzle {

namespace {
bool TakesTap(const Match3Slot& slot) {
  const ChipClickAction tap(slot.Pos);
  return slot.CanApplyAction(&tap);
}
}  // namespace

std::string_view ToString(Outcome outcome) {
  constexpr std::string_view Names[] = {"playing", "won", "out of moves", "stuck"};
  return Names[size_t(outcome)];
}

void AddRules(Match3Core& core) {
  core.Services().Add<IChipFactory>().To<ChipFactory>();
  core.Services().Add<IBonusRules>().To<BonusRules>();
  RegisterTileTapManagers(core);
}

Game::Game(std::shared_ptr<Match3Level> level, int32_t seed, Watcher watcher, ILoger* loger)
    : watcher(std::move(watcher)) {
  AddRules(core);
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
    uint64_t sum = hash;
    for (const ViewResult* result : phase->GetViewResults()) {
      sum = (sum ^ result->Hash() ^ uint64_t(uint32_t(result->StartTimestamp))) * 0x9E3779B97F4A7C15u;
      if (result->As<GroupUpdatedViewResult>()) continue;  // as most are
      if (result->As<VictoryAnimationResult>()) outcome = Outcome::Won;
      if (result->As<LoseGameResult>()) outcome = Outcome::Stuck;
      if (result->As<EndGamePopupViewResult>()) outcome = Outcome::OutOfMoves;
      if (result->As<ShufflePopup>()) ++shuffles;
    }
    hash = sum;
    if (watcher) watcher(*phase);
    phase = core.State() == CoreState::ComputingNotComplete ? core.ContinueCompute() : nullptr;
  }
}

uint64_t Game::Hash() const { return (hash ^ core.Fingerprint()) * 0x9E3779B97F4A7C15u; }

int Game::MovesLeft() { return core.Manager<MovesCounterManager>().MovesAmount; }
int Game::MovesTaken() { return core.Manager<MovesCounterManager>().MovesAmountInitial - MovesLeft(); }

std::vector<Move> Moves(const Match3GameBoard& board) {
  std::vector<Move> moves;
  moves.reserve(board.AllSlots().size());
  SlotSet offered;  // groups, each by its first cell
  offered.Resize(board.Width() * board.Height());
  for (const Match3Slot* slot : board.AllSlots()) {
    if (!slot->Chip()) continue;
    if (slot->Chip()->HasComponent<BonusComponent>()) {
      if (TakesTap(*slot)) moves.push_back({slot->Pos, 0, ChipMatching::Bonus});
      continue;
    }
    const Group* group = slot->CurrentGroup;
    if (!group || group->Slots.size() < 2 || offered.Contains(group->Slots[0]->Index()) || !TakesTap(*slot)) continue;
    offered.Add(group->Slots[0]->Index());
    moves.push_back({slot->Pos, int(group->Slots.size()), group->matchingType});
  }
  return moves;
}

Vec2Int RandomPlayer(const Game& game, Match3Random& random) {
  const std::vector<Move> moves = Moves(game.Board());
  return moves.empty() ? Vec2Int{-1, -1} : moves[size_t(random.NextInt(int32_t(moves.size())))].cell;
}

Vec2Int GreedyPlayer(const Match3GameBoard& board) {
  std::array<bool, std::size(kChipMatchingNames)> isWanted{};
  for (const auto& goal : board.Level.QuestTargets)
    if (const auto colour = goal->CollectedColour(); colour && !goal->IsComplete()) isWanted[size_t(*colour)] = true;
  const auto worthOf = [&](const Match3Slot& slot) -> size_t {
    if (slot.Chip()->HasComponent<BonusComponent>()) return 7;
    const Group* group = slot.CurrentGroup;
    const size_t size = group ? group->Slots.size() : 0;
    return size > 1 ? size * (1 + isWanted[size_t(group->matchingType)]) : 0;
  };
  Vec2Int best{-1, -1};
  size_t most = 0;
  for (const Match3Slot* slot : board.AllSlots()) {
    const size_t worth = slot->Chip() ? worthOf(*slot) : 0;
    if (worth <= most || !TakesTap(*slot)) continue;
    best = slot->Pos;
    most = worth;
  }
  return best;
}

}  // namespace lumora::puzzle
