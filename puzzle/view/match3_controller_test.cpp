#include "puzzle/view/match3_controller.h"

#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "engine/services/signals.h"
#include "engine/time/tween.h"
#include "framework/popups/testing.h"
#include "framework/silent_audio.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/features/bonuses/bonus_pieces.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/level/document.h"
#include "puzzle/pieces/testing.h"
#include "puzzle/play/game.h"
#include "puzzle/view/animation_factory.h"
#include "puzzle/view/pre_game_boosters.h"

namespace lumora {
namespace {

using puzzle::Outcome;

// Shows nothing, but takes as long as the rules have planned for each result.
struct Animations : IAnimationFactory, BaseAnimation {
  std::function<void(const Tween& batch)> special;  // instead of this, once

  BaseAnimation* Create(const puzzle::ViewResult&) override { return this; }
  void AddToSequence(const Tween& batch, const puzzle::ViewResult& result, IAnimatableView& view) override {
    if (const auto once = std::exchange(special, {})) return once(batch);
    batch.Insert(result.StartTimestampInSeconds(),
                 view.GetWorld().Use<Tweens>().Wait(result.DurationInSeconds()).OnComplete([&view, this] {
                   lastEnd = view.GetWorld().clock.now;
                 }));
  }
  double lastEnd = 0;  // when the last of them ended
};

struct HeardTaps : SilentAudio {
  int count = 0;
  void PlaySound(const std::string& key, const Play&) override { count += key == "Chip_Tap"; }
};

struct Played {
  explicit Played(const std::shared_ptr<puzzle::Match3Level>& level)
      : reference(puzzle::CopyLevel(*level), level->CustomSeed), board(level, [this](Container& scene) {
          scene.Bind<IAnimationFactory>().Instance(animations);
          scene.Bind<IAudioManager>().Instance(heard);
        }) {}
  int MovesLeft() { return board.controller->GetCore().Manager<puzzle::MovesCounterManager>().MovesAmount; }

