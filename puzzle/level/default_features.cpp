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

// Both lists in one, in their order.
List operator+(List first, List second) {
  for (auto& component : second) first.push_back(std::move(component));
  return first;
}

std::string Name(const char* prefix, ChipMatching colour) { return std::string(prefix).append(ToString(colour)); }

// Falls, and goes when hit.
List Piece() {
  return Parts(Make<MovesAccumulator>(), Make<GravityApplierZudaDer>(), Make<CollectableViewResultComponent>(),
               Make<DestructibleChipComponent>(), Make<DestructChipFinalizerComponent>(),
               Make<DestructViewResultsComponent>(), Make<DestructImmediatelyChipComponent>(),
               Make<PressInteractionFlagComponent>());
}
List ColourPiece(ChipMatching colour) {
  return Parts(Make<ColorPieceMatchingComponent>(colour), Make<CanBeAffectedBySuperGlintBombFlagComponent>()) + Piece();
}

// What a crate and a lump of ore share.
List Obstacle() {
  return Parts(Make<ImmovableChipComponent>(), Make<CollectableViewResultComponent>(),
               Make<DestructibleChipComponent>(), Make<DestructChipFinalizerComponent>(),
               Make<DestructImmediatelyChipComponent>(), Make<PressInteractionFlagComponent>());
}

template <class Goal>
List BonusGoal() {
  auto shown = Make<CollectibleBonusViewResultComponent>();
  shown->BonusTarget = std::make_shared<Goal>(0);
  return Parts(std::move(shown));
}
List BonusPiece() {
  return Parts(Make<BonusActivatorComponent>(), Make<ColorPieceMatchingComponent>(ChipMatching::Bonus),
               Make<GravityApplierZudaDer>(), Make<DestructImmediatelyChipComponent>(),
               Make<DestructChipFinalizerComponent>(), Make<MovesAccumulator>());
}

}  // namespace

