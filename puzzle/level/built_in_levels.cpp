#include "puzzle/level/built_in_levels.h"

#include <algorithm>
#include <map>
#include <random>
#include <stdexcept>

#include "puzzle/core/turn/quests.h"
#include "puzzle/features/all.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/level/appearance.h"
#include "puzzle/level/level_builder.h"
#include "puzzle/level/match_patterns.h"

namespace lumora::puzzle {
namespace {

using enum ChipMatching;
using Helper = GameBoardHelper;
using Seed = std::optional<int32_t>;
using LevelRef = std::shared_ptr<Match3Level>;
using Shape = Helper::SlotFactory (*)(int width, int height, Helper::Colours pieces, Match3Random& random);

// A level in the making: its random source goes on where the board's colours left it.
struct Draft {
  Draft(Shape shape, int width, int height, int32_t seed)
      : random(seed),
        level(Helper::GetTestLevel(width, height, shape(width, height, Helper::GetAllPieces(), random))) {}

  Match3Slot& At(int x, int y) { return *level->Slots(x, y); }
  void Each(std::initializer_list<Vec2Int> cells, void (*turn)(Match3Slot&)) {
    for (Vec2Int cell : cells) turn(At(cell.X, cell.Y));
  }
  void Paint(ChipMatching colour, std::initializer_list<Vec2Int> cells) {
    for (Vec2Int cell : cells) Helper::SetChipToSlot(level->Slots(cell.X, cell.Y), colour, false, 0);
  }
  // Turns every cell for which the next draw below 100 is higher.
  template <class Turn>
  void Scatter(int above, Turn turn) {
    for (const auto& slot : level->Slots)
      if (slot && slot->Chip() && random.NextInt(100) > above) turn(*slot);
  }
  Vec2Int AnyOfEight() {
    const int x = random.NextInt(0, 8);
    return {x, random.NextInt(0, 8)};
  }

  void Collect(ChipMatching colour, int amount = 10) {
    level->QuestTargets.push_back(std::make_shared<ColorPieceCollectedTarget>(amount, colour));
  }
  template <class Target>
  void Goal(int amount) {
    level->QuestTargets.push_back(std::make_shared<Target>(amount));
  }
  void Moves(int moves) { level->LimitationSetting.LimitValue = moves; }

