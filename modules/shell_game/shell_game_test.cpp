/*
 * Plays whole games in a small scene, with the real module and content written as JSON in this
 * file. The fixture Table loads the scene, catches the mini-game from its signal and collects the
 * outcomes it tells. Tests then step the world's clock, tap at the places where chests are seen
 * and look at states, counts and marks. Three further tables change the configuration or the
 * settings: one too long for its room, one that cannot be played, and one that ignores the
 * configuration. Chests are mixed by chance, so tests choose them by what they hold and not by
 * place.
 */
#include <gmock/gmock.h>

#include <set>

#include "engine/assets/content.h"
#include "engine/draw/drawing.h"
#include "engine/objects/scenes.h"
#include "modules/shell_game/chest.h"
#include "modules/shell_game/scene_views.h"
#include "modules/shell_game/score_views.h"
#include "modules/testing.h"

namespace lumora {

ModuleLibrary HudModule();
ModuleLibrary ShellGameModule();

namespace shell_game {
namespace {

using testing::Each, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

// The built-in game here has two chests, one reward and one swap, so that it can be told from the
// configured one by its number of chests. The chest offsets of 2 are what Cells divides by, and
// the delays of 1 and 2 seconds are what the step counts in the tests are measured against.
constexpr const char* Settings = R"({"class": "GameSettingsInstaller",
  "GameController": {"DelayAfterWin": 1, "DelayAfterLoose": 2},
  "ShellGame": {"ChestTemplate": "Chest", "CharTemplate": "Host", "ShellGameEntity": {"ChestRows": 1, "ChestColumns": 2,
    "ChestWithRewards": 1, "MissesAmount": 1, "SwapsAmount": 1, "SwapDelay": 0.1, "SwapDuration": 0.1}},
  "Board": {"ChestRowOffset": 2, "ChestColumnOffset": 2, "RoomForRows": 3}, "RewardsManager": {"ShowDuration": 0.5},
  "ShuffleAnimation": {"AnimationCurve": [[0, 0], [0.5, 1], [1, 0]], "Magnitude": 0.5},
  "RewardFlyAnimation": {"FlyDuration": 0.5}, "ToggleableGroup": {"CheckMarkTemplate": "Mark", "CrossTemplate": "Mark"}})";

// The camera looks straight down, so the table's rows show above each other.
constexpr const char* Scene = R"({"installers": [{"class": "ShellGameInstaller", "settings": "Settings"}], "children": [
  {"name": "Main Camera", "rotation": [90, 0, 0], "components": [
    {"class": "Camera", "isMain": true}, {"class": "MainCamera", "camera": "Main Camera", "sight": [8, 8]}]},
  {"name": "Found", "components": [{"class": "CheckMarkGroup"}, {"class": "RewardFlyAnimation"}]},
  {"name": "Missed", "rect": {"size": [10, 10]}, "components": [{"class": "MissGroup"}, {"class": "RowLayout"}]},
  {"name": "Host", "components": [{"class": "CharacterHolder"}, {"class": "StartsWhenReady"}]},
  {"name": "Again", "components": [{"class": "Button"}, {"class": "RestartButton", "button": "Again"}]},
  {"name": "End", "components": [{"class": "GameFinishView", "VictoryContainer": "End/Won", "FailureContainer": "End/Lost",
    "ConfirmButton": "End/Ok"}], "children": [{"name": "Won"}, {"name": "Lost"},
      {"name": "Ok", "components": [{"class": "Button"}]}]},
  {"name": "Popups", "components": [{"class": "Canvas"}], "children": [
    {"name": "News", "active": false, "rect": {"anchors": [0, 0, 1, 1]}, "components": [{"class": "Image"}]}]},
  {"name": "Debug", "components": [{"class": "Text"}, {"class": "DebugInfo", "text": "Debug"}]}]})";

