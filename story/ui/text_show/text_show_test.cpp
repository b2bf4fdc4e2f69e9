/*
 * Tests the large words through ITextViewManager on a test screen: how long the letters take,
 * which callbacks arrive, and what a played node leaves behind. The fixture holds the manager and
 * the Text that TopCenterTextView writes to, so a test can call the one and look at the other.
 */
#include <gtest/gtest.h>

#include "engine/widgets/text.h"
#include "story/test_screen.h"
#include "story/ui/text_show/text_views.h"

namespace lumora {
namespace {

class StoryTitles : public testing::Test, protected TestScreen {
 protected:
  static TextEntity Words(const std::string& words, TextAnimationDirection from = TextAnimationDirection::Center) {
    TextEntity entity;
    entity.Text = words;
    entity.Direction = from;
    return entity;
  }
  // Members are initialised in the order of their declaration, so the manager, whose Inject makes
  // the panel, is fetched before the view is looked up.
  ITextViewManager& titles = *game.project.Get<ITextViewManager>();
  Text& text = *The<TopCenterTextView>().Owner().Get<Text>();
};

TEST_F(StoryTitles, LettersFlyInOneAfterTheOther) {
  bool isShown = false;
  titles.ShowText(Words("a b c d e f g h i j", TextAnimationDirection::TopLeft), [&] { isShown = true; });
  Wait(0.1);
  EXPECT_GT(text.Letters().front().colors[0].a, 0.3);
  EXPECT_EQ(text.Letters().back().colors[0].a, 0);
  // The last letter has not begun to move: it is still invisible and at its full offset for
  // TopLeft.
  EXPECT_EQ(text.Letters().back().moved[2], Vec2(-240, 120));
  // The 0.1 seconds already waited are added back. Ten letters give 0.45 + 0.25 = 0.7 seconds in
  // all; the nine spaces do not count.
  EXPECT_NEAR(0.1 + WaitUntil([&] { return isShown; }), 0.45 + 10 * 0.025, 0.04);
  EXPECT_EQ(text.Letters().back().colors[0].a, 1);
  EXPECT_EQ(text.Letters().back().moved[2], Vec2());
}

TEST_F(StoryTitles, OnlyTheLastCallCallsBack) {
  std::string news;
  titles.ShowText(Words("Dusk"), [&] { news += "shown "; });
  Wait(0.1);
  // Comes while the words are still flying in, so "shown " must never be added.
  titles.HideText(Words(""), [&] { news += "hidden "; });
  Wait(1);
  EXPECT_FALSE(Shows("Dusk"));
  // With no letters to animate the callback comes within the call, which is why no Wait follows.
  titles.ShowText(Words(""), [&] { news += "empty"; });
  EXPECT_EQ(news, "hidden empty");
}

TEST_F(StoryTitles, TheActionDoesNotWaitAndTakesItsWordsBackWhenItIsUndone) {
  Play({R"("class": "TextActionNode", "useGradient": true, "gradientMode": "HorizontalGradient",
           "values": {"show": true, "text": "Dusk", "top_left_color": "#ff0000", "top_right_color": "#0000ff"})"});
  Wait();
  // One short wait is enough for the node to be over, though the letters may still be moving.
  EXPECT_TRUE(IsOver() && Shows("Dusk"));
  const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
  // Only the top colors are given; the horizontal mode repeats them at the bottom.
  EXPECT_EQ(text.gradient, (Gradient{red, blue, red, blue}));
  // Undoing starts the hiding animation, so the words are gone only after a wait.
  ResetNodes();
  Wait(1);
  EXPECT_FALSE(Shows("Dusk"));
}

}  // namespace
}  // namespace lumora
