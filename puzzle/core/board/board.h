#pragma once

#include <memory>
#include <string>
#include <vector>

#include "puzzle/core/board/slot_set.h"
#include "puzzle/core/board/vec2int.h"
#include "puzzle/core/constants.h"
#include "puzzle/core/events/container.h"
#include "puzzle/core/matching/group.h"

namespace lumora::puzzle {

class IBonusRules;
class IChipFactory;
class ILoger;
class IOCContainer;

// A piece: nothing but its components.
class Match3Chip : public Container, public InSmallBlocks {
 public:
  explicit Match3Chip(int32_t chipId) : ChipId(chipId) {}

  int32_t ChipId;
  Match3Slot* Slot() const { return cell; }
  void SetSlot(Match3Slot* slot);  // moves it there, or off the board; unused in this game

  // For a piece that gets its components before it has a cell.
  void Initialize(Match3GameBoard& onBoard) { board = &onBoard; }
  bool HasPendingMove = false;  // it has fallen without the view knowing yet

 private:
  friend class Match3Slot;
  friend class Match3GameBoard;
  uint32_t buriedIn = 0;
};

// A cell of the board with at most one piece. It is made of components as well.
class Match3Slot : public Container {
 public:
  Match3Slot() { cell = this; }
  ~Match3Slot();

  Vec2Int Pos;                         // x: column from the left, y: row from the bottom
  int Index() const { return index; }  // its place in the board's sets
  std::string ToString() const;

  // ---- the piece ----
  Match3Chip* Chip() const { return chip; }
  // Puts a piece here, or with null takes it away. A piece that left the board stays readable until the end of the next
  // turn phase and then goes, unless it has been placed again. To move a piece, empty its old cell first: MoveChipTo.
  // A slot that is on no board yet drops a piece it loses at once.
  void SetChip(Match3Chip* newChip);
  void SetChip(std::unique_ptr<Match3Chip> newChip) { SetChip(newChip.release()); }
  void MoveChipTo(Match3Slot& target);
  static void SwapChips(Match3Slot& a, Match3Slot& b);

  // ---- who may do what ----
  template <class T>
  bool IsComponentLocked() const {
    return IsComponentLocked(TypeId<T>());
  }
  bool IsComponentLocked(const Component& component) const {
    return locks != Locks::None && IsComponentLocked(component.Class().id);
  }
  bool IsComponentLocked(int typeId) const {
    if (locks == Locks::None) return false;
    if (locks == Locks::Unknown) CalculateLockedComponents();
    return locked[typeId];
  }
  void InvalidateLockedComponentsCache();
  bool CanApplyAction(const IAction* action) const;
  // The components of cell and piece together, in component order.
  std::vector<Component*> SortedComponents() const;

  // The tap group it belongs to, until the groups are made anew.
  Group* CurrentGroup = nullptr;

 private:
  friend class Match3GameBoard;
  friend class Container;
  enum class Locks : uint8_t { None, Unknown, Known };
  void CalculateLockedComponents() const;
  void OnComponentsChanged(const Container& changed);

  Match3Chip* chip = nullptr;
  int index = 0;
  mutable Locks locks = Locks::None;
  mutable ComponentTypes locked;
};

// The first T component of the piece in a cell; null without one, without a piece and without a cell.
template <class T>
T* OnPiece(const Match3Slot* slot) {
  return slot && slot->Chip() ? slot->Chip()->GetComponent<T>() : nullptr;
}

// The cells of a level, by their place, and what the components on them need.
class Match3GameBoard {
 public:
  // Throws when the level is more than 256 cells wide or high.
  Match3GameBoard(Match3Level& level, Match3Random& random, IOCContainer& services, ILoger& loger);
  ~Match3GameBoard();

  int Width() const { return width; }
  int Height() const { return height; }
  // The cell there, or null for a hole and outside the board.
  Match3Slot* operator()(int x, int y) const {
    return unsigned(x) < unsigned(width) && unsigned(y) < unsigned(height) ? slots[x * height + y] : nullptr;
  }
  Match3Slot* operator[](Vec2Int position) const { return (*this)(position.X, position.Y); }
  Match3Slot* At(int index) const { return slots[index]; }
  std::span<Match3Slot* const> AllSlots() const { return allSlots; }  // without holes, column by column, bottom up
  Match3Slot* FirstComponentContainer() const { return allSlots.empty() ? nullptr : allSlots.front(); }
  std::string ToString() const;

  Match3Level& Level;
  Match3Random& Random;
  IOCContainer& Services;
  ILoger& Loger;
  IChipFactory* ChipFactory = nullptr;  // the level's, if it makes new pieces
  IBonusRules* BonusRules = nullptr;    // what taps leave behind
  ZudaDerConstants Constants;
  int32_t NextBonusId = 10000;  // of the next piece that a bonus generator makes
  int32_t NextBushId = 13000;   // of the next bush that grows

  // ---- tap groups: each lives until the next rebuild, or longer in a GroupRef ----
  Group& NewGroup() {
    if (groupsInUse == groups.size()) groups.emplace_back(new Group);
    return *groups[groupsInUse++];
  }
  void ForgetGroups();

  // ---- kept by cells and components, so that the managers need not look at every cell ----
  bool HasSeenLocks = false;  // until then no component is locked
  SlotSet EmptySlots;
  SlotSet GeneratorSlots;   // with a GeneratorComponent
  SlotSet TappableSlots;    // with a MatchingGroupComponent
  SlotSet GravityTests;     // emptied by a destruction
  SlotSet PendingMoves;     // whose piece has fallen without the view knowing yet
  SlotSet CreatingBonuses;  // whose group is turning into a bonus piece

  // ---- things that left the board ----
  void Bury(std::unique_ptr<Component> component) { graves[phase & 1].components.push_back(std::move(component)); }
  void Bury(Match3Chip& chip);
  void BeginPhase();  // lets go of what left before the last phase

 private:
  struct Graves {
    std::vector<std::unique_ptr<Component>> components;
    std::vector<Match3Chip*> chips;
  };
  friend class Match3Slot;
  void LookAtComponents(const Match3Slot& slot);
  void SetRandomChipsNoMatch();

  int width;
  int height;
  std::vector<Match3Slot*> slots;
  std::vector<Match3Slot*> allSlots;
  std::vector<GroupRef> groups;  // the first ones are in use, the others wait
  size_t groupsInUse = 0;
  Graves graves[2];
  uint32_t phase = 1;
};

// ---- what board components know ----

inline Match3Slot* GameBoardComponent::Slot() const { return home ? home->Cell() : nullptr; }
inline Match3Chip* GameBoardComponent::Chip() const {
  Match3Slot* slot = Slot();
  return home && home != slot ? static_cast<Match3Chip*>(home) : slot ? slot->Chip() : nullptr;
}
inline Match3GameBoard* GameBoardComponent::GameBoard() const { return home ? home->Board() : nullptr; }
inline Match3Random& GameBoardComponent::Random() const { return GameBoard()->Random; }
inline bool Component::IsComponentLocked() const {
  Match3Slot* slot = home ? home->Cell() : nullptr;
  return slot && slot->IsComponentLocked(*this);
}

}  // namespace lumora::puzzle
