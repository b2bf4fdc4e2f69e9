/*
 * Plays showcases and looks after every frame for pictures that have reached a goal. WatchArrivals
 * reports a picture again in each frame it stays there, so the tests gather them in sets, where
 * repeats do not count.
 */
#include <gmock/gmock.h>

#include <set>

#include "engine/draw/renderers.h"
#include "puzzle/view/panels/hud.h"
#include "tools/showcases/showcase.h"

namespace lumora {
namespace {

// The pictures that come from the board to its goals while the show plays.
void WatchArrivals(Show& show, const std::function<void(SpriteRenderer&)>& arrives) {
  // Show keeps this callback after Play returns, and it refers to `arrives`, so the show must not
  // be stepped again once WatchArrivals is done.
  show.Play([&] {
    for (SpriteRenderer* picture : show.board.Field().FieldLayer().Parent()->All<SpriteRenderer>())
      for (IScoreItem* goal : show.board.world.All<IScoreItem>())
        if (picture->sprite && (picture->Owner().Position() - goal->GetTransform().Position()).XY().Length() < 1)
          arrives(*picture);
  });
}

TEST(FlightsToGoals, EndInFrontOfThePanel) {
  for (const char* name : {"souvenirs", "hits", "sprouts"}) {
    Show show(FindShowcase(name));
    std::set<std::string> arrived, hidden;
    WatchArrivals(show, [&](SpriteRenderer& picture) {
      // The climb goes on to the root, so the outermost SortingGroup decides; without one the
      // sprite's own layer counts.
      SortingLayer layer = picture.sortingLayer;
      for (Object* above = &picture.Owner(); above; above = above->Parent())
        if (const auto* group = above->Get<SortingGroup>()) layer = group->sortingLayer;
      (layer == SortingLayer("Chips") ? hidden : arrived).insert(picture.sprite->name);
    });
    // Without this, a show in which nothing flies would pass the next check.
    EXPECT_FALSE(arrived.empty()) << name;
    EXPECT_THAT(hidden, ::testing::IsEmpty()) << name;
  }
}

TEST(FlightsToGoals, APieceThatGivesADropOrASproutDoesNotFlyToTheGoalOfItsColour) {
  const Showcase showcase{.board = {"pGw"},
                          .legend = R"("p": ["ChipGreen", "BeanPlot"], "w": ["ChipGreen", "WishingWell"])",
                          .goals = R"("Green": 9)",
                          .script = [](Show& show) {
                            // All three pieces are green, but only the plain one in the middle may
                            // count: the goal ends at 1, not 3.
                            show.Tap({1, 0});
                          }};
  Show show(showcase);
  std::set<const ChipViewContainer*> arrived;
  WatchArrivals(show, [&](SpriteRenderer& picture) { arrived.insert(picture.Owner().InParents<ChipViewContainer>()); });
  EXPECT_EQ(show.board.world.All<IScoreItem>().front()->GetCurrentScore(), 1);
  EXPECT_EQ(arrived.size(), 1u);
}

}  // namespace
}  // namespace lumora