  Match3Random random;
  LevelRef level;
};

void SetDefaults(Match3Level& level) {
  const std::shared_ptr<ProbabilityStep> colours = DefaultChipGenerationStep();
  const auto own = std::ranges::find_if(level.ChipGenerationSteps, [](const Step& step) {
    return dynamic_cast<const ProbabilityStep*>(step.get()) != nullptr;
  });
  if (own == level.ChipGenerationSteps.end()) {
    level.ChipGenerationSteps.push_back(colours);
  } else {
    auto& entries = static_cast<ProbabilityStep&>(**own).StepsWithProbability;
    entries.insert(entries.end(), colours->StepsWithProbability.begin(), colours->StepsWithProbability.end());
  }
  if (level.QuestTargets.empty()) {
    for (const auto& [colour, amount] : {std::pair(Blue, 5), std::pair(Red, 10), std::pair(Green, 15)})
      level.QuestTargets.push_back(std::make_shared<ColorPieceCollectedTarget>(amount, colour));
    level.QuestTargets.push_back(std::make_shared<DragonCoinCollectedTarget>(10));
  }
  level.MatchPatterns = DefaultMatchPatterns();
  Helper::CheckComponentsWhichDependsOnCollectable(level);
  Helper::SpecialCheckForSproutTarget(level);
  Helper::SpecialCheckForTorches(level);
  if (level.LimitationSetting.LimitValue == 0) level.LimitationSetting = {LimitationType::Moves, 20};
}

// ---- plain boards ----

template <auto shape, int width, int height, int seed>
LevelRef Plain(Seed) {
  return Draft(shape, width, height, seed).level;
}

LevelRef TopSideGenerators(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  for (ChipMatching colour : {Yellow, Red, Green}) draft.Collect(colour);
  return draft.level;
}

void CollectFourColours(Draft& draft) {
  for (ChipMatching colour : {Green, Red, Yellow, White}) draft.Collect(colour);
  draft.Moves(30);
}

LevelRef TopLineGeneric(Seed) {
  Draft draft(GeneratorsHelper::TopGeneratorLevel, 12, 9, 2);
  draft.level->Slots(1, 1) = nullptr;
  constexpr Vec2Int S[] = {{5, 6}, {6, 6}, {6, 7}, {7, 7}}, O[] = {{7, 3}, {8, 3}, {7, 4}, {8, 4}};
  for (const auto& body : {std::span(S), std::span(O)}) {
    std::vector<Match3Slot*> slots;
    for (Vec2Int cell : body) slots.push_back(&draft.At(cell.X, cell.Y));
    Helper::TurnPiecesIntoSolidBody(slots);
    for (Vec2Int cell : body) draft.Paint(Red, {cell});
  }
  Helper::TurnPieceIntoRocket(draft.At(3, 3), false);
  Helper::TurnPieceIntoRocket(draft.At(4, 3), true);
  Helper::TurnPieceIntoBomb(draft.At(4, 4));
  CollectFourColours(draft);
  return draft.level;
}

LevelRef ShuffleTest(Seed) {
  Draft draft(GeneratorsHelper::TopGeneratorLevel, 4, 3, 2);
  draft.Each({{2, 2}}, Helper::TurnPieceIntoMobileBlocker);
  CollectFourColours(draft);
  return draft.level;
}

// Fixed colours among random ones, different every time.
LevelRef Thornecrest(Shape shape, int width, int height, Seed seed, std::initializer_list<Vec2Int> holes,
                     std::map<std::pair<int, int>, ChipMatching> fixed) {
  Draft draft(shape, width, height, seed ? *seed : int32_t(std::random_device()() >> 1));
  for (Vec2Int hole : holes) draft.level->Slots(hole.X, hole.Y) = nullptr;
  draft.level->MatchPatterns = DefaultMatchPatterns();
  Helper::SetRandomChipsNoMatch(fixed, *draft.level, draft.random, Helper::GetAllPieces());
  return draft.level;
}
LevelRef Thornecrest1(Seed seed) {
  return Thornecrest(GeneratorsHelper::TopGeneratorLevel, 6, 6, seed, {{0, 0}, {5, 0}, {0, 5}, {5, 5}},
                     {{{1, 4}, White}, {{2, 5}, White}, {{3, 4}, White}, {{2, 4}, Red}});
}
LevelRef Thornecrest2(Seed seed) {
  return Thornecrest(GeneratorsHelper::TopGeneratorLevel, 8, 5, seed, {},
                     {{{0, 3}, Red},
                      {{1, 3}, Red},
                      {{2, 2}, Red},
                      {{2, 3}, Purple},
                      {{3, 4}, Purple},
                      {{4, 3}, Purple},
                      {{5, 3}, Purple}});
}
LevelRef Thornecrest6(Seed seed) {
  return Thornecrest(GeneratorsHelper::RombFatTopGeneratorLevel, 8, 8, seed, {},
                     {{{1, 1}, Blue}, {{1, 2}, Blue}, {{2, 3}, Blue}, {{1, 4}, Blue}, {{1, 5}, Blue}});
}

LevelRef OneCell(Seed) {
  return Helper::GetTestLevel(1, 1, [](int, int) {
    auto slot = std::make_unique<Match3Slot>();
    Helper::AddCommonSlotComponents(*slot);
    slot->SetChip(std::make_unique<Match3Chip>(-1));
    Helper::AddCollectableComponents(*slot->Chip(), Red);
    return slot;
  });
}

// ---- special pieces ----

LevelRef Multipliers(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  for (int i = 0; i < 2; ++i) {
    const Vec2Int cell = draft.AnyOfEight();
    const bool left = draft.random.NextBool(), top = draft.random.NextBool();
    const bool right = draft.random.NextBool(), bottom = draft.random.NextBool();
    Helper::TurnPieceIntoMultiplier(draft.At(cell.X, cell.Y), left, top, right, bottom);
  }
  for (ChipMatching colour : {Yellow, Red, Green}) draft.Collect(colour);
  return draft.level;
}

LevelRef RainbowJar(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  Helper::TurnPieceIntoRainbowJar(draft.At(3, 3), 8);
  draft.Paint(Blue, {{1, 4}, {2, 4}, {3, 4}});
  draft.Paint(Green, {{4, 5}, {4, 4}, {4, 3}});
  draft.Paint(Orange, {{3, 2}, {4, 2}, {5, 2}});
  return draft.level;
}

LevelRef RainbowJarCase1(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  for (int x : {1, 3, 5}) Helper::TurnPieceIntoRainbowJar(draft.At(x, 4), 20);
  draft.Paint(Blue, {{0, 3},
                     {0, 4},
                     {0, 5},
                     {2, 2},
                     {2, 3},
                     {2, 4},
                     {2, 5},
                     {4, 3},
                     {4, 4},
                     {4, 5},
                     {6, 2},
                     {6, 3},
                     {6, 4},
                     {6, 5},
                     {6, 6}});
  Helper::TurnSlotIntoBeanPlot(draft.At(2, 4));
  Helper::TurnPieceIntoMultiplier(draft.At(5, 3), false, false, false, false);
  draft.Paint(Red, {{7, 1}});
  draft.Paint(Orange, {{7, 2}});
  draft.Paint(Green, {{7, 3}});
  for (ChipMatching colour : {Blue, Red, Green}) draft.Collect(colour);
  draft.Goal<RainbowJarCollectedTarget>(1);
  return draft.level;
}

LevelRef RainbowJarCase2(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  draft.Paint(Blue, {{1, 5}, {2, 5}, {3, 5}});
  for (int x : {3, 5}) Helper::TurnPieceIntoRainbowJar(draft.At(x, 4), 10);
  draft.Paint(Green, {{4, 5}, {4, 4}, {4, 3}});
  Helper::TurnPieceIntoMultiplier(draft.At(2, 6), false, false, false, false);
  draft.Paint(Red, {{0, 5}, {1, 6}, {4, 2}});
  return draft.level;
}

LevelRef Nets(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  for (int i = 0; i < 4; ++i) {
    const Vec2Int cell = draft.AnyOfEight();
    Helper::AddNet(draft.At(cell.X, cell.Y));
  }
  return draft.level;
}

LevelRef Crates(Seed seed) {
  Draft draft(GeneratorsHelper::TopGeneratorLevel, 12, 9, seed.value_or(0));
  for (const auto& slot : draft.level->Slots)
    if (draft.random.NextFloat(0, 1) < 0.05f) Helper::TurnPieceIntoCrate(*slot, draft.random.NextInt(1, 6));
  for (ChipMatching colour : {Green, Red, Yellow}) draft.Collect(colour);
  draft.Goal<CrateCollectedTarget>(10);
  draft.Moves(30);
  return draft.level;
}

LevelRef Chests(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  draft.Scatter(70, Helper::TurnPieceIntoChest);
  return draft.level;
}

void Drop(Draft& draft, std::string_view feature) {
  draft.level->ChipGenerationSteps.push_back(Helper::CreateProbabilityStep(feature));
}

LevelRef Barrels(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  draft.Scatter(70, Helper::TurnPieceIntoBarrel);
  Drop(draft, "ChipBarrel");
  return draft.level;
}

LevelRef Flowers(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  draft.Scatter(90, [bee = false](Match3Slot& slot) mutable {
    Helper::TurnPieceIntoFlower(slot, bee);
    bee = !bee;
  });
  draft.Collect(Red, 3);
  draft.Collect(Yellow, 5);
  draft.Collect(Orange, 3);
  return draft.level;
}

template <int size, int x, int y>
LevelRef Dragon(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, size, size, 2);
  Helper::TurnPieceIntoDragon(*draft.level, {x, y});
  return draft.level;
}

LevelRef Rocks(Seed) {
  Draft draft(GeneratorsHelper::CenterTopGeneratorLevel, 3, 3, 0);
  Helper::TurnPieceIntoCrate(draft.At(1, 1), 1);
  return draft.level;
}

LevelRef BuriedCrystals(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 5, 5, 2);
  Drop(draft, "BuriedCrystal");
  draft.Each({{1, 4}, {3, 2}, {4, 4}}, Helper::TurnPieceIntoBuriedCrystal);
  return draft.level;
}

