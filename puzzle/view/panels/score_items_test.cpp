#include "puzzle/view/panels/score_items.h"

#include <gtest/gtest.h>

#include "engine/objects/world.h"
#include "puzzle/pieces/testing.h"

namespace lumora {
namespace {

class ScoreItems : public testing::Test {
 protected:
  template <class T>
  T& Make(const std::string& fields) {
    Assets& assets = world.Use<Assets>();
    AddEngineContent(assets);
    AddBoardViewClasses(assets.classes);
    const Json document =
        Json::Parse(R"({"components": [{"class": ")" + std::string(ShortTypeName<T>()) + "\", " + fields +
                    R"(}], "children": [{"name": "A", "components": [{"class": "Text"}]},
                                        {"name": "B", "components": [{"class": "Text"}]}]})");
    Object& object = world.Clone(ReadTemplate(world, document, assets.Sources())->Top());
    object.SetActive(true);
    return *object.Get<T>();
  }
  std::string TextOf(Component& item, const char* child) { return item.Owner().FindChild(child)->Get<Text>()->text; }

  World world;
};

TEST_F(ScoreItems, CountDownToNothing) {
  auto& item = Make<ScoreItemZudaDer>(R"("amountLabel": "A")");
  int completed = 0, updated = 0;
  item.Keep(item.OnTargetCompleted.On([&] { ++completed; }));
  item.Keep(item.OnTargetUpdated.On([&] { ++updated; }));
  item.SetTargetScore(5);
  for (const auto& [score, shown] : {std::pair{3, "2"}, {5, ""}, {7, ""}}) {
    item.SetCurrentScore(score);
    EXPECT_EQ(TextOf(item, "A"), shown);
  }
  EXPECT_EQ(updated, 1);
  EXPECT_EQ(completed, 2);
}

TEST_F(ScoreItems, PiecesCountWhenTheyLandAndNoMoreThanAreNeeded) {
  auto& item = Make<ScoreItemZudaDer>(R"("amountLabel": "A")");
  item.SetTargetScore(4);
  item.SetCurrentScore(0);
  item.PrepareSetCurrentScore(1, 1);
  item.PrepareSetCurrentScore(1, 2);
  item.PrepareSetCurrentScore(2, 1);
  item.PrepareSetCurrentScore(3, 1);  // enough are flying
  EXPECT_EQ(item.GetCountPreparedItems(), 4);
  std::vector<int> scores;
  for (const int id : {1, 3, 2, 1, 1}) {
    item.ConfirmSetScore(id);
    scores.push_back(item.GetCurrentScore());
  }
  EXPECT_EQ(scores, (std::vector{1, 1, 2, 4, 4}));
  EXPECT_EQ(item.GetCountPreparedItems(), 0);
}

TEST_F(ScoreItems, StandBelowTheNumberOfTheLevel) {
  auto& caption = Make<LevelCaption>(R"("levelCaption": "A")");
  caption.SetLevelNumber(12);
  EXPECT_EQ(TextOf(caption, "A"), "Level 12");
}

TEST_F(ScoreItems, ShowBothAmounts) {
  auto& plain = Make<ScoreItem>(R"("amountNotFull": "A", "amountFull": "B")");
  plain.SetTargetScore(3);
  plain.SetCurrentScore(2);
  EXPECT_EQ(TextOf(plain, "A"), "2 / 3");
  plain.SetCurrentScore(3);
  EXPECT_EQ(TextOf(plain, "B"), "3 / 3");

  auto& both = Make<ScoreItemZudaDerWithTotalAndCurrent>(
      R"("currentAmountLabel": "A", "totalAmountLabel": "B", "amountContainer": "A")");
  both.SetTargetScore(3);
  both.SetCurrentScore(2);
  EXPECT_EQ(TextOf(both, "A") + "/" + TextOf(both, "B"), "2/3");
  EXPECT_TRUE(both.Owner().FindChild("A")->IsActive());
  both.SetCurrentScore(3);
  EXPECT_FALSE(both.Owner().FindChild("A")->IsActive());
}

}  // namespace
}  // namespace lumora
