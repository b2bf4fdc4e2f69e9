#include <gmock/gmock.h>

#include "puzzle/features/all.h"
#include "puzzle/level/chip_factory.h"
#include "puzzle/level/document.h"
#include "puzzle/level/features_manager.h"

namespace lumora::puzzle {
namespace {

using testing::HasSubstr;

TEST(StepsDocument, HoldsAGroupWithItsConditionsAndPredicates) {
  const Feature red = FeaturesManager::Default().Find("ChipRed");
  const auto count = std::make_shared<CheckGameBoardAmount>();
  count->condition = CheckGameBoardAmount::Comparison::less;
  count->feature = red;
  count->value = 9;
  const auto wide = std::make_shared<DropPieceFinderPredicate>();
  wide->targetType = 2;
  const auto step = std::make_shared<SimpleStep>(std::vector{red}, Or(Not(count), And(count, count)));

  const auto group = std::make_shared<ProbabilityStepWithConditions>();
  group->SpawnGroupIndex = 3;
  group->TotalChipsAmount["ChipRed"] = 4;
  group->StartGame = false;
  group->StepInfos = {
      {{.Step = step, .FinderPredicate = wide, .MaxPerMove = 1, .SpawnInterval = 2, .Weight = 5}},
      {{.Step = step,
        .FinderPredicate = std::make_shared<ColorComponentFinderPredicate>(ChipMatching::Red),
        .MaximumOnBoard = 6,
        .MinimumOnBoard = 7,
        .TotalSpawned = 8}},
      {{.Step = step,
        .FinderPredicate = std::make_shared<ComponentClassFinderPredicate>(ClassOf<CrateComponent>(), false)}}};
  Match3Level level;
  level.ChipGenerationSteps = {group};
  const Json document = WriteLevel(level);
  const std::string text = document.Write();
  for (const char* part : {R"("SpawnGroupIndex":3)", R"("ChipRed":4)", R"("StartGame":false)", R"("targetType":2)",
                           R"("MaxPerMove":1)", R"("SpawnInterval":2)", R"("Weight":5)", R"("MaximumOnBoard":6)",
                           R"("MinimumOnBoard":7)", R"("TotalSpawned":8)", R"("condition":1)", R"("value":9)",
                           R"("inner":{"$type":"Features.CheckGameBoardAmount, )",
                           "Features.ProbabilityStepWithConditions+StepInfo, ", "Features.OrCondition, "})
    EXPECT_THAT(text, HasSubstr(part));
  EXPECT_EQ(WriteLevel(*ReadLevel(document)).Write(), text);
}

}  // namespace
}  // namespace lumora::puzzle
