#include "puzzle/level/level_builder.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "puzzle/core/board/feature.h"
#include "puzzle/core/core.h"
#include "puzzle/core/matching/match_finders.h"
#include "puzzle/features/all.h"
#include "puzzle/features/bonuses/bonus_pieces.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/level/generation.h"

namespace lumora::puzzle {
namespace {

template <class... T>
void Add(Container& container) {
  (container.AddComponent<T>(), ...);
}
template <class... T>
void AddMissing(Container& container) {
  (container.GetOrAddComponent<T>(), ...);
}
template <class... T>
void Remove(Container& container) {
  (container.RemoveComponent<T>(), ...);
}

// Adds all that the catalogue's feature is made of.
void AddFeature(Container& container, std::string_view name) {
  for (const auto& component : FeaturesManager::Default().Get(name).Components)
    container.AddComponent(component->Clone());
}

template <class Visit>
void ForEachChip(Match3Level& level, Visit visit) {
  for (const auto& slot : level.Slots)
    if (slot && slot->Chip()) visit(*slot->Chip());
}

}  // namespace

// ---- boards ----

GameBoardHelper::Colours GameBoardHelper::GetAllPieces() {
  using enum ChipMatching;
  return {Blue, Green, Orange, Purple, White, Yellow, Red};
}

GameBoardHelper::Colours GameBoardHelper::DefaultFlowersOverrideTypes() { return ColoursThatHoneyTurns(); }

ChipMatching GameBoardHelper::GetRandomPiece(const Colours& allPieces, Match3Random& random) {
  return allPieces.at(size_t(random.NextInt(int32_t(allPieces.size()))));
}

std::shared_ptr<Match3Level> GameBoardHelper::GetTestLevel(int width, int height, const SlotFactory& createSlot) {
  auto level = std::make_shared<Match3Level>();
  level->Slots = Grid<std::unique_ptr<Match3Slot>>(width, height);
  for (int x = 0; x < width; ++x)
    for (int y = 0; y < height; ++y)
      if ((level->Slots(x, y) = createSlot(x, y))) level->Slots(x, y)->Pos = {x, y};
  return level;
}

void GameBoardHelper::SetRandomChipsNoMatch(const std::map<std::pair<int, int>, ChipMatching>& staticChips,
                                            Match3Level& level, Match3Random& random, const Colours& pieces) {
  int32_t nextId = -1000;
  const auto place = [&](Match3Slot& slot, ChipMatching colour) {
    auto chip = std::make_unique<Match3Chip>(nextId++);
    AddColorChipComponents(*chip, colour, level);
    slot.SetChip(std::move(chip));
  };
  for (const auto& slot : level.Slots) {
    if (!slot) continue;
    const auto fixed = staticChips.find({slot->Pos.X, slot->Pos.Y});
    place(*slot, fixed != staticChips.end() ? fixed->second : GetRandomPiece(pieces, random));
  }
  constexpr int Tries = 100;
  for (int i = 0; i < Tries; ++i) {
    const std::vector<Vec2Int> match = FindAnyMatch(level);
    if (match.empty()) return;
    for (Vec2Int position : match)
      if (!staticChips.contains({position.X, position.Y}))
        place(*level.Slots(position.X, position.Y), GetRandomPiece(pieces, random));
  }
}

std::shared_ptr<ProbabilityStep> GameBoardHelper::CreateProbabilityStep(std::string_view featureName) {
  const FeaturesManager& catalogue = FeaturesManager::Default();
  catalogue.Get(featureName);  // throws
  auto step = std::make_shared<ProbabilityStep>();
  step->StepsWithProbability.push_back({std::make_shared<SimpleStep>(std::vector{catalogue.Find(featureName)})});
  return step;
}

// ---- ordinary cells and pieces ----

void GameBoardHelper::AddGravitySlotComponents(Match3Slot& slot) { Add<GravityNotifierZudaDer, ChipSetter>(slot); }

void GameBoardHelper::AddCommonSlotComponents(Match3Slot& slot) { AddFeature(slot, "ZudaDerSlot"); }

void GameBoardHelper::AddNonCollectableComponents(Match3Chip& chip, ChipMatching colour) {
  Add<DestructibleChipComponent, DestructImmediatelyChipComponent, DestructChipFinalizerComponent,
      DestructViewResultsComponent, GravityApplierZudaDer, MovesAccumulator>(chip);
  chip.AddComponent<ColorPieceMatchingComponent>(colour);
  Add<CanBeAffectedBySuperGlintBombFlagComponent>(chip);
}

void GameBoardHelper::AddCollectableComponents(Match3Chip& chip, ChipMatching colour) {
  Add<ScoreComponent, ScoreTotalCounterComponent, CollectableFlagComponent>(chip);
  AddNonCollectableComponents(chip, colour);
}

void GameBoardHelper::AddColorChipComponents(Match3Chip& chip, ChipMatching colour, const Match3Level& level) {
  IsColourCollected(level, colour) ? AddCollectableComponents(chip, colour) : AddNonCollectableComponents(chip, colour);
}

void GameBoardHelper::AddRockComponents(Match3Chip& chip, int strength) {
  Add<ImmovableChipComponent>(chip);
  chip.AddComponent<CrateComponent>(strength);
}

void GameBoardHelper::SetChipToSlot(std::unique_ptr<Match3Slot>& slot, ChipMatching colour, bool createSlotIfNotExist,
                                    int chipId) {
  if (!slot) {
    if (!createSlotIfNotExist) return;
    slot = std::make_unique<Match3Slot>();
  }
  if (!slot->Chip()) slot->SetChip(std::make_unique<Match3Chip>(chipId));
  slot->Chip()->GetOrAddComponent<ColorPieceMatchingComponent>().MatchingType = colour;
}

// ---- special cells ----

void GameBoardHelper::TurnPieceIntoCrate(Match3Slot& slot, int strength) {
  Match3Chip& chip = *slot.Chip();
  chip.RemoveAllComponents();
  Add<ImmovableChipComponent, DestructImmediatelyChipComponent, ChipStorageComponent, DestructChipFinalizerComponent,
      ObstacleDestructHandlerComponent<CrateDestroyedEvent>>(chip);
  chip.AddComponent<CrateComponent>(strength);
}

void GameBoardHelper::TurnPieceIntoChest(Match3Slot& slot) {
  Match3Chip& chip = *slot.Chip();
  chip.AddComponent<ChestComponent>(3);
  Add<ImmovableChipComponent>(chip);
  Remove<ColorPieceMatchingComponent, EnchantedComponent>(chip);
}

namespace {
Match3Chip& TurnIntoBonus(Match3Slot& slot) {
  Match3Chip& chip = *slot.Chip();
  chip.RemoveAllComponents();
  Add<MovesAccumulator, GravityApplierZudaDer, BonusActivatorComponent, DestructImmediatelyChipComponent,
      ChipStorageComponent, DestructChipFinalizerComponent>(chip);
  chip.AddComponent<ColorPieceMatchingComponent>(ChipMatching::Bonus);
  return chip;
}
}  // namespace

void GameBoardHelper::TurnPieceIntoRocket(Match3Slot& slot, bool vertical) {
  using Orientation = RocketBonusComponent::Orientation;
  TurnIntoBonus(slot).AddComponent<RocketBonusComponent>(vertical ? Orientation::Vertical : Orientation::Horizontal);
}
void GameBoardHelper::TurnPieceIntoBomb(Match3Slot& slot) { TurnIntoBonus(slot).AddComponent<BombBonusComponent>(2); }

void GameBoardHelper::TurnPieceIntoBarrel(Match3Slot& slot) {
  Match3Chip& chip = *slot.Chip();
  Add<BarrelComponent, BarrelRemoverComponent>(chip);
  chip.GetOrAddComponent<ColorPieceMatchingComponent>().MatchingType = ChipMatching::Barrel;
  Remove<CanBeAffectedBySuperGlintBombFlagComponent>(chip);
}

void GameBoardHelper::TurnPieceIntoMultiplier(Match3Slot& slot, bool leftWall, bool topWall, bool rightWall,
                                              bool bottomWall) {
  Match3Chip& chip = *slot.Chip();
  chip.AddComponent<MultiplierComponent>(leftWall, topWall, rightWall, bottomWall);
  AddMissing<ImmovableChipComponent>(chip);
  Remove<ColorPieceMatchingComponent, EnchantedComponent, DestructibleChipComponent>(chip);
}

bool GameBoardHelper::TurnPieceIntoDragon(Match3Level& level, Vec2Int head) {
  const auto cell = [&](int x, int y) { return level.Slots.Contains(x, y) ? level.Slots(x, y).get() : nullptr; };
  if (Match3Slot* slot = cell(head.X, head.Y); slot && slot->Chip()) Add<DragonComponent>(*slot->Chip());
  for (int x = head.X; x <= head.X + 1; ++x) {
    for (int y = head.Y - 1; y <= head.Y; ++y) {
      Match3Slot* slot = cell(x, y);
      if (!slot) {
        ZemblaLogger::LogError("Invalid dragon location: body exceeds game board borders");
        return false;
      }
      if (Match3Chip* chip = slot->Chip()) {
        if (!chip->HasComponent<DragonComponent>()) Add<DragonBodyComponent>(*chip);
        Remove<ColorPieceMatchingComponent, EnchantedComponent, DestructibleChipComponent>(*chip);
      }
      Remove<GravityAttractorComponent, GravityProcessorComponent, GravityShadowComponent, GravityDistributorComponent,
             GravityChipSetterComponent>(*slot);
    }
  }
  return true;
}

void GameBoardHelper::TurnPieceIntoFlower(Match3Slot& slot, bool withBee) {
  Match3Chip& chip = *slot.Chip();
  chip.AddComponent<FlowerBedComponent>(withBee, 3, DefaultFlowersOverrideTypes());
  Add<ImmovableChipComponent>(chip);
  Remove<ColorPieceMatchingComponent, EnchantedComponent, DestructibleChipComponent>(chip);
  Remove<GravityAttractorComponent, GravityDistributorComponent, GravityProcessorComponent, GravityShadowComponent>(
      slot);
}

namespace {
template <class Reactor>
void TurnIntoJar(Match3Chip& chip, int score) {
  Add<ImmovableChipComponent>(chip);
  chip.AddComponent<CommonJarComponent>(score);
  Add<CommonJarMatchCounterComponent, Reactor>(chip);
  Remove<ColorPieceMatchingComponent, EnchantedComponent>(chip);
  AddMissing<DestructibleChipComponentLocker>(chip);
}
}  // namespace

void GameBoardHelper::TurnPieceIntoRainbowJar(Match3Slot& slot, int score) {
  TurnIntoJar<RainbowJarReactorComponent>(*slot.Chip(), score);
}
void GameBoardHelper::TurnPieceIntoHoneyJar(Match3Slot& slot, int score) {
  TurnIntoJar<HoneyJarReactorComponent>(*slot.Chip(), score);
}

void GameBoardHelper::TurnPieceIntoBuriedCrystal(Match3Slot& slot) {
  Add<BuriedCrystalComponent, BuriedCrystalRemover>(*slot.Chip());
  Remove<ColorPieceMatchingComponent, EnchantedComponent>(*slot.Chip());
}

void GameBoardHelper::TurnSlotIntoWishingWell(Match3Slot& slot) { AddFeature(slot, "WishingWell"); }
void GameBoardHelper::TurnSlotIntoBeanPlot(Match3Slot& slot) { AddFeature(slot, "BeanPlot"); }
void GameBoardHelper::TurnSlotIntoBeanPlotWithBush(Match3Slot& slot) {
  Add<BeanPlotComponent, BushSpawner>(slot);
  MakeBush(*slot.Chip());
}
void GameBoardHelper::TurnSlotIntoMagicCarpet(Match3Slot& slot) { AddFeature(slot, "MagicCarpet"); }

namespace {
void TurnIntoLocked(Match3Chip& chip, std::unique_ptr<Component> own) {
  chip.RemoveAllComponents();
  chip.AddComponent(std::move(own));
  for (auto& part : LockedPiece()) chip.AddComponent(std::move(part));
}
}  // namespace

void GameBoardHelper::TurnChipIntoRunestone(Match3Chip& chip, bool isOrange, int stage) {
  TurnIntoLocked(chip,
                 MakeComponent<RunestoneComponent>(isOrange ? ChipMatching::Orange : ChipMatching::Purple, stage));
}
void GameBoardHelper::TurnChipIntoMagicMirror(Match3Chip& chip, int strength, int order, ChipMatching initialTarget) {
  TurnIntoLocked(chip, MakeComponent<MagicMirrorComponent>(strength, order, initialTarget));
}
void GameBoardHelper::TurnPieceIntoCrystalBall(Match3Slot& slot, int stage) {
  TurnIntoLocked(*slot.Chip(), MakeComponent<CrystalBallComponent>(stage));
}

void GameBoardHelper::TurnPieceIntoTorch(Match3Slot& slot) {
  slot.RemoveAllComponents();
  slot.Chip()->RemoveAllComponents();
  AddFeature(*slot.Chip(), "Torch");
}

void GameBoardHelper::AddNet(Match3Slot& slot) { Add<NetComponent, NetTriggerComponent>(slot); }

void GameBoardHelper::TurnPieceIntoMobileBlocker(Match3Slot& slot) {
  slot.Chip()->RemoveAllComponents();
  Add<MobileBlockerComponent, MovesAccumulator, GravityApplierZudaDer, DestructChipFinalizerComponent,
      DestructImmediatelyChipComponent>(*slot.Chip());
}

void GameBoardHelper::TurnPieceIntoRadio(Match3Slot& slot) {
  slot.Chip()->RemoveAllComponents();
  AddFeature(*slot.Chip(), "Radio");
}

// The first cell's piece names the body.
void GameBoardHelper::TurnPiecesIntoSolidBody(const std::vector<Match3Slot*>& slots) {
  for (Match3Slot* slot : slots) slot->Chip()->AddComponent<PartOfSolidBodyComponent>(slots.front()->Chip()->ChipId);
}

// ---- goals ----

void GameBoardHelper::CheckComponentsWhichDependsOnCollectable(Match3Level& level) {
  ForEachChip(level, [&](Match3Chip& chip) {
    const bool isCollected = std::ranges::any_of(level.QuestTargets, [&](const auto& goal) {
      const auto* ofColour = dynamic_cast<const ColorPieceCollectedTarget*>(goal.get());
      return ofColour && ofColour->IsCollectable(&chip);
    });
    isCollected ? MakeCollectable(chip) : MakeUncollectable(chip);
  });
}

namespace {
template <class Goal>
bool HasGoal(const Match3Level& level) {
  return std::ranges::any_of(level.QuestTargets,
                             [](const auto& goal) { return dynamic_cast<const Goal*>(goal.get()) != nullptr; });
}
}  // namespace

void GameBoardHelper::SpecialCheckForSproutTarget(Match3Level& level) {
  if (!HasGoal<SproutCollectedTarget>(level)) return;
  ForEachChip(level, [](Match3Chip& chip) {
    const auto* colour = chip.GetComponent<ColorPieceMatchingComponent>();
    if (!colour || colour->MatchingType != ChipMatching::Green) return;
    AddMissing<EnchantedComponent, ScoreComponent>(chip);
    if (!chip.HasComponent<ScoreTotalCounterComponent>()) chip.AddComponent<ScoreTotalCounterComponent>(false);
  });
}

void GameBoardHelper::SpecialCheckForTorches(Match3Level& level) {
  if (!HasGoal<TorchCollectedTarget>(level)) return;
  ForEachChip(level, [](Match3Chip& chip) {
    if (chip.HasComponent<TorchComponent>()) AddMissing<CollectableFlagComponent>(chip);
  });
}

// ---- boards in play ----

DestroyDirectChipsAction GameBoardHelper::ClearBoardAction(const Match3GameBoard& board) {
  DestroyDirectChipsAction action;
  for (int x = 0; x < board.Width(); ++x)
    for (int y = 0; y < board.Height(); ++y) action.Coords.push_back({x, y});
  return action;
}

void GameBoardHelper::CheckGameBoard(const Match3GameBoard& board,
                                     const std::map<std::pair<int, int>, int32_t>& slotsWithChips) {
  for (int x = 0; x < board.Width(); ++x) {
    for (int y = 0; y < board.Height(); ++y) {
      const auto fail = [&](std::string_view what) {
        throw std::runtime_error(fmt::format("slot x {} : y {} {}", x, y, what));
      };
      const Match3Chip* chip = board(x, y) ? board(x, y)->Chip() : nullptr;
      const auto expected = slotsWithChips.find({x, y});
      if (expected == slotsWithChips.end()) {
        if (chip) fail("chip is NOT null expected  null");
      } else if (!chip) {
        fail("chip is null expected not null");
      } else if (chip->ChipId != expected->second) {
        fail(fmt::format("has chip id {}  but expected chip id {}", chip->ChipId, expected->second));
      }
    }
  }
}

int GameBoardHelper::EvaluateField(Match3Core& core, int targetIterations) {
  int count = 0;
  for (; count < targetIterations && core.State() == CoreState::ComputingNotComplete; ++count) core.ContinueCompute();
  return count;
}

// ---- generators ----

namespace {

using Fits = std::function<bool(int x, int y)>;

// A cell with a collectable piece of random colour; ids count up from -100.
GameBoardHelper::SlotFactory Cells(GeneratorsHelper::Colours pieces, Match3Random& random, Fits isHole,
                                   Fits isGenerator, void (*finish)(Match3Slot&)) {
  return [=, &random, nextId = -100, pieces = std::move(pieces)](int x, int y) mutable -> std::unique_ptr<Match3Slot> {
    if (isHole && isHole(x, y)) return nullptr;
    auto slot = std::make_unique<Match3Slot>();
    slot->SetChip(std::make_unique<Match3Chip>(nextId++));
    if (isGenerator && isGenerator(x, y)) slot->AddComponent<GeneratorComponent>();
    if (finish) finish(*slot);
    GameBoardHelper::AddCollectableComponents(*slot->Chip(), GameBoardHelper::GetRandomPiece(pieces, random));
    return slot;
  };
}

// The steps from a cell to the nearest corner.
int ToCorner(int width, int height, int x, int y) { return std::min(x, width - 1 - x) + std::min(y, height - 1 - y); }

}  // namespace

GeneratorsHelper::Factory GeneratorsHelper::TopSideGeneratorsLevel(int width, int height, Colours pieces,
                                                                   Match3Random& random) {
  return Cells(
      std::move(pieces), random, {}, [=](int x, int y) { return y == height - 1 && (x == 0 || x == width - 1); },
      GameBoardHelper::AddCommonSlotComponents);
}

GeneratorsHelper::Factory GeneratorsHelper::RombFatTopGeneratorLevel(int width, int height, Colours pieces,
                                                                     Match3Random& random) {
  return Cells(
      std::move(pieces), random, [=](int x, int y) { return ToCorner(width, height, x, y) < 2; },
      [=](int, int y) { return y == height - 1; }, GameBoardHelper::AddCommonSlotComponents);
}

GeneratorsHelper::Factory GeneratorsHelper::RombFatWithHoleTopGeneratorLevel(int width, int height, Colours pieces,
                                                                             Match3Random& random) {
  return Cells(
      std::move(pieces), random,
      [=](int x, int y) {
        const int nearest = ToCorner(width, height, x, y);
        return nearest < 2 || nearest >= width - 3;
      },
      [=](int, int y) { return y == height - 1; }, GameBoardHelper::AddCommonSlotComponents);
}

GeneratorsHelper::Factory GeneratorsHelper::RombTopGeneratorLevel(int width, int height, Colours pieces,
                                                                  Match3Random& random) {
  return Cells(
      std::move(pieces), random, [=](int x, int y) { return ToCorner(width, height, x, y) < 3; },
      [=](int x, int y) { return (y == height - 1 && (x == 3 || x == 4)) || (y == height - 2 && (x == 2 || x == 5)); },
      GameBoardHelper::AddCommonSlotComponents);
}

GeneratorsHelper::Factory GeneratorsHelper::CenterTopGeneratorLevel(int width, int height, Colours pieces,
                                                                    Match3Random& random) {
  return Cells(
      std::move(pieces), random, {}, [=](int x, int y) { return y == height - 1 && x == width / 2; },
      GameBoardHelper::AddCommonSlotComponents);
}

GeneratorsHelper::Factory GeneratorsHelper::TopGeneratorLevel(int, int height, Colours pieces, Match3Random& random) {
  return Cells(
      std::move(pieces), random, {}, [=](int, int y) { return y == height - 1; },
      GameBoardHelper::AddCommonSlotComponents);
}

GeneratorsHelper::Factory GeneratorsHelper::TopRightGeneratorLevel(int width, int height, Colours pieces,
                                                                   Match3Random& random) {
  return Cells(
      std::move(pieces), random, {}, [=](int x, int y) { return y == height - 1 && x == width - 1; },
      GameBoardHelper::AddCommonSlotComponents);
}

GeneratorsHelper::Factory GeneratorsHelper::NoGeneratorNoGravityLevel(int, int, Colours pieces, Match3Random& random) {
  return Cells(std::move(pieces), random, {}, {}, nullptr);
}

}  // namespace lumora::puzzle