// A box of size 1 on cells 2 apart leaves gaps, so a tap on the middle of one chest cannot hit its
// neighbour.
constexpr const char* ChestLook = R"({"components": [
    {"class": "Chest", "animator": "", "RewardObject": "", "collider": ""}, {"class": "BoxCollider", "size": [1, 1, 1]},
    {"class": "RewardSceneObject", "model": "Prize"}, {"class": "Animator", "controller": "Lid"}],
  "children": [{"name": "Prize"}]})";

// The states named in "label" report their end through OnStateCompleteBehaviour, so the lengths
// here set how long the game waits for a lid: 0.1 seconds to close, 0.3 after a click. A clicked
// chest ends in Opened, which has no way out.
constexpr const char* Lid = R"({"class": "AnimatorController", "parameters": {"has_reward": false,
    "open_chest": "Trigger", "close_chest": "Trigger", "click_chest_with_prize": "Trigger", "click_empty_chest": "Trigger"},
  "layers": [{"name": "Lid", "start": "Closed", "states": {"Closed": {}, "Shown": {}, "Opened": {},
      "chest_closed": {"length": 0.1, "behaviours": [{"class": "OnStateCompleteBehaviour", "label": "chest_closed"}]},
      "click_chest_with_prize": {"length": 0.3, "behaviours": [{"class": "OnStateCompleteBehaviour",
                                                                "label": "click_chest_with_prize"}]},
      "click_empty_chest": {"length": 0.3, "behaviours": [{"class": "OnStateCompleteBehaviour",
                                                           "label": "click_empty_chest"}]}},
    "transitions": [
      {"from": "Closed", "to": "Shown", "when": ["open_chest"]}, {"from": "Shown", "to": "chest_closed", "when": ["close_chest"]},
      {"from": "chest_closed", "to": "Closed"},
      {"from": "Closed", "to": "click_chest_with_prize", "when": ["click_chest_with_prize"]},
      {"from": "Closed", "to": "click_empty_chest", "when": ["click_empty_chest"]},
      {"from": "click_chest_with_prize", "to": "Opened"}, {"from": "click_empty_chest", "to": "Opened"}]}]})";

constexpr const char* Host = R"({"components": [{"class": "Animator", "controller": "Moods"}]})";
// The transitions name no state to come from, so the host can go from a sigh straight to a cheer,
// as one test needs.
constexpr const char* Moods = R"({"class": "AnimatorController",
  "parameters": {"select_chest_with_reward": "Trigger", "select_empty_chest": "Trigger"}, "layers": [{"name": "Mood",
    "start": "Calm", "states": {"Calm": {}, "Cheer": {}, "Sigh": {}}, "transitions": [
      {"to": "Cheer", "when": ["select_chest_with_reward"]}, {"to": "Sigh", "when": ["select_empty_chest"]}]}]})";
// Its width of 8 is chosen against the 10 of "Missed": one mark fits, two need 16 and make the
// group shrink.
constexpr const char* Mark =
    R"({"rect": {"size": [8, 8]}, "components": [{"class": "ToggleableItem", "fill": "Fill"}], "children": [{"name": "Fill"}]})";

// Starts the mini-game when it says that it is ready, knowing it by its interface only. The scene
// names it by class like the module's components, so the fixture has to supply it in a library of
// its own.
struct StartsWhenReady : Component {
  void Inject(Injector& needs) override { needs(miniGame); }
  void Describe(Fields&) override {}
  void Created() override {
    Keep(miniGame->ReadyToStart.On([this] { miniGame->StartGame(); }));
  }
  std::shared_ptr<IMiniGame> miniGame;
};

// Three rows of three chests, two of them with a reward; the second miss ends it. One swap follows the other at once.
constexpr const char* Configured = R"({"chest_rows": 3, "chest_columns": 3, "chest_with_rewards": 2, "misses_amount": 2,
                                       "swaps_amount": 20, "swap_delay": 0.001, "swap_duration": 0.13})";

