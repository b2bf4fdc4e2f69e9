#include <gtest/gtest.h>

#include "engine/assets/assets.h"
#include "engine/draw/draw.h"
#include "framework/preloader_view/preloader_view.h"
#include "game/game.h"
#include "story/map/people/npc_view.h"
#include "tests/benches/measured_game.h"

namespace lumora {
namespace {

TEST(Device, TheFifthWayIntoALevelAndBackLeavesNoMoreOnTheCardThanTheSecond) {
  WithNewPlayer([](GameRun& run) {
    World& world = run.GetGame().world;
    world.Use<Assets>().usesThreads = true;
    ShowNothing(world);
    run.OnMap().Arrive();
    Player& player = run.GetPlayer();
    double second = 0, fifth = 0;
    for (int way = 1; way <= 5; ++way) {
      player.Tap("Level 1");
      player.Tap("Got it!");
      player.SeeWholeBoard();
      player.Tap("Leave");
      player.SeePopup("QuitGamePopup");
      player.Tap("Leave");
      player.See("Level 1");
      if (way != 2 && way != 5) continue;
      player.Wait(40);  // so long what was made ready waits for its use
      (way == 2 ? second : fifth) = TestCard::Megabytes();
    }
    EXPECT_GT(second, 50);
    EXPECT_LE(fifth, second);
  });
}

TEST(Device, AMapIsWholeFromItsFirstPicture) {
  for (const std::string profile : {"map", "separated", "dice"}) {
    WithNewPlayer([&](GameRun& run) {
      run.Choose("--profile " + profile);
      World& world = run.GetGame().world;
      Drawing& drawing = world.Use<Drawing>();
      world.Use<Assets>().usesThreads = true;
      ShowNothing(world);
      do world.Step(Player::FrameTime);
      while (world.First<PreloaderView>());
      ASSERT_TRUE(Camera::Main(world)) << profile;

      const Camera& camera = *Camera::Main(world);
      const Vec3 place = camera.Owner().Position();
      DrawList map, screen, later;
      drawing.Collect(camera, map);
      drawing.CollectScreen(screen);
      for (const DrawList* list : {&map, &screen})
        for (const DrawList::Batch& batch : list->Batches())
          EXPECT_TRUE(!batch.texture || !batch.texture->IsFile() || batch.texture->IsOnDisplay()) << profile;
      for (int i = 0; i < 10; ++i) world.Step(Player::FrameTime);
      drawing.Collect(camera, later);
      EXPECT_EQ(later.Vertices().size(), map.Vertices().size()) << profile;
      EXPECT_EQ(camera.Owner().Position(), place) << profile;
    });
  }
}

TEST(Device, AMapWithThreePeopleIsPaintedInTwoPasses) {
  WithNewPlayer([](GameRun& run) {
    World& world = run.GetGame().world;
    ShowNothing(world);
    run.GiveStars(20);
    StoryPlayer onMap = run.OnMap();
    onMap.Arrive();
    onMap.PlayMissionsBefore("r01_m09");
    onMap.Pinch(0.5f);
    onMap.SeePeople("Odile Pip Wren");
    for (NpcView* person : world.All<NpcView>())
      EXPECT_TRUE(Camera::Main(world)->Sight().Contains(person->Owner().Position().XY()));
    EXPECT_EQ(TestCard::LastFrame().passes, 2) << "one for the people, one for the picture";
  });
}

TEST(Device, AShopThatNobodyTouchesIsNotDrawnAgain) {
  WithNewPlayer([](GameRun& run) {
    World& world = run.GetGame().world;
    ShowNothing(world);
    run.OnMap().Arrive();
    Player& player = run.GetPlayer();
    player.Tap("PremiumCurrency");
    player.Wait(4);
    const long& frames = world.Use<Drawing>().LastFrame().drawnFrames;
    const long before = frames;
    player.Wait(1);
    EXPECT_EQ(frames, before) << "the map goes on behind it";
  });
}

}  // namespace
}  // namespace lumora
