#include "puzzle/animations/course/endings.h"

#include <gmock/gmock.h>

#include "base/log.h"
#include "framework/config/testing.h"
#include "framework/popups/testing.h"
#include "puzzle/pieces/test_stage.h"
#include "puzzle/view/level_end.h"
#include "puzzle/view/panels/hud.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

struct Popups : NotedPopups {
  bool IsPopups() override { return !opened.empty(); }
};

// The scene shows an ending of its own after each of these.
struct Scene final : Component, IZudaDerEventsHandler {
  std::vector<std::string> events;
  Callback next;
  void InvokeBuyMoves(const OnZudaDerAnimationViewResultSignal& signal) override { Hear("BuyMoves", signal); }
  void InvokeLoose(const OnZudaDerAnimationViewResultSignal& signal) override { Hear("Loose", signal); }
  void Hear(const std::string& event, const OnZudaDerAnimationViewResultSignal& signal) {
    events.push_back(event);
    next = signal.Callback;
  }
  void Describe(Fields&) override {}
};

struct Endings : ::testing::Test {
  // Null when the last one that was asked for is of another kind.
  template <class View>
  View* LastPopup() {
    View& popup = stage.world.Create("Popup").Add<View>();
    if (popups->opened.empty() || !popup.Accepts(popups->opened.back())) return nullptr;
    popup.Init(popups->opened.back());
    return &popup;
  }

  std::shared_ptr<Popups> popups = std::make_shared<Popups>();
  using Offers = Configured<ZudaDerOutOfMovesConfigEntity>;
  std::shared_ptr<Offers> offers = std::make_shared<Offers>(nullptr);
  Stage stage{[this](Container& container) {
    container.Bind<IPopupViewManager>().Instance(popups);
    container.Bind<IRepository<ZudaDerOutOfMovesConfigEntity>>().Instance(offers);
  }};
  Scene& scene = stage.world.Create("Scene").Add<Scene>();
  Subscription listening = stage.container->Get<SignalBus>()->On<OnZudaDerAnimationViewResultSignal>(
      [this](const auto& signal) { scene.Hear(signal.AnimationType, signal); });
  const std::vector<std::shared_ptr<puzzle::QuestTargetBase>>& goals = stage.controller->GetCore().Level().QuestTargets;
};

TEST_F(Endings, WhoBuysNoMovesHasLost) {
  offers->config = std::make_shared<ZudaDerOutOfMovesConfigEntity>();
  offers->config->MovesToAdd = 5;
  for (const bool buys : {true, false}) {
    scene.events.clear();
    stage.Play<PlayEndGamePopup>({.MovesAvailable = 20, .MovesTaken = 20, .QuestTargets = goals}, 1.75);
    stage.Wait(1.7);
    EXPECT_THAT(scene.events, IsEmpty());
    stage.Wait(0.1);
    ASSERT_THAT(scene.events, ElementsAre(TypeName<PlayEndGamePopup>()));

    scene.next();
    const auto offer = LastPopup<OutOfMovesPopup>();
    ASSERT_TRUE(offer);
    EXPECT_EQ(offer->Data().Target.size(), goals.size());
    offer->Data().WasBough = buys;
    offer->PopupDataEntity()->OnClosed(*offer);
    EXPECT_EQ(scene.events.back(), buys ? "BuyMoves" : "Loose");
    if (scene.next) scene.next();
    const auto loss = LastPopup<LosePopup>();
    EXPECT_EQ(loss ? loss->Data().MovesTaken : -1, buys ? -1 : 20);
  }
}

// Whoever took it would stand before a board that takes no tap and lets nobody leave.
TEST_F(Endings, AnOfferWithoutMovesIsNotMade) {
  for (const auto& offer : {Offers::Entity(), std::make_shared<ZudaDerOutOfMovesConfigEntity>()}) {
    offers->config = offer;
    stage.Play<PlayEndGamePopup>({.MovesTaken = 20, .QuestTargets = goals});
    stage.Wait(0.1);
    scene.next();
    EXPECT_EQ(scene.events.back(), "Loose");
    scene.next();
    EXPECT_TRUE(LastPopup<LosePopup>());
  }
  EXPECT_EQ(popups->opened.size(), 2u);
}

TEST_F(Endings, VictoryWaitsForTheLastFlightButNotForEver) {
  log::SetPrinting(false);
  IScoreItem& goal = *stage.Field().GetScoresPanel()->Items()[0].first;
  for (const bool lands : {true, false}) {
    scene.events.clear();
    goal.PrepareSetCurrentScore(7, 1);
    stage.Play<PlayVictoryAnimation>({.QuestTargets = goals, .MovesAvailable = 20, .MovesTaken = 9});
    stage.Wait(lands ? 2 : 5.4);
    EXPECT_THAT(scene.events, IsEmpty());
    if (lands) goal.ConfirmSetScore(7);
    stage.Wait(0.7);
    ASSERT_THAT(scene.events, ElementsAre(TypeName<PlayVictoryAnimation>()));
    scene.next();
    const auto win = LastPopup<WinPopup>();
    ASSERT_TRUE(win);
    EXPECT_EQ(win->Data().MovesTaken, 9);
  }
  log::SetPrinting(true);
}

// Whoever gets more moves afterwards, as testers do, plays on with them.
TEST_F(Endings, PiecesLeapForJoyAndComeBackToTheirPlaces) {
  Object& piece = stage.ChipAt({3, 3})->Container();
  const Vec3 home = piece.LocalPosition();
  piece.SetLocalPosition(home - Vec3(0, 0.1f));  // where a bounce has it
  stage.Play<PlayVictoryAnimation>({.QuestTargets = goals});
  stage.Wait(0.4);
  EXPECT_GT(piece.LocalPosition().y, home.y + 0.1f);
  stage.Wait(1);
  EXPECT_NEAR(piece.LocalPosition().y, home.y, 1e-4);
  EXPECT_NEAR(piece.LocalScale().y, 1, 1e-4);
}

}  // namespace
}  // namespace lumora
