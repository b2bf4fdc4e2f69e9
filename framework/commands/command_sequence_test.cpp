/*
 * Runs sequences against small coroutine commands that write their names into a journal, then
 * compares that journal with the expected order. The fixture binds a container under its own id
 * and a processor that sits on an object of a world, so commands that wait go on only while a test
 * steps that world. A test binds its commands first, then makes the sequence from the container
 * and runs it for a fixed number of frames. Failures and the end of a sequence land in the same
 * journal through listeners, which shows their place among the commands.
 */
#include "framework/commands/command_sequence.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log_recorder.h"
#include "engine/objects/world.h"
#include "framework/commands/install_scriptable_object_command.h"
#include "framework/placeholders/asset_placeholders.h"

namespace lumora {
namespace {

using testing::ElementsAre;

// Shared by the steps and the listeners of all tests here, so the fixture empties it before each
// test.
std::vector<std::string> journal;

// Writes its name down, waits one frame and ends as the test says.
template <char Name, int Place = 0>
struct Step : BaseCommand {
  int Order() const override { return Place; }
  std::string Description() const override { return {Name}; }
  Routine Execute() override {
    journal.push_back(Description());
    co_await NextFrame();
    // This leaves the coroutine without firing either event, so the sequence has to learn of the
    // failure from the routine itself. 'F' below takes the other way and reports through the
    // event.
    if (Name == 'X') throw std::runtime_error("broken");
    if (Name == 'F') {
      FireOnFailEvent(std::runtime_error("failed"));
    } else {
      FireOnCompleteEvent();
    }
  }
};

class Commands : public testing::Test {
 protected:
  Commands() {
    journal.clear();
    // Commands that bind others while they run ask for the container under this id.
    project->Bind<Container>("ProjectContainer").Instance(project->Unowned());
    auto& host = world.Create("AsyncProcessor").Add<AsyncProcessor>();
    // The pointer has an empty owner and so never deletes the processor, which belongs to the
    // world's object.
    project->Bind<IAsyncProcessor>().Instance({std::shared_ptr<void>(), &host});
    log::SetPrinting(false);
  }
  ~Commands() override { log::SetPrinting(true); }