  std::shared_ptr<Animations> animations = std::make_shared<Animations>();
  std::shared_ptr<HeardTaps> heard = std::make_shared<HeardTaps>();
  puzzle::Game reference;  // the same level without a screen
  TestBoard board;
};

std::shared_ptr<puzzle::Match3Level> Level(std::string_view name, int seed = 7) {
  auto level = puzzle::GenerateTestLevel(name, seed);
  level->UseCustomSeed = true;
  level->CustomSeed = seed;
  return level;
}

// --- whole levels

struct EveryLevel : ::testing::TestWithParam<puzzle::TestLevel> {
  EveryLevel() { log::SetPrinting(false); }  // some have pieces that nobody can see yet
  ~EveryLevel() override { log::SetPrinting(true); }
};

TEST_P(EveryLevel, PlaysOnTheScreenAsTheRulesSay) {
  Played game(Level(GetParam().name));
  ASSERT_TRUE(game.board.Rest());
  while (!game.reference.IsOver()) {
    const Vec2Int cell = puzzle::GreedyPlayer(game.reference);
    if (cell.X < 0) break;
    game.reference.Tap(cell);
    game.board.Tap(cell);
    const bool isOver = game.board.controller->LevelHasEnded();  // where nothing shows, a move ends at once
    EXPECT_EQ(game.board.controller->IsBeingWon(), !isOver && game.reference.GetOutcome() == Outcome::Won);
    ASSERT_TRUE(game.board.Rest()) << "after " << game.reference.Taps() << " taps";
    ASSERT_EQ(game.board.controller->GetCore().Fingerprint(), game.reference.Core().Fingerprint());
  }
}

INSTANTIATE_TEST_SUITE_P(Controller, EveryLevel,
                         ::testing::ValuesIn(puzzle::TestLevels().begin(), puzzle::TestLevels().end()),
                         [](const auto& level) { return std::string(level.param.name); });

// --- taps

struct Taps : ::testing::Test {
  Taps() { game.board.Rest(); }
  Vec2Int Best() { return puzzle::GreedyPlayer(game.reference); }
  Played game{Level("TopSideGeneratorsLevel_8x8")};
};

TEST_F(Taps, AreAnsweredInTheNextFrame) {
  const int moves = game.MovesLeft();
  game.board.Tap(Best());
  EXPECT_EQ(game.MovesLeft(), moves - 1);
}

TEST_F(Taps, CountAgainAsSoonAsTheLastAnimationHasEnded) {
  game.board.Tap(Best());
  game.board.Rest();
  EXPECT_EQ(game.board.world.clock.now, game.animations->lastEnd);
}

TEST_F(Taps, AreDroppedWhileSomethingMoves) {
  const int moves = game.MovesLeft();
  game.board.Tap(Best());
  game.board.Tap(Best());
  game.board.Rest();
  EXPECT_EQ(game.MovesLeft(), moves - 1);
}

// Before anything moves. Those that are dropped or refused are silent.
TEST_F(Taps, AreHeardInTheSameFrame) {
  game.board.Tap(Best());
  EXPECT_EQ(game.heard->count, 1);
  game.board.Tap(Best());
  EXPECT_EQ(game.heard->count, 1);
  game.board.Rest();
  game.board.controller->ApplyAction(std::make_shared<puzzle::ChipClickAction>(Vec2Int{-1, 0}));
  game.board.controller->ApplyAction(std::make_shared<puzzle::AddMovesAction>(1));
  EXPECT_EQ(game.heard->count, 1);
}

TEST_F(Taps, ObeyAFilter) {
  const int moves = game.MovesLeft();
  game.board.Field().ApplyActionsFilter({typeid(puzzle::AddMovesAction)});
  game.board.Tap(Best());
  game.board.Rest();
  EXPECT_EQ(game.MovesLeft(), moves);
  game.board.controller->ApplyAction(std::make_shared<puzzle::AddMovesAction>(5));
  EXPECT_EQ(game.MovesLeft(), moves + 5);
  game.board.Rest();
  game.board.Field().ClearActionsFilter();
  game.board.Tap(Best());
  game.board.Rest();
  EXPECT_EQ(game.MovesLeft(), moves + 4);
}

TEST_F(Taps, CountForNothingOnceTheMovesHaveRunOut) {
  game.board.controller->ApplyAction(std::make_shared<puzzle::SetMovesAction>(1));
  for (int i = 0; i < 3; ++i) {
    game.board.Rest();
    game.board.Tap(puzzle::GreedyPlayer(game.board.Board()));
  }
  EXPECT_EQ(game.MovesLeft(), 0);
  game.board.controller->ApplyAction(std::make_shared<puzzle::AddMovesAction>(5));
  game.board.Rest();
  game.board.Tap(puzzle::GreedyPlayer(game.board.Board()));
  EXPECT_EQ(game.MovesLeft(), 4);
}

// --- whatever happens to an animation, the board does not stay locked

TEST_F(Taps, CountAgainAfterABrokenAnimation) {
  log::SetPrinting(false);
  Tweens& tweens = game.board.world.Use<Tweens>();
  const std::function<void(const Tween&)> mishaps[] = {
      [](const Tween&) { throw std::runtime_error("This animation is broken"); },
      [](const Tween& batch) { batch.Kill(); },
      [](const Tween& batch) { batch.Pause(); },
      [&](const Tween& batch) { batch.Insert(0, tweens.Wait(1).Repeat(-1)); },
      [&](const Tween& batch) { batch.Insert(0.1, [&] { tweens.KillAll(); }); },
  };
  for (const auto& mishap : mishaps) {
    game.animations->special = mishap;
    game.board.Tap(Best());
    EXPECT_TRUE(game.board.Rest()) << "mishap " << &mishap - mishaps;
    game.reference.Tap(Best());
    EXPECT_EQ(game.board.controller->GetCore().Fingerprint(), game.reference.Core().Fingerprint());
  }
  log::SetPrinting(true);
}

// --- start

TEST(Controller, TellsOneSecondAfterTheBoardAppearedThatItIsReady) {
  TestBoard board(Level("PlainLevel_5x5"));
  std::shared_ptr<const puzzle::Match3Level> ready;
  const Subscription listening = board.container->Get<SignalBus>()->On<OnZudaDerLevelInitedSignal>(
      [&](const OnZudaDerLevelInitedSignal& signal) { ready = signal.Level; });
  for (int i = 0; i < 55; ++i) board.Step();
  EXPECT_FALSE(ready);
  for (int i = 0; i < 10; ++i) board.Step();
  EXPECT_EQ(ready.get(), &board.controller->GetCore().Level());
}

// --- boosters

// Closes at once; its player has chosen these.
struct BoosterPopup final : PregameBoosterPopup {
  std::vector<puzzle::PreGameBoosterType> chosen;
  std::vector<puzzle::PreGameBoosterType> GetCheckedPregameBoosters() const override { return chosen; }
};
struct Popups : NotedPopups {
  Ref<BoosterPopup> next;
  void OpenPopup(PopupRequest request, OnFailure) override {
    EXPECT_EQ(request->PopupId, "PregameBoosterPopup");
    request->OnClosed(*next);
  }
};

TEST(Controller, AppliesChosenBoostersAsSoonAsTheBoardRests) {
  const auto popups = std::make_shared<Popups>();
  TestBoard board(Level("TopSideGeneratorsLevel_8x8"),
                  [&](Container& scene) { scene.Bind<IPopupViewManager>().Instance(popups); });
  BoosterPopup& popup = board.world.Create("Popup").Add<BoosterPopup>();
  popup.chosen = {puzzle::PreGameBoosterType::Rocket, puzzle::PreGameBoosterType::PlusThreeMoves};
  popups->next = popup;
  board.controller->ShowPreGameBoosters({});
  for (int i = 0; i < 10; ++i) board.Step();

  int rockets = 0;
  for (const puzzle::Match3Slot* slot : board.Board().AllSlots())
    rockets += slot->Chip() && slot->Chip()->HasComponent<puzzle::RocketBonusComponent>();
  EXPECT_EQ(rockets, 1);
  const auto& moves = board.controller->GetCore().Manager<puzzle::MovesCounterManager>();
  EXPECT_EQ(moves.MovesAmount, moves.MovesAmountInitial + 3);
}

TEST(Controller, TellsOfTheLevelOnceAndBeforeTheFirstMove) {
  for (const bool isQuick : {false, true}) {
    Played game(Level("PlainLevel_5x5"));
    int told = 0;
    const Subscription hearing =
        game.board.container->Get<SignalBus>()->On<OnZudaDerLevelInitedSignal>([&](const auto&) { ++told; });
    ASSERT_TRUE(game.board.Rest());
    EXPECT_EQ(told, 0);
    if (isQuick) game.board.Tap(puzzle::GreedyPlayer(game.reference));
    EXPECT_EQ(told, isQuick);
    for (int i = 0; i < 70; ++i) game.board.Step();
    EXPECT_EQ(told, 1);
  }
}

// --- in the hands of others

TEST(Controller, CanBeStartedByHandWithAnotherBoardView) {
  TestBoard board(Level("TopSideGeneratorsLevel_8x8"));
  const auto mediator = board.container->Make<Match3FieldMediator>();
  board.controller->SetFieldMediator(mediator);
  const auto level = board.controller->StartController();
  ASSERT_TRUE(level);
  EXPECT_EQ(mediator->FieldSize(), (Vec2Int{level->Width(), level->Height()}));
  const Match3SlotView* const corner = mediator->GetSlotViewByCoord(0, 0);
  for (int i = 0; i < 70; ++i) board.Step();
  EXPECT_TRUE(board.controller->startInitializeSuccessfully);
  EXPECT_EQ(mediator->GetSlotViewByCoord(0, 0), corner) << "the board is built once";
}

TEST(Controller, TellsWhatItKnowsWhenItHasNoBoardView) {
  TestBoard board(Level("TopSideGeneratorsLevel_8x8"));
  const log::Recorder log;
  board.controller->SetFieldMediator(nullptr);
  EXPECT_TRUE(board.controller->CoreIsBusy());
  EXPECT_FALSE(board.controller->LevelHasEnded());
  board.world.DestroyNow(board.controller->Owner());
  EXPECT_EQ(log.Text(),
            "Match3Controller :: Field Mediator is null. Core state = NotInited; isApplicationQuitting: False\n"
            "Error: FieldMediator is null!\nM3C destroyed after 0.0 sec;\nFieldMediator initialize: True;\n"
            "FieldMediator created inside M3C: False;\nStart initialize successfully: False;\n"
            "Application is quitting: False;\nCount match3controllers in the scene: 1;\n"
            "Scene manager info: SceneManager info:\nCount scene managers were created: 0\nStack:\n\n");
}

}  // namespace
}  // namespace lumora
