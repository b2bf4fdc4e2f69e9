// How single pieces burst, hint and fly.
#include <gmock/gmock.h>

#include "framework/silent_audio.h"
#include "puzzle/animations/board/destruction.h"
#include "puzzle/animations/board/hints.h"
#include "puzzle/animations/goals/collecting.h"
#include "puzzle/animations/goals/flights.h"
#include "puzzle/features/bonuses/combinations.h"
#include "puzzle/pieces/test_stage.h"
#include "puzzle/view/board/chip_views.h"
#include "puzzle/view/panels/hud.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;

struct Sounds : SilentAudio {
  std::vector<std::string> played;
  void PlaySound(const std::string& key) override { played.push_back(key); }
};

struct Pieces : ::testing::Test {
  // A cell with or without a piece that counts for a goal, other than the last one.
  Vec2Int Find(bool collectable) {
    const Vec2Int size = stage.Field().FieldSize();
    for (; next < size.X * size.Y; ++next) {
      const Vec2Int slot{next % size.X, next / size.X};
      if (const auto* chip = stage.ChipAt(slot); chip && chip->IsCollectable() == collectable) return ++next, slot;
    }
    ADD_FAILURE() << "The board has too few pieces";
    return {};
  }

  std::shared_ptr<Sounds> sounds = std::make_shared<Sounds>();
  Stage stage{[this](Container& scene) { scene.Bind<IAudioManager>().Instance(sounds); }};
  int next = 0;
};

TEST_F(Pieces, BurstWhileTheGameGoesOn) {
  const Vec2Int slot = Find(true);
  ChipViewContainer& chip = *stage.ChipAt(slot);
  const Tween batch = stage.Play<PlayDestroyChipAnimation>({.Slot = slot}, 0.5);
  EXPECT_FALSE(stage.ChipAt(slot)) << "the next piece may come";
  EXPECT_DOUBLE_EQ(batch.Duration(), 0.6);
  stage.Wait(2.4);
  EXPECT_NE(chip.ChipId, -1);
  stage.Wait(0.2);
  EXPECT_EQ(chip.ChipId, -1) << "its views are free again";
}

TEST_F(Pieces, SoundAsTheyGo) {
  puzzle::DestroyedByBulbFlagComponent struck;
  puzzle::ReplaceByBulbFlagComponent replaced;
  puzzle::Component *const byBulb[] = {&struck}, *const byBonus[] = {&replaced};
  stage.Play<PlayDestroyChipAnimation>({.Slot = Find(true)});
  stage.Play<PlayDestroyChipAnimation>({.Slot = Find(false)});
  stage.Play<PlayDestroyChipAnimation>({.Slot = Find(true), .Components = byBulb});
  stage.Play<PlayDestroyChipAnimation>({.Slot = Find(true), .Components = byBonus});
  stage.Wait(0.1);
  EXPECT_THAT(sounds->played, ElementsAre("Match_Target", "Match_NonTarget", "Lightbulb_Clear"));
}

TEST_F(Pieces, CountWhenTheyLandOnTheirGoal) {
  const Vec2Int slot = Find(true);
  const ChipViewContainer& chip = *stage.ChipAt(slot);
  IScoreItem& goal = *stage.Field().GetScoresPanel()->GetScoreItemByTarget(chip.Target);
  const auto collect = [&](int id) {
    stage.Play<PlayChipCollected>({.slot = slot, .Target = chip.Target, .DestroyedChipId = id, .ChipValue = 1});
  };
  collect(1);
  stage.Play<PlayClonePiecesToTargetAreaAnimation>({.pos = slot, .ChipId = 1});
  stage.Step();
  EXPECT_EQ(goal.GetCurrentScore(), 0);
  stage.Wait(2);
  EXPECT_EQ(goal.GetCurrentScore(), 1);

  collect(2);  // nothing flies
  stage.Step();
  EXPECT_EQ(goal.GetCurrentScore(), 2);
}

TEST_F(Pieces, TellOnceThatTheirGoalIsReached) {
  const ChipViewContainer& chip = *stage.ChipAt(Find(true));
  const int enough = chip.Target->TargetAmount;
  for (const int collected : {enough - 1, enough + 1, enough + 3}) {
    stage.Play<PlayChipCollected>({.Target = chip.Target, .CurrentScore = collected, .ChipValue = 2});
    stage.Wait(PlayChipCollected::FlightTime + 0.1);
  }
  EXPECT_THAT(sounds->played, ElementsAre("Counter_Land", "Target_Completed", "Counter_Land"));
}

TEST_F(Pieces, HintAtTheBestMoveWhenThePlayerHesitates) {
  const std::vector<Vec2Int> first{Find(true)}, second{Find(true)};
  const auto swells = [&](Vec2Int slot) {
    const auto& model = *stage.ChipAt(slot)->ViewCache.GetView<RegularPieceView>()->Model;
    const Vec3 before = model.LocalScale();
    stage.Wait(0.1);
    return model.LocalScale() != before;
  };
  stage.Play<HintResultAnimation>({first});
  stage.Wait(2.8);
  EXPECT_FALSE(swells(first[0]));
  stage.Play<HintResultAnimation>({first});  // the same again does not begin anew
  stage.Wait(1);
  EXPECT_TRUE(swells(first[0]));

  stage.Play<HintResultAnimation>({second});
  EXPECT_FALSE(swells(first[0]));
  stage.Wait(3.9);
  EXPECT_TRUE(swells(second[0]));
  stage.Play<HintResultAnimation>({});
  EXPECT_FALSE(swells(second[0]));
}

}  // namespace
}  // namespace lumora
