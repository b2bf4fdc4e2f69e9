#include "puzzle/core/events/component.h"

#include <gmock/gmock.h>

#include "puzzle/core/board/feature.h"
#include "puzzle/core/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;

// What components heard, in the order in which they heard it.
std::vector<std::string> heard;

struct PokeEvent : GameBoardBaseEvent {};
struct EchoEvent : GameBoardBaseEvent {
  int depth;
};
template <class T>
struct ForwardedEvent : GameBoardBaseEvent {
  Component* sender;
  const T* inner;
};
struct ForwardedPokeEvent : ForwardedEvent<PokeEvent> {};

template <int kPriority>
class Listener : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("Test.Listener" + std::to_string(kPriority));
    is.Priority(kPriority);
    is.Handles<&Listener::OnPoke>();
    is.Handles<&Listener::OnEcho>();
  }
  explicit Listener(std::string name = "") : name(std::move(name)) {}
  std::string name;
  bool answers = false;

 private:
  void OnPoke(GameBoardResults& results, const PokeEvent&) {
    heard.push_back(name + " poke " + std::to_string(results.CurrentTime()));
    if (answers) results.AddEvent<EchoEvent>(Slot(), 0, 1);
  }
  void OnEcho(GameBoardResults& results, const EchoEvent& event) {
    heard.push_back(name + " echo " + std::to_string(event.depth));
    if (event.depth == 1 && answers) results.AddEvent<EchoEvent>(Slot(), 70, 2);
  }
};
using High = Listener<1000>;
using Low = Listener<0>;

class LowLocker : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("Test.LowLocker"); }
  bool GetLockedComponents(ComponentTypes& locked) const override { return Lock<Low>(locked); }
};

struct PokeAction : IAction {
  std::vector<Vec2Int> cells;
  explicit PokeAction(std::vector<Vec2Int> cells) : cells(std::move(cells)) {}
  bool Do(Match3GameBoard& board, GameBoardResults& results) override {
    for (Vec2Int cell : cells) results.AddEvent<PokeEvent>(board[cell], 0);
    return true;
  }
};

class Components : public testing::Test {
 protected:
  void SetUp() override { heard.clear(); }
  void Poke(std::vector<Vec2Int> cells) {
    PokeAction action(std::move(cells));
    game.Do(action);
  }
  TestGame game{{"RG", "BY"}};
};

TEST_F(Components, HearByPriorityThenInTheOrderOfTheEvents) {
  game.Chip(0, 0).AddComponent<Low>("low00");
  game.Chip(0, 0).AddComponent<High>("high00");
  game.Chip(1, 0).AddComponent<High>("high10");
  game.Chip(1, 0).AddComponent<Low>("low10");
  Poke({{1, 0}, {0, 0}});
  EXPECT_THAT(heard, ElementsAre("high10 poke 0", "high00 poke 0", "low10 poke 0", "low00 poke 0"));
}

TEST_F(Components, AnAnswerForNowOvertakesWhatStillWaitsBelowIt) {
  game.Chip(0, 0).AddComponent<High>("high").answers = true;
  game.Chip(0, 0).AddComponent<Low>("low");
  Poke({{0, 0}});
  EXPECT_THAT(heard,
              ElementsAre("high poke 0", "high echo 1", "low poke 0", "low echo 1", "high echo 2", "low echo 2"));
}

TEST_F(Components, HearNothingWhileLockedOrOnceRemoved) {
  game.Chip(0, 0).AddComponent<High>("high");
  auto& low = game.Chip(0, 0).AddComponent<Low>("low");
  auto& locker = game.Slot(0, 0).AddComponent<LowLocker>();
  Poke({{0, 0}});
  EXPECT_THAT(heard, ElementsAre("high poke 0"));
  game.Slot(0, 0).RemoveComponentInstance(locker);
  Poke({{0, 0}});
  EXPECT_THAT(heard, ElementsAre("high poke 0", "high poke 0", "low poke 0"));
  game.Chip(0, 0).RemoveComponentInstance(low);
  EXPECT_FALSE(low.IsAlive());
  heard.clear();
  Poke({{0, 0}});
  EXPECT_THAT(heard, ElementsAre("high poke 0"));
}

TEST_F(Components, AreFoundByTheirBases) {
  Match3Chip& chip = game.Chip(0, 0);
  EXPECT_FALSE(chip.HasComponent<High>());
  EXPECT_EQ(chip.GetComponent<ColorPieceMatchingComponent>(), chip.GetExactComponent<ColorPieceMatchingComponent>());
  EXPECT_TRUE(chip.HasComponent<ChipComponent>());
  EXPECT_EQ(chip.GetExactComponent<ChipComponent>(), nullptr);
}

TEST_F(Components, CopiesTakeOverSettingsButNotState) {
  auto score = Make<ScoreTotalCounterComponent>(false);
  EXPECT_FALSE(static_cast<ScoreTotalCounterComponent&>(*score->Clone()).SpawnViewResult);
  auto destruction = Make<DestructImmediatelyChipComponent>();
  destruction->IsDestructed = true;
  EXPECT_FALSE(static_cast<DestructImmediatelyChipComponent&>(*destruction->Clone()).IsDestructed);
}

// ---- the example of feature.h ----

struct CrackResult {
  Vec2Int Slot;
  int Strength;
  std::vector<std::string> notes;  // results may own things
};

class EggComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("Test.EggComponent");
    is.Priority(950);
    is.Handles<&EggComponent::ProcessChipDestroyAttempt>();
    is.Key<&EggComponent::strength>("strength");
  }
  explicit EggComponent(int32_t strength = 3) : strength(strength) {}
  bool GetLockedComponents(ComponentTypes& locked) const override {
    return Lock<DestructImmediatelyChipComponent>(locked);
  }

 private:
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) {
    if (strength == 0) return;
    --strength;
    results.AddViewResult(CrackResult{Slot()->Pos, strength, {"a crack that is told at some length"}}, 0, 200);
    if (strength == 0) results.AddEvent<ChipDestroyedEvent>(Slot(), 200);
  }
  int32_t strength;
};

TEST(Egg, BreaksAtTheLastHit) {
  TestGame game({"G", "R"});
  game.Chip(0, 0).AddComponent<EggComponent>(2);
  DestroyChipAction hit({0, 0});
  game.Do(hit);
  EXPECT_THAT(game.Rows(), ElementsAre("G", "R"));
  game.Do(hit);
  EXPECT_THAT(game.Rows(), ElementsAre(".", "G"));
  EXPECT_EQ(game.Shown("CrackResult").size(), 1u);
  EXPECT_EQ(game.Shown("DestroyChipResult").at(0).start, 200);
}

TEST(Events, CanCarryAnotherEvent) {
  GameBoardResults results;
  Match3Slot slot;
  auto& poke = results.AddEvent<PokeEvent>(&slot, 0);
  auto& forwarded = results.AddEvent<ForwardedPokeEvent>(&slot, 5, nullptr, &poke);
  EXPECT_EQ(forwarded.inner, &poke);
  EXPECT_EQ(forwarded.AffectedSlots.size(), 1u);
}

}  // namespace
}  // namespace lumora::puzzle
