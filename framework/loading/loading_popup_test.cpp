/*
 * Drives a bare LoadingPopup, with no sequence in its data, through two showings of the same
 * object. The second round proves that Reset() leaves nothing behind that would change the timing.
 */
#include "framework/loading/loading_popup.h"

#include <gtest/gtest.h>

#include "framework/popups/testing.h"
#include "framework/testing.h"

namespace lumora {
namespace {

TEST(LoadingPopup, StaysForItsTimeWithoutCommandsAndIsAsNewAfterAReset) {
  TestProject game;
  Object& object = game.world.Create("LoadingPopup");
  auto& bar = object.Add<ProgressBarWithText>();
  bar.isAutoUpdateable = true;
  bar.progressImage = object.Add<Image>();
  bar.progressText = game.world.Create("Text", &object).Add<Text>();
  auto& group = object.Add<CanvasGroup>();
  // The references are set in this callback because Created() already uses popupCanvasGroup.
  auto& popup = static_cast<LoadingPopup&>(object.Add(ClassInfo::Of<LoadingPopup>(), [&](Component& component) {
    game.project.Inject(component);
    auto& popup = static_cast<LoadingPopup&>(component);
    popup.progressBarWithText = bar;
    popup.popupCanvasGroup = group;
    popup.loadingScreenParent = object;
  }));
  for (int time = 0; time < 2; ++time) {
    bool isClosed = false;
    const Subscription closing = popup.OnClose.On([&](BasePopup&) { isClosed = true; });
    InitWith(popup);
    popup.Open();
    // These 125 steps are 2.5 seconds, and the bar fills over 3 from Initialized() on. After 225
    // steps, 4.5 seconds, the popup still fades out; after 255 it is gone.
    game.Steps(125);  // 1 second to fade in, 3 to be seen, 1 to fade out
    EXPECT_NEAR(bar.progressImage->fill, 2.5 / 3, 0.05);
    game.Steps(100);
    EXPECT_FALSE(isClosed);
    game.Steps(30);
    EXPECT_TRUE(isClosed);

    bar.progressText->text = "Collecting garbage";
    popup.Reset();
    EXPECT_EQ(bar.progressText->text, "Loading...");
  }
}

}  // namespace
}  // namespace lumora
