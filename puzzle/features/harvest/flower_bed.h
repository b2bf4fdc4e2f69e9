#pragma once

#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

struct MoveBeeResult {
  Vec2Int FromSlot, TargetSlot;
};
struct FlowerDropResult {
  Vec2Int FromSlot;
  const Match3Chip* GeneratedChip;
  Vec2Int TargetSlot;
};

struct BeeCameToFlowerEvent : GameBoardBaseEvent {};

std::vector<ChipMatching> ColoursThatHoneyTurns();  // unless a level says otherwise

// Nothing destroys a flower bed. When one with a bee is hit, the bee flies to another bed and drops honey: some pieces
// turn yellow.
class FlowerBedComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is);
  explicit FlowerBedComponent(bool hasBee = false, int32_t amountOfDrop = 0,
                              std::vector<ChipMatching> chipsToOverride = {})
      : HasBee(hasBee), AmountOfDrop(amountOfDrop), chipsToOverride(std::move(chipsToOverride)) {}
  ~FlowerBedComponent() override;
  bool GetLockedComponents(ComponentTypes& locked) const override;

  bool HasBee;
  int32_t AmountOfDrop;                         // pieces that turn yellow
  std::vector<ChipMatching> chipsToOverride;    // the colours of these pieces
  Fresh<bool> BeeAlreadyMovedToFlower = false;  // in this moment: it stays until the next hit

 private:
  void ProcessInit(GameBoardResults& results, const InitEvent& event);
  void ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event);
  void ProcessDoubleEnchanted(GameBoardResults& results, const DoubleEnchantedTriggeredEvent& event) {
    if (triggers.IsValidTriggerEvent(event)) DropHoneyAndMoveBee(results);
  }
  void ProcessEnchanted(GameBoardResults& results, const EnchantedEvent&) { DropHoneyAndMoveBee(results); }
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) { DropHoneyAndMoveBee(results); }

  void DropHoneyAndMoveBee(GameBoardResults& results);
  void DropHoney(GameBoardResults& results);

  MatchDoubleEnchantedSpreader triggers;
  Fresh<std::vector<FlowerBedComponent*>> otherFlowers;  // each knows all others
  Fresh<std::vector<int32_t>> processedMatches;
};

// Lets a bee that has arrived fly on, once everybody has seen it arrive.
class FlowerBedResetComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.FlowerBed.FlowerBedResetComponent");
    is.SubPriority(-1);
    is.Handles<&FlowerBedResetComponent::ProcessBeeCame>();
  }

 private:
  void ProcessBeeCame(GameBoardResults& results, const BeeCameToFlowerEvent& event);
};

}  // namespace lumora::puzzle
