#include "puzzle/features/features.h"
#include "puzzle/features/obstacles/barrel.h"
#include "puzzle/features/obstacles/bean_plot.h"
#include "puzzle/features/obstacles/buried_crystal.h"
#include "puzzle/features/obstacles/bush.h"
#include "puzzle/features/obstacles/crystal_ball.h"
#include "puzzle/features/obstacles/dragon.h"
#include "puzzle/features/obstacles/drop_piece.h"
#include "puzzle/features/obstacles/enchant_lines.h"
#include "puzzle/features/obstacles/flower_bed.h"
#include "puzzle/features/obstacles/jars.h"
#include "puzzle/features/obstacles/magic_carpet.h"
#include "puzzle/features/obstacles/magic_mirror.h"
#include "puzzle/features/obstacles/mobile_blocker.h"
#include "puzzle/features/obstacles/net.h"
#include "puzzle/features/obstacles/piece_generators.h"
#include "puzzle/features/obstacles/radio.h"
#include "puzzle/features/obstacles/runestone.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/features/obstacles/torch.h"
#include "puzzle/features/obstacles/wishing_well.h"

namespace lumora::puzzle {

void RegisterObstacleComponents() {
  RegisterComponents<
      BarrelComponent, BarrelRemoverComponent, BeanPlotComponent, BeanPlotInstaller, BubbleGeneratorComponent,
      BuriedCrystalComponent, BuriedCrystalRemover, BushComponent, BushDestructionViewResultsComponent, BushSpawner,
      ChestComponent, CommonJarComponent, CommonJarMatchCounterComponent, CrateComponent, CrystalBallComponent,
      DragonBodyComponent, DragonComponent, DropPieceComponent, DropPieceReceiverComponent,
      EnchantedAfterMatchComponent, FlowerBedComponent, FlowerBedResetComponent, GoldenOreComponent,
      HoneyJarReactorComponent, MagicCarpetComponent, MagicCarpetInitialLandingSpaceFlagComponent,
      MagicCarpetNonLandingSpaceChipFlagComponent, MagicCarpetNonLandingSpaceFlagComponent, MagicMirrorComponent,
      MobileBlockerComponent, NetComponent, NetDestructHandlerComponent, NetTriggerComponent,
      ObstacleDestructHandlerComponent<ChestDestroyedEvent>, ObstacleDestructHandlerComponent<CrateDestroyedEvent>,
      ObstacleDestructHandlerComponent<GoldenOreDestroyedEvent>, PressInteractionFlagComponent, RadioComponent,
      RainbowJarReactorComponent, RunestoneComponent, SproutComponent, SwapHandlerComponent, TicketGeneratorComponent,
      TorchComponent, WishingWellComponent>();
}

}  // namespace lumora::puzzle
