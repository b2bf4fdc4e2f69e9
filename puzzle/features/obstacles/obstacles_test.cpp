#include <functional>
#include <set>

#include <gmock/gmock.h>

#include "puzzle/core/turn/shuffle.h"
#include "puzzle/features/harvest/barrel.h"
#include "puzzle/features/harvest/bean_plot.h"
#include "puzzle/features/harvest/drop_piece.h"
#include "puzzle/features/harvest/flower_bed.h"
#include "puzzle/features/harvest/jars.h"
#include "puzzle/features/magic/buried_crystal.h"
#include "puzzle/features/magic/crystal_ball.h"
#include "puzzle/features/magic/magic_carpet.h"
#include "puzzle/features/magic/magic_mirror.h"
#include "puzzle/features/magic/runestone.h"
#include "puzzle/features/magic/torch.h"
#include "puzzle/features/magic/wishing_well.h"
#include "puzzle/features/obstacles/bush.h"
#include "puzzle/features/obstacles/dragon.h"
#include "puzzle/features/obstacles/mobile_blocker.h"
#include "puzzle/features/obstacles/net.h"
#include "puzzle/features/obstacles/piece_generators.h"
#include "puzzle/features/obstacles/radio.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/features/obstacles/testing.h"

namespace lumora::puzzle {
namespace {

// Puts one kind of special piece or cell somewhere.
using Placing = std::function<void(ObstacleGame&, int x, int y)>;

template <class... Parts>
Placing Piece(auto... arguments) {
  return [=](ObstacleGame& game, int x, int y) {
    game.Put<Parts...>(x, y, arguments...);
    Match3Chip& chip = game.Chip(x, y);
    chip.AddComponent<DestructibleChipComponent>();
    chip.AddComponent<DestructChipFinalizerComponent>();
    chip.AddComponent<DestructImmediatelyChipComponent>();
  };
}
template <class... Parts>
Placing Cell() {
  return [](ObstacleGame& game, int x, int y) { (game.Slot(x, y).AddComponent<Parts>(), ...); };
}

const Placing kPlacings[] = {
    Piece<CrateComponent, ImmovableChipComponent>(2),
    Piece<ChestComponent, ImmovableChipComponent>(3),
    Piece<RadioComponent, ImmovableChipComponent>(),
    Piece<MobileBlockerComponent, MovesAccumulator, GravityApplierZudaDer>(),
    Piece<BubbleGeneratorComponent, ImmovableChipComponent>(),
    Piece<TicketGeneratorComponent, ImmovableChipComponent>(),
    Piece<CommonJarComponent, CommonJarMatchCounterComponent, RainbowJarReactorComponent, ImmovableChipComponent,
          DestructibleChipComponentLocker>(9),
    Piece<CommonJarComponent, CommonJarMatchCounterComponent, HoneyJarReactorComponent, ImmovableChipComponent>(4),
    Piece<MagicMirrorComponent, ImmovableChipComponent, DestructibleChipComponentLocker>(2, 1, ChipMatching::None),
    Piece<MagicMirrorComponent, ImmovableChipComponent, DestructibleChipComponentLocker>(2, 2, ChipMatching::Red),
    Piece<ColorPieceMatchingComponent, BarrelComponent, BarrelRemoverComponent, MovesAccumulator,
          GravityApplierZudaDer>(ChipMatching::Barrel),
    Piece<DragonComponent>(),
    Piece<BushComponent, ImmovableChipComponent, BushDestructionViewResultsComponent>(),
    Piece<FlowerBedComponent, ImmovableChipComponent>(true, 3, std::vector{ChipMatching::Red, ChipMatching::Blue}),
    Piece<FlowerBedComponent, MovesAccumulator, GravityApplierZudaDer>(false, 3, std::vector{ChipMatching::Green}),
    Piece<BuriedCrystalComponent, BuriedCrystalRemover, MovesAccumulator, GravityApplierZudaDer>(),
    Piece<CrystalBallComponent, ImmovableChipComponent, DestructibleChipComponentLocker>(1),
    Piece<DropPieceComponent, MovesAccumulator, GravityApplierZudaDer>(DropPieceComponent::DropPieceType()),
    Piece<RunestoneComponent, ImmovableChipComponent, DestructibleChipComponentLocker>(ChipMatching::Orange, 0),
    Piece<TorchComponent, ImmovableChipComponent>(),
    Cell<NetComponent, NetTriggerComponent>(),
    Cell<BushSpawner>(),
    Cell<BeanPlotComponent, BeanPlotInstaller>(),
    Cell<MagicCarpetComponent>(),
    Cell<DropPieceReceiverComponent>(),
    Cell<WishingWellComponent>(),
};

// Plays a board full of special pieces by chance, and sums up all that the player would see.
uint64_t Play(int seed) {
  Match3Random random(seed);
  ObstacleGame game(std::vector<std::string>(7, "RGBYPRG"),
                    {.moves = 1000, .seed = seed, .refill = true, .prepare = [](Match3Core& core) {
                       core.RegisterManager<BushManager>();
                       core.RegisterManager<DragonManager>();
                     }});
  for (int i = 0; i < 16; ++i) {
    const Placing& place = kPlacings[random.NextInt(int(std::size(kPlacings)))];
    place(game, random.NextInt(7), random.NextInt(7));
  }
  std::string seen;
  for (int i = 0; i < 60 && game.core.State() != CoreState::GameEnded; ++i) {
    int x = random.NextInt(7), y = random.NextInt(6);
    int kind = random.NextInt(5);
    if (kind < 2) game.Tap(x, y);
    if (kind == 2) game.Hit(x, y);
    if (kind > 2) {
      game.Move([&](Match3GameBoard& board, GameBoardResults& results) {
        if (kind == 3) return game.QueueMatch(board, results, {{x, y}, {x, y + 1}}, "4LineVertical");
        for (Match3Slot* slot : board.AllSlots()) results.AddEvent<EnchantedEvent>(slot, 0, board(x, y));
      });
    }
    for (const auto& result : game.results) seen += result.text;
  }
  EXPECT_THAT(game.errors, testing::Each(testing::HasSubstr("no enough space for dragon")));
  return std::hash<std::string>()(seen);
}

TEST(Obstacles, TogetherPlayTheSameGameEveryTime) {
  std::set<uint64_t> games;
  for (int seed = 0; seed < 40; ++seed) {
    uint64_t seen = Play(seed);
    EXPECT_EQ(Play(seed), seen) << seed;
    games.insert(seen);
  }
  EXPECT_EQ(games.size(), 40u);
}

}  // namespace
}  // namespace lumora::puzzle
