// What a graph may ask of the fountain and of the collection, in the documents of its nodes.
#include "modules/mission_rewards/reward_graph.h"

#include <gmock/gmock.h>

#include "base/text.h"
#include "engine/draw/particles.h"
#include "framework/silent_audio.h"
#include "modules/chests/testing.h"
#include "modules/mission_rewards/fountain_config.h"
#include "modules/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/test_map.h"
#include "story/testing.h"
#include "ui/hud/resource_view.h"

namespace lumora {

// Both are declared outside the unnamed namespace below: inside it they would be functions private
// to this file, and the test would not link with the modules' own.
ModuleLibrary InventoryModule();
ModuleLibrary MissionRewardsModule();

namespace {

using Item = QVInventoryItemsGenerated;

// Seven coins spring out as "C", which stands for five, and two "c"; two gems as "g". In the kind "Feast" the large
// coin looks otherwise.
constexpr const char* Looks = R"({"class": "FountainConfigInstaller", "FountainConfig": {
  "RewardKinds": ["Plain", "Fair", "Feast"], "DefaultFountainTemplate": "small", "Items": [
    {"ItemId": "COIN", "FountainVariants": [{"RewardSoundKey": "c"},
      {"Count": 5, "RewardSoundKey": "C", "FountainTemplate": "large",
       "RewardKindOverrides": [{"RewardKind": {"Value": 2}, "FountainTemplate": "golden"}]}]},
    {"ItemId": "GEM", "FountainVariants": [{"RewardSoundKey": "g", "FountainTemplate": "gem"}]}]}})";
// A type's value is its place in TypesList: 0 is Money and holds the coin, 1 is Gems and holds the
// gem. The collecting test relies on these numbers, and takes 7 as a type that does not exist.
constexpr const char* Types =
    R"({"class": "ItemTypesConfigInstaller", "ItemTypesConfig": {"TypesList": ["Money", "Gems"],
  "TypesWithItems": [{"ItemType": {"Value": 0}, "serializedIds": ["COIN"]},
                     {"ItemType": {"Value": 1}, "serializedIds": ["GEM"]}]}})";

// The documents in this file say COIN and GEM where an item belongs, and the real ids are put in
// before a document is loaded. A document that skips this step names items that no catalogue
// knows.
std::string WithItems(const std::string& document) {
  return Replace(Replace(document, "COIN", Item::Coin_Id.Text()), "GEM", Item::Crystal_Id.Text());
}

// Whatever is asked for, the draw is seven coins of the kind "Feast" and two crystals without a
// kind. With the counts in Looks the seven split into 5 + 1 + 1, which is why the journals hold
// one "C" and two "c".
struct OneDraw : IDepletableRewardsManager {
  void SaveDepletableProgress() override {}
  void ForgetDepletableProgress() override {}
  RewardResults GetRewards(const std::string&, const std::string&, bool, int) override {
    return {std::make_shared<ItemRewardResult>(Item::Coin_Id, "Feast", 7),
            std::make_shared<ItemRewardResult>(Item::Crystal_Id, "", 2)};
  }
};
// Swallows the texts and drops their callbacks uncalled, so nothing in these tests can go on by
// way of them.
struct NoTexts : ICurrencyTextViewManager {
  void ShowText(const CurrencyTextEntity&, Callback) override {}
  void ShowCostCallout(const CurrencyTextEntity&, Callback) override {}
  void ShowRewardCallout(const CurrencyTextEntity&, Object&, const std::shared_ptr<Template>&) override {}
};

// Play builds a new game for every case and leaves what happened in the members, since the game
// itself is gone when it returns. Only the dice outlive it, so a test sets their share before it
// calls Play.
class RewardGraph : public testing::Test {
 protected:
  // What springs out, with a dot for each second between.
  struct Journal : SilentAudio {
    // The time since the last sound is rounded to whole seconds, so a frame more or less does not
    // change the text. Sounds at 0, 1, 1, 2 and 2 seconds give "C.cc.gg". The first sound gets no
    // dots, however late it comes.
    void PlaySound(const std::string& key) override {
      const double now = world->clock.now;
      if (!text.empty()) text += std::string(static_cast<size_t>(std::lround(now - last)), '.');
      text += key;
      last = now;
    }
    // Borrowed from the map in Play, and set before the journal is bound, as PlaySound reads the
    // clock through it.
    World* world = nullptr;
    double last = 0;
    std::string text;
  };

