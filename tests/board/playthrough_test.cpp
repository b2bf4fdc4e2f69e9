// Whole levels and all showcases are played on the screen, which shows what the rules say, and nothing else.
#include <gmock/gmock.h>

#include <filesystem>
#include <set>

#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "base/type_name.h"
#include "engine/widgets/controls.h"
#include "puzzle/animations/board/destruction.h"
#include "puzzle/features/boosters/pre_game_boosters.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/level/document.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/pieces/animation_factory.h"
#include "puzzle/play/game.h"
#include "puzzle/view/board/field_view.h"
#include "puzzle/view/panels/hud.h"
#include "tests/board/board_faults.h"
#include "tests/board/goal_watch.h"
#include "tests/board/heard_sounds.h"
#include "tests/board/jump_watch.h"
#include "tools/showcases/showcase.h"

namespace lumora {
namespace {

using ::testing::IsEmpty;
using Kinds = std::set<std::type_index>;  // of animations

// The game's animations, and a list of those that were asked for.
struct WatchedAnimations final : IAnimationFactory {
  void Inject(Injector& needs) override {
    needs(container);
    real.Inject(needs);
  }
  BaseAnimation* Create(const puzzle::ViewResult& result) override {
    BaseAnimation* animation = real.Create(result);
    if (animation) ran.insert(typeid(*animation));
    if (const auto* end = result.As<puzzle::DestroyChipResult>()) NoteWayToGo(end->Slot);
    return animation;
  }
  void NoteWayToGo(Vec2Int cell) {
    const auto field = std::static_pointer_cast<Match3FieldMediator>(container->Get<IMatch3FieldMediator>());
    const Ref<ChipViewContainer> chip = field->GetSlotViewBySlot(cell)->Chip;
    for (const auto make : AllPieces().waysToGo) {
      const std::shared_ptr<IDestroySubAnimation> way = make(*container);
      if (chip && way->CanApplyAnimationToChipView(*chip)) return void(ran.insert(typeid(*way)));
    }
  }

  static void Bind(Container& scene) {
    scene.Bind<IAnimationFactory>().To<WatchedAnimations>().Single();
    scene.Bind<IAudioManager>().To<HeardSounds>().Single();
  }
  static const Kinds& RanOn(TestBoard& board) {
    return static_cast<WatchedAnimations&>(*board.container->Get<IAnimationFactory>()).ran;
  }

  std::shared_ptr<Container> container;
  AnimationFactory real;
  Kinds ran;
};

// Fails a run of all tests in which an animation had nothing to show, or a sound was never played. They run in parts
// side by side: each notes what it has seen, and "board_whole" (CMakeLists.txt) looks at the notes of all.
struct EveryAnimationRuns final : ::testing::Environment {
  void TearDown() override {
    const ::testing::UnitTest& tests = *::testing::UnitTest::GetInstance();
    const std::filesystem::path notes = "artifacts/board";
    if (const char* const part = std::getenv("GTEST_SHARD_INDEX")) {
      std::filesystem::create_directories(notes);
      WriteFile(notes / part, Join(std::vector(ran.begin(), ran.end()), "\n"));
      WriteFile(notes / (part + std::string(".sounds")), Join(HeardSounds::Heard(), "\n"));
      return;
    }
    if (std::getenv("LUMORA_ALL_PARTS")) {
      for (const auto& file : std::filesystem::directory_iterator(notes)) {
        for (const std::string& name : Split(*ReadFile(file), '\n')) {
          if (file.path().extension() == ".sounds") {
            HeardSounds::Add(name);
          } else {
            ran.insert(name);
          }
        }
      }
    } else if (tests.test_to_run_count() < tests.total_test_count()) {
      return;
    }
    const auto container = Container::New();
    const auto expectRun = [](const auto& animation) {
      EXPECT_TRUE(ran.contains(typeid(animation).name()))
          << "no level or showcase shows " << TypeName(typeid(animation)) << ": each piece needs one";
    };
    for (const auto& [result, make] : AllPieces().animations) expectRun(*make(*container));
    for (const auto make : AllPieces().waysToGo) expectRun(*make(*container));
    EXPECT_THAT(HeardSounds::NeverHeard(), IsEmpty());
  }
  static inline std::set<std::string> ran;  // names of their types
};
const auto* const everyAnimationRuns = ::testing::AddGlobalTestEnvironment(new EveryAnimationRuns);

// One level on the screen, and the same without a screen for comparison.
class Table {
 public:
  explicit Table(const std::string& name, std::shared_ptr<World> world = TestBoard::WorldWithContent())
      : level(LevelOf(name)), board(TestBoard::WithContent(level, WatchedAnimations::Bind, std::move(world))) {}

