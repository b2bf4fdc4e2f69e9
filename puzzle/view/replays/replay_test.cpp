#include <gmock/gmock.h>
#include <unistd.h>

#include "base/files.h"
#include "base/log_recorder.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/features/boosters/pre_game_boosters.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/pieces/testing.h"
#include "puzzle/play/game.h"
#include "puzzle/view/replays/replay_controller.h"

namespace lumora {
namespace {

class Replays : public testing::Test {
 protected:
  Replays() { SetClock(7); }
  ~Replays() override {
    std::filesystem::remove_all(folder.path);
    Device::Current().utcNow = DateTime::UtcNow;
  }

  static void SetClock(int millisecond) {  // which deals the levels
    Device::Current().utcNow = [=] { return DateTime(2026, 3, 4, 5, 6, 7, millisecond).ToUtc(); };
  }
  ReplayStorage Storage() { return {folder, world.Use<Assets>()}; }
  void Store(int seed) { Storage().AddReplay({{}, DateTime(2026, 1, 1), puzzle::GenerateTestLevel(3), seed}); }
  TestBoard Board(std::shared_ptr<puzzle::Match3Level> level = nullptr) {
    return TestBoard(std::move(level), [this](Container& scene) { scene.Bind<ReplayFolder>().Value(folder); });
  }
  static std::pair<uint64_t, int> BoardAndMoves(TestBoard& board) {
    puzzle::Match3Core& core = board.controller->GetCore();
    return {core.Fingerprint(), core.Manager<puzzle::MovesCounterManager>().MovesAmount};
  }