  // Runs a graph that throws and collects as these values of its nodes say.
  void Play(const std::string& throwing,
            const std::string& collecting = R"("item_type": {"CollectAllRemaining": true})") {
    TestMapScene map;
    map.modules.push_back(InventoryModule());
    map.modules.push_back(MissionRewardsModule());
    // The path is start, kind, throw, collect, end. The output "no_items_to_collect" is left
    // unconnected, so the graph ends only when something was collected. Of the wanted kinds the
    // reward lacks "Gala" and has "Feast", which is number 2 in RewardKinds, so the large coin
    // takes its "golden" template.
    map.files.push_back(GraphFile("RewardsUX",
                                  R"({"id": "start", "class": "EventStartNode"}, {"id": "end", "class": "FinishNode"},
        {"id": "kind", "class": "RewardKindSelector", "values": {"Reward Kinds Priorities": ["Gala", "Feast", "Fair"]}},
        {"id": "throw", "class": "ItemsFountain", "values": {)" +
                                      WithItems(throwing) + R"(}},
        {"id": "collect", "class": "CollectItems", "values": {)" +
                                      WithItems(collecting) + "}}",
                                  R"(["start.Start", "kind.in"], ["kind.Completed", "throw.In"],
        ["kind.Reward kind", "throw.reward_kind"], ["throw.Completed", "collect.In"], ["collect.collected", "end.In"])"));
    map.files.push_back({"Looks.json", WithItems(Looks)});
    map.files.push_back({"Types.json", WithItems(Types)});
    // Each template is named after its look, so that the name of a flying particle system tells
    // which one was chosen.
    for (const std::string name : {"small", "large", "golden", "gem"})
      map.files.push_back(
          {name + ".json", R"({"name": ")" + name + R"(", "components": [{"class": "ParticleSystem"}]})"});
    map.Load();
    InitSdk();

    Container& project = map.game->project;
    World& world = map.game->world;
    const auto sounds = std::make_shared<Journal>();
    sounds->world = &world;
    project.Rebind<IAudioManager>().Instance(sounds);
    project.Rebind<IRandomManager>().Instance(dice);
    project.Rebind<IDepletableRewardsManager>().To<OneDraw>();
    project.Rebind<IRewardManager>().To<PaidPools>();
    project.Rebind<IChestsManager>().To<KnownChests>();
    project.Rebind<ICurrencyTextViewManager>().To<NoTexts>();
    for (const char* asset : {"Looks", "Types"})
      Install(*world.Use<Assets>().Load<BaseScriptableObjectInstaller>(asset), project);
    // What is collected needs a counter to fly to, and this bare world has no HUD. The counter's
    // own object serves as the icon.
    for (const Guid& item : {Item::Coin_Id, Item::Crystal_Id}) {
      Object& counter = world.Create("Counter");
      auto& view = counter.Add<HudResourceView>();
      view.itemId = ItemId(item);
      view.iconTransform = counter;
    }
    // The handler below appends, so without this the flights of the last case would stay in front.
    flights = "";
    project.Get<SignalBus>()
        ->On<MoveParticlesSignal>([this](const MoveParticlesSignal& signal) {
          // A copy made from a template carries "(Clone)" in its name. Without it, "golden(Clone)"
          // with a delay of 1 is noted as "golden1".
          const std::string look = Replace(signal.ParticleSystems[0]->Owner().name, "(Clone)", "");
          flights += (flights.empty() ? "" : " ") + look + std::to_string(std::lround(signal.Delay));
        })
        .Forever();

    const auto rewards = project.Get<IMissionRewardsFlowManager>();
    rewards->InitializeFlowBoard();
    // Cleared before the reward is granted, since the callback may come during that very call.
    hasEnded = false;
    rewards->GrantRewardAndStartCanvasFlow({.RewardId = "a", .MapObjectId = "chair"}, [this] { hasEnded = true; });
    // Long enough for all the delays that the cases name. What has not ended by then counts as
    // never ending.
    map.Wait(20);
    thrown = sounds->text;
    errors = map.game->errors;
  }

  const std::shared_ptr<LoadedDice> dice = std::make_shared<LoadedDice>();
  std::string thrown, flights;
  bool hasEnded = false;
  std::vector<std::string> errors;
};

// Unordered, the large coin leads although it is the second variant. An interval adds to the
// delay: "C..c" is 1 + 1 seconds, "c.c" the interval alone. Items named in the ordering come
// first, and a variant's own delay of 3 replaces the item's 2. Chance moves only what the ordering
// leaves open: with smallFirst a single item remains, so the dice change nothing. Without
// spawn_all_items, the types come in the order listed.
TEST_F(RewardGraph, ThrowsInTheOrderAndWithTheDelaysThatItNames) {
  const std::string all = R"("spawn_all_items": true, "default_item_delay": 1)";
  const std::string smallFirst = R"(, "item_ordering": [{"ItemId": "COIN", "DefaultDelay": 2, "OrderingSettings": [
      {"VariantIndex": 0}, {"VariantIndex": 1, "OverrideDelay": true, "Delay": 3}]}])";
  const struct {
    std::string values, thrown;
    double share = 0;  // of the dice
  } cases[] = {
      {all, "C.cc.gg"},
      {all + R"(, "spawn_interval": 1)", "C..c.c..g.g"},
      {all + smallFirst, "cc...C.gg"},
      {all + R"(, "item_ordering": [{"ItemId": "GEM"}])", "gg.C.cc"},
      {all + R"(, "use_random_order": true)", "gg.cc.C", 0.99},
      {all + R"(, "use_random_order": true)" + smallFirst, "cc...C.gg", 0.99},
      {R"("items_types": ["GEM", "COIN"])", "ggCcc"},
      {R"("items_types": ["GEM"])", "gg"},
  };
  for (const auto& [values, expected, share] : cases) {
    // Set in every round, as the dice are shared and would keep the 0.99 of an earlier case.
    dice->share = share;
    Play(values);
    EXPECT_EQ(thrown, expected) << values;
    EXPECT_TRUE(hasEnded);
    // Only "gg" is as short as two characters: there the coins are never thrown, and that is
    // reported as one error.
    EXPECT_EQ(errors.size(), expected.size() > 2 ? 0u : 1u) << "coins are left: " << testing::PrintToString(errors);
  }
}