  bool GoesOn() const { return !reference.IsOver() && !puzzle::Moves(reference.Board()).empty(); }
  bool IsOutOfMoves() const { return reference.GetOutcome() == puzzle::Outcome::OutOfMoves; }
  void TapGreedily() { board.Tap(puzzle::GreedyPlayer(reference)); }
  // As who buys one more move, and doesn't wait until the field has its size back.
  void PlayOn() {
    board.controller->ApplyAction(std::make_shared<puzzle::AddMovesAction>(1));
    board.world.First<FieldScaler>()->ResetScale();
    if (board.Rest()) TapGreedily();
  }
  // A group or a bonus, but now and then any cell, a booster's button, or three more moves.
  void DoAnything() {
    const int choice = random.NextInt(40);
    if (choice == 0) return board.controller->ApplyAction(std::make_shared<puzzle::PreGamePlus3MovesActivateAction>());
    if (choice > 10) return board.Tap(puzzle::RandomPlayer(reference, random));
    if (choice > 5) return board.Tap({random.NextInt(level->Width()), random.NextInt(level->Height())});
    const std::vector<SuperGlintButton*> boosters = board.world.All<SuperGlintButton>();
    Button* button = boosters.at(random.NextInt(int(boosters.size())))->Owner().InChildren<Button>();
    if (button->CanInteract()) button->Click();
  }
  ::testing::AssertionResult ComesToRest() {
    if (!board.Rest()) return ::testing::AssertionFailure() << "the board stays locked";
    if (board.controller->GetCore().Fingerprint() == reference.Core().Fingerprint())
      return ::testing::AssertionSuccess();
    return ::testing::AssertionFailure() << "the screen has changed the game";
  }

 private:
  static constexpr int Seed = 7;
  static std::shared_ptr<puzzle::Match3Level> LevelOf(const std::string& name) {
    const std::string file = "content/levels/" + name + ".json";
    const auto level = puzzle::LevelSource(std::filesystem::exists(file) ? file : name).Make(Seed);
    level->UseCustomSeed = true;
    level->CustomSeed = Seed;
    return level;
  }

  std::shared_ptr<puzzle::Match3Level> level;
  puzzle::Game reference{puzzle::CopyLevel(*level), Seed};
  puzzle::Match3Random random{int(level->Name.size())};

 public:
  TestBoard board;

 private:
  Subscription actions = board.controller->ActionTaken.On([this](const auto& action) { reference.Do(*action); });
};

struct OnTheScreen : ::testing::Test {
  ~OnTheScreen() override { EXPECT_THAT(errors, IsEmpty()); }

  static void NoteWhatRan(TestBoard& board) {
    for (const std::type_index kind : WatchedAnimations::RanOn(board)) EveryAnimationRuns::ran.insert(kind.name());
  }