LevelRef Torches(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  draft.Each({{1, 4}, {3, 2}, {4, 4}, {5, 4}, {4, 6}, {7, 5}}, Helper::TurnPieceIntoTorch);
  draft.Goal<TorchCollectedTarget>(10);
  draft.Collect(Green, 20);
  return draft.level;
}

LevelRef BeanPlots(Seed) {
  Draft draft(GeneratorsHelper::TopGeneratorLevel, 7, 7, 0);
  draft.Each({{3, 0}, {4, 3}, {6, 3}, {1, 5}, {2, 2}, {0, 2}}, Helper::TurnSlotIntoBeanPlot);
  draft.Goal<SproutCollectedTarget>(5);
  draft.Collect(Red, 30);
  return draft.level;
}

LevelRef Bushes(Seed) {
  Draft draft(GeneratorsHelper::TopGeneratorLevel, 7, 7, 0);
  draft.Each({{3, 0}, {3, 1}, {4, 3}, {6, 3}, {5, 3}, {1, 5}, {0, 1}, {1, 1}, {2, 1}},
             Helper::TurnSlotIntoBeanPlotWithBush);
  draft.Goal<SproutCollectedTarget>(5);
  draft.Collect(Red, 30);
  return draft.level;
}

LevelRef WishingWells(Seed) {
  Draft draft(GeneratorsHelper::TopGeneratorLevel, 8, 8, 0);
  draft.Each({{3, 0}, {4, 3}, {6, 3}, {1, 5}, {2, 2}, {0, 2}}, Helper::TurnSlotIntoWishingWell);
  draft.Goal<WishingWellDropCollectedTarget>(30);
  draft.Collect(Red, 30);
  return draft.level;
}

