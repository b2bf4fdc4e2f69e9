#include "puzzle/features/quest_targets.h"

#include <gmock/gmock.h>

#include "puzzle/features/all.h"
#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

// One E for two cells at once.
template <class E, class... Fields>
struct Report : IAction {
  std::tuple<Fields...> fields;
  explicit Report(Fields... fields) : fields(fields...) {}
  bool Do(Match3GameBoard& board, GameBoardResults& results) override {
    Match3Slot* cells[] = {board(0, 0), board(1, 0)};
    std::apply([&](auto... field) { results.AddEvent<E>(std::span<Match3Slot* const>(cells), 0, field...); }, fields);
    return true;
  }
};

// What a goal shows for it, for each cell: when, at which column, the piece, the new count. Then the gained scores.
std::string ShownFor(std::shared_ptr<QuestTargetBase> target, IAction& report) {
  TestGame game({"RGBB"}, {.targets = {std::move(target)}});
  game.Start();
  game.Do(report);
  std::string text;
  for (const auto& result : game.Shown("ChipCollectedResult")) {
    int column = 0, count = 0;
    char piece[16] = "";
    std::sscanf(result.text.c_str(), "%*s 0 (x:%d, y:0) %*s %15s %d", &column, piece, &count);
    text += std::to_string(result.start) + "ms x" + std::to_string(column) + " " + piece + " " + std::to_string(count) +
            "; ";
  }
  for (const auto& result : game.Shown("ScoreIncreasedResult")) {
    int column = 0, score = 0;
    std::sscanf(result.text.c_str(), "%*s 1 (x:%d, y:0) %d", &column, &score);
    text +=
        "score " + std::to_string(score) + " x" + std::to_string(column) + " " + std::to_string(result.start) + "ms; ";
  }
  return text;
}
template <class Target, class E, class... Fields>
std::string Shown(Fields... fields) {
  Report<E, Fields...> report(fields...);
  QuestTargetBase* target = new Target(100);
  return ShownFor(std::shared_ptr<QuestTargetBase>(target), report);
}

TEST(QuestTargets, CountTheirEventForEachOfItsCells) {
  EXPECT_EQ((Shown<BubbleCollectedTarget, BubbleRemoved>(7)), "0ms x0 7 1; 0ms x1 7 2; ");
  EXPECT_EQ((Shown<CrystalBallCollectedTarget, CrystalBallRemovedEvent>()),
            "1200ms x0 none 1; 1200ms x0 none 2; score 1 x0 1000ms; score 1 x1 1000ms; ");
  EXPECT_EQ((Shown<DropPieceCollectedTarget, DropPieceCollectedEvent>(7)), "0ms x0 7 1; 0ms x1 7 2; ");
  EXPECT_EQ((Shown<MagicCarpetCollectedTarget, MagicCarpetRemoved>(Vec2Int())), "1400ms x0 none 1; 1400ms x1 none 2; ");
  EXPECT_EQ((Shown<MagicMirrorCollectedTarget, MagicMirrorRemovedEvent>()),
            "1600ms x0 none 1; 1600ms x0 none 2; score 1 x0 1600ms; score 1 x1 1600ms; ");
  EXPECT_EQ((Shown<RadioNoteCollectedTarget, RadioActivatedEvent>(7)), "0ms x0 7 1; 0ms x0 7 2; ");
  EXPECT_EQ((Shown<RunestoneCollectedTarget, RunestoneRemovedEvent>()),
            "1200ms x0 none 1; 1200ms x0 none 2; score 1 x0 1000ms; score 1 x1 1000ms; ");
  EXPECT_EQ((Shown<TorchCollectedTarget, TorchActivatedEvent>()), "750ms x0 none 1; 750ms x1 none 2; ");
  EXPECT_EQ((Shown<WishingWellDropCollectedTarget, DropCollectedEvent>(3)),
            "1800ms x0 none 3; 1800ms x0 none 6; score 3 x0 1300ms; score 3 x1 1300ms; ");
  EXPECT_EQ((Shown<TorchCollectedTarget, RunestoneRemovedEvent>()), "");
}

TEST(QuestTargets, CountOnlyThePiecesOfTheirKind) {
  Match3Chip piece(1);
  std::vector<std::shared_ptr<GameBoardCollectableTarget>> goals;
  for (auto name : {"Chest", "Crate", "GoldenOre", "HoneyJar", "RainbowJar", "Ticket", "Torch", "Runestone"}) {
    goals.push_back(MakeQuestTarget("M3C.Managers.Quests.Targets." + std::string(name) + "CollectedTarget", 1));
    EXPECT_FALSE(goals.back()->IsCollectable(&piece));
    EXPECT_FALSE(goals.back()->IsCollectable(nullptr));
  }
  piece.AddComponent<ChestComponent>();
  piece.AddComponent<CrateComponent>();
  piece.AddComponent<GoldenOreComponent>();
  piece.AddComponent<HoneyJarReactorComponent>();
  piece.AddComponent<RainbowJarReactorComponent>();
  piece.AddComponent<MobileBlockerComponent>();
  piece.AddComponent<TorchComponent>();
  piece.AddComponent<RunestoneComponent>();
  for (const auto& goal : goals) EXPECT_TRUE(goal->IsCollectable(&piece)) << goal->FullName();
}

TEST(QuestTargets, AreMadeByTheirNamesInLevelDocuments) {
  auto target = MakeQuestTarget("M3C.Managers.Quests.Targets.RocketPlusRocketPlusBombCollectTarget", 7);
  ASSERT_TRUE(dynamic_cast<RocketPlusRocketPlusBombCollectTarget*>(target.get()));
  EXPECT_EQ(target->TargetAmount, 7);
  EXPECT_EQ(MakeQuestTarget("M3C.Managers.Quests.Targets.NothingTarget", 7), nullptr);
  EXPECT_TRUE(QuestTargetClass::Of<BonusCollectTarget>().includes(*target));
  EXPECT_FALSE(QuestTargetClass::Of<BombCollectTarget>().includes(*target));
}

}  // namespace
}  // namespace lumora::puzzle
