// The features that every level may name.
#include "puzzle/core/board/feature.h"
#include "puzzle/features/all.h"
#include "puzzle/features/bonuses/bonus_pieces.h"
#include "puzzle/features/features.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/level/features_manager.h"

namespace lumora::puzzle {
namespace {

using List = std::vector<std::unique_ptr<Component>>;

template <class T, class... Args>
std::unique_ptr<Component> Part(Args... args) {
  return MakeComponent<T>(std::move(args)...);
}

// Both lists in one, in their order.
List operator+(List first, List second) {
  for (auto& component : second) first.push_back(std::move(component));
  return first;
}

std::string Name(const char* prefix, ChipMatching colour) { return std::string(prefix).append(ToString(colour)); }

// Falls, and goes when hit.
List Piece() {
  return Parts(Part<MovesAccumulator>(), Part<GravityApplierZudaDer>(), Part<CollectableViewResultComponent>(),
               Part<DestructibleChipComponent>(), Part<DestructChipFinalizerComponent>(),
               Part<DestructViewResultsComponent>(), Part<DestructImmediatelyChipComponent>(),
               Part<PressInteractionFlagComponent>());
}
List ColourPiece(ChipMatching colour) {
  return Parts(Part<ColorPieceMatchingComponent>(colour), Part<CanBeAffectedBySuperGlintBombFlagComponent>()) + Piece();
}

// What a crate and a lump of ore share.
List Obstacle() {
  return Parts(Part<ImmovableChipComponent>(), Part<CollectableViewResultComponent>(),
               Part<DestructibleChipComponent>(), Part<DestructChipFinalizerComponent>(),
               Part<DestructImmediatelyChipComponent>(), Part<PressInteractionFlagComponent>());
}

template <class Goal>
List BonusGoal() {
  auto shown = Make<CollectibleBonusViewResultComponent>();
  shown->BonusTarget = std::make_shared<Goal>(0);
  return Parts(std::move(shown));
}
List BonusPiece() {
  return Parts(Part<BonusActivatorComponent>(), Part<ColorPieceMatchingComponent>(ChipMatching::Bonus),
               Part<GravityApplierZudaDer>(), Part<DestructImmediatelyChipComponent>(),
               Part<DestructChipFinalizerComponent>(), Part<MovesAccumulator>());
}

}  // namespace

void FeaturesManager::AddDefaultFeatures() {
  using enum ChipMatching;
  for (ChipMatching colour : {Blue, Green, Orange, Purple, Red, White, Yellow, Fruit})
    AddFeature(Name("Chip", colour), ColourPiece(colour));

  AddFeature("MobileBlocker", Parts(Part<MobileBlockerComponent>(), Part<MovesAccumulator>(),
                                    Part<GravityApplierZudaDer>(), Part<DestructChipFinalizerComponent>(),
                                    Part<DestructImmediatelyChipComponent>(), Part<PressInteractionFlagComponent>()));
  AddFeature("EnchancedChipOn", Parts(Part<EnchantedComponent>(true)));
  AddFeature("EnchancedChipOff", Parts(Part<EnchantedComponent>(false)));
  AddFeature("Chest", Parts(Part<ChestComponent>(3), Part<ObstacleDestructHandlerComponent<ChestDestroyedEvent>>(),
                            Part<ImmovableChipComponent>(), Part<DestructibleChipComponent>(),
                            Part<DestructChipFinalizerComponent>(), Part<DestructViewResultsComponent>(),
                            Part<DestructImmediatelyChipComponent>()));
  for (int strength = 1; strength <= 5; ++strength)
    AddFeature("Crate_" + std::to_string(strength),
               Parts(Part<CrateComponent>(strength), Part<ObstacleDestructHandlerComponent<CrateDestroyedEvent>>()) +
                   Obstacle());
  for (int strength = 1; strength <= 5; ++strength)
    AddFeature(
        "GoldenOre_" + std::to_string(strength),
        Parts(Part<GoldenOreComponent>(strength), Part<ObstacleDestructHandlerComponent<GoldenOreDestroyedEvent>>()) +
            Obstacle());

  AddFeature("Net", Parts(Part<NetComponent>()));
  AddFeature("Generator", Parts(Part<GeneratorComponent>()));
  AddFeature("GravityZudaDer", Parts(Part<GravityApplierZudaDer>()));
  AddFeature("ZudaDerSlot",
             Parts(Part<MatchingGroupComponent>(), Part<GravityNotifierZudaDer>(), Part<GravityTestFlagComponent>(),
                   Part<ChipSetter>(), Part<GravityHitDetectorComponent>()));
  AddFeature("EnchanceAfterMatch", Parts(Part<EnchantedAfterMatchComponent>()));

  // Every set of walls but all four: left, top, right, bottom.
  for (const char* walls : {"0000", "1000", "0100", "0010", "0001", "1100", "0110", "0011", "1001", "0101", "1010",
                            "1110", "0111", "1011", "1101"})
    AddFeature(std::string("Multiplayer_") + walls,
               Parts(Part<MultiplierComponent>(walls[0] == '1', walls[1] == '1', walls[2] == '1', walls[3] == '1'),
                     Part<ImmovableChipComponent>(), Part<TransparentBodyComponent>()));

  AddFeature("Score", Parts(Part<ScoreComponent>(), Part<ScoreTotalCounterComponent>()));
  auto silent = Make<ScoreTotalCounterComponent>();
  silent->SpawnViewResult = false;
  AddFeature("ScoreVisualOff", Parts(Part<ScoreComponent>(), std::move(silent)));
  AddFeature("CollectableFlagComponent", Parts(Part<CollectableFlagComponent>()));
  AddFeature("BubbleGenerator", Parts(Part<BubbleGeneratorComponent>(), Part<ImmovableChipComponent>()));
  AddFeature("TicketGenerator", Parts(Part<TicketGeneratorComponent>(), Part<ImmovableChipComponent>()));
  AddFeature("Bubble", Parts(Part<BubbleComponent>()));
  AddFeature("Radio", Parts(Part<RadioComponent>(), Part<ImmovableChipComponent>()));

  using Orientation = RocketBonusComponent::Orientation;
  AddFeature("Rocket_Horizontal", Parts(Part<RocketBonusComponent>(Orientation::Horizontal)) +
                                      BonusGoal<RocketCollectTarget>() + BonusPiece());
  AddFeature("Rocket_Vertical", Parts(Part<RocketBonusComponent>(Orientation::Vertical)) +
                                    BonusGoal<RocketCollectTarget>() + BonusPiece());
  AddFeature("Bomb", Parts(Part<BombBonusComponent>(ZudaDerConstants().BombExplosionSize)) +
                         BonusGoal<BombCollectTarget>() + BonusPiece());

  using Drop = DropPieceComponent::DropPieceType;
  for (const auto& [name, type] :
       {std::pair("DropPiece_1x1", Drop::DropPiece_1x1), std::pair("DropPiece_2x1", Drop::DropPiece_2x1),
        std::pair("DropPiece_2x2", Drop::DropPiece_2x2)})
    AddFeature(name, Parts(Part<DestructChipFinalizerComponent>(), Part<DropPieceComponent>(type),
                           Part<DestructViewResultsComponent>()));
  AddFeature("DropPieceReceiver", Parts(Part<DropPieceReceiverComponent>()));
  AddFeature("MovableChip", Parts(Part<MovesAccumulator>(), Part<GravityApplierZudaDer>()));
  for (ChipMatching colour : {Green, Orange, White, Blue, Yellow, Red, Purple})
    AddFeature(Name("Bulb_", colour),
               Parts(Part<BulbBonusComponent>(colour)) + BonusGoal<BulbCollectTarget>() + BonusPiece());
}

void FeaturesManager::AddMagicMirrorFeature(ChipMatching initialTarget) {
  AddFeature(Name("MagicMirror_s1_o1_it", initialTarget),
             Parts(Make<MagicMirrorComponent>(1, 1, initialTarget), Make<ImmovableChipComponent>(),
                   Make<DestructibleChipComponent>(), Make<DestructChipFinalizerComponent>(),
                   Make<DestructibleChipComponentLocker>()));
}

const FeaturesManager& FeaturesManager::Default() {
  static const FeaturesManager manager = [] {
    FeaturesManager made;
    made.AddDefaultFeatures();
    made.AddFeature("ChipBarrel", Parts(Part<ColorPieceMatchingComponent>(ChipMatching::Barrel),
                                        Part<BarrelComponent>(), Part<BarrelRemoverComponent>()) +
                                      Piece());
    made.AddFeature("BuriedCrystal", Parts(Part<BuriedCrystalComponent>(), Part<BuriedCrystalRemover>()) + Piece());
    return made;
  }();
  return manager;
}

}  // namespace lumora::puzzle