  template <class Sequence>
  std::shared_ptr<Sequence> Make() {
    auto sequence = project->Make<Sequence>();
    // Added before a test adds its own listeners, so "end" and the texts of failures are in the
    // journal of every sequence made here.
    sequence->OnSequenceCompleted.On([] { journal.push_back("end"); }).Forever();
    sequence->OnCommandFailed.On([](auto& error) { journal.push_back(error.what()); }).Forever();
    return sequence;
  }
  void Run(CommandSequence& sequence) {
    sequence.ExecuteCommands();
    // That is 0.6 seconds in 30 frames: enough for a handful of steps that wait one frame each,
    // and far below the 30 seconds after which a running command is named.
    for (int i = 0; i < 30; ++i) world.Step(0.02);
  }
  template <class C, class Sequence = PreloaderCommandSequence>
  void Bind() {
    project->Bind<ICommand>().To<C>().template Into<Sequence>();
  }
  // Declared before the container and therefore destroyed after it, so the unowned pointer to the
  // processor does not outlive its target while the container is torn down.
  World world;
  std::shared_ptr<Container> project = Container::New();
};

// A and b share order 0, so their names decide; C follows with 1 and R with 100. R is bound to no
// sequence and still runs here, while L belongs to the loading sequence and stays out.
TEST_F(Commands, RunByOrderThenByName) {
  Bind<Step<'C', 1>>();
  Bind<Step<'b'>>();
  Bind<Step<'L'>, LoadingCommandSequence>();
  project->Bind<ICommand>().To<Step<'R', 100>>();
  Bind<Step<'A'>>();
  Run(*Make<PreloaderCommandSequence>());
  EXPECT_THAT(journal, ElementsAre("A", "b", "C", "R", "end"));
}

// Covers both ways to fail: F fires the event, X throws. Each is reported once and the next
// command starts after it.
TEST_F(Commands, GoOnAfterAFailure) {
  Bind<Step<'F'>>();
  Bind<Step<'G'>>();
  Bind<Step<'X'>>();
  Bind<Step<'Y'>>();
  Run(*Make<PreloaderCommandSequence>());
  EXPECT_THAT(journal, ElementsAre("F", "failed", "G", "X", "broken", "Y", "end"));
}

TEST_F(Commands, GoOnWhateverTheirListenersDo) {
  Bind<Step<'F'>>();
  Bind<Step<'G'>>();
  const auto sequence = Make<PreloaderCommandSequence>();
  // Takes any arguments, so one lambda fits all four events.
  const auto complain = [](auto&...) { throw std::runtime_error("not now"); };
  sequence->OnCommandStarted.On(complain).Forever();
  sequence->OnCommandCompleted.On(complain).Forever();
  sequence->OnCommandFailed.On(complain).Forever();
  sequence->OnSequenceCompleted.On(complain).Forever();
  std::vector<std::string> told;
  const Subscription listening = log::OnMainThread([&](const log::Line& line) { told.push_back(line.text); });
  Run(*sequence);
  EXPECT_THAT(journal, ElementsAre("F", "failed", "G", "end"));
  EXPECT_THAT(told, testing::Each(testing::StartsWith("Exception in On")));
  // F gives started and failed, G gives started and completed, and the sequence's end makes the
  // fifth.
  EXPECT_EQ(told.size(), 5u);
}

// The command counts as completed although its asset is missing: the journal has no failure, just
// the later command and the end. The error appears in the log alone.
TEST_F(Commands, AConfigurationThatIsMissingHoldsNobodyUp) {
  struct NoAssets : PlaceholderBaseAssetBundleAssetsManagerAsyncSync {
    void LoadAnyAsync(const std::string&, bool (*)(const Asset&), OnSuccess<std::shared_ptr<Asset>>,
                      OnFailure onFail) override {
      // Fails within the call itself, so the command's flag is already set when it begins to wait.
      Call(onFail, std::runtime_error("no such bundle"));
    }
  };
  struct Shelves : BaseInstallScriptableObjectCommand {
    std::string Name() const override { return "Shelves"; }
    std::string AssetBundlePath() const override { return "shop"; }
  };
  project->Bind<IAssetBundlesAssetsManagerAsyncSync>().To<NoAssets>();
  Bind<Shelves>();
  Bind<Step<'Z', 1>>();
  log::Errors errors;
  Run(*Make<PreloaderCommandSequence>());
  EXPECT_THAT(errors, ElementsAre("Failed to load popups config Shelves"));
  EXPECT_THAT(journal, ElementsAre("Z", "end"));
  errors.clear();
}

TEST_F(Commands, OneThatNeverEndsIsNamed) {
  struct Forgetful : BaseCommand {
    std::string Description() const override { return "Forgetful"; }
    // Returns without firing an event. The end of a routine alone does not complete a command, so
    // the sequence stays on this one.
    Routine Execute() override { co_return; }
  };
  Bind<Step<'A', -1>>();
  Bind<Forgetful>();
  log::Recorder told;
  const auto sequence = Make<PreloaderCommandSequence>();
  Run(*sequence);
  EXPECT_EQ(told.Text(), "");
  // Another 70 seconds of world time, well past the sequence's patience of 30.
  for (int i = 0; i < 700; ++i) world.Step(0.1);
  EXPECT_THAT(told.Text(), testing::ContainsRegex("Still waiting for the command .*Forgetful\n$"));
}

TEST_F(Commands, WhoWaitsForARoutineHearsOfItsEnd) {
  const auto host = project->Get<IAsyncProcessor>();
  host->Wait(
      []() -> Routine {
        co_await Seconds(0.1f);
        journal.push_back("routine");
      },
      [] { journal.push_back("over"); });
  host->ScheduleSeconds(0.05f, [] { journal.push_back("meanwhile"); });
  for (int i = 0; i < 10; ++i) world.Step(0.02);
  EXPECT_THAT(journal, ElementsAre("meanwhile", "routine", "over"));
}

TEST_F(Commands, AreTimedWhileMeasuringIsOn) {
  Bind<Step<'F'>>();
  Bind<Step<'G'>>();
  const auto countAll = [] {
    uint64_t count = 0;
    for (const auto& [path, data] : MeasureController::Measurements()) count += data.Counter;
    return count;
  };
  // The counters outlive a single test, so only the difference counts. The first run, with
  // measuring off, must add nothing.
  const uint64_t before = countAll();
  Run(*Make<PreloaderCommandSequence>());
  EXPECT_EQ(countAll(), before);

  MeasureController::IsMeasureEnabled = true;
  Run(*Make<PreloaderCommandSequence>());
  MeasureController::IsMeasureEnabled = false;
  // One measurement for the sequence and one for each of the two commands.
  EXPECT_EQ(countAll(), before + 3);
  const auto times = MeasureController::Measurements();
  EXPECT_TRUE(times.contains("CommandSequence Execution"));
  EXPECT_TRUE(times.contains("CommandSequence Execution / Command: F"));
  // F's timer has to end although F failed; otherwise G's path would be nested below F's.
  EXPECT_TRUE(times.contains("CommandSequence Execution / Command: G")) << "not within the one that failed";
}

// The world is never stepped, so the end must be told within ExecuteCommands itself.
TEST_F(Commands, AnEmptySequenceIsOverAtOnce) {
  Make<PreloaderCommandSequence>()->ExecuteCommands();
  EXPECT_THAT(journal, ElementsAre("end"));
}

TEST_F(Commands, EmptyEntriesAreSkipped) {
  // Made without the fixture's Make, so nobody listens for the end and the journal holds just "A".
  // The total of 3 includes the empty entries.
  auto sequence = std::make_shared<CommandSequence>();
  sequence->Installer({nullptr, std::make_shared<Step<'A'>>(), nullptr}, project->Get<IAsyncProcessor>());
  EXPECT_EQ(sequence->TotalCommandsCount(), 3);
  Run(*sequence);
  EXPECT_THAT(journal, ElementsAre("A"));
}

struct Installing : Step<'I', -5> {
  std::shared_ptr<Container> project;
  void Inject(Injector& needs) { needs(project, "ProjectContainer"); }
  Routine Execute() override {
    project->Bind<ICommand>().To<Step<'N', -9>>().Into<PreloaderCommandSequence>();
    project->Bind<ICommand>().To<Step<'B'>>().Into<PreloaderCommandSequence>();  // of a class that is known
    // Writes "I" and completes only after both bindings exist, so the sequence finds them when it
    // looks for new commands.
    co_await Step::Execute();
  }
};

// N has the lowest order, -9, but joins late and so runs last; B's class is already known and does
// not run twice.
TEST_F(Commands, NewOnesJoinAtTheEnd) {
  Bind<Installing>();
  Bind<Step<'B'>>();
  auto sequence = Make<PreloaderCommandSequence>();
  std::vector<int> counts;
  sequence->OnCommandCompleted.On([&](ICommand&) { counts.push_back(sequence->CurrentCommandsCount()); }).Forever();
  Run(*sequence);
  EXPECT_THAT(journal, ElementsAre("I", "B", "N", "end"));
  EXPECT_THAT(counts, ElementsAre(0, 1, 2));
  EXPECT_EQ(sequence->TotalCommandsCount(), 2);
}

struct Unmakeable : Step<'U'> {
  std::shared_ptr<ClassTable> missing;
  // The fixture binds no ClassTable, so this need cannot be met and the command cannot be made.
  void Inject(Injector& needs) { needs(missing); }
};
struct InstallingUnmakeable : Step<'I', -5> {
  std::shared_ptr<Container> project;
  void Inject(Injector& needs) { needs(project, "ProjectContainer"); }
  Routine Execute() override {
    project->Bind<ICommand>().To<Unmakeable>().Into<PreloaderCommandSequence>();
    co_await Step::Execute();
  }
};

TEST_F(Commands, GoOnWithoutANewOneThatCannotBeMade) {
  Bind<InstallingUnmakeable>();
  Bind<Step<'B'>>();
  Run(*Make<PreloaderCommandSequence>());
  EXPECT_THAT(journal, ElementsAre("I", "B", "end"));
}

TEST_F(Commands, ALoadingScreenRunsOneOffWork) {
  Bind<Step<'S'>>();  // start-up only
  Bind<Step<'L'>, LoadingCommandSequence>();
  // A ready instance bound to no sequence is taken up as well; its order of 1 puts it after L. S
  // is known before the start and belongs to the preloader, so it is left out.
  project->Bind<ICommand>().Instance(std::make_shared<Step<'O', 1>>());
  Run(*Make<LoadingCommandSequence>());
  EXPECT_THAT(journal, ElementsAre("L", "O", "end"));
}

}  // namespace
}  // namespace lumora
