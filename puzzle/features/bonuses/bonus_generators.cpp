/*
 * Replaces a destroyed piece with a bonus piece. When the piece on its cell is completely gone, a
 * generator builds a new one, lets its subclass add the bonus through DecorateChip, adds the
 * common parts, places and announces the piece, and then removes itself.
 */
#include "puzzle/features/bonuses/bonus_generators.h"

#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/support/random.h"
#include "puzzle/core/turn/gravity.h"

namespace lumora::puzzle {

void MakeBonusPiece(Match3Chip& chip) {
  chip.AddComponent<BonusActivatorComponent>();
  chip.AddComponent<ColorPieceMatchingComponent>(ChipMatching::Bonus);
  chip.AddComponent<GravityApplierZudaDer>();
  chip.AddComponent<DestructImmediatelyChipComponent>();
  chip.AddComponent<DestructChipFinalizerComponent>();
  // Unlike the parts above, this one is looked up first, so a piece that already carries one keeps
  // it.
  chip.GetOrAddComponent<MovesAccumulator>();
}

void BonusGeneratorComponent::ProcessChipCompletelyDestroyedEvent(GameBoardResults& results,
                                                                  const ChipCompletelyDestroyed&) {
  Match3Slot* slot = Slot();
  auto* chip = new Match3Chip(GameBoard()->NextBonusId++);
  chip->Initialize(*GameBoard());
  DecorateChip(*chip);
  MakeBonusPiece(*chip);
  // Looked up only after DecorateChip, which may add nothing: SimpleBonusGenerator can have no
  // bonus. Without a bonus or a goal kind, the piece isn't made collectible.
  const auto* bonus = chip->GetComponent<BonusComponent>();
  if (auto goal = bonus ? bonus->GoalKind() : nullptr) {
    chip->AddComponent<CollectibleBonusViewResultComponent>(std::move(goal));
  }
  slot->SetChip(chip);
  results.AddEvent<InitEvent>(slot, 0);
  results.AddViewResult(BonusGenerationResult{chip, slot->Pos, slot->Pos + Vec2Int::Down});
  if (ActivateAfterCreation) results.AddEvent<ChipDestroyAttempt>(slot, Time);
  if (ComponentThatStartedGeneration) chip->AddComponent(std::move(ComponentThatStartedGeneration));
  // Comes last because the generator may not outlive it; nothing after this may touch its members.
  slot->RemoveComponentInstance(*this);
}

// Must run before the piece is made, since DecorateChip dereferences the orientation stored here.
void RocketBonusGeneratorComponent::Init(const Group& group) {
  using enum RocketBonusComponent::Orientation;
  calculatedOrientation = group.RocketIsHorizontal ? Horizontal : Vertical;
}

// Draws the direction only when the piece is made, so it needs nothing from Init.
void RandomRocketBonusGeneratorComponent::DecorateChip(Match3Chip& chip) {
  using enum RocketBonusComponent::Orientation;
  chip.AddComponent<RocketBonusComponent>(Random().NextBool() ? Horizontal : Vertical);
}

}  // namespace lumora::puzzle