// Delays add up from a first flight at 0. In the second case golden leaves at 0, small follows
// after the coin's 2 seconds, and the gem after its own 3, at 5. An unknown type, or specific
// items without a list, collects nothing and must not count as an error.
TEST_F(RewardGraph, CollectsByTypeOrItemInTheOrderAndWithTheDelaysThatItNames) {
  const std::string all = R"("item_type": {"CollectAllRemaining": true}, "default_item_delay": 1)";
  const struct {
    std::string values, flights;
  } cases[] = {
      {all, "small0 golden1 gem2"},
      {all + R"(, "item_ordering": [{"ItemId": "COIN", "DefaultDelay": 2, "OrderingSettings": [{"VariantIndex": 1},
          {"VariantIndex": 0}]}, {"ItemId": "GEM", "OrderingSettings": [{"OverrideDelay": true, "Delay": 3}]}])",
       "golden0 small2 gem5"},
      {R"("item_type": {"ItemType": {"Value": 1}})", "gem0"},
      {R"("item_type": {"ItemType": {"Value": 0}})", "small0 golden0"},
      {R"("item_type": {"ItemType": {"Value": 7}})", ""},
      {R"("collect_specific_items": true, "specific_items": ["GEM"])", "gem0"},
      {R"("collect_specific_items": true)", ""},
  };
  for (const auto& [values, expected] : cases) {
    // All is thrown at once, without delays, so that every fountain is there to be collected.
    Play(R"("spawn_all_items": true)", values);
    EXPECT_EQ(flights, expected) << values;
    EXPECT_EQ(hasEnded, !expected.empty()) << "the other way out leads nowhere";
    EXPECT_THAT(errors, testing::IsEmpty());
  }
}

}  // namespace
}  // namespace lumora
