#include "base/log_recorder.h"
#include "engine/widgets/controls.h"
#include "framework/config/testing.h"
#include "game/testing.h"
#include "modules/lives/lives_player_profile.h"
#include "modules/simple_field/game_field_view.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/config/testing.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/testing.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

std::shared_ptr<GameLevelConfigEntity> SimpleLevel(const std::string& values) {
  TestDevice phone;
  phone.setup.config = ConfigOf(Json::Parse(R"({"levelId": {"Index": 1}, )" + values + "}"));
  phone.Start();
  return GameLevelConfigMapper().Map(*QVConfig::GetRootGroup());
}

class SimpleField : public GameTest {
 protected:
  // The map's first level is this one, or has no entry.
  void Start(std::shared_ptr<GameLevelConfigEntity> level) {
    Launch(GameModules(), "simple");
    const auto levels = std::make_shared<Configured<GameLevelConfigEntity>>(std::move(level));
    game->world.PersistentScene().container->Rebind<IRepository<GameLevelConfigEntity>>().Instance(levels);
    player = std::make_unique<Player>(*game);
    StoryPlayer(*player, game->world).Arrive();
    player->Tap("Level 1");
  }
  // Whatever lies over it.
  void Click(int value) {
    GameCellComponent& cell = *game->world.First<GameCellComponent>();
    cell.Set({{}, value});
    cell.Owner().Get<Button>()->Click();
  }
  static constexpr const char* LastTurn = R"("size_ox": 3, "size_oy": 2, "start_turns": 1, "start_target": 50)";

  std::unique_ptr<Player> player;
};

TEST_F(SimpleField, AFieldHasARowForEachXAndAZero) {
  Start(SimpleLevel(LastTurn));
  player->SeeScene("GameScene");
  const auto& cells = game->world.First<GameFieldComponent>()->CellComponents();
  ASSERT_EQ(cells.size(), 6u);
  EXPECT_EQ(cells[3]->Entity().Position, (Vec2{1, 1}));
  EXPECT_EQ(cells[3]->Owner().Parent(), cells[2]->Owner().Parent());
  EXPECT_EQ(cells[3]->Owner().Parent()->ChildCount(), 2u);
  player->See("0");
}

TEST_F(SimpleField, TheLastTurnCanWinAndTapsAfterItDoNothing) {
  Start(SimpleLevel(LastTurn));
  player->SeeScene("GameScene");
  const auto lives = [this] {
    return Get<IPlayerProfileManager>()->GetOrEmpty<LivesPlayerProfile>()->Lives->CurrentLives;
  };
  EXPECT_EQ(lives(), 4);
  Click(60);
  EXPECT_EQ(lives(), 5);  // whoever leaves now keeps it
  Click(60);
  player->SeePopup("LevelCompletedPopup");
  player->Tap("To the map");
  player->SeeScene("Region01Scene");
  player->Wait(2);
  player->SeeNoPopup();
  player->See("Level 2");
  EXPECT_EQ(lives(), 5);
}

TEST_F(SimpleField, ALostLevelTellsItsScoreOnce) {
  Start(SimpleLevel(LastTurn));
  player->SeeScene("GameScene");
  Click(10);
  Click(99);
  player->See("1000");
  player->Tap("Try again");
  player->Wait(2);
  player->SeeNoPopup();
  player->See("50");
}

TEST_F(SimpleField, ALevelThatCannotBePlayedIsToldAndLeadsBack) {
  const auto flat = SimpleLevel(R"("size_ox": 3, "size_oy": 0, "start_turns": 1, "start_target": 50)");
  for (const auto& [level, told] :
       {std::pair{flat, "its size is 3 by 0"}, {nullptr, "Level 1 has no entry under \"levels_module_config\""}}) {
    const log::Recorder silence;
    game.reset();
    Start(level);
    player->SeePopup("LoadingPopup");
    player->See("This level cannot be played");
    player->Tap("OK");
    player->SeeScene("Region01Scene");
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr(told)));
  }
}

TEST(SimpleLevels, RewardAndTypeMayBeLeftOutOrUnknown) {
  const std::string needed = R"("size_ox": 1, "size_oy": 1, "start_turns": 1, "start_target": 1)";
  EXPECT_EQ(SimpleLevel(needed)->GetRewardId(), "");
  EXPECT_EQ(SimpleLevel(needed + R"(, "level_type": "Event")")->LevelType, LevelType::Event);
  EXPECT_EQ(SimpleLevel(needed + R"(, "level_type": "Boss")")->LevelType, LevelType::Default);
  EXPECT_THROW(SimpleLevel(R"("size_ox": 1)"), QVNotFoundValueException);
}

}  // namespace
}  // namespace lumora
