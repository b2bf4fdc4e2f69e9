#include <algorithm>
#include <climits>
#include <cstdlib>
#include <vector>

#include "puzzle/core/board/grid.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/features/all.h"
#include "puzzle/play/game.h"

namespace lumora::puzzle {

namespace {

// What somebody sees who looks before he taps: what will go, and which group he could take after that. He doesn't know
// what will fall in. Any piece that goes is worth 1, since it makes room; one that a goal wants is worth more.
class Look {
 public:
  explicit Look(const Match3GameBoard& board);
  int WorthOf(const Move& move) const;

 private:
  int WorthOfHit(const Match3Slot& slot) const;
  int WorthOfKind(std::span<Match3Slot* const> bonuses) const;
  int WorthOfNext(const SlotSet& gone) const;
  // A bonus is kept for a better moment, as long as one may come.
  int WorthOf(GroupBonus bonus) const {
    constexpr int Worths[] = {0, 5, 9, 14};
    return movesLeft > 3 ? Worths[size_t(bonus)] : 0;
  }

  // All that moves are weighed by, looked up once for all of them.
  struct Cell {
    int worth = 0;  // of a hit
    ChipMatching colour = ChipMatching::None;
    bool hasPiece = false, isFixed = false;
  };

  const Match3GameBoard& board;
  const int movesLeft;
  std::vector<const QuestTargetBase*> goals;  // those not reached yet
  std::vector<Cell> cells;
};

bool Serves(const QuestTargetBase& goal, const Match3Slot& slot) {
  const auto isOneOf = [&](const ComponentClass* type) {
    const auto is = [&](const Component* part) { return part->Class().id == type->id; };
    return std::ranges::any_of(slot.Components(), is) || std::ranges::any_of(slot.Chip()->Components(), is);
  };
  const QuestTargetClass& kind = *QuestTargetClass::Find(goal.FullName());
  return goal.IsCollectable(slot.Chip()) || (std::ranges::any_of(kind.Pieces, isOneOf) &&
                                             (kind.Colour == ChipMatching::None || kind.Colour == ColourAt(&slot)));
}

// Some pieces hear a group that goes beside them; the others need a bonus.
bool HearsGroups(const Match3Slot* slot) {
  return slot && slot->Chip() && slot->Chip()->GetMakeup().Hears(EventTypeId<GroupDestroyedTriggeredEvent>());
}

// Whether these bonuses, set off together on this cell, hit the other.
bool Reach(std::span<Match3Slot* const> bonuses, Vec2Int from, const Match3Slot& to) {
  int rockets = 0, bombs = 0;
  bool isHorizontal = false;
  for (const Match3Slot* slot : bonuses) {
    if (const auto* bulb = OnPiece<BulbBonusComponent>(slot))
      return bonuses.size() > 1 || ColourAt(&to) == bulb->MatchingType;
    const auto* rocket = OnPiece<RocketBonusComponent>(slot);
    ++(rocket ? rockets : bombs);
    if (rocket) isHorizontal = rocket->RocketOrientation == RocketBonusComponent::Orientation::Horizontal;
  }
  const int dx = std::abs(to.Pos.X - from.X), dy = std::abs(to.Pos.Y - from.Y);
  if (rockets == 0) return dx * dx + dy * dy <= (bombs > 1 ? 10 : 4);
  const int width = bombs > 0;
  return (dy <= width && (isHorizontal || rockets > 1)) || (dx <= width && (!isHorizontal || rockets > 1));
}

Look::Look(const Match3GameBoard& board)
    : board(board),
      movesLeft(board.Services.Resolve<MovesCounterManager>().MovesAmount),
      cells(size_t(board.Width() * board.Height())) {
  for (const auto& goal : board.Level.QuestTargets)
    if (!goal->IsComplete()) goals.push_back(goal.get());
  for (const Match3Slot* slot : board.AllSlots())
    cells[size_t(slot->Index())] = {WorthOfHit(*slot), ColourAt(slot), slot->Chip() != nullptr,
                                    OnPiece<ImmovableChipComponent>(slot) != nullptr};
}

int Look::WorthOfHit(const Match3Slot& slot) const {
  if (!slot.Chip()) return 0;
  const auto serves = std::ranges::count_if(goals, [&](const auto* goal) { return Serves(*goal, slot); });
  if (ColourAt(&slot) != ChipMatching::None) return 1 + 2 * int(serves);
  return 8 * int(serves) + 2 * (OnPiece<GeneratorPieceComponent>(&slot) != nullptr);
}

// Some goals count bonuses or their combinations.
int Look::WorthOfKind(std::span<Match3Slot* const> bonuses) const {
  std::vector<BonusComponent*> parts;
  for (const Match3Slot* slot : bonuses) parts.push_back(OnPiece<BonusComponent>(slot));
  const auto combination = BonusRules(*parts[0]->GameBoard()).MakeComboComponent(parts);
  const auto kind = (combination ? combination.get() : parts[0])->GoalKind();
  const auto isWanted = [&](const QuestTargetBase* goal) { return goal->FullName() == kind->FullName(); };
  return std::ranges::any_of(goals, isWanted) ? 30 : 0;
}

// The best group among the pieces that are left, once they have fallen.
int Look::WorthOfNext(const SlotSet& gone) const {
  Grid<const Cell*> fallen(board.Width(), board.Height());
  for (int x = 0; x < board.Width(); ++x) {
    int floor = 0;
    for (int y = 0; y < board.Height(); ++y) {
      const Match3Slot* slot = board(x, y);
      const Cell* cell = slot ? &cells[size_t(slot->Index())] : nullptr;
      if (!cell || !cell->hasPiece || gone.Contains(slot->Index())) continue;
      if (cell->isFixed) floor = y;
      while (!board(x, floor)) ++floor;
      fallen(x, floor++) = cell;
    }
  }
  int size = 0, worth = 0, most = 0;
  const auto take = [&](auto& again, int x, int y, ChipMatching colour) -> void {
    if (!fallen.Contains(x, y) || !fallen(x, y) || fallen(x, y)->colour != colour) return;
    ++size;
    worth += fallen(x, y)->worth;
    fallen(x, y) = nullptr;
    for (const auto& [step, side] : kNeighbourPlaces) again(again, x + step.X, y + step.Y, colour);
  };
  for (int x = 0; x < board.Width(); ++x) {
    for (int y = 0; y < board.Height(); ++y) {
      if (!fallen(x, y) || fallen(x, y)->colour == ChipMatching::None) continue;
      size = worth = 0;
      take(take, x, y, fallen(x, y)->colour);
      if (size > 1) most = std::max(most, worth + WorthOf(board.Constants.BonusOf(size)));
    }
  }
  return most;
}

int Look::WorthOf(const Move& move) const {
  const std::span<Match3Slot* const> tapped = board[move.cell]->CurrentGroup->Slots;
  int worth = 0;
  SlotSet gone;
  gone.Resize(int(cells.size()));
  const auto hit = [&](const Match3Slot& slot) {
    if (gone.Contains(slot.Index())) return;
    gone.Add(slot.Index());
    worth += cells[size_t(slot.Index())].worth;
  };
  if (move.size > 0) {
    worth += WorthOf(board.Constants.BonusOf(move.size));
    for (const Match3Slot* slot : tapped) {
      hit(*slot);
      for (const auto& [step, side] : kNeighbourPlaces)
        if (const Match3Slot* beside = board[slot->Pos + step]; HearsGroups(beside)) hit(*beside);
    }
  } else {
    worth += WorthOfKind(tapped);
    for (const Match3Slot* slot : tapped)
      worth -= WorthOf(OnPiece<RocketBonusComponent>(slot) ? GroupBonus::Rocket
                       : OnPiece<BulbBonusComponent>(slot) ? GroupBonus::ColorBomb
                                                           : GroupBonus::Bomb);
    for (const Match3Slot* slot : board.AllSlots())
      if (Reach(tapped, move.cell, *slot)) hit(*slot);
  }
  return 2 * worth + (movesLeft > 1 ? WorthOfNext(gone) : 0);
}

}  // namespace

Vec2Int AttentivePlayer(const Match3GameBoard& board) {
  const Look look(board);
  Vec2Int best{-1, -1};
  int most = INT_MIN;
  for (const Move& move : Moves(board)) {
    const int worth = look.WorthOf(move);
    if (worth > most) best = move.cell;
    most = std::max(most, worth);
  }
  return best;
}

}  // namespace lumora::puzzle