LevelRef Runestones(Seed) {
  Draft draft(GeneratorsHelper::TopGeneratorLevel, 8, 8, 1);
  bool isOrange = true;
  for (Vec2Int cell : {Vec2Int{3, 0}, {4, 3}, {1, 5}, {0, 2}, {5, 4}, {6, 1}}) {
    Helper::TurnChipIntoRunestone(*draft.At(cell.X, cell.Y).Chip(), isOrange, draft.random.NextInt(1, 4));
    isOrange = !isOrange;
  }
  draft.Collect(Red, 30);
  draft.Goal<RunestoneCollectedTarget>(10);
  return draft.level;
}

LevelRef MagicCarpets(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 1);
  for (int x = 0; x < 8; ++x) Helper::TurnSlotIntoMagicCarpet(draft.At(x, 0));
  draft.At(5, 5).AddComponent<MagicCarpetInitialLandingSpaceFlagComponent>();
  draft.Collect(Red, 30);
  draft.Goal<MagicCarpetCollectedTarget>(20);
  return draft.level;
}

LevelRef CrystalBalls(Seed) {
  Draft draft(GeneratorsHelper::TopGeneratorLevel, 8, 8, 4);
  constexpr int Balls[][3] = {{7, 1, 3}, {4, 3, 2}, {6, 4, 3}, {2, 5, 2}, {1, 2, 1}};
  for (const auto& [x, y, stage] : Balls) Helper::TurnPieceIntoCrystalBall(draft.At(x, y), stage);
  draft.Collect(Red, 30);
  draft.Collect(Yellow, 20);
  draft.Collect(Purple, 20);
  draft.Goal<CrystalBallCollectedTarget>(10);
  return draft.level;
}

LevelRef MagicMirrors(Seed) {
  Draft draft(GeneratorsHelper::TopGeneratorLevel, 8, 8, 1);
  const struct {
    int x, y, strength, order;
    ChipMatching target;
  } mirrors[] = {{3, 0, 2, 0, None}, {4, 3, 2, 0, None}, {1, 5, 2, 1, None},
                 {0, 2, 2, 1, None}, {5, 4, 2, 0, Blue}, {6, 1, 2, 3, None}};
  for (const auto& mirror : mirrors)
    Helper::TurnChipIntoMagicMirror(*draft.At(mirror.x, mirror.y).Chip(), mirror.strength, mirror.order, mirror.target);
  draft.Collect(Red, 30);
  draft.Goal<MagicMirrorCollectedTarget>(10);
  return draft.level;
}

LevelRef HoneyJars(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  Helper::TurnPieceIntoHoneyJar(draft.At(3, 3), 8);
  Helper::TurnPieceIntoRainbowJar(draft.At(2, 3), 8);
  draft.Goal<RainbowJarCollectedTarget>(1);
  draft.Goal<HoneyJarCollectedTarget>(1);
  return draft.level;
}

// A goal of bubbles, but no cell that they could come from.
LevelRef BubblePools(Seed) {
  Draft draft(GeneratorsHelper::TopSideGeneratorsLevel, 8, 8, 2);
  draft.Collect(Red, 200);
  draft.Goal<BubbleCollectedTarget>(10);
  return draft.level;
}

template <class Target, auto turn>
LevelRef FiveOf(Seed) {
  Draft draft(GeneratorsHelper::TopGeneratorLevel, 12, 9, 2);
  draft.Each({{4, 4}, {3, 5}, {8, 2}, {6, 3}, {9, 6}}, turn);
  draft.Goal<Target>(5);
  draft.Moves(30);
  return draft.level;
}

template <auto make>
LevelRef Complete(Seed seed) {
  LevelRef level = make(seed);
  SetDefaults(*level);
  return level;
}