// Loads the scene once for each test and offers the moves of a player. The world runs on steps of
// a given length, so waiting costs game time and no real time.
class Table : public testing::Test {
 protected:
  explicit Table(const char* configured = Configured, const std::string& settings = Settings)
      : game({CustomRandomModule(), HudModule(), ShellGameModule(), Library<StartsWhenReady>("Tests")},
             {{"Settings.json", settings},
              {"scenes/ShellGame.json", Scene},
              {"Chest.json", ChestLook},
              {"Lid.json", Lid},
              {"Host.json", Host},
              {"Moods.json", Moods},
              {"Mark.json", Mark}},
             Json::Object({{"minigames", Json::Object({{"shell_game", Json::Parse(configured)}})}})) {
    InitSdk();
    AddEngineContent(game.world.Use<Assets>());
    // A square of 800 pixels for a sight of 8 by 8 makes 100 pixels to a world unit.
    game.world.Use<Drawing>().SetScreenSize({800, 800});
    // Subscribed before the scene is loaded, as the signal comes while it starts up.
    initialized = game.project.Get<SignalBus>()->On<MiniGameInitializedSignal>([this](const auto& signal) {
      miniGame = signal.MiniGame;
      finished = miniGame->Finished.On([this](const MiniGameInfo& info, bool won) {
        // Outcomes are strung together, so one that is told twice shows as two words.
        outcomes += won ? "won " : info->WasClose ? "nearly won " : "lost ";
      });
    });
    game.world.Use<Scenes>().Load("ShellGame");
    game.Steps(3);
    // Without a mini-game the tests would work on a null pointer; the collected errors say why
    // there is none.
    if (!miniGame) throw std::logic_error(testing::PrintToString(game.errors));
  }
  // The module binds IMiniGame to its GameController, so the cast holds for any game caught here.
  GameController& Controller() { return static_cast<GameController&>(*miniGame); }
  std::vector<Chest*> Chests() { return game.world.All<Chest>(); }
  // Opened chests are passed over, so picking twice of a kind takes two different chests. It
  // throws when no closed one is left.
  Chest& ChestWith(bool reward) {
    for (Chest* chest : Chests())
      if (!chest->IsOpened() && chest->HasReward() == reward) return *chest;
    throw std::logic_error("there is none");
  }
  // Down and up fall into the same frame, and three steps give the game time to take the tap in.
  void Tap(Vec2 screen) {
    auto& input = game.world.Use<Input>();
    input.TouchDown(0, screen);
    input.TouchUp(0, screen);
    game.Steps(3);
  }
  // Goes through the camera, so it also proves that the chest is seen where it stands.
  void Tap(const Chest& chest) { Tap(MainCamera::Instance()->Camera().WorldToScreen(chest.Position())); }
  void Pick(bool reward) { Tap(ChestWith(reward)); }
  // Gives up after 20 seconds of game time. The state is looked at before the first step, so a
  // state already reached returns at once.
  bool WaitFor(State state, double frame = 0.02) {
    for (double time = 0; time < 20 && Controller().State() != state; time += frame) game.world.Step(frame);
    return Controller().State() == state;
  }
  // A failed ASSERT leaves only this helper, and the test that called it goes on.
  void Begin() {
    miniGame->StartGame();
    ASSERT_TRUE(WaitFor(State::WaitForInput));
  }
  // Counts the items below the named object, so it sees what the player sees and not what the game
  // counts.
  int Filled(const char* group) {
    int count = 0;
    for (const ToggleableItem* item : game.world.Find(group)->All<ToggleableItem>()) count += item->IsFilled();
    return count;
  }
  // The places of the chests, as "column,row" from the middle.
  std::set<std::pair<int, int>> Cells() {
    std::set<std::pair<int, int>> cells;
    for (const Chest* chest : Chests()) {
      const Vec3 place = chest->Position() / 2;
      // The place has to be whole after the division, so a chest left a little beside its cell is
      // found out here.
      EXPECT_EQ(place, Vec3(std::round(place.x), 0, std::round(place.z)));
      // Two chests on one cell make one entry, so the set then has fewer cells than the grid it is
      // compared with.
      cells.emplace(place.x, place.z);
    }
    return cells;
  }

