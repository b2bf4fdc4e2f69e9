#include "framework/commands/command_sequence.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

using testing::ElementsAre;

std::vector<std::string> journal;

// Writes its name down, waits one frame and ends as the test says.
template <char Name, int Place = 0>
struct Step : BaseCommand {
  int Order() const override { return Place; }
  std::string Description() const override { return {Name}; }
  Routine Execute() override {
    journal.push_back(Description());
    co_await NextFrame();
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
    project->Bind<Container>("ProjectContainer").Instance(project->Unowned());
    auto& host = world.Create("AsyncProcessor").Add<AsyncProcessor>();
    project->Bind<IAsyncProcessor>().Instance({std::shared_ptr<void>(), &host});
    log::SetPrinting(false);
  }
  ~Commands() override { log::SetPrinting(true); }

  template <class Sequence>
  std::shared_ptr<Sequence> Make() {
    auto sequence = project->Make<Sequence>();
    sequence->OnSequenceCompleted.On([] { journal.push_back("end"); }).Forever();
    sequence->OnCommandFailed.On([](auto& error) { journal.push_back(error.what()); }).Forever();
    return sequence;
  }
  void Run(CommandSequence& sequence) {
    sequence.ExecuteCommands();
    for (int i = 0; i < 30; ++i) world.Step(0.02);
  }
  template <class C, class Sequence = PreloaderCommandSequence>
  void Bind() {
    project->Bind<ICommand>().To<C>().template Into<Sequence>();
  }
  World world;
  std::shared_ptr<Container> project = Container::New();
};

TEST_F(Commands, RunByOrderThenByName) {
  Bind<Step<'C', 1>>();
  Bind<Step<'b'>>();
  Bind<Step<'L'>, LoadingCommandSequence>();
  project->Bind<ICommand>().To<Step<'R', 100>>();
  Bind<Step<'A'>>();
  Run(*Make<PreloaderCommandSequence>());
  EXPECT_THAT(journal, ElementsAre("A", "b", "C", "R", "end"));
}

TEST_F(Commands, GoOnAfterAFailure) {
  Bind<Step<'F'>>();
  Bind<Step<'G'>>();
  Bind<Step<'X'>>();
  Bind<Step<'Y'>>();
  Run(*Make<PreloaderCommandSequence>());
  EXPECT_THAT(journal, ElementsAre("F", "failed", "G", "X", "broken", "Y", "end"));
}

TEST_F(Commands, AreTimedWhileMeasuringIsOn) {
  Bind<Step<'F'>>();
  Bind<Step<'G'>>();
  const size_t before = MeasureController::Measurements().size();
  Run(*Make<PreloaderCommandSequence>());
  EXPECT_EQ(MeasureController::Measurements().size(), before);

  MeasureController::IsMeasureEnabled = true;
  Run(*Make<PreloaderCommandSequence>());
  MeasureController::IsMeasureEnabled = false;
  const auto times = MeasureController::Measurements();
  EXPECT_EQ(times.size(), before + 3);
  EXPECT_TRUE(times.contains("CommandSequence Execution"));
  EXPECT_TRUE(times.contains("CommandSequence Execution / Command: F"));
  EXPECT_TRUE(times.contains("CommandSequence Execution / Command: G")) << "not within the one that failed";
}

TEST_F(Commands, AnEmptySequenceIsOverAtOnce) {
  Make<PreloaderCommandSequence>()->ExecuteCommands();
  EXPECT_THAT(journal, ElementsAre("end"));
}

TEST_F(Commands, EmptyEntriesAreSkipped) {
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
    co_await Step::Execute();
  }
};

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
  project->Bind<ICommand>().Instance(std::make_shared<Step<'O', 1>>());
  Run(*Make<LoadingCommandSequence>());
  EXPECT_THAT(journal, ElementsAre("L", "O", "end"));
}

}  // namespace
}  // namespace lumora
