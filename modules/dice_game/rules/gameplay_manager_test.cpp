/*
 * Plays the game through its public methods, with dice whose faces are written as text and a level
 * manager that fails the test if a level is completed. Roll supplies faces for the dice that are
 * not held, Submit selects and fills a row, and Shown turns the table into text. The computer's
 * turns and the exit signals are gathered by subscriptions for the checks.
 */
#include "modules/dice_game/rules/gameplay_manager.h"

#include <gmock/gmock.h>

#include "framework/placeholders/game_module_placeholders.h"
#include "modules/testing.h"

namespace lumora::yatzy {
namespace {

using testing::ElementsAre;

// The player's dice fall as the test says, and then all on six.
struct WrittenDice : IRandomManager {
  double Next(double from, double, std::optional<int>) override { return from; }
  int NextInt(int min, int, std::optional<int>) override {
    // Only draws that start above 0 use up a written face, so drawing the seed leaves the text
    // whole.
    if (min == 0) return 0;  // the computer's
    const char face = next.empty() ? '6' : next.front();
    if (!next.empty()) next.erase(0, 1);
    return face - '0';
  }
  std::string next;
};

struct NotedLevel : PlaceholderGameLevelManager {
  void CompleteLevel(const Level&) override { ADD_FAILURE() << "the dice game completes no level"; }
  int GetCurrentLevelIndex() override { return 7; }
  Level GetCurrentLevel() override { return level; }
  Level level = std::make_shared<BaseLevelConfigEntity>();
};

class DiceGame : public testing::Test {
 protected:
  DiceGame() {
    // Replaced before the game is added, because injection hands these objects over at that point.
    world.project.Rebind<IRandomManager>().Instance(dice);
    world.project.Rebind<ILevelManager>().Instance(levels);
    game = static_cast<YatzyGameplayManager&>(world.world.Create("Game").Add(
        ClassInfo::Of<YatzyGameplayManager>(), [&](Component& component) { world.project.Inject(component); }));
    // Subscribed before any step runs, so the computer's opening turn is gathered too.
    kept.push_back(game->OnEnemyMadeTurn.On([&](const EnemyTurn& turn) { enemyTurns.push_back(turn); }));
    kept.push_back(world.project.Get<SignalBus>()->On<GameFieldExitFlowParametrizedSignal>(
        [&](const auto& signal) { exits.push_back(signal.GameFieldExitSignalEntity); }));
  }
  void Roll(const char* faces) {
    dice->next = faces;
    game->RollDices();
  }
  void Submit(size_t pattern) {
    game->SelectPattern(game->patterns[pattern].get());
    game->TrySubmit();
  }
  std::string Shown() const {
    std::string faces;
    // A die not yet rolled is a dash and a held one has a mark after it: 62!665! means that the 2
    // and the 5 are held.
    for (const DieHolder& holder : game->DiceOnTable().CurrentDice)
      faces += holder.Inited ? std::to_string(holder.Die.Score) + (holder.IsLocked ? "!" : "") : "-";
    return faces;
  }

