#include "modules/event_levels/event_levels.h"

#include <gmock/gmock.h>

#include "modules/game_events/testing.h"
#include "modules/testing.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

constexpr int64_t Picnic = 7;

struct PlainLevels : IMapper<QVConfigGroup, BaseLevelConfigEntity> {
  Level Map(const QVConfigGroup& group) override {
    const auto level = std::make_shared<BaseLevelConfigEntity>(group.ToObject<BaseLevelConfigEntity>());
    // Takes the last character as the number, so "a2" gives 2 and names in these tests must end in
    // a single digit.
    level->levelId.Index = group.Name.back() - '0';
    return level;
  }
};
// Calls back before LoadAnyAsync returns, so the icon can be checked right after the map is
// entered.
struct AssetsAtOnce : IAssetsManagerAsync {
  void LoadAnyAsync(const std::string&, bool (*)(const Asset&), OnSuccess<std::shared_ptr<Asset>> success,
                    OnFailure) override {
    success(std::make_shared<Template>());
  }
};

class EventLevels : public testing::Test {
 protected:
  void Begin(const char* levels = R"({"a1": {"reward_id": "one"}, "a2": {"reward_id": "two"}})") {
    TestGameEvent event(Picnic);
    const Json texts = Json::Object({{"eventType", "game-event-with-level"}, {"title", "Picnic"}, {"description", ""}});
    event.values["content"] = texts;
    event.values["content"]["levels"] = Json::Parse(levels);
    // A second call replaces the former project and with it the event's levels.
    events.emplace(std::vector{event}, ModuleLibraries{CustomRandomModule()});
    Container& project = events->game.project;
    project.Bind<IMapper<QVConfigGroup, BaseLevelConfigEntity>>().To<PlainLevels>();
    project.Bind<IGameEventMapper<BaseGameEventEntity>>().To<GameEventWithLevelsEntityMapper>();
    project.Rebind<IPlayerProfileManager>().Instance(profile);
    project.Rebind<IRewardManager>().Instance(pools);
    project.Rebind<IMapIconsManager>().Instance(icons);
    module = project.Child();
    module->Bind<IAssetsManagerAsync>().To<AssetsAtOnce>();
    module->Bind<GameEventsWithLevelsManager>().ToSelf().Single();
    module->Bind<GameEventsWithLevelsViewManager>().ToSelf().Single();
    EnterMap();
  }
  void EnterMap() { module->Get<GameEventsWithLevelsViewManager>()->ShowAllEvents(); }
  Level Next() { return module->Get<GameEventsWithLevelsManager>()->GetAvailableLevel(Picnic); }
  // Gives 0 when no level is left, so a failed expectation prints a number instead of reading
  // through null.
  int NextNumber() { return Next() ? Next()->levelId.Index : 0; }
  // Takes the same way as the signal in the game, through the view manager.
  void Win(const Level& level) {
    module->Get<GameEventsWithLevelsViewManager>()->OnLevelCompleted(OnLevelCompletedSignal{.LevelConfig = level});
  }

  std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  std::shared_ptr<PaidPools> pools = std::make_shared<PaidPools>();
  std::shared_ptr<NotedIcons> icons = std::make_shared<NotedIcons>();
  std::optional<ProjectWithEvents> events;
  std::shared_ptr<Container> module;
};

TEST_F(EventLevels, PayOnceEachAndThenEndTheirEvent) {
  Begin();
  // Begin has entered the map already; this second time must not add another icon.
  EnterMap();
  EXPECT_THAT(icons->ids, ElementsAre("game-events-with-levels_7"));
  const Level first = Next();
  EXPECT_EQ(first->levelId.Index, 1);
  EXPECT_EQ(first->LevelType, LevelType::Event);
  EXPECT_NE(first->levelId, LevelId{1}) << "it stands apart from the main line";
  Win(first);
  EXPECT_EQ(NextNumber(), 2);
  // Winning the first level again pays nothing and makes it the latest win, so the second is still
  // next.
  Win(first);
  Win(Next());
  EXPECT_THAT(pools->paid, ElementsAre("one", "two"));

  const auto manager = events->game.project.Get<IGameEventsManager>();
  EXPECT_EQ(Next(), nullptr);
  EXPECT_THAT(manager->GetEvents(), testing::SizeIs(1)) << "the SDK saves at once, so the profile comes first";
  // Winning the last level doesn't end the event; the next entry to the map does, and it removes
  // the icon too.
  EnterMap();
  EXPECT_THAT(manager->GetEvents(), IsEmpty());
  EXPECT_THAT(icons->ids, IsEmpty());
}

TEST_F(EventLevels, LeaveTheMainLineAlone) {
  Begin();
  const auto main = std::make_shared<BaseLevelConfigEntity>();
  main->levelId = {1};
  Win(main);
  // The level's context doesn't name an event, so the manager returns before it touches or saves
  // the profile.
  EXPECT_EQ(profile->saves, 0);
  EXPECT_EQ(NextNumber(), 1);
}

TEST_F(EventLevels, PayAlsoWhenTheirEventEndsMeanwhile) {
  Begin();
  const Level last = Next();
  const auto manager = events->game.project.Get<IGameEventsManager>();
  manager->FinishAndRemove(manager->GetEvents().front());
  // The id of the level is enough to find its entry in the profile, so the payment needs no
  // running event. The second win finds the first and pays nothing.
  Win(last);
  Win(last);
  EXPECT_THAT(pools->paid, ElementsAre("one"));
}

TEST_F(EventLevels, ThatComeLaterArePlayedWhereverTheyStand) {
  Begin();
  Win(Next());
  Win(Next());
  Begin(R"({"a3": {"reward_id": "three"}, "a1": {"reward_id": "one"}, "a2": {"reward_id": "two"}})");
  // The latest win, 2, is now last in the list, so the search turns to the unwon level in front.
  EXPECT_EQ(NextNumber(), 3);
}

TEST_F(EventLevels, ThatReplaceOthersAreAllPlayed) {
  Begin();
  Win(Next());
  Win(Next());
  Begin(R"({"a1": {"reward_id": "one"}, "a3": {"reward_id": "three"}, "a4": {"reward_id": "four"}})");
  // The latest win, 2, is gone, so play starts over at 1. That one was paid before and only moves
  // to the end of the wins, from where 3 and 4 follow.
  for (const int number : {1, 3, 4}) {
    EXPECT_EQ(NextNumber(), number);
    Win(Next());
  }
  EXPECT_THAT(pools->paid, ElementsAre("one", "two", "three", "four"));
  EXPECT_EQ(Next(), nullptr);
}

TEST_F(EventLevels, ThatCannotBePlayedCostOneErrorAndTheirEvent) {
  // No levels, two levels with the number 1, and a number in place of the levels. The map is
  // entered twice each time, yet one error is expected.
  for (const char* levels : {"{}", R"({"a1": {}, "b1": {}})", "3"}) {
    Begin(levels);
    EnterMap();
    EXPECT_THAT(icons->ids, IsEmpty()) << levels;
    EXPECT_THAT(events->game.errors, ElementsAre(HasSubstr("is left out"))) << levels;
  }
}

}  // namespace
}  // namespace lumora
