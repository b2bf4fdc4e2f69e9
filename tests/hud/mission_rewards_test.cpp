// What a mission gives, from its draw to the player's goods.
#include "engine/draw/particles.h"
#include "framework/module_frame/module.h"
#include "modules/chests/testing.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "tests/hud/testing.h"
#include "ui/hud/resource_view.h"

namespace lumora {
namespace {

using Item = QVInventoryItemsGenerated;

// The region and the chests, for as long as a test: they remember what they were asked for.
struct Givers {
  // GetRewards calls the front and drops it while others follow, so {a, b} gives a, then b for
  // each later draw. There must be at least one before a mission draws.
  std::vector<std::function<RewardResults()>> draws;  // the last one stays
  int saved = 0;
  std::vector<std::string> chests;
  int slots = 2;
  std::vector<Callback> offers;  // of chests without a slot
}* givers = nullptr;

struct TestRegion : IDepletableRewardsManager {
  void SaveDepletableProgress() override { ++givers->saved; }
  void ForgetDepletableProgress() override {}
  RewardResults GetRewards(const std::string&, const std::string&, bool, int) override {
    // The call comes before the erase, which destroys the function that was called.
    const RewardResults drawn = givers->draws.front()();
    if (givers->draws.size() > 1) givers->draws.erase(givers->draws.begin());
    return drawn;
  }
};
struct TestChests : KnownChests {
  void AddChests(const std::vector<std::pair<std::string, bool>>& chests, std::vector<AddChestSuccess>& added,
                 std::vector<AddChestFailed>& failed) override {
    for (const auto& [id, isFree] : chests) {
      givers->chests.push_back(id);
      // Tested before the countdown, passed on after it: with 2 slots the first chest gets slot 1,
      // the second slot 0, and the third fails.
      if (givers->slots-- > 0) {
        added.push_back({Guid::New(), id, givers->slots});
      } else {
        failed.push_back({Guid::New(), id, 3});
      }
    }
  }
  bool TryOpenChestOutsideSlot(const Guid&, Callback onProcessed) override {
    // The callback is kept instead of called, so that a test decides when and in which order the
    // offers are answered.
    givers->offers.push_back(std::move(onProcessed));
    return true;
  }
};
struct TestGiversInstaller : BaseProjectInstaller {
  static constexpr int Order = 1000;
  void InstallBindings(Container& project) override {
    // Puts the two doubles in place of the game's own implementations, so that draws and slots are
    // up to the test.
    project.Rebind<IDepletableRewardsManager>().To<TestRegion>();
    project.Rebind<IChestsManager>().To<TestChests>();
  }
};

// "gift" is offered at the chair for nothing, and gives what `givers` says; so does "more", after it. "quiz" gives
// something, too, before it asks; so does its right answer, the third.
class MissionRewards : public OwnStoryTest {
 protected:
  MissionRewards() {
    // Inside the class `givers` means the member, hence the qualified name for the global pointer.
    // It is set before a game launches, since the doubles reach their data through it.
    lumora::givers = &givers;
    const std::string offered = R"("Mission Type": "ManualActivation", "Title": "Task", "Trigger Map Object":
                                   {"SceneName": "Region01Scene", "MapObjectId": "chair"})";
    // Builds one mission: its resources come from "cost", its start leads into "reward", and `end`
    // wires what follows; by default the mission is done when the reward is out. `question` adds
    // nodes in front, so it must end with a comma.
    const auto gift = [](const std::string& id, const std::string& object, const std::string& values,
                         const std::string& question = "",
                         const std::string& end = R"(["reward.out", "done.In On Complete"])") {
      return MissionFile(id, values,
                         question + R"({"id": "cost", "class": "ResourcePackModelNode"},
                            {"id": "have", "class": "GetItemsQuantity", "values": {"item": ")" +
                             Item::Coin_Id.Text() + R"("}},
                            {"id": "card", "class": "GetVignetteViewData", "values": {"reward_kind": "Best"}},
                            {"id": "reward", "class": "MissionRewardNode", "values": {"region_id": "r", "group_id": "g",
                             "use_general_reward": true, "map_object_for_fountain": {"MapObjectId": ")" +
                             object + R"("}}})",
                         R"(["cost.ResourceModel", "mission.Resources"], ["mission.Start", "reward.in"],)" + end);
    };
    // The chapter starts "gift" and "quiz" side by side and "more" after "gift". The quiz's ports
    // count from 0 while its values count from 1, so "Choice Start 3" belongs to choice_4;
    // choice_3 is left out, which makes this the third option on the screen.
    Ship({GraphFile("MainStory", R"({"id": "start", "class": "EventStartNode"},)" + MacroUse("one"),
                    R"(["start.Start", "one.In"])"),
          ChapterFile("one", "Region01Scene", MacroUse("gift") + ',' + MacroUse("more") + ',' + MacroUse("quiz"),
                      R"(["mission.Start", "gift.In"], ["gift.Out", "more.In"], ["mission.Start", "quiz.In"])"),
          gift("gift", "chair", offered), gift("more", "nowhere", offered), gift("answer", "chair", ""),
          gift("quiz", "chair", offered,
               R"({"id": "ask", "class": "ChoiceActionNode", "values": {"choice_1": {"ChoiceId": "a"},
                   "choice_2": {"ChoiceId": "b"}, "choice_4": {"ChoiceId": "answer", "IsWin": true}}},)" +
                   MacroUse("answer") + ',',
               R"(["reward.out", "ask.In"], ["ask.Completed", "done.In On Complete"],
                  ["ask.Choice Start 3", "answer.In"], ["answer.Out", "ask.Choice Complete 3"])")});
  }
  ~MissionRewards() override { lumora::givers = nullptr; }

  static std::shared_ptr<BaseRewardResult> Some(const Guid& item, int amount, const std::string& kind = "") {
    return std::make_shared<ItemRewardResult>(item, kind, amount);
  }
  static std::shared_ptr<BaseRewardResult> Chest(const std::string& id, int amount = 1) {
    return std::make_shared<ChestRewardResult>(id, "", amount, false);
  }
  void Give(std::vector<std::function<RewardResults()>> draws) { givers.draws = std::move(draws); }

  // Serves as first launch and as restart after a kill. `givers` belongs to the fixture, so
  // used-up draws and recorded chests carry over into the next run.
  void Start() {
    Kill();
    ModuleLibraries modules = GameModules();
    modules.push_back(Library<TestGiversInstaller>("Test-Givers"));
    Launch(modules);
    player = std::make_unique<Player>(*game);
    player->Tap("Let's go!");
    player->See("Level 1");
    player->Wait(1);
  }
  void Play(const std::string& mission) { Get<SignalBus>()->Fire(StartMissionSignal{mission, nullptr}); }
  bool IsDone(const std::string& id) {
    return std::ranges::count(Get<IPlayerProfileManager>()->Get<StoryProgressPlayerProfile>()->CompletedMissions, id);
  }
  double UntilDone(const std::string& id) {
    const double start = game->world.clock.now;
    // An empty text means that the condition is met; other texts say what is still awaited.
    player->Until([&] { return IsDone(id) ? "" : "the mission goes on"; });
    return game->world.clock.now - start;
  }
  static int Owned(const Guid& item) { return QVInventory::GetItemAmount(QVInventoryItems::GetItemById(item)); }
  // Reads the counter on the screen, not the inventory; -1 means that the item has no counter
  // there.
  int Shown(const Guid& item) {
    const auto views = HudResourceView::GetViewsByItemId(game->world, item);
    return views.empty() ? -1 : std::stoi(views[0]->Owner().InChildren<Text>()->text);
  }
  // Systems whose drop is 0 to 0 are left out, so their particles do not pass for flying rewards.
  size_t Particles() {
    size_t count = 0;
    for (const ParticleSystem* system : game->world.All<ParticleSystem>())
      if (system->drop != Range{0, 0}) count += system->particles.size();
    return count;
  }
  template <class T>
  T Pull(const std::string& node, size_t output = 0) {
    // Stays at T{} if no node has the id. Several missions use the same ids, and each match writes
    // into this one value in turn.
    T value{};
    for (GraphNode* found : CanvasUtils::GetAllNodes(&game->world.First<VarovUvazedeScriptController>()->GetGraph()))
      if (found->Id() == node) found->Outputs().at(output).give(&value);
    return value;
  }

  Givers givers;
  std::unique_ptr<Player> player;
};