  TestProject game;
  std::shared_ptr<IMiniGame> miniGame;
  Subscription initialized, finished;
  std::string outcomes;
};

// Goes through a whole won game. RewardsCount is what is still to be found, so it falls from 2 to
// 0. Taps made while the rewards are shown or after the last one is found must change nothing.
TEST_F(Table, IsWonByFindingAllRewards) {
  miniGame->StartGame();
  game.Steps(5);
  EXPECT_EQ(Controller().State(), State::ShowRewards);
  Pick(true);
  EXPECT_EQ(Controller().RewardsCount(), 2) << "not yet";
  ASSERT_TRUE(WaitFor(State::WaitForInput));

  // A corner of the screen, almost 4 units from the middle both ways, while the outermost chests
  // end at 2.5.
  Tap(Vec2(2, 2));
  Pick(true);
  EXPECT_EQ(Controller().RewardsCount(), 1);
  Pick(false);
  Pick(true);
  EXPECT_EQ(Filled("Missed"), 1);
  EXPECT_EQ(Filled("Found"), 0) << "they still fly";
  Pick(false);
  EXPECT_EQ(Controller().LivesCount(), 1) << "it is over";

  ASSERT_TRUE(WaitFor(State::Finished));
  EXPECT_TRUE(Controller().HasWon());
  // Steps of 0.02 seconds make this 0.8: longer than the flights of 0.5, shorter than
  // DelayAfterWin of 1. The 20 steps after it bring 1.2, and the outcome must have been told.
  game.Steps(40);
  EXPECT_EQ(Filled("Found"), 2);
  EXPECT_EQ(outcomes, "");
  game.Steps(20);
  EXPECT_EQ(outcomes, "won ");
  EXPECT_EQ(game.world.Find("Debug")->Get<Text>()->text, "Lives: 1/2\nRewards: 0/2\nState: Finished");
  EXPECT_THAT(game.errors, IsEmpty());
}

// One reward is found between two misses, so the outcome counts as close. Without a find the same
// loss is plain "lost", as the test of ending by hand shows.
TEST_F(Table, IsLostWithTheLastMiss) {
  Begin();
  Pick(false);
  game.Steps(20);
  EXPECT_TRUE(game.world.Find("Host")->InChildren<Animator>()->State().Is("Sigh"));
  Pick(true);
  game.Steps(20);
  EXPECT_TRUE(game.world.Find("Host")->InChildren<Animator>()->State().Is("Cheer"));
  Pick(false);
  ASSERT_TRUE(WaitFor(State::Finished));
  // 95 steps of 0.02 make 1.9 seconds, just short of DelayAfterLoose, and ten more make 2.1.
  game.Steps(95);
  EXPECT_EQ(outcomes, "");
  game.Steps(10);
  EXPECT_EQ(outcomes, "nearly won ");
  EXPECT_EQ(Filled("Missed"), 2);
  EXPECT_FLOAT_EQ(game.world.Find("Missed")->LocalScale().x, 10.0f / 16) << "both fit into its width";
}

// The popup's image is stretched over the whole canvas and so covers every chest.
TEST_F(Table, LeavesTapsOnAPopupToThat) {
  Begin();
  Object& news = *game.world.Find("Popups")->FindChild("News");
  news.SetActive(true);
  Pick(false);
  EXPECT_EQ(Controller().LivesCount(), 2);
  news.SetActive(false);
  game.Steps(35);
  Pick(false);
  // Had the covered tap been taken after all, even late, no life would be left here.
  EXPECT_EQ(Controller().LivesCount(), 1);
}

