/*
 * Plays vignettes on a test screen, both through story nodes and by calling the manager directly.
 * The templates come from the game's assets, so the times expected here depend on their animations
 * and intervals.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/widgets/canvas.h"
#include "framework/contracts/popups.h"
#include "story/test_screen.h"
#include "story/ui/vignettes/vignette_views.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Vignettes : public testing::Test, protected TestScreen {
 protected:
  // Takes isShown as JSON text, true or false, and leaves out the outer braces of the node.
  static std::string Node(const std::string& isShown) {
    return R"("class": "VignetteActionNode", "values": {"Vignette": {"VignetteSceneObject": "UI/Story/Vignette",
              "ShouldBeShown": )" +
           isShown + "}}";
  }
  Callback Note(const char* word) {
    return [this, word] { news += word; };
  }
  // Counts the copies in the world by the showable at their top.
  size_t Count() { return world.All<IShowable<Callback>>().size(); }

  IVignetteViewManager& vignettes = *game.project.Get<IVignetteViewManager>();
  const Template& plain = *world.Use<Assets>().Load<Template>("UI/Story/Vignette");
  const Template& rewarding = *world.Use<Assets>().Load<Template>("UI/Story/RewardVignette");
  std::string news;
};

TEST_F(Vignettes, TheStoryWaitsWhileOneComesAndGoes) {
  const auto isOver = [&] { return IsOver(); };
  Play({Node("true")});
  EXPECT_NEAR(WaitUntil(isOver), 0.5, 0.1);
  EXPECT_TRUE(vignettes.IsOpened(plain));
  Play({Node("false")});
  EXPECT_NEAR(WaitUntil(isOver), 0.3, 0.1);
  EXPECT_EQ(Count(), 0u);
  EXPECT_THAT(game.errors, IsEmpty());

  // Nothing is left to hide, which is logged, but the node must still end.
  Play({Node("false")});
  Wait();
  EXPECT_TRUE(IsOver());
  EXPECT_THAT(game.errors, ElementsAre(HasSubstr("Can't hide vignette Vignette_instantiated")));
}

TEST_F(Vignettes, OneThatIsUndoneGoes) {
  Play({Node("true")});
  Wait(0.2);
  ResetNodes();
  Wait(1);
  EXPECT_FALSE(vignettes.IsOpened(plain) || IsOver());
}

TEST_F(Vignettes, OneThatIsShownAgainIsTheSame) {
  vignettes.Show(plain, Note("first "), nullptr);
  vignettes.Show(plain, Note("second "), nullptr);
  // The second Show completes the first at once. Hide then does the same for the second, and the
  // third Show must win over the exit that has begun.
  EXPECT_EQ(news, "first ");
  vignettes.Hide(plain, {});
  vignettes.Show(plain, Note("third"), nullptr);
  Wait(1);
  EXPECT_EQ(news, "first second third");
  EXPECT_EQ(Count(), 1u);
  EXPECT_EQ(world.Find("Vignette_instantiated")->Get<CanvasGroup>()->alpha, 1);
  EXPECT_THAT(game.errors, IsEmpty());
}

TEST_F(Vignettes, RewardsComeOneByOneAndHoldUpTheStory) {
  const auto data = std::make_shared<VignetteRewardViewData>();
  // The 0 lies below the template's minimum, so two rows come.
  data->Rewards = {{nullptr, 0}, {nullptr, 50}, {nullptr, 7}};
  vignettes.Show(rewarding, Note("shown"), data);
  Wait(0.1);
  EXPECT_EQ(world.All<VignetteReward>().size(), 1u);
  EXPECT_TRUE(Shows("+0"));
  Wait(0.6);
  EXPECT_EQ(world.All<VignetteReward>().size(), 2u);
  EXPECT_FALSE(Shows("+50"));
  // The animation alone would be over by now, as the next test shows; the lock holds the callback
  // until the interval after the second row has passed.
  EXPECT_EQ(news, "");
  Wait(0.2);
  EXPECT_EQ(news, "shown");
  Wait(0.5);
  EXPECT_TRUE(Shows("+50") && Shows("+7"));
}

TEST_F(Vignettes, OtherDataHoldsUpNothing) {
  // The plain base class fails the view's cast before anything is locked.
  vignettes.Show(rewarding, Note("shown"), std::make_shared<VignetteViewData>());
  Wait(0.6);
  EXPECT_EQ(news, "shown");
  EXPECT_THAT(game.errors, ElementsAre("Invalid view data"));
}

}  // namespace
}  // namespace lumora