TEST_F(MissionRewards, AreShownAsTheyArriveAndOwnedWhenTheMissionHasCompleted) {
  Give({[] { return RewardResults{Some(Item::Gear_Id, 3, "Best"), Some(Item::Crystal_Id, 4)}; }});
  Start();
  const int crystals = Owned(Item::Crystal_Id);
  Play("gift");
  player->Wait(1);
  EXPECT_GT(Particles(), 3u);
  EXPECT_EQ(Shown(Item::Gear_Id), 0);
  EXPECT_EQ(Pull<std::shared_ptr<VignetteViewData>>("card") != nullptr, true);
  EXPECT_EQ(Pull<int>("have"), 0);
  player->Until([&] { return Shown(Item::Gear_Id) == 3 && Shown(Item::Crystal_Id) == crystals + 4 ? "" : "they fly"; });
  // The counters run ahead of the goods: 3 gears are on show while none is owned, until completion
  // hands them over.
  EXPECT_EQ(Owned(Item::Gear_Id), 0);
  EXPECT_LT(UntilDone("gift"), 1.5);
  EXPECT_EQ(Owned(Item::Gear_Id), 3);
  EXPECT_EQ(Owned(Item::Crystal_Id), crystals + 4);
  EXPECT_EQ(Particles(), 0u);
  EXPECT_EQ(givers.saved, 1);
}