using G = GeneratorsHelper;
constexpr TestLevel Levels[] = {
    {"NoMatchNoGeneratorsNoGravityLevel_8x8", Complete<Plain<G::NoGeneratorNoGravityLevel, 8, 8, 11>>},
    {"RombLevel_8x8", Complete<Plain<G::RombTopGeneratorLevel, 8, 8, 2>>},
    {"TopSideGeneratorsLevel_8x8", Complete<TopSideGenerators>},
    {"TopLineGenericLevel_8x8", Complete<TopLineGeneric>},
    {"TopCenterGeneratorLevel_5x5", Complete<Plain<G::CenterTopGeneratorLevel, 5, 5, 1>>},
    {"TopRightGeneratorLevel_5x5", Complete<Plain<G::TopRightGeneratorLevel, 5, 5, 2>>},
    {"TopRightGeneratorLevel_3x4", Complete<Plain<G::TopRightGeneratorLevel, 3, 4, 2>>},
    {"RombFatLevel_8x8", Complete<Plain<G::RombFatTopGeneratorLevel, 8, 8, 2>>},
    {"RombFatWithHoleLevel_8x8", Complete<Plain<G::RombFatWithHoleTopGeneratorLevel, 8, 8, 2>>},
    {"ShuffleTestLevel_4x3", Complete<ShuffleTest>},
    {"TopSideGeneratorsMultipliersLevel_8x8", Complete<Multipliers>},
    {"TopSideGeneratorsRainbowJarLevel_8x8", Complete<RainbowJar>},
    {"TEST_RAINBOW_JAR_CASE_1_8x8", Complete<RainbowJarCase1>},
    {"TEST_RAINBOW_JAR_CASE_2_8x8", Complete<RainbowJarCase2>},
    {"TopSideGeneratorsNetLevel_8x8", Complete<Nets>},
    {"CratesLevel", Complete<Crates>},
    {"TopSideGeneratorChestLevel_8x8", Complete<Chests>},
    {"TopSideGeneratorBarrelsLevel_8x8", Complete<Barrels>},
    {"TopSideGeneratorFlowersLevel_8x8", Complete<Flowers>},
    {"TopSideGeneratorsDragonLevel_8x8", Complete<Dragon<8, 4, 4>>},
    {"TopSideGeneratorsDragonLevel_4x4", Complete<Dragon<4, 0, 3>>},
    {"ThornecrestLevel_1", Complete<Thornecrest1>},
    {"ThornecrestLevel_2", Complete<Thornecrest2>},
    {"ThornecrestLevel_6", Complete<Thornecrest6>},
    {"TopCenterGeneratorRocksLevel_3x3", Complete<Rocks>},
    {"PlainLevel_3x3", Complete<Plain<G::CenterTopGeneratorLevel, 3, 3, 4>>},
    {"PlainLevel_5x5", Complete<Plain<G::CenterTopGeneratorLevel, 5, 5, 0>>},
    {"BuriedCrystalLevel_5x5", Complete<BuriedCrystals>},
    {"Torch_8x8", Complete<Torches>},
    {"BeanPlot_7x7", Complete<BeanPlots>},
    {"Bushes_8x8", Complete<Bushes>},
    {"Level_1x1", Complete<OneCell>},
    {"WishingWell_8x8", Complete<WishingWells>},
    {"Runestones_8x8", Complete<Runestones>},
    {"MagicCarpet_8x8", Complete<MagicCarpets>},
    {"CrystalBall_8x8", Complete<CrystalBalls>},
    {"MagicMirrors_8x8", Complete<MagicMirrors>},
    {"HoneyJars_8x8", Complete<HoneyJars>},
    {"BubblePools_8x8", Complete<BubblePools>},
    {"MobileBlocker_10x8", Complete<FiveOf<TicketCollectedTarget, Helper::TurnPieceIntoMobileBlocker>>},
    {"Radio", Complete<FiveOf<RadioNoteCollectedTarget, Helper::TurnPieceIntoRadio>>},
};

}  // namespace

std::span<const TestLevel> TestLevels() { return Levels; }

std::shared_ptr<Match3Level> GenerateTestLevel(size_t index, std::optional<int32_t> seed) {
  if (index >= std::size(Levels)) throw std::out_of_range("there is no built-in level " + std::to_string(index));
  LevelRef level = Levels[index].make(seed);
  level->Name = Levels[index].name;
  return level;
}

std::shared_ptr<Match3Level> GenerateTestLevel(std::string_view name, std::optional<int32_t> seed) {
  const auto found = std::ranges::find(Levels, name, &TestLevel::name);
  if (found == std::end(Levels)) throw std::out_of_range("there is no built-in level " + std::string(name));
  return GenerateTestLevel(size_t(found - Levels), seed);
}

}  // namespace lumora::puzzle