  World world;
  const ReplayFolder folder{testing::TempDir() + "lumora_replay_test" + std::to_string(getpid())};
  const log::Recorder log;
};

TEST_F(Replays, EveryBuiltInLevelComesToTheSameBoardWithBoostersAndBoughtMoves) {
  for (size_t level = 0; level < puzzle::TestLevels().size(); ++level) {
    SCOPED_TRACE(puzzle::TestLevels()[level].name);
    std::filesystem::remove_all(folder.path);
    SetClock(7);
    TestBoard played = Board();
    played.controller->SetLevel(static_cast<int>(level));
    const auto act = [&](std::shared_ptr<puzzle::IAction> action) {
      played.controller->ApplyAction(std::move(action));
      played.Rest();
    };
    ASSERT_TRUE(played.Rest());
    act(std::make_shared<puzzle::AddMovesAction>(5));
    act(std::make_shared<puzzle::CombinedAction>(
        puzzle::Actions{std::make_shared<puzzle::PreGameReplacePieceWithBomb>(1)}));
    act(std::make_shared<puzzle::SuperGlintVolleyActivateAction>());
    for (int move = 0; move < 3; ++move)
      act(std::make_shared<puzzle::ChipClickAction>(puzzle::GreedyPlayer(played.Board())));
    played.world.Quit();

    SetClock(500);
    TestBoard replayed = Board();
    replayed.controller->SetReplay(0);
    ASSERT_TRUE(replayed.Rest());
    EXPECT_FALSE(replayed.controller->ReplayGoesOn());
    EXPECT_EQ(BoardAndMoves(replayed), BoardAndMoves(played));
    replayed.world.Quit();
    EXPECT_EQ(Storage().Replays().size(), 1u);
  }
}

TEST_F(Replays, AnyNumberOfTapsThatShowNothingIsPlayedThrough) {
  const puzzle::Actions misses(30'000, std::make_shared<puzzle::ChipClickAction>(Vec2Int{-1, 0}));
  Storage().AddReplay({misses, DateTime(2026, 1, 1), puzzle::GenerateTestLevel(3)});
  TestBoard board = Board();
  board.controller->SetReplay(0);
  ASSERT_TRUE(board.Rest());
  EXPECT_FALSE(board.controller->ReplayGoesOn());
}

TEST_F(Replays, OneThatGoesOnAfterItsLevelHasEndedIsToldAndLetsTheLevelEnd) {
  const log::Errors errors;
  Storage().AddReplay(
      {{std::make_shared<puzzle::SetMovesAction>(0), std::make_shared<puzzle::ChipClickAction>(Vec2Int{0, 0}),
        std::make_shared<puzzle::ChipClickAction>(Vec2Int{0, 0})},
       DateTime(2026, 1, 1),
       puzzle::GenerateTestLevel(3)});
  TestBoard board = Board();
  board.controller->SetReplay(0);
  ASSERT_TRUE(board.Rest());
  ASSERT_TRUE(board.controller->LevelHasEnded());
  EXPECT_FALSE(board.controller->ReplayGoesOn());  // or the popup would never come
  EXPECT_THAT(errors, testing::Contains("The replay goes on, but its level has ended"));
}

TEST_F(Replays, NothingIsStoredOfAGameThatHasNotBegunOrIsNotThePlayers) {
  const log::Errors errors;
  TestBoard notStarted = Board(), untouched = Board(), demo = Board();
  demo.controller->isDemo = true;
  untouched.Rest();
  demo.Rest();
  demo.Tap(puzzle::GreedyPlayer(demo.Board()));
  for (TestBoard* board : {&notStarted, &untouched, &demo}) board->world.Quit();
  EXPECT_FALSE(std::filesystem::exists(folder.path));
  EXPECT_THAT(errors, testing::Not(testing::Contains(testing::HasSubstr("Recording"))));
}

TEST_F(Replays, TheLastFiveAreKeptAlsoWhenTheyAreOfOneSecond) {
  EXPECT_FALSE(Storage().GetLastReplay());
  for (int seed = 0; seed < 7; ++seed) Store(seed);
  const ReplayStorage storage = Storage();
  for (int index = 0; index < 5; ++index) EXPECT_EQ(storage.GetReplay(index)->Seed, index + 2);
  EXPECT_EQ(storage.GetLastReplay()->Seed, 6);
  EXPECT_FALSE(storage.GetReplay(5));
  EXPECT_FALSE(storage.GetReplay(-1));
  EXPECT_THAT(storage.Replays(), testing::Contains("03-04-2026 05-06-07.txt"));
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), 5 + 1);
}

TEST_F(Replays, ABrokenListIsToldAndBeginsAnew) {
  for (const char* list : {"[\"a.txt\"", "[1]", "[\"../player_profile.json\"]"}) {
    const log::Errors errors;
    WriteFile(folder.path / "replays.txt", list);
    EXPECT_THAT(Storage().Replays(), testing::IsEmpty());
    EXPECT_THAT(errors, testing::ElementsAre(testing::StartsWith("Can't deserialize replays"))) << list;
    EXPECT_FALSE(std::filesystem::exists(folder.path / "replays.txt"));
  }
}

TEST_F(Replays, ABoardDoesNotStartWithOneThatIsMissingOrDamaged) {
  Store(1);
  WriteFile(folder.path / Storage().Replays()[0], "{}");
  for (const int index : {0, 1}) {
    const log::Errors errors;
    TestBoard board = Board();
    board.controller->SetReplay(index);
    for (int frame = 0; frame < 20; ++frame) board.Step(0.1);
    EXPECT_FALSE(board.controller->startInitializeSuccessfully);
    EXPECT_THAT(errors, testing::Contains("Replays don't exists"));
  }
}

TEST_F(Replays, AControllerNeitherRecordsNorPlaysBeforeItIsTold) {
  ReplayController controller({}, Storage());
  EXPECT_THROW(controller.SaveCurrentReplay(), std::logic_error);
  EXPECT_THROW(controller.AddRecordAction(nullptr), std::logic_error);
  EXPECT_FALSE(controller.StartPlayingLast());
  EXPECT_THROW(controller.PlayNextAction(), std::logic_error);
}

}  // namespace
}  // namespace lumora
