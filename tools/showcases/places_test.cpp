// What takes a piece along leaves it where it stands.
#include <gtest/gtest.h>

#include "puzzle/features/bubble.h"
#include "puzzle/view/board/chip_views.h"
#include "tools/showcases/showcase.h"

namespace lumora {
namespace {

// How far the piece in the lower left corner strays from its cell during these steps.
float LongestWay(Showcase showcase, std::function<void(Show&)> before, std::function<void(Show&)> steps) {
  Ref<RegularPieceView> piece;
  showcase.script = [&](Show& show) {
    if (before) before(show);
    piece = show.board.Field().GetSlotViewBySlot({0, 0})->Chip->ViewCache.GetView<RegularPieceView>();
    steps(show);
  };
  Show show(showcase);
  float longest = 0;
  show.Play([&] {
    if (piece && !piece->Owner().IsActive()) piece = nullptr;
    const Vec3 cell = show.board.Field().SlotPositionToWorldPosition({0, 0});
    if (piece) longest = std::max(longest, (piece->Owner().Position() - cell).XY().Length());
  });
  return longest;
}

TEST(APiece, ThatFellOntoAWellIsDunkedThere) {
  const Showcase well{.name = "well",
                      .board = {"BB", "GY", "wY"},
                      .legend = R"("w": ["ChipRed", "WishingWell"])",
                      .goals = R"("WishingWellDrop": 9)"};
  const auto hit = [](Show& show) { show.Hit({0, 0}); };
  EXPECT_LT(LongestWay(well, hit, hit), 0.5f);
}

TEST(APiece, StaysInItsCellWhenABubbleFormsAroundIt) {
  const auto form = [](Show& show) { show.Hand(puzzle::AddBubbleViewResult{{0, 0}}); };
  EXPECT_LT(LongestWay({.name = "bubble", .board = {"GRBB"}}, {}, form), 0.2f);
}

}  // namespace
}  // namespace lumora
