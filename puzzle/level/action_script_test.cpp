#include "puzzle/level/action_script.h"

#include <gmock/gmock.h>

#include "puzzle/features/boosters/pre_game_boosters.h"
#include "puzzle/features/boosters/star_boosters.h"

namespace lumora::puzzle {
namespace {

TEST(ActionScript, ActionsComeBackWithTheirContent) {
  const auto hits = std::make_shared<DestroyDirectChipsAction>();
  hits->Coords = {{1, 2}, {3, 4}};
  const Actions boosters = {std::make_shared<PreGameReplacePieceWithBomb>(2),
                            std::make_shared<PreGamePlus3MovesActivateAction>()};
  const Json written =
      WriteActions({std::make_shared<ChipClickAction>(Vec2Int{5, 6}), hits, std::make_shared<CombinedAction>(boosters),
                    std::make_shared<AddMovesAction>(5), std::make_shared<IncreaseMovesAction>(3),
                    std::make_shared<SuperGlintVolleyActivateAction>()});

  const Actions read = ReadActions(Json::Parse(written.Write(true)));
  ASSERT_EQ(read.size(), 6u);
  EXPECT_EQ(dynamic_cast<ChipClickAction&>(*read[0]).Coord, (Vec2Int{5, 6}));
  EXPECT_EQ(dynamic_cast<DestroyDirectChipsAction&>(*read[1]).Coords, hits->Coords);
  const Actions& inner = dynamic_cast<CombinedAction&>(*read[2]).innerActions;
  ASSERT_EQ(inner.size(), 2u);
  EXPECT_EQ(dynamic_cast<PreGameReplacePieceWithBomb&>(*inner[0]).Amount, 2);
  EXPECT_EQ(dynamic_cast<AddMovesAction&>(*read[3]).delta, 5);
  EXPECT_EQ(dynamic_cast<IncreaseMovesAction&>(*read[4]).delta, 3);
  EXPECT_EQ(WriteActions(read), written);
}

TEST(ActionScript, TheLastNameOfAClassIsEnough) {
  const Actions read = ReadActions(Json::Parse(R"([{"$type": "ChipClickAction", "Coord": {"X": 1, "Y": 0}}])"));
  EXPECT_EQ(dynamic_cast<ChipClickAction&>(*read.at(0)).Coord, (Vec2Int{1, 0}));
}

TEST(ActionScript, MistakesAreToldWithTheirLine) {
  for (const auto& [script, told] :
       {std::pair{"[\n{\"$type\": \"JumpAction\"}]", "no action \"JumpAction\""},
        {"[\n{\"$type\": \"ChipClickAction\"}]", "Coord"},
        {"[\n{\"Coord\": {\"X\": 1, \"Y\": 0}}]", "$type"},
        {"[\n{\"$type\": \"PreGameReplacePieceWithBomb\", \"Amount\": 2147483647}]", "at most"},
        {"\n{}", "list"}}) {
    try {
      ReadActions(Json::Parse(script));
      ADD_FAILURE() << script;
    } catch (const JsonError& error) {
      EXPECT_EQ(error.line, 2) << script;
      EXPECT_THAT(error.reason, testing::HasSubstr(told));
    }
  }
}

}  // namespace
}  // namespace lumora::puzzle
