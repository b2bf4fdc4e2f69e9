#include "puzzle/features/harvest/flower_bed.h"

#include <algorithm>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/immovable.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/core/support/random.h"
#include "puzzle/core/turn/cell_gravity.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

void FlowerBedComponent::Describe(ComponentClass& is) {
  is.Named("M3C.GameplayFeatures.FlowerBed.FlowerBedComponent");
  is.Handles<&FlowerBedComponent::ProcessInit>();
  is.Handles<&FlowerBedComponent::ProcessSuccessMatch>();
  is.Handles<&FlowerBedComponent::ProcessDoubleEnchanted>();
  is.Handles<&FlowerBedComponent::ProcessEnchanted>();
  is.Handles<&FlowerBedComponent::ProcessChipDestroyAttempt>();
  is.Key<&FlowerBedComponent::AmountOfDrop>("AmountOfDrop");
  is.Key<&FlowerBedComponent::HasBee>("HasBee");
  is.Key<&FlowerBedComponent::chipsToOverride>("chipsToOverride");
  is.Key<&FlowerBedComponent::BeeAlreadyMovedToFlower>("BeeAlreadyMovedToFlower");
  is.Key<&FlowerBedComponent::triggers>("triggers");
}

FlowerBedComponent::~FlowerBedComponent() {
  for (FlowerBedComponent* other : *otherFlowers) std::erase(*other->otherFlowers, this);
}

bool FlowerBedComponent::GetLockedComponents(ComponentTypes& locked) const {
  return Lock<DestructibleChipComponent, DestructImmediatelyChipComponent, GravityAttractorComponent,
              GravityDistributorComponent, GravityProcessorComponent, GravityShadowComponent,
              GravityChipSetterComponent, GravityFallFinishedHandlerComponent>(locked);
}

void FlowerBedComponent::ProcessInit(GameBoardResults&, const InitEvent&) {
  Chip()->GetOrAddComponent<FlowerBedResetComponent>();
  if (HasBee) Chip()->GetOrAddComponent<DestructibleChipComponent>();
  triggers.Spread(*this);
  otherFlowers->clear();
  for (const Match3Slot* slot : GameBoard()->AllSlots()) {
    auto* other = OnPiece<FlowerBedComponent>(slot);
    if (!other || other == this) continue;
    otherFlowers->push_back(other);
    if (!std::ranges::count(*other->otherFlowers, this)) other->otherFlowers->push_back(this);
  }
}

void FlowerBedComponent::ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event) {
  int32_t match = event.InnerEvent->MatchID;
  if (!triggers.IsValidTriggerEvent(event) || std::ranges::count(*processedMatches, match)) return;
  processedMatches->push_back(match);
  DropHoneyAndMoveBee(results);
}

void FlowerBedComponent::DropHoneyAndMoveBee(GameBoardResults& results) {
  if (!HasBee || BeeAlreadyMovedToFlower) return;
  RandomizeOrder(std::span(*otherFlowers), Random());
  auto free =
      std::ranges::find_if(*otherFlowers, [](const FlowerBedComponent* bed) { return !bed->HasBee && bed->Slot(); });
  if (free == otherFlowers->end()) return;
  DropHoney(results);
  FlowerBedComponent& target = **free;
  HasBee = false;
  Chip()->RemoveComponent<DestructibleChipComponent>();
  target.HasBee = true;
  target.BeeAlreadyMovedToFlower = true;
  target.Chip()->GetOrAddComponent<DestructibleChipComponent>();
  results.AddViewResult(MoveBeeResult{Slot()->Pos, target.Slot()->Pos});
  results.AddEvent<BeeCameToFlowerEvent>(target.Slot(), 0);
}

void FlowerBedComponent::DropHoney(GameBoardResults& results) {
  std::vector<Match3Slot*> candidates;
  for (Match3Slot* slot : GameBoard()->AllSlots()) {
    const auto* destructible = OnPiece<DestructibleChipComponent>(slot);
    if (destructible && destructible->IsMarkedForDestroyed) continue;
    ChipMatching colour = ColourAt(slot);
    if (colour == ChipMatching::None || colour == ChipMatching::Yellow) continue;
    if (std::ranges::count(chipsToOverride, colour)) candidates.push_back(slot);
  }
  RandomizeOrder(std::span(candidates), Random());
  if (int(candidates.size()) > AmountOfDrop) candidates.resize(std::max(AmountOfDrop, 0));

  bool isCollected = IsColourCollected(GameBoard()->Level, ChipMatching::Yellow);
  for (const Match3Slot* slot : candidates) {
    Match3Chip& chip = *slot->Chip();
    chip.GetComponent<ColorPieceMatchingComponent>()->MatchingType = ChipMatching::Yellow;
    results.AddViewResult(FlowerDropResult{Slot()->Pos, &chip, slot->Pos});
    isCollected ? MakeCollectable(chip) : MakeUncollectable(chip);
  }
}

void FlowerBedResetComponent::ProcessBeeCame(GameBoardResults&, const BeeCameToFlowerEvent&) {
  if (auto* flower = OnPiece<FlowerBedComponent>(Slot())) {
    flower->BeeAlreadyMovedToFlower = false;
  } else {
    GameBoard()->Loger.LogError("can find flower component on slot " + Slot()->ToString());
  }
}

std::vector<ChipMatching> ColoursThatHoneyTurns() {
  using enum ChipMatching;
  return {Blue, Green, Orange, Purple, Red, White};
}

void DefineFlowerBed(PieceDefinitions& pieces) {
  pieces.Components<FlowerBedComponent, FlowerBedResetComponent>();
  const auto bed = [&](std::string name, bool hasBee) -> FeatureDefinition& {
    return pieces.Feature(std::move(name))
        .With(Make<FlowerBedComponent>(hasBee, 3, ColoursThatHoneyTurns()))
        .With<ImmovableChipComponent>();
  };
  bed("FlowerBed", false);
  bed("FlowerBed_Bee", true).Makes("ChipYellow");
}

}  // namespace lumora::puzzle
