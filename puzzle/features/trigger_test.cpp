#include "puzzle/features/trigger.h"

#include <gmock/gmock.h>

#include "puzzle/features/enchanted.h"
#include "puzzle/features/obstacles/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

// Remembers on which sides something happened.
class Listener : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("Test.Listener");
    is.Handles<&Listener::ProcessInit>();
    is.Handles<&Listener::ProcessGroup>();
    is.Handles<&Listener::ProcessAttempt>();
  }
  GroupDestroyedSpreader groups;
  DestroyAttemptSpreader attempts;
  std::vector<Side> groupSides, attemptSides;

 private:
  void ProcessInit(GameBoardResults&, const InitEvent&) {
    groups.Spread(*this);
    groups.Spread(*this);
    attempts.Spread(*this);
  }
  void ProcessGroup(GameBoardResults&, const GroupDestroyedTriggeredEvent& event) {
    if (groups.IsValidTriggerEvent(event)) groupSides.push_back(groups.ExtractSide(event));
  }
  void ProcessAttempt(GameBoardResults&, const DestroyAttemptTriggeredEvent& event) {
    if (attempts.IsValidTriggerEvent(event)) attemptSides.push_back(attempts.ExtractSide(event));
  }
};

// The same for matches and for all pieces that go.
class MatchListener : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("Test.MatchListener");
    is.Handles<&MatchListener::ProcessInit>();
    is.Handles<&MatchListener::ProcessMatch>();
    is.Handles<&MatchListener::ProcessDestroyed>();
  }
  std::vector<Side> matched, destroyed;

 private:
  void ProcessInit(GameBoardResults&, const InitEvent&) { triggers.Spread(*this); }
  void ProcessMatch(GameBoardResults&, const SuccessMatchTriggeredEvent& event) {
    if (triggers.IsValidTriggerEvent(event)) matched.push_back(triggers.ExtractSide(event));
  }
  void ProcessDestroyed(GameBoardResults&, const ChipDestroyedTriggeredEvent& event) {
    if (triggers.IsValidTriggerEvent(event)) destroyed.push_back(triggers.ExtractSide(event));
  }
  MatchAndDestroyedSpreader triggers;
};

int TriggersOn(const Match3Slot& slot) {
  return int(std::ranges::count_if(
      slot.Components(), [](Component* component) { return dynamic_cast<TriggerComponent*>(component) != nullptr; }));
}

TEST(Triggers, TellTheirOwnerOnWhichSidesAGroupWent) {
  TestGame game({"RRR",  //
                 "RGB",  //
                 "#YB"});
  auto& listener = game.Chip(1, 1).AddComponent<Listener>();
  game.Tap(0, 2);
  EXPECT_THAT(listener.groupSides, UnorderedElementsAre(Side::Left, Side::Top));
  EXPECT_THAT(listener.attemptSides, UnorderedElementsAre(Side::Left, Side::Top));
}

TEST(Triggers, TellOfMatchesAndOfPiecesThatGoWithoutOne) {
  ObstacleGame game({"RRY",  //
                     "RGB",  //
                     "BYY"});
  auto& listener = game.Chip(1, 1).AddComponent<MatchListener>();
  game.Match({{0, 1}, {0, 2}});
  EXPECT_THAT(listener.matched, ElementsAre(Side::Left));
  EXPECT_THAT(listener.destroyed, ElementsAre(Side::Left));
  game.Hit(2, 1);
  EXPECT_EQ(listener.matched.size(), 1u);
  EXPECT_THAT(listener.destroyed, ElementsAre(Side::Left, Side::Right));
}

TEST(Triggers, AreOnePerNeighbourAndGoWithClearOrWithTheirOwner) {
  TestGame game({"G#",  //
                 "BY"});
  auto& listener = game.Chip(0, 0).AddComponent<Listener>();
  game.Start();
  EXPECT_EQ(TriggersOn(game.Slot(0, 1)), 2);
  EXPECT_EQ(TriggersOn(game.Slot(1, 0)), 2);
  EXPECT_EQ(listener.groups.GetBySide(Side::Right)->Slot()->Pos, Vec2Int(1, 0));
  EXPECT_EQ(listener.groups.GetBySide(Side::Left), nullptr);
  listener.attempts.Clear();
  EXPECT_EQ(TriggersOn(game.Slot(0, 1)), 1);
  game.Chip(0, 0).RemoveComponentInstance(listener);
  for (int i = 0; i < 3; ++i) game.Tap(1, 0);  // the owner is gone for good by now
  DestroyChipAction hit({0, 1});
  game.Do(hit);
}

TEST(Triggers, OfAnUnknownPlaceCountAsTop) {
  TestGame game({"G", "B", "B"});
  auto& listener = game.Chip(0, 0).AddComponent<Listener>();
  game.Start();
  EXPECT_EQ(listener.groups.SideByDelta({2, 0}), Side::Top);
  EXPECT_THAT(game.errors, ElementsAre("side is unknown delta is (x:2, y:0)"));
}

struct EnchantAction : IAction {
  int times = 1;
  explicit EnchantAction(int times) : times(times) {}
  bool Do(Match3GameBoard& board, GameBoardResults& results) override {
    for (int i = 0; i < times; ++i) results.AddEvent<EnchantedEvent>(board(0, 0), 0, board(1, 0));
    return true;
  }
};

TEST(Enchanted, PiecesCountDoubleAndAreDestroyedTheSecondTime) {
  TestGame game({"RG"});
  auto& enchanted = game.Chip(0, 0).AddComponent<EnchantedComponent>();
  EnchantAction once(1);
  game.Do(once);
  EXPECT_TRUE(enchanted.Enchanted);
  EXPECT_EQ(game.Chip(0, 0).GetComponent<ScoreComponent>()->Score, 2);
  EXPECT_EQ(game.Shown("EnchantedSlots").size(), 1u);
  game.Do(once);
  EXPECT_THAT(game.Rows(), ElementsAre(".G"));
  EXPECT_THAT(game.Shown("ScoreIncreasedResult")[0].text, testing::HasSubstr(" 3 "));
  EXPECT_TRUE(game.Shown("EnchantedSlots").empty());
}

}  // namespace
}  // namespace lumora::puzzle
