#include "puzzle/features/obstacles/net.h"

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/turn/cell_gravity.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

bool NetComponent::GetLockedComponents(ComponentTypes& locked) const {
  if (lockDestructibleComponent) Lock<DestructibleChipComponent, DestructImmediatelyChipComponent>(locked);
  return Lock<GravityAttractorComponent, GravityDistributorComponent, GravityProcessorComponent,
              GravityShadowComponent>(locked);
}

void NetComponent::ProcessInit(GameBoardResults&, const InitEvent&) {
  Slot()->GetOrAddComponent<NetTriggerComponent>();
  Slot()->GetOrAddComponent<NetDestructHandlerComponent>();
  if (Match3Chip* chip = Chip()) chip->GetOrAddComponent<ImmovableChipComponent>();
}

void NetComponent::ProcessRemoveNet(GameBoardResults& results, const RemoveNetEvent& event) {
  if (event.RemoveWithChip) {
    lockDestructibleComponent = false;
    Slot()->InvalidateLockedComponentsCache();
  }
  results.AddViewResult(NetAnimationResult{Slot()->Pos});
}

void NetTriggerComponent::ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) {
  bool isShot = OnPiece<SuperGlintArrowFlagComponent>(Slot()) || OnPiece<SuperGlintVolleyFlagComponent>(Slot());
  Tear(results, !isShot);
}

void NetTriggerComponent::Tear(GameBoardResults& results, bool removeWithChip) {
  results.AddEvent<RemoveNetEvent>(Slot(), 0, removeWithChip);
  Slot()->RemoveComponent<NetTriggerComponent>();
}

void NetDestructHandlerComponent::ProcessRemoveNet(GameBoardResults&, const RemoveNetEvent&) {
  Match3Slot* slot = Slot();
  // Only what could fall before: a crate goes on standing where it is.
  if (OnPiece<GravityApplierZudaDer>(slot)) slot->Chip()->RemoveComponent<ImmovableChipComponent>();
  slot->RemoveComponent<NetComponent>();
  slot->RemoveComponent<NetDestructHandlerComponent>();
  // A piece that the hit has left there may hang over cells that were emptied long ago.
  for (int y = 0; y < slot->Pos.Y; ++y) {
    const Match3Slot* below = (*GameBoard())(slot->Pos.X, y);
    auto* gravity = below && !below->Chip() ? below->GetComponent<GravityTestFlagComponent>() : nullptr;
    if (gravity) gravity->SetShouldTestGravity(true);
  }
}

void DefineNet(PieceDefinitions& pieces) {
  pieces.Components<NetComponent, NetDestructHandlerComponent, NetTriggerComponent>();
  pieces.Feature("Net").With<NetComponent>();
}

}  // namespace lumora::puzzle