// A swap between neighbours takes 0.13 seconds, which is no multiple of these frames: at 0.1 it
// ends in the second one, 0.07 late. Twenty swaps would add up such errors if a chest were left
// where its last frame put it.
TEST_F(Table, KeepsItsChestsOnTheirCellsAtAnyFrameRate) {
  std::set<std::pair<int, int>> grid;
  for (int x = -1; x <= 1; ++x)
    for (int z = -1; z <= 1; ++z) grid.emplace(x, z);
  for (const double frame : {0.003, 1.0 / 60, 0.037, 0.1}) {
    miniGame->StartGame();
    game.world.Step(frame);
    EXPECT_EQ(Cells(), grid);
    // Waiting for the shuffle first makes sure that the next wait ends after the swaps and not
    // before them.
    ASSERT_TRUE(WaitFor(State::Shuffle, frame));
    ASSERT_TRUE(WaitFor(State::WaitForInput, frame));
    EXPECT_EQ(Cells(), grid) << frame;
  }
}

// Played twelve times, as which chests are swapped is a matter of chance.
TEST_F(Table, SwapsARewardFirstAndPassesOnBothSides) {
  for (int round = 0; round < 12; ++round) {
    miniGame->StartGame();
    game.world.Step(0.02);
    std::map<Chest*, Vec3> before;
    for (Chest* chest : Chests()) before[chest] = chest->Position();
    ASSERT_TRUE(WaitFor(State::Shuffle));
    // Four steps are 0.08 seconds, so the first swap of 0.13 is still under way and no second one
    // has begun.
    game.Steps(4);
    std::vector<Chest*> moved;
    for (const auto& [chest, place] : before)
      if (chest->Position() != place) moved.push_back(chest);
    // An ASSERT, as the lines below need both entries.
    ASSERT_EQ(moved.size(), 2u);
    EXPECT_TRUE(moved[0]->HasReward() || moved[1]->HasReward());
    // Always opposite each other, seen from the middle between their cells.
    const Vec3 sum = moved[0]->Position() + moved[1]->Position() - before[moved[0]] - before[moved[1]];
    // Chests from 0 and 2 that are at (0.5, 0, 0.25) and (1.5, 0, -0.25) add up to 2 as before,
    // which leaves nothing. If both passed on the same side, 0.5 would remain.
    EXPECT_LT(sum.Length(), 0.001f);
    ASSERT_TRUE(WaitFor(State::WaitForInput));
  }
}

// Restarts twice: with a reward in flight, and in the delay between the end of a game and its
// outcome.
TEST_F(Table, ARestartForgetsPicksFlightsAndTheOutcome) {
  Begin();
  Pick(true);
  game.world.Find("Again")->Get<Button>()->Click();
  // 0.8 seconds, enough for the flight of 0.5 to have filled a mark if it had not been dropped.
  // Nine chests mean that the old ones are gone.
  game.Steps(40);
  EXPECT_EQ(Chests().size(), 9u);
  EXPECT_EQ(Filled("Found") + Filled("Missed"), 0);
  EXPECT_EQ(Controller().RewardsCount(), 2);

  ASSERT_TRUE(WaitFor(State::WaitForInput));
  Pick(false);
  Pick(false);
  ASSERT_TRUE(WaitFor(State::Finished));
  Controller().Restart();
  // 2.8 seconds, beyond the delay of 2 after which the lost game would have told its outcome.
  game.Steps(140);
  EXPECT_EQ(outcomes, "");
  EXPECT_TRUE(WaitFor(State::WaitForInput));
  EXPECT_THAT(game.errors, IsEmpty());
}

// Show is called by the test itself while the game is still on, with nothing found, so it shows
// the side of failure.
TEST_F(Table, CanBeEndedByHandButNotByAnHastyTap) {
  Begin();
  auto& view = *game.world.Find("End")->Get<GameFinishView>();
  const Object& won = *view.Owner().FindChild("Won");
  Button& confirm = *view.Owner().FindChild("Ok")->Get<Button>();
  view.Show();
  EXPECT_TRUE(!won.IsActive() && view.Owner().FindChild("Lost")->IsActive());
  confirm.Click();
  // Long enough for an outcome to arrive if the first click had counted, and also to get past
  // CLICK_PREVENTION_DELAY for the next one.
  game.Steps(110);
  EXPECT_EQ(outcomes, "");
  confirm.Click();
  confirm.Click();
  game.Steps(110);
  EXPECT_EQ(outcomes, "lost ") << "once";
  Controller().Restart();
  EXPECT_FALSE(confirm.Owner().IsActive());
}

