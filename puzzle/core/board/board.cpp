#include "puzzle/core/board/board.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/level.h"
#include "puzzle/core/matching/match_finders.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/core/support/random.h"
#include "puzzle/core/turn/generator_component.h"
#include "puzzle/core/turn/gravity.h"

namespace lumora::puzzle {

// ---- pieces ----

void Match3Chip::SetSlot(Match3Slot* slot) {
  if (slot == cell) return;
  if (cell && cell->Chip() == this) return slot ? cell->MoveChipTo(*slot) : cell->SetChip(nullptr);
  cell = nullptr;
  if (slot) slot->SetChip(this);
}

// ---- cells ----

Match3Slot::~Match3Slot() {
  if (chip && chip->cell == this) delete chip;
}

std::string Match3Slot::ToString() const { return "x:" + std::to_string(Pos.X) + " y:" + std::to_string(Pos.Y); }

void Match3Slot::SetChip(Match3Chip* newChip) {
  if (newChip == chip) return;
  Match3Chip* before = std::exchange(chip, newChip);
  if (before && !newChip && before->cell == this) before->cell = nullptr;
  if (newChip) {
    newChip->cell = this;
    newChip->board = board;
  }
  if (board) {
    board->EmptySlots.Set(index, !newChip);
    if (newChip && newChip->HasPendingMove) board->PendingMoves.Add(index);
    if (before) board->Bury(*before);
  } else if (before && (!before->cell || before->cell == this)) {
    delete before;
  }
  InvalidateLockedComponentsCache();
}

void Match3Slot::MoveChipTo(Match3Slot& target) {
  Match3Chip* moving = std::exchange(chip, nullptr);
  if (board) board->EmptySlots.Add(index);
  if (moving) moving->cell = nullptr;
  InvalidateLockedComponentsCache();
  target.SetChip(moving);
}

void Match3Slot::SwapChips(Match3Slot& a, Match3Slot& b) {
  Match3Chip* ofA = std::exchange(a.chip, nullptr);
  if (ofA) ofA->cell = nullptr;
  b.MoveChipTo(a);
  b.SetChip(ofA);
}

void Match3Slot::InvalidateLockedComponentsCache() {
  locks = GetMakeup().CanLock() || (chip && chip->GetMakeup().CanLock()) ? Locks::Unknown : Locks::None;
  if (board && locks != Locks::None) board->HasSeenLocks = true;
}

void Match3Slot::OnComponentsChanged(const Container& changed) {
  InvalidateLockedComponentsCache();
  if (board && &changed == this) board->LookAtComponents(*this);
}

std::vector<Component*> Match3Slot::SortedComponents() const {
  std::vector<Component*> all;
  auto ofCell = Components();
  auto ofChip = chip ? chip->Components() : std::span<Component* const>();
  all.reserve(ofCell.size() + ofChip.size());
  auto isGreater = [](const Component& a, const Component& b) {
    int first = a.Class().priority, second = b.Class().priority;
    return first != second ? first > second : a.SubPriority() > b.SubPriority();
  };
  while (!ofCell.empty() && !ofChip.empty()) {
    auto& next = isGreater(*ofCell[0], *ofChip[0]) ? ofCell : ofChip;
    all.push_back(next[0]);
    next = next.subspan(1);
  }
  all.insert(all.end(), ofCell.begin(), ofCell.end());
  all.insert(all.end(), ofChip.begin(), ofChip.end());
  return all;
}

// From the lowest priority up: who is locked by then locks nobody any more.
void Match3Slot::CalculateLockedComponents() const {
  locked.reset();
  auto all = SortedComponents();
  for (size_t i = all.size(); i-- > 0;) {
    const ComponentClass& type = all[i]->Class();
    if (type.canLock && !locked[type.id]) all[i]->GetLockedComponents(locked);
  }
  locks = Locks::Known;
}

bool Match3Slot::CanApplyAction(const IAction* action) const {
  const auto allows = [action](const Container& part) {
    return !part.GetMakeup().CanRefuse() || std::ranges::all_of(part.Components(), [action](const Component* one) {
      return one->CanApplyAction(action);
    });
  };
  return allows(*this) && (!chip || allows(*chip));
}

// ---- the board ----

Match3GameBoard::Match3GameBoard(Match3Level& level, Match3Random& random, IOCContainer& services, ILoger& loger)
    : Level(level), Random(random), Services(services), Loger(loger), width(level.Width()), height(level.Height()) {
  if (width > 256 || height > 256) {
    throw std::overflow_error("Game field is too big. " + std::to_string(width) + "x" + std::to_string(height));
  }
  int cells = width * height;
  for (SlotSet* set : {&EmptySlots, &GeneratorSlots, &TappableSlots, &GravityTests, &PendingMoves, &CreatingBonuses}) {
    set->Resize(cells);
  }
  slots.resize(size_t(cells));
  for (int x = 0; x < width; ++x) {
    for (int y = 0; y < height; ++y) {
      Match3Slot* slot = level.Slots(x, y).get();
      int index = x * height + y;
      slots[index] = slot;
      if (!slot) continue;
      allSlots.push_back(slot);
      slot->board = this;
      slot->index = index;
      slot->Pos = {x, y};
      if (slot->chip) slot->chip->board = this;
      EmptySlots.Set(index, !slot->chip);
      slot->InvalidateLockedComponentsCache();
      LookAtComponents(*slot);
      auto* test = slot->GetComponent<GravityTestFlagComponent>();
      GravityTests.Set(index, test && test->ShouldTestGravity());
    }
  }
  SetRandomChipsNoMatch();
}

Match3GameBoard::~Match3GameBoard() {
  BeginPhase();
  BeginPhase();
  for (Match3Slot* slot : allSlots) {
    slot->board = nullptr;
    slot->CurrentGroup = nullptr;
    if (slot->chip) slot->chip->board = nullptr;
  }
}

void Match3GameBoard::LookAtComponents(const Match3Slot& slot) {
  GeneratorSlots.Set(slot.index, slot.HasComponent<GeneratorComponent>());
  TappableSlots.Set(slot.index, slot.HasComponent<MatchingGroupComponent>());
}

// Draws colours for the pieces that have a random one, until none of them is part of a ready-made match.
void Match3GameBoard::SetRandomChipsNoMatch() {
  constexpr int kMaxTries = 100;
  std::vector<const Match3Slot*> recoloured;
  auto draw = [&](const Match3Slot* slot) {
    OnPiece<ColorPieceMatchingComponent>(slot)->MatchingType =
        RandomElement(std::span(Level.AvailableRandomPieces), Random);
  };
  for (const Match3Slot* slot : allSlots) {
    const auto* colour = OnPiece<ColorPieceMatchingComponent>(slot);
    if (!colour || colour->MatchingType != ChipMatching::Random) continue;
    draw(slot);
    recoloured.push_back(slot);
  }
  if (recoloured.empty()) return;
  for (int tries = 0; tries < kMaxTries; ++tries) {
    const std::vector<Vec2Int> match = FindAnyMatch(Level);
    if (match.empty()) return;
    for (Vec2Int position : match) {
      const Match3Slot* slot = (*this)[position];
      if (std::ranges::find(recoloured, slot) != recoloured.end()) draw(slot);
    }
  }
  Loger.LogError("Can't create field after " + std::to_string(kMaxTries) + " iterations");
}

std::string Match3GameBoard::ToString() const {
  std::string text;
  for (int y = height; y-- > 0;) {
    for (int x = 0; x < width; ++x) {
      text += "\t[" + std::to_string(x) + " " + std::to_string(y) + "]";
      const Match3Slot* slot = (*this)(x, y);
      const auto* colour = OnPiece<ColorPieceMatchingComponent>(slot);
      if (!slot) {
        text += " null";
      } else if (!slot->chip) {
        text += " no chip";
      } else if (!colour) {
        text += " chip";
      } else {
        text.append(" ").append(puzzle::ToString(colour->MatchingType));
      }
    }
    text += '\n';
  }
  return text;
}

void Match3GameBoard::ForgetGroups() {
  for (GroupRef& group : std::span(groups).first(groupsInUse)) {
    if (group->holders == 1) continue;
    group->KeepSlots({group->Slots.begin(), group->Slots.end()});  // whoever holds the old one keeps it as it was
    group = GroupRef(new Group);
  }
  groupsInUse = 0;
}

void Match3GameBoard::Bury(Match3Chip& chip) {
  if (chip.buriedIn == phase) return;
  chip.buriedIn = phase;
  graves[phase & 1].chips.push_back(&chip);
}

void Match3GameBoard::BeginPhase() {
  ++phase;
  Graves& old = graves[phase & 1];
  old.components.clear();
  for (Match3Chip* chip : old.chips) {
    if (chip->buriedIn != phase - 2) continue;  // it left again later
    chip->buriedIn = 0;
    bool isPlaced = chip->cell && chip->cell->chip == chip;
    if (!isPlaced) delete chip;
  }
  old.chips.clear();
}

}  // namespace lumora::puzzle
