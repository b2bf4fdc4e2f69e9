#include <gmock/gmock.h>

#include "modules/game_events/game_events_manager.h"
#include "modules/game_events/testing.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/content/game_events/qv_game_events.h"

namespace lumora {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

struct Fair : BaseGameEventEntity {};
struct FairMapper : IGameEventMapper<BaseGameEventEntity> {
  GameEvent Map(const QVGameEvent& event) override {
    if (event.TryGetString("eventType") != "fair") return nullptr;
    event.GetInt("stalls");
    if (isDamaged) throw FileCorruptedException("stalls/1");
    const auto fair = std::make_shared<Fair>();
    fair->Id = event.Id();
    return fair;
  }
  static inline bool isDamaged = false;
};
struct Visitor : IGameEventSubject {
  std::string GameEventType() override { return "fair"; }
  void Notify(const GameEvent& event) override { seen.push_back(event->Id); }
  void NotifyEnd(const GameEvent& event) override { over.push_back(event->Id); }
  std::vector<int64_t> seen, over;
};

TestGameEvent EventOf(int64_t id, const char* content) {
  TestGameEvent event(id);
  event.values["content"] = Json::Parse(content);
  return event;
}

struct Fairs : testing::Test {
  Fairs() {
    project.Bind<IGameEventMapper<BaseGameEventEntity>>().To<FairMapper>();
    project.Bind<IGameEventSubject>().Instance(visitor);
  }
  static std::vector<TestGameEvent> Program() {
    const char* fair = R"({"eventType": "fair", "stalls": 3})";
    TestGameEvent broken = EventOf(5, R"({"eventType": "fair"})");
    broken.values["general"].Remove("name");
    return {EventOf(1, fair),
            EventOf(2, fair).Set("targetSegment",
                                 Json::Object({{"nfo", TestGameEvent::Condition(formula_json::Literal(false))}})),
            EventOf(3, R"({"eventType": "regatta"})"),
            EventOf(4, R"({"stalls": 3})"),
            broken,
            EventOf(6, fair)};
  }
  std::vector<int64_t> Listed() {
    std::vector<int64_t> ids;
    for (const GameEvent& event : project.Get<IGameEventsManager>()->GetEvents("fair")) ids.push_back(event->Id);
    return ids;
  }

  ProjectWithEvents events{Program(), {}};
  Container& project = events.game.project;
  std::shared_ptr<Visitor> visitor = std::make_shared<Visitor>();
};

TEST_F(Fairs, ReachWhoPresentsThemIfThePlayerTakesPart) {
  project.Get<SignalBus>()->Fire(PreloaderExitFlowParametrizedSignal{});
  EXPECT_THAT(visitor->seen, ElementsAre(1, 6));
  EXPECT_THAT(Listed(), ElementsAre(1, 6));
  EXPECT_THAT(project.Get<IGameEventsManager>()->GetEvents(), testing::SizeIs(2));
  EXPECT_THAT(events.game.errors, ElementsAre(HasSubstr("left out"))) << "a broken one costs one error";
}

TEST_F(Fairs, WaitForADamagedFileAndAreNotOverMeanwhile) {
  const GameEvent first = project.Get<IGameEventsManager>()->GetEvents("fair").front();
  FairMapper::isDamaged = true;
  project.Get<SignalBus>()->Fire(PreloaderExitFlowParametrizedSignal{});
  EXPECT_THAT(Listed(), IsEmpty());
  EXPECT_FALSE(project.Get<IGameEventsManager>()->IsFinished(first));
  FairMapper::isDamaged = false;
  events.game.Steps(60);
  EXPECT_THAT(visitor->seen, ElementsAre(1, 6));
  EXPECT_THAT(Listed(), ElementsAre(1, 6));
}

TEST_F(Fairs, AreOverOnceTheyAreFinished) {
  const auto manager = project.Get<IGameEventsManager>();
  const GameEvent first = manager->GetEvents("fair").front();
  EXPECT_FALSE(manager->IsFinished(first));
  manager->FinishAndRemove(first);
  EXPECT_TRUE(manager->IsFinished(first));
  manager->Finish(first);  // does nothing
  EXPECT_THAT(Listed(), ElementsAre(6));
  EXPECT_THAT(QVGameEvents::PastDueGameEvents(), IsEmpty());
}

TEST_F(Fairs, AreOverForWhoPresentsThemAlsoInAGameThatIsLeftOpen) {
  events.game.Fire(PreloaderExitFlowParametrizedSignal{});
  events.game.Steps(60);
  EXPECT_THAT(visitor->over, IsEmpty());
  Device::Current().utcNow = [end = QVGameEvents::GameEvents().front().EndTime()] {
    return end + std::chrono::minutes(1);
  };
  events.game.Steps(60);
  EXPECT_THAT(visitor->over, ElementsAre(1, 6));
  Device::Current().utcNow = DateTime::UtcNow;  // the clock was wrong
  events.game.Steps(60);
  EXPECT_THAT(visitor->seen, ElementsAre(1, 6, 1, 6));
  EXPECT_THAT(events.game.errors, testing::SizeIs(1));
}

}  // namespace
}  // namespace lumora