  TestProject world;
  const std::shared_ptr<WrittenDice> dice = std::make_shared<WrittenDice>();
  const std::shared_ptr<NotedLevel> levels = std::make_shared<NotedLevel>();
  Ref<YatzyGameplayManager> game;
  std::vector<EnemyTurn> enemyTurns;
  std::vector<GameFieldExitSignalEntity> exits;
  std::vector<Subscription> kept;
};

TEST_F(DiceGame, TheComputerBeginsAfterASecond) {
  world.Steps(45);
  EXPECT_FALSE(game->IsStarted());
  world.Steps(10);
  EXPECT_TRUE(game->IsStarted());
  ASSERT_EQ(enemyTurns.size(), 1u);
  EXPECT_EQ(game->player2.Table().GetScore(*enemyTurns[0].pattern), enemyTurns[0].Score);
}

TEST_F(DiceGame, HeldDiceStayAndARollForgetsWhatWasChosen) {
  game->InvertHolder(0);
  EXPECT_EQ(Shown(), "-----") << "nothing to hold before the first roll";
  Roll("12345");
  game->InvertHolder(1);
  game->InvertHolder(4);
  game->SelectPattern(game->patterns[1].get());
  EXPECT_TRUE(game->CanSubmit());
  // Dice 1 and 4 keep their 2 and 5, so three faces are enough. The result 6, 2, 6, 6, 5 is worth
  // 3 * 6 = 18 in the row of sixes.
  Roll("666");
  EXPECT_EQ(Shown(), "62!665!");
  EXPECT_FALSE(game->CanSubmit());
  EXPECT_THROW(game->TrySubmit(), std::logic_error);
  EXPECT_EQ(game->PossibleScores.GetScore(*game->patterns[5]), 18);

  // Holds the other three as well; with all five held no roll is possible, though one remains.
  for (const int index : {0, 2, 3}) game->InvertHolder(index);
  EXPECT_FALSE(game->CanRoll());
  Submit(5);
  EXPECT_EQ(game->player1.TotalScore(), 18);
  EXPECT_EQ(Shown(), "-----");
  EXPECT_EQ(game->Turn().RollsRemained, 3);
}

TEST_F(DiceGame, MoreRollsCostFromTheBudgetOfTheGame) {
  // Uses up the three free rolls, so the next one costs 1 and the one after it 5: 25, 24, 19.
  for (int roll = 0; roll < 3; ++roll) Roll("");
  EXPECT_EQ(game->PremiumCurrency(), 25);
  game->InvertHolder(0);
  Roll("1111");
  EXPECT_EQ(game->PremiumCurrency(), 24);
  EXPECT_EQ(Shown(), "6!1111");
  Roll("23451");  // begins the turn anew, and so the next bonus roll is for sale again
  EXPECT_EQ(game->PremiumCurrency(), 19);
  EXPECT_EQ(Shown(), "23451");
  // The redo gave three rolls back and this roll took one.
  EXPECT_EQ(game->Turn().RollsRemained, 2);

  while (game->PremiumCurrency() > 1) Roll("");  // 18, 13, 12, 7, 6, 1
  // The loop stopped right after a redo, with two free rolls left. These and a bonus roll for the
  // last point bring the budget to 0.
  for (int roll = 0; roll < 3; ++roll) Roll("");
  EXPECT_EQ(game->PremiumCurrency(), 0);
  EXPECT_THAT(world.errors, testing::IsEmpty());
  const std::string before = Shown();
  Roll("11111");
  EXPECT_THAT(world.errors, ElementsAre("Can not redo turn"));
  EXPECT_EQ(Shown(), before);
  // Submitting begins a new turn with three free rolls. The fourth asks for a bonus roll, not a
  // redo, and so fails with the other message.
  Submit(12);
  for (int roll = 0; roll < 4; ++roll) Roll("");
  EXPECT_THAT(world.errors, ElementsAre("Can not redo turn", "Can not do bonus roll"));
}

TEST_F(DiceGame, ThirteenTurnsEndTheLevelWhoeverLeads) {
  world.Steps(60);
  for (size_t pattern = 0; pattern < game->patterns.size(); ++pattern) {
    EXPECT_THAT(exits, testing::IsEmpty());
    // The computer is one turn ahead before each submission. After the last one the count is still
    // 13, as it gets no fourteenth turn.
    EXPECT_EQ(enemyTurns.size(), pattern + 1);
    // Five ones keep the player low: 5 for ones, 5 and 5 for three and four of a kind, 50 for five
    // of a kind and 55 for chance with its joker, 120 in all. The computer aims at 230.
    Roll("11111");
    Submit(pattern);
  }
  EXPECT_EQ(enemyTurns.size(), 13u);
  EXPECT_TRUE(game->IsFinished());
  EXPECT_FALSE(game->CanRoll());
  EXPECT_LT(game->player1.TotalScore(), game->player2.TotalScore());
  ASSERT_EQ(exits.size(), 1u);
  EXPECT_FALSE(exits[0].IsFailed);
  EXPECT_EQ(exits[0].LevelNum, 7);
  EXPECT_EQ(exits[0].LevelConfig, levels->level);
}

}  // namespace
}  // namespace lumora::yatzy
