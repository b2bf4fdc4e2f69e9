/*
 * Checks what the shows of plants, dragon, stones and crystal ball display on the way and leave
 * behind. Some tests play a listed showcase; others take a tiny board with an empty script, let
 * Play bring it to rest, and then give it animations, results or actions directly. What they
 * compare are the view objects found in the world.
 */
#include <gmock/gmock.h>

#include "puzzle/features/magic/crystal_ball.h"
#include "puzzle/pieces/boosters/bomb_drops.h"
#include "puzzle/pieces/magic/crystal_ball.h"
#include "puzzle/pieces/magic/dragon.h"
#include "puzzle/pieces/plain/enchanted.h"
#include "puzzle/pieces/plants/bean_plot.h"
#include "puzzle/pieces/plants/flower_bed.h"
#include "puzzle/view/panels/hud.h"
#include "tools/showcases/showcase.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

// Inactive views are included because a hidden leftover is still a leftover; those under a
// BehaviourPool are dropped, as they have been put away.
template <class T>
std::vector<T*> OnBoard(Show& show) {  // seen or not
  std::vector<T*> views = show.board.world.All<T>(Include::Inactive);
  std::erase_if(views, [](T* view) { return view->Owner().template InParents<BehaviourPool>(Include::Inactive); });
  return views;
}

TEST(GardenAndLegends, LeaveNoViewBehind) {
  for (const char* name : {"bushes", "sprouts", "bee", "fruit_bulb", "dragon", "stones"}) {
    Show show(FindShowcase(name));
    show.Play();
    show.Wait(2);
    // Each slot with a chip should have one container, so a surplus means that a view was
    // forgotten.
    EXPECT_EQ(OnBoard<ChipViewContainer>(show).size(),
              std::ranges::count_if(show.board.Board().AllSlots(), [](auto* slot) { return slot->Chip(); }))
        << name;
    EXPECT_THAT(OnBoard<EffectView>(show), IsEmpty()) << name;
    EXPECT_THAT(OnBoard<SproutChipView>(show), IsEmpty()) << name;
    EXPECT_THAT(OnBoard<CrystalBallView>(show), IsEmpty()) << name;
  }
}

TEST(GardenAndLegends, TheDragonsCoinsCountOneByOne) {
  Show show(FindShowcase("dragon"));
  std::vector<int> shown;
  show.Play([&] {
    const int score = show.board.world.All<IScoreItem>().front()->GetCurrentScore();
    // Notes only changes, so many frames make 0, 1, 2; two coins counted at once would give 0, 2.
    if (shown.empty() || shown.back() != score) shown.push_back(score);
  });
  EXPECT_THAT(shown, ElementsAre(0, 1, 2));
}

TEST(GardenAndLegends, ABeeThatIsSentOnTwiceEndsOnTheSecondFlower) {
  const Showcase meadow{.name = "meadow",
                        .board = {"GGf",  //
                                  "Fff"},
                        .legend = R"("F": "FlowerBed_Bee", "f": "FlowerBed")",
                        .script = [](Show&) {}};
  Show show(meadow);
  show.Play();
  MoveFlowerBeeAnimation animation;
  const Tween batch = CreateAndStoreNewSequence(show.board.Field());
  using Move = puzzle::ViewResultOf<puzzle::MoveBeeResult>;
  // Both moves join one sequence before a frame is played, so the second is set up before the bee
  // has been seen to fly at all.
  animation.AddToSequence(batch, Move{{&Move::kType, 0, 0}, {{0, 0}, {2, 1}}}, show.board.Field());
  animation.AddToSequence(batch, Move{{&Move::kType, 0, 0}, {{2, 1}, {1, 0}}}, show.board.Field());
  show.Wait(2);
  const ChipViewContainer& flower = *show.board.Field().GetSlotViewBySlot({1, 0})->Chip;
  const auto* bee = flower.ViewCache.GetView<FlowerBeeView>();
  ASSERT_TRUE(bee);
  EXPECT_EQ(bee->Owner().Parent(), &flower.Owner());
  EXPECT_LT(bee->Owner().LocalPosition().Length(), 0.01f);
  // The angles lie 180 apart, also when 450 is first brought down to 90.
  EXPECT_FLOAT_EQ(MoveFlowerBeeAnimation::GetRotationDuration(450, 270), 0.6f);
}

TEST(GardenAndLegends, StarDustLiesWhereTheMaskSays) {
  const Showcase ball{.name = "ball",
                      .board = {"GGY",  //
                                "BcR",  //
                                "YRB"},
                      .legend = R"("c": "CrystalBall_3")",
                      .script = [](Show&) {}};
  Show show(ball);
  show.Play();
  show.Hand(puzzle::CrystalBallRemoveViewResult{{1, 1}, {1, 1}, 0b1'0010'0010});
  std::vector<Vec3> dust;
  for (const auto* tile : show.board.world.All<BombStardustTileView>()) dust.push_back(tile->Owner().Position());
  const auto place = [&](Vec2Int slot) { return show.board.Field().SlotPositionToWorldPosition(slot); };
  EXPECT_THAT(dust, ::testing::UnorderedElementsAre(place({2, 1}), place({0, 2})));
}

TEST(GardenAndLegends, AnEnchantmentBurstsWithItsPieceAndIsSeenToFlyToTheGoal) {
  const Showcase pair{
      .name = "pair", .board = {"eGG"}, .legend = R"("e": ["ChipRed", "EnchancedChipOn"])", .script = [](Show&) {}};
  Show show(pair);
  show.Play();
  // Taken before the hit, because the slot may no longer hold this piece afterwards.
  const Object& overlay =
      show.board.Field().GetSlotViewBySlot({0, 0})->Chip->ViewCache.GetView<EnchancedPieceView>()->Owner();
  // Goes to the controller directly: Show::Hit would step until the board is at rest, and the test
  // wants to look in the middle.
  show.board.controller->ApplyAction(std::make_shared<puzzle::DestroyChipAction>(Vec2Int{0, 0}));
  show.Wait(0.2);
  // A unit step along the overlay's x axis measures its scale in the world; almost 0 means that it
  // has shrunk away.
  EXPECT_LT((overlay.ToWorld({1, 0, 0}) - overlay.Position()).Length(), 0.01f);
  // Leaves out the overlay of the piece itself, so that it cannot pass for the picture in flight.
  const auto flies = [&](const EnchancedPieceView* view) {
    return &view->Owner() != &overlay && view->Owner().InChildren<SpriteRenderer>()->IsEnabled();
  };
  EXPECT_EQ(std::ranges::count_if(show.board.world.All<EnchancedPieceView>(), flies), 1);
}

}  // namespace
}  // namespace lumora
