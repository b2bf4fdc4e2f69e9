/*
 * Lets the mirrors of a board wake order by order. The first mirror to be initialised gathers them
 * in one shared info, and those with the lowest order wake. While awake, a hit or a match of the
 * shown colour goes through Process, which takes strength until Break removes the piece and, if it
 * was the last of its order, sends a delayed event that wakes the next. The shared list holds bare
 * pointers, so a mirror has to leave it before it is gone.
 */
#include "puzzle/features/magic/magic_mirror.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>
#include <limits>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/support/random.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

// Strictly above, so that Break can ask for the order after its own: for orders 1, 1 and 3 the
// default gives 1, and above 1 gives 3.
int32_t MirrorsShareInfo::GetSmallestOrder(int32_t above) const {
  int32_t smallest = std::numeric_limits<int32_t>::max();
  for (const MagicMirrorComponent* mirror : AllMirrors) {
    if (mirror->MirrorOrder > above) smallest = std::min(smallest, mirror->MirrorOrder);
  }
  return smallest;
}

void MagicMirrorComponent::Describe(ComponentClass& is) {
  is.Named("M3C.GameplayFeatures.MagicMirror.MagicMirrorComponent");
  is.Priority(10000);
  is.Handles<&MagicMirrorComponent::ProcessInit>();
  is.Handles<&MagicMirrorComponent::ProcessSuccessMatch>();
  is.Handles<&MagicMirrorComponent::ProcessDoubleEnchanted>();
  is.Handles<&MagicMirrorComponent::ProcessChipDestroyAttempt>();
  is.Handles<&MagicMirrorComponent::ProcessActivate>();
  is.Handles<&MagicMirrorComponent::ProcessChipDestroyed>();
  is.Key<&MagicMirrorComponent::Strength>("Strength");
  is.Key<&MagicMirrorComponent::MirrorOrder>("MirrorOrder");
  is.Key<&MagicMirrorComponent::InitialTarget>("InitialTarget");
}

void MagicMirrorComponent::ProcessInit(GameBoardResults& results, const InitEvent&) {
  spreader.Spread(*this);
  if (!*mirrorsShareInfo) InitShareInfo();
  if ((*mirrorsShareInfo)->GetSmallestOrder() == MirrorOrder) ActivateMirror(results);
}

void MagicMirrorComponent::InitShareInfo() {
  auto info = std::make_shared<MirrorsShareInfo>();
  mirrorsShareInfo = info;  // the search finds only the first mirror of a piece
  for (const Match3Slot* slot : GameBoard()->AllSlots()) {
    auto* mirror = OnPiece<MagicMirrorComponent>(slot);
    if (!mirror) continue;
    // A second mirror on one piece starts a new info after the others have already joined one.
    // Leaving the older list first keeps it from holding a pointer that the destructor would no
    // longer erase.
    mirror->LeaveOthers();
    mirror->mirrorsShareInfo = info;
    info->AllMirrors.push_back(mirror);
  }
}

void MagicMirrorComponent::ActivateMirror(GameBoardResults& results) {
  isActive = true;
  currentTarget = InitialTarget != ChipMatching::None ? InitialTarget : GetRandomElement();
  // Without a colour the mirror is awake but shows nothing: IsTarget turns matches away, while a
  // direct hit still costs strength.
  if (currentTarget == ChipMatching::None) return;
  results.AddViewResult(MagicMirrorActivateViewResult{Slot()->Pos, Strength, currentTarget});
}

ChipMatching MagicMirrorComponent::GetRandomElement() {
  constexpr ChipMatching kPossibleTargets[] = {ChipMatching::Green, ChipMatching::Orange, ChipMatching::White,
                                               ChipMatching::Blue,  ChipMatching::Yellow, ChipMatching::Red,
                                               ChipMatching::Purple};
  constexpr int kCount = int(std::size(kPossibleTargets));
  // One random start, then around the list until a seen colour turns up: start 5 tries Red,
  // Purple, then Green at (5 + 2) % 7 = 0.
  int first = Random().NextInt(kCount);
  for (int i = 0; i < kCount; ++i) {
    ChipMatching colour = kPossibleTargets[(first + i) % kCount];
    if (CheckPiece(colour)) return colour;
  }
  return ChipMatching::None;
}

