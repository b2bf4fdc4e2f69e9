/*
 * Checks level documents, the default features, the generation of pieces, the built-in levels,
 * special pieces, board helpers and match patterns. The document tests share the text Small: they
 * read it as it is, or replace a part of it and expect a certain result or message, so its exact
 * wording and line breaks matter. Round trips compare what is written before and after reading.
 * The Generation tests share a fixture with a row of four cells and one group of weighted entries,
 * and judge the letters of the colours that its refills bring. The tests of special pieces play on
 * small boards drawn as rows of letters.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/core/turn/generator_component.h"
#include "puzzle/features/all.h"
#include "puzzle/features/magic/enchant_lines.h"
#include "puzzle/features/obstacles/testing.h"
#include "puzzle/level/appearance.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/level/chip_factory.h"
#include "puzzle/level/document.h"
#include "puzzle/level/level_builder.h"
#include "puzzle/level/match_patterns.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// ---- documents ----

const std::string Small = R"({
  "Name": null, "Version": 1, "LevelNumber": 7, "BackgroundId": 2,
  "ChipGenerationSteps": [{"$type": "SimpleStep", "Features": ["ChipRed", "Score"]}],
  "AvailablePreGameBoosts": [0, 4],
  "LimitationSetting": {"LimitType": 0, "LimitValue": 25},
  "QuestTargets": [{"$type": "ColorPieceTarget", "TargetAmount": 12,
                    "ColorId": {"$type": "M3C.GameplayFeatures.ChipMatching.Red, Zembla-Modules-PuzzleCore"}}],
  "ScoreSettings": {"FirstStar": 1, "SecondStar": 2, "ThirdStar": 3},
  "Slots": [[{}, null], [{"Chip": {"ChipId": 3, "ChipComponents": [
      {"$type": "M3C.GameplayFeatures.Crate.CrateComponent, Zembla-Modules-PuzzleCore", "currentStrength": 3}]}}]],
  "SlotsGenerationSteps": null
})";

TEST(LevelDocument, ReadsWhatItSays) {
  const auto level = ReadLevel(Json::Parse(Small));
  // A null name counts as having none, and a seed that the document does not mention leaves the
  // custom seed off.
  EXPECT_FALSE(level->HasName);
  EXPECT_FALSE(level->UseCustomSeed);
  EXPECT_EQ(level->LimitationSetting.LimitValue, 25);
  EXPECT_EQ(dynamic_cast<ColorPieceCollectedTarget&>(*level->QuestTargets[0]).ColorId, ChipMatching::Red);
  // Slots is a list of columns, so the first index is x. An empty object makes a cell with
  // defaults and null makes a hole; a column shorter than the first is filled up with holes.
  EXPECT_TRUE(level->Slots(0, 0));
  EXPECT_FALSE(level->Slots(0, 1)) << "a hole";
  EXPECT_EQ(level->Slots(1, 0)->Pos, (Vec2Int{1, 0}));
  EXPECT_FALSE(level->Slots(1, 1)) << "the second column is shorter";
}

TEST(LevelDocument, EveryBuiltInLevelIsWrittenAndReadBackUnchanged) {
  for (const TestLevel& test : TestLevels()) {
    const Json written = WriteLevel(*GenerateTestLevel(test.name, 1));
    // Levels are compared through their text: what is read back has to be written again exactly as
    // before, so a field lost in reading shows up as a difference.
    EXPECT_EQ(WriteLevel(*ReadLevel(written)).Write(true), written.Write(true)) << test.name;
  }
}

TEST(LevelDocument, NamesClassesAsOthersDo) {
  auto level = std::make_shared<Match3Level>();
  level->ChipGenerationSteps = {DefaultChipGenerationStep()};
  const std::string text = WriteLevel(*level).Write();
  for (const char* name :
       {"Features.ProbabilityStep, Zembla-Modules-PuzzleCore",
        "System.Collections.Generic.List`1[[Features.ProbabilityStep+StepWithWeight, Zembla-Modules-PuzzleCore]], "
        "mscorlib",
        "Features.HasPieceOfColor`1[[M3C.GameplayFeatures.ChipMatching.Green, Zembla-Modules-PuzzleCore]], "
        "Zembla-Modules-PuzzleCore"})
    EXPECT_THAT(text, HasSubstr('"' + std::string(name) + '"'));
}

TEST(LevelDocument, HoldsTheSpreadersAndCountersOfComponents) {
  const std::string trigger = "M3C.GameplayFeatures.Trigger.";
  const struct {
    std::unique_ptr<Component> component;
    const char* key;
    std::string type;
  } cases[] = {
      {Make<DragonComponent>(), "boosterTriggers", trigger + "DestroyAttemptSpreader"},
      {Make<DragonComponent>(), "matchTriggers", trigger + "MatchDoubleEnchantedSpreader"},
      {Make<FlowerBedComponent>(), "triggers", trigger + "MatchDoubleEnchantedSpreader"},
      {Make<RainbowJarReactorComponent>(), "Triggers", trigger + "MatchDoubleEnchantedSpreader"},
      {Make<HoneyJarReactorComponent>(), "Triggers", trigger + "MatchDoubleEnchantedSpreader"},
      {Make<BombScoreCounterComponent>(), "LinkedScoreCounters",
       "M3C.GameplayFeatures.Score.BombScoreCounterComponent+BombScoreCounterComponentCollection"},
  };
  // The table keeps its component and the piece gets a clone, because the loop sees the cases as
  // const and the pointers cannot be moved out.
  for (const auto& [component, key, type] : cases) {
    const auto level = ReadLevel(Json::Parse(Small));
    Match3Chip& chip = *level->Slots(1, 0)->Chip();
    // The crate from Small has to go, so that the component under test is the first and only one
    // written.
    chip.RemoveAllComponents();
    chip.AddComponent(component->Clone());
    const Json document = WriteLevel(*level);
    // Follows the document down to the second column, its first cell, the piece and then its first
    // component.
    const Json& written = document.At("Slots").Items()[1].Items()[0].At("Chip").At("ChipComponents").Items()[0];
    const Json* object = written.Find(key);
    // A missing key gives an empty text, so the case fails with its key named and no null pointer
    // is followed.
    EXPECT_EQ(object ? object->At("$type").Text() : "", type + ", Zembla-Modules-PuzzleCore") << key;
    // The spreader or counter also has to survive reading, or the second document would differ
    // from the first.
    EXPECT_EQ(WriteLevel(*ReadLevel(document)), document) << key;
  }
}

TEST(LevelDocument, KeepsWhetherLinkedCountersHaveReportedButNotWhoTheyAre) {
  const auto level = ReadLevel(Json::Parse(Small));
  const auto counters = std::make_shared<BombScoreCounterComponent::BombScoreCounterComponentCollection>();
  counters->Processed = true;
  level->Slots(1, 0)->Chip()->AddComponent<BombScoreCounterComponent>().Link(counters);
  // One linked counter is written as one entry that holds only its class, which is why the text
  // ends its list with a module name right before "Processed".
  EXPECT_THAT(WriteLevel(*level).Write(), HasSubstr(R"(Zembla-Modules-PuzzleCore"}]},"Processed":true)"));
  // The entries are not read back, so the copy's list is empty, but the flag beside it has
  // survived.
  EXPECT_THAT(WriteLevel(*CopyLevel(*level)).Write(), HasSubstr(R"("$values":[]},"Processed":true)"));
}

TEST(LevelDocument, MistakesTellTheirPlaceAndGiveNoLevel) {
  const struct {
    const char* from;
    const char* to;
    const char* message;
  } cases[] = {
      {"\"Version\": 1,", "", "line 1, column 1: \"Version\" is missing"},
      {"\"Version\": 1", "\"Version\": \"one\"", "line 2, column 28: expected a number, found a text"},
      {"\"ChipRed\"", "\"ChipBlack\"", "Could not find feature with name: ChipBlack"},
      {"\"SimpleStep\", \"Features\": [\"ChipRed\"", "\"ComRandProbStp\", \"allChipFeatures\": [\"ChipBlack\"",
       "line 3, column 75: Could not find feature with name: ChipBlack"},
      {"SimpleStep", "SimplerStep", "line 3, column 37: there is no class \"SimplerStep\""},
      {"SimpleStep", "IsTargetCond", "\"IsTargetCond\" does not fit here"},
      {"Crate.CrateComponent", "Crate.Box", "there is no component \"M3C.GameplayFeatures.Crate.Box\""},
      {"Crate.CrateComponent", "Gravity.ChipSetter", "ChipSetter, Zembla-Modules-PuzzleCore\" does not fit here"},
      {"\"ChipId\": 3, ", "", "\"ChipId\" is missing"},
      {"\"Score\"]", "null]", "expected an entry, found null"},
      {"\"Score\"]", "\"Score\"], \"Condition\": {\"$type\": \"IsTargetCond\"}", "\"featureToCheck\" is missing"},
      {"\"Score\"]",
       "\"Score\"], \"Condition\": {\"$type\": \"Features.DoesTargetOfTypeExistCondition`1[[No.Such.Target]]\"}",
       "there is no class"},
      {"\"LimitType\": 0", "\"$type\": \"ScoreSettings\"", "\"ScoreSettings\" does not fit here"},
      {"[0, 4]", "[0, 9]", "there is no such booster"},
      {"[[{}, null], [", "[[{}], [{}, ", "this column is longer than the first"},
      {"\"LimitValue\": 25", "\"LimitValue\": 1e12", "out of range"},
      {"[{\"$type\": \"SimpleStep\", \"Features\": [\"ChipRed\", \"Score\"]}]", "null", "expected a list, found null"},
  };
  for (const auto& [from, to, message] : cases) {
    std::string text = Small;
    // Only the first occurrence is replaced. A `from` that is not in Small makes replace throw
    // std::out_of_range, so the cases have to follow any change to that text.
    text.replace(text.find(from), std::string_view(from).size(), to);
    try {
      ReadLevel(Json::Parse(text));
      // Reached only when nothing was thrown; without it, a mistake that goes unnoticed would pass
      // the test.
      ADD_FAILURE() << "read without an error: " << to;
    } catch (const JsonError& error) {
      EXPECT_THAT(error.what(), HasSubstr(message));
    }
  }
}

TEST(LevelDocument, ACatalogueFeatureGoesBeforeOneOfTheLevel) {
  std::string text = Small;
  // The level's own features are put in ahead of the steps, one with a name the catalogue has and
  // one with a new name.
  text.insert(text.find("\"ChipGenerationSteps\""),
              R"("AdditionalFeatures": [{"Name": "ChipRed", "Components": []}, {"Name": "Own", "Components": []}], )");
  // Seven characters are the word and its two quotes. The closing quote keeps the search from
  // stopping at "ScoreSettings".
  text.replace(text.find("\"Score\""), 7, "\"Own\"");
  const auto level = ReadLevel(Json::Parse(text));
  const auto& features = dynamic_cast<SimpleStep&>(*level->ChipGenerationSteps[0]).Features;
  // Pointers are compared, not names, since both candidates are called ChipRed. The level's own
  // feature has to be the very object from its list, not a copy.
  EXPECT_EQ(features[0], FeaturesManager::Default().Find("ChipRed"));
  EXPECT_EQ(features[1], level->AdditionalFeatures[1]);
}

// ---- features ----

TEST(Features, TheDefaultOnesHaveTheirNamesOnce) {
  FeaturesManager manager;
  manager.AddDefaultFeatures();
  EXPECT_EQ(manager.AllFeatures().Size(), 64u);
  EXPECT_EQ((manager.AllFeatures().end() - 1)->first, "Bulb_Purple");
  // Find gives null for an unknown name.
  EXPECT_EQ(manager.Find("Multiplayer_1111"), nullptr);
  manager.AddMagicMirrorFeature(ChipMatching::Red);
  EXPECT_TRUE(manager.Get("MagicMirror_s1_o1_itRed").Sample.HasComponent<MagicMirrorComponent>());
  // The default names are already taken, so adding them again has to throw. After the features are
  // cleared, the same call works.
  EXPECT_THROW(manager.AddDefaultFeatures(), std::invalid_argument);
  manager.ClearFeatures();
  EXPECT_EQ(manager.Find("ChipRed"), nullptr);
  EXPECT_NO_THROW(manager.AddDefaultFeatures());
}

// ---- generation ----

class Generation : public testing::Test {
 protected:
  using Entry = ProbabilityStepWithConditions::StepWithConditions;
  // The level shares the group with the fixture, so entries that a test adds later are seen by the
  // level without any further step.
  Generation() {
    level.Slots = Grid<std::unique_ptr<Match3Slot>>(4, 1);
    for (auto& slot : level.Slots) slot = std::make_unique<Match3Slot>();
    level.ChipGenerationSteps = {group};
  }
  // The returned reference points into a vector and is good only until the next entry is added,
  // which may move them all. That is why the tests set a limit in the same statement as the call.
  Entry& Add(const char* feature, ChipMatching colour, int weight) {
    Entry entry;
    entry.Step = std::make_shared<SimpleStep>(std::vector{FeaturesManager::Default().Find(feature)});
    entry.FinderPredicate = std::make_shared<ColorComponentFinderPredicate>(colour);
    entry.Weight = weight;
    // The entry is copied into the group, so the reference has to be taken from there and not from
    // the local variable.
    group->StepInfos.push_back({entry, ""});
    return group->StepInfos.back().StepWithConditions;
  }
  // The first letters of the colours that a refill of four brings.
  std::string Refill() {
    // Made on the first refill and then kept, so that all refills of a test go through one factory
    // and limits that span several of them can be seen.
    if (!factory) factory = std::make_unique<ChipFactory>(level, random, loger);
    // Asks for four pieces for spawn group 0, one for each cell, and the loop below takes them
    // with the same group number.
    factory->PregenerateAndShuffleChips({{0, 4}});
    std::string letters;
    for (const auto& slot : level.Slots) {
      const Match3Chip* chip = factory->AddNextChipToSlot(*slot, 0);
      const auto* colour = chip->GetComponent<ColorPieceMatchingComponent>();
      // A piece without a colour shows as a dash, so the text has one character for each cell.
      letters += colour ? ToString(colour->MatchingType)[0] : '-';
    }
    // The pieces come shuffled. Sorting leaves only how many there are of each colour, so results
    // can be compared as plain text.
    std::ranges::sort(letters);
    return letters;
  }
  std::shared_ptr<ProbabilityStepWithConditions> group = std::make_shared<ProbabilityStepWithConditions>();
  Match3Level level;
  Match3Random random{3};
  EmptyLoger loger;
  // Declared last, so it is destroyed before the level, the random numbers and the loger that it
  // was given.
  std::unique_ptr<ChipFactory> factory;
};

// Five refills of four bring 20 pieces. Red may come once in each, so 5 times at most, and blue
// twice in all, which leaves at least 13 for yellow despite its weight of 1 against 1000. Green
// has the weight 0 and must not come at all.
TEST_F(Generation, LimitsHoldInEachRefillAndInTheLevel) {
  Add("ChipGreen", ChipMatching::Green, 0);
  Add("ChipRed", ChipMatching::Red, 1000).MaxPerMove = 1;
  Add("ChipBlue", ChipMatching::Blue, 1000).TotalSpawned = 2;
  Add("ChipYellow", ChipMatching::Yellow, 1);
  std::string all;
  for (int i = 0; i < 5; ++i) {
    const std::string refill = Refill();
    EXPECT_LE(std::ranges::count(refill, 'R'), 1);
    all += refill;
  }
  // With its large weight blue reaches its limit within the five refills, so the count is exact
  // and not just an upper bound.
  EXPECT_EQ(std::ranges::count(all, 'B'), 2);
  EXPECT_EQ(std::ranges::count(all, 'G'), 0);
}

// The board starts empty, so green is two short of its minimum and has to come at least twice,
// although its weight is 1 against 1000 for red. Red stops after one piece, its maximum on the
// board, and blue can fill what is left.
TEST_F(Generation, APieceMissingOnTheBoardComesFirstAndTooManyDoNot) {
  Add("ChipRed", ChipMatching::Red, 1000).MaximumOnBoard = 1;
  Add("ChipGreen", ChipMatching::Green, 1).MinimumOnBoard = 2;
  Add("ChipBlue", ChipMatching::Blue, 1);
  const std::string refill = Refill();
  EXPECT_GE(std::ranges::count(refill, 'G'), 2);
  EXPECT_LE(std::ranges::count(refill, 'R'), 1);
}

// Red is held back in the first two refills, so blue fills them alone. In the third it may come,
// and with a weight of a million to 1 it takes all four cells.
TEST_F(Generation, SomePiecesComeOnlyInEveryThirdRefill) {
  Add("ChipRed", ChipMatching::Red, 1'000'000).SpawnInterval = 3;
  Add("ChipBlue", ChipMatching::Blue, 1);
  EXPECT_EQ(Refill(), "BBBB");
  EXPECT_EQ(Refill(), "BBBB");
  EXPECT_EQ(Refill(), "RRRR");
}

// The two weights add up to 4294967294, twice the largest int32_t, so their sum needs a wider
// type. Both colours have to turn up among the 20 pieces.
TEST_F(Generation, TheLargestWeightsAreSharesToo) {
  Add("ChipRed", ChipMatching::Red, INT32_MAX);
  Add("ChipBlue", ChipMatching::Blue, INT32_MAX);
  std::string all;
  for (int i = 0; i < 5; ++i) all += Refill();
  EXPECT_THAT(all, testing::AllOf(HasSubstr("R"), HasSubstr("B")));
}

// The second entry is a step with no features of its own and the same weight as red. Refill adds
// one letter per cell, so the length is four whenever it returns; what counts is that it returns
// at all and finds a piece for each cell.
TEST_F(Generation, AGroupWhoseEntryLeadsBackToItComesToAnEnd) {
  Add("ChipRed", ChipMatching::Red, 1);
  group->StepInfos.push_back({{.Step = std::make_shared<CommonRandomProbabilityStep>(), .Weight = 1}, ""});
  EXPECT_EQ(Refill().size(), 4u);
}

TEST_F(Generation, ConditionsCombine) {
  // Conditions over empty lists serve as constants: an "and" over nothing is true, an "or" over
  // nothing is false.
  const Condition yes = std::make_shared<AndCondition>(), no = std::make_shared<OrCondition>();
  // Red needs yes and no, which is false. Green needs not yes, also false. Blue needs (no or yes)
  // and not no, which is true, so only blue can come; the fixture's own group has no entries here
  // and adds nothing.
  for (const auto& [feature, condition] :
       {std::pair("ChipRed", And(yes, no)), {"ChipGreen", Not(yes)}, {"ChipBlue", And(Or(no, yes), Not(no))}})
    level.ChipGenerationSteps.push_back(
        std::make_shared<SimpleStep>(std::vector{FeaturesManager::Default().Find(feature)}, condition));
  EXPECT_EQ(Refill(), "BBBB");
}

TEST_F(Generation, TheNumberOfPiecesOnTheBoardIsCompared) {
  CheckGameBoardAmount count;
  count.feature = FeaturesManager::Default().Find("DropPiece_1x1");
  for (int x = 0; x < 2; ++x) {
    auto piece = std::make_unique<Match3Chip>(x);
    // The parts of the feature are cloned, because the catalogue keeps the originals.
    for (const auto& part : count.feature->Components) piece->AddComponent(part->Clone());
    level.Slots(x, 0)->SetChip(std::move(piece));
  }
  // A hole, which the count has to pass over without following a null pointer.
  level.Slots(3, 0) = nullptr;
  ChipFactory chips(level, random, loger);
  GenerationContext context{level, random, nullptr, FeaturesManager::Default(), chips, loger};
  // Gives one character for each of the values 1, 2 and 3, with x where the condition holds. The
  // loop counts in the condition's own field and sets it anew on every call.
  const auto answers = [&] {
    std::string text;
    for (count.value = 1; count.value <= 3; ++count.value) text += count.Check(context) ? 'x' : '.';
    return text;
  };
  using enum CheckGameBoardAmount::Comparison;
  // Two such pieces are on the board and the value stands on the right of the comparison. For
  // "more", 2 > 1 holds but 2 > 2 and 2 > 3 do not, which gives "x..".
  for (const auto& [comparison, expected] :
       {std::pair(more, "x.."), {less, "..x"}, {equals, ".x."}, {moreOrEuqals, "xx."}, {lessOrEquals, ".xx"}}) {
    count.condition = comparison;
    EXPECT_EQ(answers(), expected);
  }
  // Without a probability set, the check has to fail.
  EXPECT_FALSE(SingleProbability().Check(context));
}

TEST_F(Generation, AnEntryKnowsItsPiecesOnTheBoardAndAmongThoseToCome) {
  auto piece = std::make_unique<Match3Chip>(1);
  // The first cell gets a 2x1 piece, while the second stays empty for the counterexample below.
  piece->AddComponent<DropPieceComponent>(DropPieceComponent::DropPieceType::DropPiece_2x1);
  level.Slots(0, 0)->SetChip(std::move(piece));
  const auto toCome = [](const char* feature) { return FeatureList{&FeaturesManager::Default().Get(feature)}; };
  DropPieceFinderPredicate wide;
  // 1 selects the 2x1 piece, so this predicate is the narrow one; the other accepts any drop
  // piece.
  wide.targetType = 1;
  const ComponentClassFinderPredicate any(ClassOf<DropPieceComponent>(), false);
  for (const ComponentFinderPredicate* predicate :
       std::initializer_list<const ComponentFinderPredicate*>{&wide, &any}) {
    EXPECT_TRUE(predicate->CheckSlot(level.Slots(0, 0).get()));
    // Neither a cell without a piece nor a missing cell may match.
    EXPECT_FALSE(predicate->CheckSlot(level.Slots(1, 0).get()) || predicate->CheckSlot(nullptr));
    EXPECT_TRUE(predicate->CheckChipTemplate(toCome("DropPiece_2x1")));
    // Only the predicate for the whole class accepts a 1x1 piece; the one for 2x1 has to refuse
    // it.
    EXPECT_EQ(predicate->CheckChipTemplate(toCome("DropPiece_1x1")), predicate == &any);
    EXPECT_FALSE(predicate->CheckChipTemplate(toCome("ChipRed")));
  }
}

// The generator and the group are separate inner steps of one cell. The index 2 is set on the
// group, and it has to arrive in the generator component that the other step adds.
TEST_F(Generation, AGeneratorCellTakesTheSpawnGroupOfItsStep) {
  group->SpawnGroupIndex = 2;
  Add("ChipRed", ChipMatching::Red, 1);
  CompositeStepAnd cell;
  cell.InnerSteps = {std::make_shared<SimpleStep>(std::vector{FeaturesManager::Default().Find("Generator")}), group};
  ChipFactory(level, random, loger).SetComponentsToSlot(*level.Slots(0, 0), cell);
  EXPECT_EQ(level.Slots(0, 0)->GetComponent<GeneratorComponent>()->SpawnGroupIndex, 2);
  EXPECT_EQ(level.Slots(0, 0)->Chip()->ChipId, 1000);
}

// Two pieces are prepared for each group. They are then asked for in turn with the groups 0, 1, 0,
// 1, always for the same cell, so only the group number can explain the order red, blue, red,
// blue.
TEST_F(Generation, EachGeneratorGetsThePiecesOfItsOwnGroup) {
  Add("ChipRed", ChipMatching::Red, 1);
  const auto other = std::make_shared<ProbabilityStepWithConditions>();
  other->SpawnGroupIndex = 1;
  const auto blue = std::make_shared<SimpleStep>(std::vector{FeaturesManager::Default().Find("ChipBlue")});
  other->StepInfos.push_back({{.Step = blue, .Weight = 1}, ""});
  level.ChipGenerationSteps = {group, other};
  ChipFactory chips(level, random, loger);
  chips.PregenerateAndShuffleChips({{0, 2}, {1, 2}});
  std::string letters;
  for (const int spawnGroup : {0, 1, 0, 1})
    letters += ToString(chips.AddNextChipToSlot(*level.Slots(0, 0), spawnGroup)
                            ->GetComponent<ColorPieceMatchingComponent>()
                            ->MatchingType)[0];
  EXPECT_EQ(letters, "RBRB");
}

TEST_F(Generation, APieceOfACellCanBeAGoal) {
  const auto goal = MakeQuestTarget("M3C.Managers.Quests.Targets.MagicCarpetCollectedTarget", 1);
  level.QuestTargets = {goal};
  ChipFactory chips(level, random, loger);
  // The goals are passed in here, because the condition compares features with them; the board
  // count above does without and gets null.
  GenerationContext context{level, random, &level.QuestTargets, FeaturesManager::Default(), chips, loger};
  for (const auto& [feature, isGoal] : {std::pair("MagicCarpet", true), {"ChipRed", false}})
    EXPECT_EQ(IsTargetCondition(FeaturesManager::Default().Find(feature)).Check(context), isGoal) << feature;
}

// The level has a single cell with a generator and no generation steps. Starting it has to come to
// an end and leave the cell empty.
TEST_F(Generation, AGeneratorWithoutAnythingToDropRests) {
  auto empty = std::make_shared<Match3Level>();
  empty->Slots = Grid<std::unique_ptr<Match3Slot>>(1, 1);
  empty->Slots(0, 0) = std::make_unique<Match3Slot>();
  empty->Slots(0, 0)->AddComponent<GeneratorComponent>();
  Match3Core core;
  core.Services().Add<IChipFactory>().To<ChipFactory>();
  core.InitCore(empty, 1);
  core.Start();
  EXPECT_FALSE(core.GameBoard()(0, 0)->Chip());
}

// ---- built-in levels ----

TEST(BuiltInLevels, HaveTheirShapesAndGenerators) {
  const auto drawn = [](std::string_view name) {
    const auto level = GenerateTestLevel(name);
    std::vector<std::string> rows;
    // Rows are collected from the highest y down, so the first text is the top of the board. In
    // "TopRightGeneratorLevel_3x4" the G at the end of the first row is the cell x 2, y 3.
    for (int y = level->Height(); y-- > 0;) {
      std::string& row = rows.emplace_back();
      for (int x = 0; x < level->Width(); ++x) {
        const Match3Slot* slot = level->Slots(x, y).get();
        // A hole is a blank, a cell with a generator is G and any other cell is o.
        row += !slot ? ' ' : slot->HasComponent<GeneratorComponent>() ? 'G' : 'o';
      }
    }
    return rows;
  };
  EXPECT_THAT(drawn("RombFatWithHoleLevel_8x8"), ElementsAre("  GGGG  ", " oooooo ", "ooo  ooo", "oo    oo", "oo    oo",
                                                             "ooo  ooo", " oooooo ", "  oooo  "));
  EXPECT_THAT(drawn("RombLevel_8x8"), ElementsAre("   GG   ", "  GooG  ", " oooooo ", "oooooooo", "oooooooo",
                                                  " oooooo ", "  oooo  ", "   oo   "));
  EXPECT_THAT(drawn("TopRightGeneratorLevel_3x4"), ElementsAre("ooG", "ooo", "ooo", "ooo"));
}

TEST(BuiltInLevels, GetDefaultsOnlyForWhatTheyLack) {
  const auto goals = [](std::string_view name) { return GenerateTestLevel(name)->QuestTargets.size(); };
  EXPECT_EQ(goals("PlainLevel_3x3"), 4u);
  EXPECT_EQ(goals("TopSideGeneratorsLevel_8x8"), 3u);
  EXPECT_EQ(GenerateTestLevel("PlainLevel_3x3")->LimitationSetting.LimitValue, 20);
  EXPECT_EQ(GenerateTestLevel("Radio")->LimitationSetting.LimitValue, 30);
}

TEST(BuiltInLevels, DropTheirSpecialPieceAmongTheColours) {
  for (const auto& [name, piece] :
       {std::pair("TopSideGeneratorBarrelsLevel_8x8", "ChipBarrel"), {"BuriedCrystalLevel_5x5", "BuriedCrystal"}}) {
    const auto level = GenerateTestLevel(name);
    // Asserted and not just expected, because the next line takes the first step and would go
    // wrong on an empty list.
    ASSERT_EQ(level->ChipGenerationSteps.size(), 1u);
    const auto& step = dynamic_cast<ProbabilityStep&>(*level->ChipGenerationSteps[0]);
    EXPECT_EQ(step.StepsWithProbability.size(), 8u);
    // The special piece is looked for in the first of the eight entries.
    const auto& first = dynamic_cast<SimpleStep&>(*step.StepsWithProbability[0].Step);
    EXPECT_EQ(first.Features.at(0)->Name, piece);
  }
}

// Each case turns the piece in the corner into a special one and hits it once, after which the
// cell has to be empty.
TEST(SpecialPieces, LeaveTheBoardWhenTheyAreThrough) {
  using Helper = GameBoardHelper;
  const struct {
    const char* name;
    void (*turn)(Match3Slot& slot);
  } cases[] = {
      {"runestone", [](Match3Slot& slot) { Helper::TurnChipIntoRunestone(*slot.Chip(), true, 3); }},
      {"mirror", [](Match3Slot& slot) { Helper::TurnChipIntoMagicMirror(*slot.Chip(), 1, 1, ChipMatching::Red); }},
      {"crystal ball", [](Match3Slot& slot) { Helper::TurnPieceIntoCrystalBall(slot, 3); }},
      {"jar", [](Match3Slot& slot) { Helper::TurnPieceIntoRainbowJar(slot, 1); }},
  };
  for (const auto& [name, turn] : cases) {
    TestGame game({"RG"});
    turn(game.Slot(0, 0));
    DestroyChipAction hit({0, 0});
    game.Do(hit);
    EXPECT_FALSE(game.Slot(0, 0).Chip()) << name;
  }
}

// Each is made of an ordinary piece, which would go with the first hit.
TEST(SpecialPieces, TakeAsManyHitsAsTheyShould) {
  using Helper = GameBoardHelper;
  // Does two jobs: it limits the number of hits, and it is the expected count for pieces that are
  // still there after all of them.
  constexpr int Never = 9;
  const struct {
    const char* name;
    int hits;
    void (*turn)(Match3Slot& slot);
  } cases[] = {
      {"chest", 3, Helper::TurnPieceIntoChest},
      {"rock", 2, [](Match3Slot& slot) { Helper::AddRockComponents(*slot.Chip(), 2); }},
      {"barrel", 2, Helper::TurnPieceIntoBarrel},
      {"buried crystal", 2, Helper::TurnPieceIntoBuriedCrystal},
      {"net", 1, Helper::AddNet},
      {"bush", 1, Helper::TurnSlotIntoBeanPlotWithBush},
      {"jar", 4, [](Match3Slot& slot) { Helper::TurnPieceIntoHoneyJar(slot, 4); }},
      {"flower bed", Never, [](Match3Slot& slot) { Helper::TurnPieceIntoFlower(slot, false); }},
      {"multiplier", Never, [](Match3Slot& slot) { Helper::TurnPieceIntoMultiplier(slot, true, false, true, false); }},
      {"torch", Never, [](Match3Slot& slot) { slot.Chip()->AddComponent<TorchComponent>(); }},
      {"runestone", 3,
       [](Match3Slot& slot) {
         Helper::TurnChipIntoRunestone(*slot.Chip(), true, 1);
         slot.Chip()->AddComponent<DestructImmediatelyChipComponent>();
       }},
  };
  for (const auto& [name, expected, turn] : cases) {
    TestGame game({"RGG"});
    turn(game.Slot(0, 0));
    int hits = 0;
    // Hits until the cell is empty or the limit is reached. A chest is still there after two hits
    // and goes with the third, so the loop ends at 3; a torch stays, and the count stops at 9.
    for (DestroyChipAction hit({0, 0}); hits < Never && game.Slot(0, 0).Chip(); ++hits) game.Do(hit);
    EXPECT_EQ(hits, expected) << name;
  }
}

TEST(SpecialPieces, ThatKeepTheirCellsAreNotShuffled) {
  const std::pair<const char*, void (*)(Match3Slot&)> cases[] = {
      {"ticket", GameBoardHelper::TurnPieceIntoMobileBlocker},
      {"radio", GameBoardHelper::TurnPieceIntoRadio},
      {"drop piece", [](Match3Slot& slot) { slot.Chip()->AddComponent<DropPieceComponent>(); }},
  };
  for (const auto& [name, turn] : cases) {
    TestGame game({"RGR", "GRG", "YGR"});
    turn(game.Slot(0, 0));
    // Taken after the turn, which may put a new piece into the cell.
    const Match3Chip* piece = &game.Chip(0, 0);
    game.Start();
    // Shows that a shuffle took place. Without one the piece would stay where it is anyway, and
    // the next check would prove nothing.
    EXPECT_EQ(game.Shown("ShufflePopup").size(), 1u) << name;
    EXPECT_EQ(&game.Chip(0, 0), piece) << name;
  }
}

TEST(BoardHelper, ClearsABoardPhaseByPhaseAndTellsWhatDiffersOnIt) {
  using Helper = GameBoardHelper;
  TestGame game({"R#", "RG"});  // ids 0 and 1 in the first column, 2 in the second
  game.Start();
  // Turns the check into a text: empty when the board is as expected, otherwise the message of the
  // error.
  const auto difference = [&](const std::map<std::pair<int, int>, int32_t>& expected) -> std::string {
    try {
      return Helper::CheckGameBoard(game.core.GameBoard(), expected), "";
    } catch (const std::runtime_error& error) {
      return error.what();
    }
  };
  EXPECT_EQ(difference({{{0, 0}, 0}, {{0, 1}, 1}, {{1, 0}, 2}}), "");
  // The first difference ends the check: the piece with id 2 in the second column is not expected
  // either, but goes unmentioned.
  EXPECT_EQ(difference({{{0, 0}, 0}, {{0, 1}, 5}}), "slot x 0 : y 1 has chip id 1  but expected chip id 5");
  EXPECT_EQ(difference({}), "slot x 0 : y 0 chip is NOT null expected  null");

  DestroyDirectChipsAction clear = Helper::ClearBoardAction(game.core.GameBoard());
  // All four positions are listed, although there are only three pieces.
  EXPECT_EQ(clear.Coords.size(), 4u);
  game.core.ProcessAction(clear);
  // The calls build on one another. The limits 0 and 1 give 0 and 1 back, while 100 gives less
  // than it allows, so the board came to rest by itself, as the state below confirms.
  EXPECT_EQ(Helper::EvaluateField(game.core, 0), 0);
  EXPECT_EQ(Helper::EvaluateField(game.core, 1), 1);
  EXPECT_THAT(Helper::EvaluateField(game.core, 100), testing::AllOf(testing::Gt(0), testing::Lt(100)));
  EXPECT_EQ(game.core.State(), CoreState::WaitForInput);
  EXPECT_EQ(difference({}), "");
  EXPECT_EQ(difference({{{1, 0}, 2}}), "slot x 1 : y 0 chip is null expected not null");
}

TEST(BoardHelper, ShufflesWithOneDrawFromTheWholeListForEachEntry) {
  std::vector list{0, 1, 2, 3, 4}, expected = list;
  Match3Random random(3), same(3);
  GameBoardHelper::RandomizeOrder(std::span(list), random);
  // Repeats the expected method with a second generator of the same seed. Each entry is swapped
  // with one drawn from all five places, not just from those still to come; drawing in any other
  // way would change the order that a seed gives.
  for (size_t i = 0; i < 5; ++i) std::swap(expected[i], expected[size_t(same.NextInt(5))]);
  EXPECT_EQ(list, expected);
}

// ---- match patterns ----

TEST(MatchPatterns, OfMoreThanThreePiecesSendLinesOfLight) {
  for (const MatchPattern& pattern : DefaultMatchPatterns()) {
    // All pieces are red, so any pattern finds its colour wherever it is placed.
    ObstacleGame game(std::vector<std::string>(7, "RRRRRRRRR"));
    std::vector<Vec2Int> cells;
    for (Vec2Int delta : pattern.Deltas) {
      // Deltas count from a pattern's first cell and can be negative; the offset is meant to keep
      // the whole shape on the board.
      cells.push_back(delta + Vec2Int{3, 1});
      game.Slot(cells.back().X, cells.back().Y).AddComponent<EnchantedAfterMatchComponent>();
    }
    game.Match(cells, pattern.Name);
    // Three pieces send no lines and four send two. Larger patterns send six when their name
    // starts with 5, and otherwise four.
    const size_t lines = cells.size() == 3 ? 0 : cells.size() == 4 ? 2 : pattern.Name.starts_with('5') ? 6 : 4;
    EXPECT_EQ(game.Shown("EnchantedLine").size(), lines) << pattern.Name;
  }
}

// Cells are taken row by row from the lowest, so (1, 0) comes first and becomes the origin. The
// cell (0, 1) is then one to the left and one up, which is (-1, 1).
TEST(PatternMask, CountsCellsFromTheFirstOne) {
  PatternMask mask(2, 2);
  mask.Set(1, 0, true);
  mask.Set(0, 1, true);
  EXPECT_THAT(mask.Pattern().Deltas, ElementsAre(Vec2Int{0, 0}, Vec2Int{-1, 1}));
  // Such a pattern has to be shifted to fit into a mask again, and the shift must not change its
  // deltas.
  EXPECT_EQ(PatternMask(mask.Pattern()).Pattern().Deltas, mask.Pattern().Deltas);
}

TEST(PatternMask, CropsAndTurns) {
  PatternMask mask(5, 5);
  // With no cell set there is nothing to crop to, and the call says so by returning false.
  EXPECT_FALSE(mask.Crop());
  mask.Set(2, 3, true);
  mask.Set(3, 3, true);
  // The two cells lie side by side, so the mask shrinks from 5x5 to 2x1. Swapping the axes stands
  // them upright, and the second delta becomes (0, 1).
  EXPECT_TRUE(mask.Crop());
  EXPECT_EQ(mask.Width(), 2);
  EXPECT_EQ(mask.Height(), 1);
  mask.SwapAxis();
  EXPECT_THAT(mask.Pattern().Deltas, ElementsAre(Vec2Int{0, 0}, Vec2Int{0, 1}));
}

TEST(PatternMask, IsMirroredAndLosesWhatItsNewSizeLeavesOut) {
  PatternMask mask(3, 2);  // an L that lies on its back
  for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {2, 0}, {2, 1}}) mask.Set(x, y, true);
  const auto rows = [&] {
    std::string text;
    // The top row is printed first and each row ends with a bar, so the texts look like the shape
    // itself.
    for (int y = mask.Height() - 1; y >= 0; --y, text += '|')
      for (int x = 0; x < mask.Width(); ++x) text += mask.Get(x, y) ? '#' : '.';
    return text;
  };
  EXPECT_EQ(rows(), "..#|###|");
  // Mirrors left and right: the single cell in the top row moves from x 2 to x 0. The horizontal
  // mirror after it swaps the two rows.
  mask.MirrorVertical();
  EXPECT_EQ(rows(), "#..|###|");
  mask.MirrorHorizontal();
  EXPECT_EQ(rows(), "###|#..|");
  // At 2x1 only the lower left corner is kept. Growing back to 3x2 adds empty cells, so the upper
  // row that was cut off does not return.
  mask.UpdateSize(2, 1);
  mask.UpdateSize(3, 2);
  EXPECT_EQ(rows(), "...|#..|");
}

}  // namespace
}  // namespace lumora::puzzle