  std::vector<std::string> errors;
  Subscription listening = log::OnMainThread([this](const log::Line& line) {
    const bool hasNoMoveOrCell = line.text.starts_with("Cant reshuffle") || line.text.starts_with("Didn't find place");
    if (line.level >= log::Level::Error && !hasNoMoveOrCell) errors.push_back(line.text);
  });
};

// --- levels

constexpr int MostActions = 50;  // some built-in levels never end

struct Playthrough : OnTheScreen, ::testing::WithParamInterface<std::string> {
  ~Playthrough() override {
    const bool isBuiltIn = !GetParam().starts_with("level_");  // their pieces count where they stand
    if (!isBuiltIn) {
      EXPECT_THAT(goals.faults, IsEmpty());
    }
  }
  Table table{GetParam()};
  BoardFaults faults{table.board};
  GoalWatch goals{table.board};
};

TEST_P(Playthrough, OfAPlayerWhoWatchesEveryMoveToItsEnd) {
  const JumpWatch jumps(table.board);
  for (int taps = 0;; ++taps) {
    SCOPED_TRACE("after " + std::to_string(taps) + " taps");
    ASSERT_TRUE(table.ComesToRest());
    ASSERT_THAT(faults.AtRest(), IsEmpty());
    for (int frame = 0; frame < 10; ++frame) table.board.Step();  // what sets off at last; later frames are long
    ASSERT_THAT(faults.AfterAllEffects(), IsEmpty());
    if (!table.GoesOn() || taps == MostActions) break;
    table.TapGreedily();
  }
  EXPECT_THAT(jumps.faults, IsEmpty());
  NoteWhatRan(table.board);
}

TEST_P(Playthrough, OfAHastyPlayerWhoPressesEverything) {
  for (int actions = 0;; ++actions) {
    SCOPED_TRACE("after " + std::to_string(actions) + " actions");
    ASSERT_TRUE(table.ComesToRest());
    ASSERT_THAT(faults.AtRest(), IsEmpty());
    if (!table.GoesOn() || actions == MostActions) break;
    table.DoAnything();
  }
  EXPECT_THAT(faults.AfterAllEffects(), IsEmpty());
  NoteWhatRan(table.board);
}

TEST_P(Playthrough, OfAPlayerWhoPlaysOnWhenTheMovesAreOver) {
  ASSERT_TRUE(table.ComesToRest());
  table.board.controller->ApplyAction(std::make_shared<puzzle::SetMovesAction>(0));
  for (int offers = 0; offers < 12; ++offers) {
    SCOPED_TRACE("after " + std::to_string(offers) + " offers");
    table.PlayOn();
    ASSERT_TRUE(table.ComesToRest());
    ASSERT_THAT(faults.AtRest(), IsEmpty());
    ASSERT_THAT(faults.AfterAllEffects(), IsEmpty());
    if (!table.IsOutOfMoves()) break;
  }
}

std::vector<std::string> LevelNames() {
  std::vector<std::string> names;
  for (const puzzle::TestLevel& level : puzzle::TestLevels()) names.emplace_back(level.name);
  for (const std::filesystem::path& file : puzzle::LevelsOfGame()) names.push_back(file.stem());
  return names;
}
const auto itsName = [](const auto& test) { return test.param; };
INSTANTIATE_TEST_SUITE_P(Board, Playthrough, ::testing::ValuesIn(LevelNames()), itsName);

// It ends at several moments of each animation, in the first level that has it, and the world runs on.
struct HastyGame : OnTheScreen, ::testing::WithParamInterface<void (TestBoard::*)()> {};

TEST_P(HastyGame, CanEndDuringAnyAnimation) {
  constexpr int Moments[] = {1, 10, 35, 80};  // frames into it
  std::map<std::type_index, size_t> cuts;
  const auto isToBeCut = [&](const std::type_index kind) { return cuts[kind] < std::size(Moments); };
  const auto world = TestBoard::WorldWithContent();
  for (const std::string& level : LevelNames()) {
    for (bool isPlayedThrough = false; !isPlayedThrough;) {
      Table table(level, world);
      const Kinds& ran = WatchedAnimations::RanOn(table.board);
      for (int actions = 0; !isPlayedThrough && std::ranges::none_of(ran, isToBeCut);) {
        if (table.board.controller->CoreIsBusy()) {
          table.board.Step();
        } else if (table.GoesOn() && actions++ < MostActions) {
          table.DoAnything();
        } else {
          isPlayedThrough = true;
        }
      }
      const auto kind = std::ranges::find_if(ran, isToBeCut);
      const int frames = isPlayedThrough ? 0 : Moments[cuts[*kind]++];
      SCOPED_TRACE(level + (isPlayedThrough ? " at its end" : std::string(" during ") + kind->name()));
      for (int frame = 0; frame < frames; ++frame) table.board.Step();
      const Ref scene = table.board.controller->Owner().Parent();
      (table.board.*GetParam())();
      for (int frame = 0; frame < 50; ++frame) table.board.Step(0.1);
      ASSERT_THAT(errors, IsEmpty());
      if (scene) {
        ASSERT_THAT(scene->FindChild("Field")->All<IPoolable>(), IsEmpty()) << "something is left on the stage";
        world->DestroyNow(*scene);
      }
      ASSERT_THAT(world->All<Component>(), IsEmpty());
    }
  }
}
INSTANTIATE_TEST_SUITE_P(Board, HastyGame, ::testing::Values(&TestBoard::Leave, &TestBoard::End));

// --- showcases

struct ShowcasePlaythrough : OnTheScreen, ::testing::WithParamInterface<std::string> {};

TEST_P(ShowcasePlaythrough, LeavesTheBoardThatTheRulesHold) {
  const Showcase& showcase = FindShowcase(GetParam());
  Show show(showcase, WatchedAnimations::Bind);
  BoardFaults faults(show.board);
  GoalWatch goals(show.board);
  JumpWatch jumps(show.board);
  show.Play();
  EXPECT_THAT(goals.faults, IsEmpty());
  EXPECT_THAT(jumps.faults, IsEmpty());
  NoteWhatRan(show.board);
  if (showcase.isOnlyShown) return;
  EXPECT_THAT(faults.AfterAllEffects(), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Board, ShowcasePlaythrough, ::testing::ValuesIn(ShowcaseNames()), itsName);

}  // namespace
}  // namespace lumora
