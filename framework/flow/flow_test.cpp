/*
 * Checks the flow module by firing signals into a test project and comparing the calls that reach
 * the screens with an expected text. The fakes share one Journal, so a single string shows both
 * which calls were made and in what order. Lives are checked on the counter of their fake instead,
 * because taking or giving one leaves no entry.
 */
#include <gtest/gtest.h>

#include "framework/contracts/rewards.h"
#include "framework/contracts/views.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "framework/testing.h"

namespace lumora {
namespace {

// Every screen of the game, writing down what it is asked for.
struct Journal {
  std::string text;
  // The separator goes before every entry but the first, so "map" and then "time bonus" read "map,
  // time bonus".
  void operator()(const std::string& what) { text += (text.empty() ? "" : ", ") + what; }
};
struct Lives : PlaceholderLivesManager {
  explicit Lives(Journal& journal) : journal(journal) {}
  void CheckNewLives() override { journal("count lives"); }
  // With one life left it drops to 0 and returns true; at 0 the right side is not evaluated, so
  // the count cannot go negative.
  bool TryToDecreaseLives() override { return lives > 0 && (--lives, true); }
  void IncreaseLives() override { ++lives; }
  Journal& journal;
  int lives = 1;
};
struct Levels : PlaceholderGameLevelManager {
  explicit Levels(Journal& journal) : journal(journal) {}
  void FailLevel(const Level& level) override { journal("fail " + std::to_string(level->levelId.Index)); }
  bool WasCompletedBefore(const Level&) override { return allPlayed; }
  Level GetCurrentLevel() override { return std::make_shared<BaseLevelConfigEntity>(); }
  void LoadLevel(const Level& level) override { journal("level " + std::to_string(level->levelId.Index)); }
  Journal& journal;
  bool allPlayed = false;
};
struct Map : IMapViewManager, IMapScreenManager, ITopPanelViewManager {
  explicit Map(Journal& journal) : journal(journal) {}
  void OpenMap() override { journal("map"); }
  void ShowMap() override { journal("map screen"); }
  // The flag is not written down, so the journal cannot tell showing the panel from hiding it.
  void SetActive(bool) override { journal("top panel"); }
  Journal& journal;
};
struct Extras : ITimeBonusViewManager, IComingSoonViewManager, IGameplayTutorialsManager {
  explicit Extras(Journal& journal) : journal(journal) {}
  void ShowAllAvailablePopups() override { journal("time bonus"); }
  void Show() override { journal("coming soon"); }
  void Show(Callback, Callback) override {}
  void TryToShowTutorial(int level) override { journal("tutorial " + std::to_string(level)); }
  Journal& journal;
};

class Flow : public testing::Test {
 protected:
  Flow() {
    Put<ILivesManager>(lives);
    Put<ILevelManager>(levels);
    Put<ILevelViewManager>(levels);
    Put<IMapViewManager>(map);
    Put<IMapScreenManager>(map);
    Put<ITopPanelViewManager>(map);
    Put<ITimeBonusViewManager>(extras);
    Put<IComingSoonViewManager>(extras);
    Put<IGameplayTutorialsManager>(extras);
  }
  template <class I>
  void Put(I& object) {
    // The pointer shares ownership with an empty shared_ptr, so it refers to the fixture's member
    // without ever deleting it.
    game.project.Rebind<I>().Instance({std::shared_ptr<void>(), &object});
  }
  template <class Signal>
  std::string After(const Signal& signal) {
    // Entries of earlier signals are dropped, so the result holds only what this one caused.
    journal.text.clear();
    game.Fire(signal);
    return journal.text;
  }
  static Level Number(int index) {
    auto level = std::make_shared<BaseLevelConfigEntity>();
    level->levelId.Index = index;
    return level;
  }
  static LevelRestartRequestSignal Restart(int index) {
    auto entity = std::make_shared<BaseGameLevelViewEntity>();
    entity->LevelConfigEntity = Number(index);
    return {entity};
  }
  // Must come before the fakes, which keep a reference to it. The project comes last and is
  // therefore destroyed first, while the objects it points to still exist.
  Journal journal;
  Lives lives{journal};
  Levels levels{journal};
  Map map{journal};
  Extras extras{journal};
  TestProject game{{GameStatesFlowModule()}};
};

TEST_F(Flow, FromTheStartToTheMap) {
  EXPECT_EQ(After(PreloaderExitFlowParametrizedSignal{}), "map, time bonus");
  EXPECT_EQ(After(OnRegionsEnteredSignal{}), "top panel, count lives, map screen");
  // The flow has no handler for this type, only for the separated request.
  EXPECT_EQ(After(MapRequestSignal{}), "");
  EXPECT_EQ(After(SeparatedMapRequestSignal{}), "map");
}

// Lives go from 1 to 0 with the first start, so the second start is refused and the restart fails
// level 7. The failed exit leaves 0, the other exit gives 1 back, and that life pays for the
// restart of level 8.
TEST_F(Flow, ALevelCostsALifeUnlessItIsLeftWithoutFailing) {
  EXPECT_EQ(After(LevelStartRequestSignal{Number(7)}), "level 7");
  EXPECT_EQ(lives.lives, 0);
  EXPECT_EQ(After(LevelStartRequestSignal{Number(7)}), "");
  EXPECT_EQ(After(Restart(7)), "fail 7");
  GameFieldExitFlowParametrizedSignal exit;
  exit.GameFieldExitSignalEntity.IsFailed = true;
  game.Fire(exit);
  EXPECT_EQ(lives.lives, 0);
  exit.GameFieldExitSignalEntity.IsFailed = false;
  game.Fire(exit);
  EXPECT_EQ(lives.lives, 1);
  EXPECT_EQ(After(Restart(8)), "level 8");
}

// The start takes the life from 1 to 0 and the win brings it back to 1. The exit then finds
// isLifeBack set and adds nothing.
TEST_F(Flow, AWonLevelGivesItsLifeBackOnceAndAtOnce) {
  After(LevelStartRequestSignal{Number(7)});
  game.Fire(OnLevelCompletedSignal{});
  EXPECT_EQ(lives.lives, 1);
  game.Fire(GameFieldExitFlowParametrizedSignal{});
  EXPECT_EQ(lives.lives, 1);
}

TEST_F(Flow, WhoeverAsksForNoLevelMeansTheCurrentOne) { EXPECT_EQ(After(LevelStartRequestSignal{}), "level 0"); }

TEST_F(Flow, AfterTheLastLevelNothingStarts) {
  levels.allPlayed = true;
  EXPECT_EQ(After(LevelStartRequestSignal{Number(3)}), "coming soon");
  // The check for a next level comes before the payment, so the refused start costs nothing.
  EXPECT_EQ(lives.lives, 1);
}

// Opened levels queue up in order, and the first completed loading empties the queue, so the
// second finds nothing to show.
TEST_F(Flow, TutorialsWaitForTheLoadingScreenToGo) {
  EXPECT_EQ(After(OnZudaDerLevelOpenedSignal{4}), "");
  EXPECT_EQ(After(OnZudaDerLevelOpenedSignal{5}), "");
  EXPECT_EQ(After(OnLoadingCompleteSignal{}), "tutorial 4, tutorial 5");
  EXPECT_EQ(After(OnLoadingCompleteSignal{}), "");
}

}  // namespace
}  // namespace lumora