void FeaturesManager::AddDefaultFeatures() {
  using enum ChipMatching;
  for (ChipMatching colour : {Blue, Green, Orange, Purple, Red, White, Yellow, Fruit})
    AddFeature(Name("Chip", colour), ColourPiece(colour));

  AddFeature("MobileBlocker", Parts(Make<MobileBlockerComponent>(), Make<MovesAccumulator>(),
                                    Make<GravityApplierZudaDer>(), Make<DestructChipFinalizerComponent>(),
                                    Make<DestructImmediatelyChipComponent>(), Make<PressInteractionFlagComponent>()));
  AddFeature("EnchancedChipOn", Parts(Make<EnchantedComponent>(true)));
  AddFeature("EnchancedChipOff", Parts(Make<EnchantedComponent>(false)));
  AddFeature("Chest", Parts(Make<ChestComponent>(3), Make<ObstacleDestructHandlerComponent<ChestDestroyedEvent>>(),
                            Make<ImmovableChipComponent>(), Make<DestructibleChipComponent>(),
                            Make<DestructChipFinalizerComponent>(), Make<DestructViewResultsComponent>(),
                            Make<DestructImmediatelyChipComponent>()));
  for (int strength = 1; strength <= 5; ++strength)
    AddFeature("Crate_" + std::to_string(strength),
               Parts(Make<CrateComponent>(strength), Make<ObstacleDestructHandlerComponent<CrateDestroyedEvent>>()) +
                   Obstacle());
  for (int strength = 1; strength <= 5; ++strength)
    AddFeature(
        "GoldenOre_" + std::to_string(strength),
        Parts(Make<GoldenOreComponent>(strength), Make<ObstacleDestructHandlerComponent<GoldenOreDestroyedEvent>>()) +
            Obstacle());

  AddFeature("Net", Parts(Make<NetComponent>()));
  AddFeature("Generator", Parts(Make<GeneratorComponent>()));
  AddFeature("GravityZudaDer", Parts(Make<GravityApplierZudaDer>()));
  AddFeature("ZudaDerSlot",
             Parts(Make<MatchingGroupComponent>(), Make<GravityNotifierZudaDer>(), Make<GravityTestFlagComponent>(),
                   Make<ChipSetter>(), Make<GravityHitDetectorComponent>()));
  AddFeature("EnchanceAfterMatch", Parts(Make<EnchantedAfterMatchComponent>()));

  // Every set of walls but all four: left, top, right, bottom.
  for (const char* walls : {"0000", "1000", "0100", "0010", "0001", "1100", "0110", "0011", "1001", "0101", "1010",
                            "1110", "0111", "1011", "1101"})
    AddFeature(std::string("Multiplayer_") + walls,
               Parts(Make<MultiplierComponent>(walls[0] == '1', walls[1] == '1', walls[2] == '1', walls[3] == '1'),
                     Make<ImmovableChipComponent>(), Make<TransparentBodyComponent>()));

  AddFeature("Score", Parts(Make<ScoreComponent>(), Make<ScoreTotalCounterComponent>()));
  auto silent = Make<ScoreTotalCounterComponent>();
  silent->SpawnViewResult = false;
  AddFeature("ScoreVisualOff", Parts(Make<ScoreComponent>(), std::move(silent)));
  AddFeature("CollectableFlagComponent", Parts(Make<CollectableFlagComponent>()));
  AddFeature("BubbleGenerator", Parts(Make<BubbleGeneratorComponent>(), Make<ImmovableChipComponent>()));
  AddFeature("TicketGenerator", Parts(Make<TicketGeneratorComponent>(), Make<ImmovableChipComponent>()));
  AddFeature("Bubble", Parts(Make<BubbleComponent>()));
  AddFeature("Radio", Parts(Make<RadioComponent>(), Make<ImmovableChipComponent>()));

  using Orientation = RocketBonusComponent::Orientation;
  AddFeature("Rocket_Horizontal", Parts(Make<RocketBonusComponent>(Orientation::Horizontal)) +
                                      BonusGoal<RocketCollectTarget>() + BonusPiece());
  AddFeature("Rocket_Vertical", Parts(Make<RocketBonusComponent>(Orientation::Vertical)) +
                                    BonusGoal<RocketCollectTarget>() + BonusPiece());
  AddFeature("Bomb", Parts(Make<BombBonusComponent>(ZudaDerConstants().BombExplosionSize)) +
                         BonusGoal<BombCollectTarget>() + BonusPiece());

  using Drop = DropPieceComponent::DropPieceType;
  for (const auto& [name, type] :
       {std::pair("DropPiece_1x1", Drop::DropPiece_1x1), std::pair("DropPiece_2x1", Drop::DropPiece_2x1),
        std::pair("DropPiece_2x2", Drop::DropPiece_2x2)})
    AddFeature(name, Parts(Make<DestructChipFinalizerComponent>(), Make<DropPieceComponent>(type),
                           Make<DestructViewResultsComponent>()));
  AddFeature("DropPieceReceiver", Parts(Make<DropPieceReceiverComponent>()));
  AddFeature("MovableChip", Parts(Make<MovesAccumulator>(), Make<GravityApplierZudaDer>()));
  for (ChipMatching colour : {Green, Orange, White, Blue, Yellow, Red, Purple})
    AddFeature(Name("Bulb_", colour),
               Parts(Make<BulbBonusComponent>(colour)) + BonusGoal<BulbCollectTarget>() + BonusPiece());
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
    made.AddFeature("ChipBarrel", Parts(Make<ColorPieceMatchingComponent>(ChipMatching::Barrel),
                                        Make<BarrelComponent>(), Make<BarrelRemoverComponent>()) +
                                      Piece());
    made.AddFeature("BuriedCrystal", Parts(Make<BuriedCrystalComponent>(), Make<BuriedCrystalRemover>()) + Piece());
    return made;
  }();
  return manager;
}

}  // namespace lumora::puzzle
