#include "puzzle/features/obstacles/strength_obstacles.h"

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/features/features.h"
#include "puzzle/features/obstacles/mobile_blocker.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

namespace {
template <class Obstacle, class DestroyedEvent, class Goal>
void DefineWithStrengths(PieceDefinitions& pieces, const std::string& name) {
  using Handler = ObstacleDestructHandlerComponent<DestroyedEvent>;
  pieces.Components<Obstacle, Handler>();
  for (int strength = 1; strength <= 5; ++strength)
    pieces.Feature(name + '_' + std::to_string(strength))
        .With(Make<Obstacle>(strength))
        .template With<Handler, ImmovableChipComponent, CollectableViewResultComponent, DestructibleChipComponent,
                       DestructChipFinalizerComponent, DestructImmediatelyChipComponent,
                       PressInteractionFlagComponent>();
  pieces.Goal<Goal>().template Needs<Obstacle>();
}
}  // namespace

void DefineStrengthObstacles(PieceDefinitions& pieces) {
  DefineWithStrengths<CrateComponent, CrateDestroyedEvent, CrateCollectedTarget>(pieces, "Crate");
  DefineWithStrengths<GoldenOreComponent, GoldenOreDestroyedEvent, GoldenOreCollectedTarget>(pieces, "GoldenOre");

  using ChestHandler = ObstacleDestructHandlerComponent<ChestDestroyedEvent>;
  pieces.Components<ChestComponent, ChestHandler>();
  pieces.Feature("Chest")
      .With(Make<ChestComponent>(3))
      .With<ChestHandler, ImmovableChipComponent>()
      .With(Destruction());
  pieces.Goal<ChestCollectedTarget>().Needs<ChestComponent>();
}

}  // namespace lumora::puzzle
