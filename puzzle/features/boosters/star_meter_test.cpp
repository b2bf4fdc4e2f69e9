#include "puzzle/features/boosters/star_meter.h"

#include <gmock/gmock.h>

#include "puzzle/core/matching/match_pattern.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Stands in for the matcher of swap-and-match levels: reports matches now and in the cascade, then the star phase.
struct MatchAction : IAction {
  MatchPattern pattern;
  int now, later;
  int& id;
  MatchAction(int points, int now, int later, int& id) : now(now), later(later), id(id) {
    pattern.MatchMeterPoints = points;
  }
  bool Do(Match3GameBoard& board, GameBoardResults& results) override {
    for (int i = 0; i < now; ++i) results.AddEvent<SuccessMatchEvent>(board(0, 0), 0, &pattern, ++id);
    return true;
  }
};

class Cycle : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("Test.Cycle");
    is.Priority(-2000);  // after the star meter
    is.Handles<&Cycle::ProcessFinished>();
    is.Handles<&Cycle::ProcessCompleted>();
  }
  MatchAction* match = nullptr;
  int delay = -1;

 private:
  void ProcessFinished(const GameBoardProcessFinishedEvent&) {
    if (!match) return;
    if (match->later > 0) {
      --match->later;
      Results().AddEvent<SuccessMatchEvent>(GameBoard()(0, 0), 0, &match->pattern, ++match->id);
    } else {
      match = nullptr;
      Queue<StartGlintStarStateEvent>();
    }
  }
  void ProcessCompleted(const GlintStarCompletedEvent& event) { delay = event.Delay; }
};

struct StarGame : BonusGame {
  explicit StarGame(const std::vector<std::string>& rows)
      : BonusGame(rows, {.prepare = [](Match3Core& core) {
                    core.RegisterManager<GlintStarManager>();
                    core.RegisterManager<Cycle>();
                  }}) {}
  void Match(int points, int now, int later) {
    Start();
    MatchAction match(points, now, later, lastMatch);
    core.Manager<Cycle>().match = &match;
    Do(match);
  }
  int lastMatch = 0;
  int Percents() { return core.Manager<GlintStarManager>().Percents(); }
};

TEST(StarMeter, CountsMatchesAndCascadesMore) {
  StarGame game({"RRG"});
  game.Match(10, 2, 0);
  EXPECT_EQ(game.Percents(), 20);
  game.Match(10, 1, 2);
  EXPECT_EQ(game.Percents(), 56);
  EXPECT_EQ(game.core.Manager<Cycle>().delay, 0);
}

TEST(StarMeter, ShootsFromLeftToRightOnceItIsFull) {
  StarGame game({"RRGBYG"});
  std::vector<EnchantedComponent*> parts;
  for (int x : {5, 1, 3}) parts.push_back(&game.Chip(x, 0).AddComponent<EnchantedComponent>(false));
  game.Match(99, 1, 0);
  EXPECT_EQ(game.Percents(), 99);
  game.Match(31, 1, 0);
  EXPECT_EQ(game.Percents(), 0);
  EXPECT_EQ(game.core.Manager<Cycle>().delay, 1950);
  for (const auto* part : parts) EXPECT_TRUE(part->Enchanted);
  auto stars = game.Shown("ShootGlintStarViewResult");
  ASSERT_EQ(stars.size(), 3u);
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(stars[i].start, 750 + 100 * i);
    EXPECT_THAT(stars[i].text, HasSubstr("(x:" + std::to_string(1 + 2 * i) + ","));
  }
  EXPECT_EQ(game.Times("EnchantedSlots"), (std::vector{1150, 1250, 1350}));
}

TEST(StarMeter, ChoosesFiveAtMostAndMayFindNone) {
  StarGame game({"RRGBYGBY"});
  game.Match(100, 1, 0);
  EXPECT_EQ(game.Percents(), 0);
  EXPECT_EQ(game.core.Manager<Cycle>().delay, 0);
  for (int x = 0; x < 8; ++x) game.Chip(x, 0).AddComponent<EnchantedComponent>(false);
  game.Match(100, 1, 0);
  EXPECT_EQ(game.Shown("ShootGlintStarViewResult").size(), 5u);
  EXPECT_EQ(game.core.Manager<Cycle>().delay, 2150);
}

}  // namespace
}  // namespace lumora::puzzle
