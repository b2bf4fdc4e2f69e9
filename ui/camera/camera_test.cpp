#include <gtest/gtest.h>

#include "engine/draw/camera.h"
#include "framework/contracts/views.h"
#include "framework/testing.h"

namespace lumora {

ModuleLibrary CameraModule();

namespace {

TEST(CameraView, FindsCamerasByNameAndMovesThem) {
  TestProject game({CameraModule()});
  const auto cameras = game.project.Get<ICameraViewManager>();
  EXPECT_EQ(cameras->FindCamera("Eye"), nullptr);
  Object& first = game.world.Create("Eye");
  EXPECT_EQ(cameras->FindCamera("Eye"), &first.Add<Camera>());
  game.world.DestroyNow(first);
  Camera& eye = game.world.Create("Eye").Add<Camera>();
  EXPECT_EQ(cameras->FindCamera("Eye"), &eye);

  int done = 0;
  cameras->MoveTo(
      {3, 4, 0}, 0.5f, [&] { ++done; }, "Eye");
  game.Steps(10);
  EXPECT_EQ(done, 0);
  game.Steps(20);
  EXPECT_EQ(done, 1);
  EXPECT_EQ(eye.Owner().Position(), Vec3(3, 4, 0));
  cameras->MoveTo(
      {}, 0.5f, [&] { ++done; }, "Nobody");
  EXPECT_EQ(done, 2);
}

}  // namespace
}  // namespace lumora