// Whether the colour was ever seen. Looks at the board only as far as it must.
bool MagicMirrorComponent::CheckPiece(ChipMatching colour) {
  // Shared by the mirrors and never emptied, so a colour stays possible after its last piece is
  // gone.
  auto& seen = (*mirrorsShareInfo)->CheckedPossibleTargets;
  if (std::ranges::find(seen, colour) != seen.end()) return true;
  for (const Match3Slot* slot : GameBoard()->AllSlots()) {
    ChipMatching there = ColourAt(slot);
    if (std::ranges::find(seen, there) == seen.end()) seen.push_back(there);
    if (there == colour) return true;
  }
  return false;
}

bool MagicMirrorComponent::IsTarget(const Match3Slot& slot) const {
  // Without the None check a mirror with no target would take a colourless slot for a match.
  return currentTarget != ChipMatching::None && ColourAt(&slot) == currentTarget;
}

void MagicMirrorComponent::ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event) {
  if (IsTarget(*event.InnerEvent->slot)) Process(results);
}

void MagicMirrorComponent::ProcessDoubleEnchanted(GameBoardResults& results,
                                                  const DoubleEnchantedTriggeredEvent& event) {
  if (IsTarget(*event.InnerEvent->slot)) Process(results);
}

void MagicMirrorComponent::Process(GameBoardResults& results) {
  if (!isActive) return;
  // Strength has to start at 1 or more, since only reaching exactly 0 breaks the mirror. From 2,
  // one hit leaves 1 and draws again, perhaps the same colour; the next one breaks it.
  if (--Strength == 0) return Break(results);
  currentTarget = GetRandomElement();
  if (currentTarget == ChipMatching::None) return;
  results.AddViewResult(MagicMirrorChangeTargetViewResult{Slot()->Pos, currentTarget, Strength});
}

void MagicMirrorComponent::Break(GameBoardResults& results) {
  isActive = false;
  DestroyLockedPiece(results, *Chip());
  results.AddEvent<MagicMirrorRemovedEvent>(Slot(), 0);
  results.AddViewResult(MagicMirrorDestroyedViewResult{Slot()->Pos});
  spreader.Clear();
  // Must come before the search below, which would otherwise find this mirror itself and never
  // wake the next order.
  LeaveOthers();

  const auto& others = (*mirrorsShareInfo)->AllMirrors;
  if (std::ranges::find(others, MirrorOrder, &MagicMirrorComponent::MirrorOrder) != others.end()) return;
  // Gaps are skipped: after 1 comes 3 if no 2 is left. With none above, no mirror equals the
  // result and nothing wakes.
  int32_t next = (*mirrorsShareInfo)->GetSmallestOrder(MirrorOrder);
  for (const MagicMirrorComponent* mirror : others) {
    if (mirror->MirrorOrder != next) continue;
    results.AddViewResult(TransferMagicMirrorEnergyBoltViewResult{Slot()->Pos, mirror->Slot()->Pos});
    results.AddEvent<ActivateMagicMirrorEvent>(mirror->Slot(), kEnergyBoltDuration);
  }
}

void MagicMirrorComponent::LeaveOthers() {
  // Breaking, the destruction of the piece and the destructor all end here; a second call finds
  // nothing to erase. The info itself is kept, because Break still reads it. It is null for a
  // mirror that was never initialised.
  if (*mirrorsShareInfo) std::erase((*mirrorsShareInfo)->AllMirrors, this);
}

void DefineMagicMirror(PieceDefinitions& pieces) {
  pieces.Components<MagicMirrorComponent>();
  for (int strength = 1; strength <= 3; ++strength)
    for (int order = 1; order <= 3; ++order)
      for (ChipMatching colour : kPlainColours)
        pieces.Feature(fmt::format("MagicMirror_s{}_o{}_it{}", strength, order, ToString(colour)))
            .With(Make<MagicMirrorComponent>(strength, order, colour))
            .With(LockedPiece());
  pieces.Goal<MagicMirrorCollectedTarget>().Needs<MagicMirrorComponent>();
}

}  // namespace lumora::puzzle