TEST_F(MissionRewards, TakeAboutThreeSeconds) {
  Give({[] { return RewardResults{Some(Item::Gear_Id, 3), Some(Item::Crystal_Id, 12), Some(Item::Star_Id, 1)}; }});
  Start();
  Play("gift");
  EXPECT_THAT(UntilDone("gift"), testing::AllOf(testing::Gt(2), testing::Lt(4)));
}

TEST_F(MissionRewards, HaveAllArrivedBeforeTheirCountersGo) {
  const std::vector<Guid> many{Item::Gear_Id,         Item::Truffle_Id,     Item::RedClay_Id,  Item::BoarBristle_Id,
                               Item::ScarabBeetle_Id, Item::Blueblossom_Id, Item::RainDrop_Id, Item::Crystal_Id,
                               Item::Coin_Id,         Item::Star_Id};
  Give({[&] {
    RewardResults all;
    for (const Guid& item : many) all.push_back(Some(item, 2));
    return all;
  }});
  Start();
  std::string seen;
  // Records the moment the signal fires. The += would lengthen the text on a second signal, so the
  // comparison also shows that it came once.
  const Subscription going = Get<SignalBus>()->On<EndCollectingRewardsSignal>(
      [&](auto&) { seen += std::to_string(Particles()) + " fly, " + std::to_string(Shown(Item::Star_Id)) + " stars"; });
  Play("gift");
  UntilDone("gift");
  EXPECT_EQ(seen, "0 fly, 2 stars");
}

TEST_F(MissionRewards, StayTheSameAfterAKillAndGiveEachChestOnce) {
  // The second draw is there to be noticed: by the kill after one second the first has been made,
  // and the replay must use it again. A silver chest or truffles would mean a fresh draw.
  Give({[] {
          return RewardResults{Chest("BronzeChest"), Some(Item::Gear_Id, 3)};
        },
        [] {
          return RewardResults{Chest("SilverChest"), Some(Item::Truffle_Id, 5)};
        }});
  Start();
  Play("gift");
  player->Wait(1);
  Start();
  EXPECT_FALSE(IsDone("gift"));
  EXPECT_EQ(Owned(Item::Gear_Id), 0);
  Play("gift");
  UntilDone("gift");
  EXPECT_THAT(givers.chests, testing::ElementsAre("BronzeChest"));
  EXPECT_EQ(Owned(Item::Gear_Id), 3);
  EXPECT_EQ(Owned(Item::Truffle_Id), 0);
}