// Four rows where RoomForRows is 3, so everything is scaled by 3 / 4 = 0.75.
struct LongTable : Table {
  LongTable()
      : Table(R"({"chest_rows": 4, "chest_columns": 3, "chest_with_rewards": 1, "misses_amount": 1,
                              "swaps_amount": 3, "swap_delay": 0.1, "swap_duration": 0.2})") {}
};
TEST_F(LongTable, ShrinksSoThatAllOfItShows) {
  Begin();
  float farthest = 0;
  for (const Chest* chest : Chests()) {
    EXPECT_FLOAT_EQ(chest->Owner().WorldScale().x, 0.75f);
    farthest = std::max(farthest, chest->Position().z);
  }
  // Rows lie 2 * 0.75 = 1.5 apart, at -2.25, -0.75, 0.75 and 2.25.
  EXPECT_FLOAT_EQ(farthest, 2.25f) << "a row beside the middle lies 0.75 away from it, and the next 1.5 more";
  Pick(true);
  EXPECT_TRUE(WaitFor(State::Finished));
}

// Nine rewards in nine chests leave no empty one, which FindMistake refuses.
struct UnusableTable : Table {
  UnusableTable()
      : Table(R"({"chest_rows": 3, "chest_columns": 3, "chest_with_rewards": 9, "misses_amount": 2,
                              "swaps_amount": 5, "swap_delay": 0.1, "swap_duration": 0.2})") {}
};
// ElementsAre with one matcher also asks that the mistake is told just once and that nothing else
// went wrong.
TEST_F(UnusableTable, IsReplacedByTheBuiltInOne) {
  EXPECT_THAT(game.errors, ElementsAre(HasSubstr("cannot be played, so the built-in one is")));
  Begin();
  EXPECT_EQ(Chests().size(), 2u);
}

// Plays without anybody who would start it. Its two chests stand farther apart than rows would.
std::string OwnGame() {
  // Works on a parsed copy, so the other tables keep the plain settings.
  Json settings = Json::Parse(Settings);
  settings["GameController"]["ShouldStartOnInitialization"] = true;
  settings["GameController"]["ShouldRestartOnFinish"] = true;
  settings["ShellGame"]["UseQVRepositoryShellGameEntity"] = false;
  settings["Board"]["ChestRowOffset"] = 0.5;
  settings["Shuffler"]["ScaleDurationBasedOnDistance"] = false;
  return settings.Write();
}
// Configures nine chests as usual, so that finding two proves the configuration was passed over.
struct OwnTable : Table {
  OwnTable() : Table(Configured, OwnGame()) {}
};
TEST_F(OwnTable, IsPlayedWhateverIsConfiguredAndBeginsAnewWhenItsOutcomeIsTold) {
  ASSERT_TRUE(WaitFor(State::Shuffle));
  EXPECT_EQ(Chests().size(), 2u);
  const double start = game.world.clock.now;
  ASSERT_TRUE(WaitFor(State::WaitForInput));
  // One swap of 0.1 seconds fits within the tolerance; twice that would not.
  EXPECT_NEAR(game.world.clock.now - start, 0.1, 0.05) << "a swap takes no longer for a longer way";
  Pick(true);
  ASSERT_TRUE(WaitFor(State::Finished));
  // Nobody calls StartGame here: the game gets from Finished back to input by
  // ShouldRestartOnFinish alone.
  ASSERT_TRUE(WaitFor(State::WaitForInput));
  EXPECT_EQ(outcomes, "won ");
  // The built-in game allows a single miss, so this ends the second round, and HasWon must not
  // linger from the first.
  Pick(false);
  EXPECT_TRUE(WaitFor(State::Finished));
  EXPECT_FALSE(Controller().HasWon());
}

}  // namespace
}  // namespace shell_game
}  // namespace lumora