// Otherwise the mission could never end.
TEST_F(MissionRewards, AreDrawnAnewWhereNothingOrAnItemOfAnotherVersionWasDrawn) {
  Give({[] { return RewardResults{}; }, [] { return RewardResults{Some(Guid::New(), 3)}; },
        [] {
          return RewardResults{Chest("BronzeChest"), Some(Item::Gear_Id, 3)};
        }});
  // Each pass spends one useless draw, the empty one and then an item with an unknown id. The next
  // Start breaks the mission off, and the third play reaches the good draw.
  for (int breaks = 0; breaks < 2; ++breaks) {
    Start();
    Play("gift");
    player->Wait(0.2);
  }
  Start();
  EXPECT_FALSE(IsDone("gift"));
  Play("gift");
  UntilDone("gift");
  EXPECT_THAT(givers.chests, testing::ElementsAre("BronzeChest"));
  EXPECT_EQ(Owned(Item::Gear_Id), 3);
}

TEST_F(MissionRewards, AreGivenOnceWhenTheMissionIsBrokenOffAndPlayedAgain) {
  Give({[] { return RewardResults{Some(Item::Gear_Id, 3)}; }});
  Start();
  Play("gift");
  player->Wait(1);
  // One second in, the goods are on their way. The mission begins again without another Play, and
  // giving them twice would make 6 gears.
  Get<SignalBus>()->Fire(RestartLastMissionSignal{});
  EXPECT_EQ(Get<IMissionRewardsFlowManager>()->State(), MissionRewardFlowState::ReadyForStart);
  player->Wait(0.1);
  UntilDone("gift");
  player->See("Level 1");
  EXPECT_EQ(Owned(Item::Gear_Id), 3);
  EXPECT_EQ(Shown(Item::Gear_Id), 3);
}

TEST_F(MissionRewards, OfAMissionAndOfItsAnswerArriveTogetherButNotWhenItIsBrokenOff) {
  // Gears are for the quiz, truffles for its answer; the empty draw is for "gift" and whatever
  // comes later.
  Give({[] { return RewardResults{Some(Item::Gear_Id, 3)}; }, [] { return RewardResults{Some(Item::Truffle_Id, 5)}; },
        [] { return RewardResults{}; }});
  Start();
  const auto answer = [&] {
    Play("quiz");
    player->Tap("Look3");
    player->Tap("Confirm");
  };
  answer();
  player->Wait(1);
  Replay("gift");
  UntilDone("gift");
  EXPECT_EQ(Owned(Item::Gear_Id) + Owned(Item::Truffle_Id), 0);

  // Only the empty draw is left now, so the 3 gears and 5 truffles have to come from what the
  // first attempt remembered.
  answer();
  UntilDone("quiz");
  EXPECT_EQ(std::pair(Owned(Item::Gear_Id), Owned(Item::Truffle_Id)), std::pair(3, 5));
}

TEST_F(MissionRewards, WaitForAnAnswerForEachChestWithoutASlot) {
  Give({[] { return RewardResults{Chest("BronzeChest", 2), Chest("TutorialChest")}; }});
  givers.slots = 0;
  Start();
  Play("gift");
  player->Until([&] { return givers.offers.size() == 3 ? "" : "no offer"; });
  // Two bronze chests and one other make 3 offers. The first and the last are answered, so a
  // mission that waits for just one, or for the last, would end here.
  givers.offers[0](), givers.offers[2]();
  player->Wait(5);
  EXPECT_FALSE(IsDone("gift"));
  givers.offers[1]();
  UntilDone("gift");
}

TEST_F(MissionRewards, NeedNoObjectAndNoRewardForTheStoryToGoOn) {
  // "gift" draws nothing and must still complete. "more" aims its fountain at an object that does
  // not exist: the errors are logged and the 3 gears are owned all the same.
  Give({[] { return RewardResults{}; }, [] { return RewardResults{Some(Item::Gear_Id, 3)}; }});
  Start();
  Play("gift");
  UntilDone("gift");
  player->Wait(1);
  Play("more");
  UntilDone("more");
  EXPECT_EQ(Owned(Item::Gear_Id), 3);
  ExpectError("Map object with id nowhere can't be found.");
  ExpectError("Not all rewards were instantiated!");
}

}  // namespace
}  // namespace lumora
