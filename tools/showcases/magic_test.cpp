/*
 * Plays shows of jars, mirrors, nets and carpets and checks their views during the show and after
 * it. Where a test needs a certain view, it first brings the board to rest and looks the view up
 * by its cell or class. Some then follow that same object until it is put away, to see that
 * nothing of its last use clings to it.
 */
#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "puzzle/pieces/magic/jars.h"
#include "puzzle/pieces/magic/magic_carpet.h"
#include "puzzle/pieces/magic/magic_mirror.h"
#include "puzzle/pieces/obstacles/net.h"
#include "tools/showcases/showcase.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

// The views of this class that are out of the pool, seen or not.
template <class TView>
std::vector<TView*> InUse(Show& show) {
  return show.board.Field().FieldLayer().Parent()->All<TView>(Include::Inactive);
}
// A label that is switched off reads "off", which tells a full jar from one that still shows a
// number.
std::string LabelOf(const RainbowJarChipView& jar) {
  const Text& label = *jar.Owner().InChildren<Text>();
  return label.IsEnabled() ? label.text : "off";
}

TEST(MagicPieces, LeaveNoViewBehind) {
  // Counts left out are 0. One of four mirrors breaks, so 3 stay; one of three nets is hit, so 2
  // stay; in two_jars the honey jar stays, with only 3 of its 8 taken.
  const struct {
    const char* showcase;
    size_t jars = 0, mirrors = 0, nets = 0;
  } cases[] = {{"one_jar"}, {"two_jars", 1}, {"hit_jars"}, {"mirrors", 0, 3}, {"carpets"}, {"nets", 0, 0, 2}};
  for (const auto& left : cases) {
    SCOPED_TRACE(left.showcase);
    Show show(FindShowcase(left.showcase));
    show.Play();
    show.Wait(2);
    const auto pieces = std::ranges::count_if(show.board.Board().AllSlots(), [](auto* slot) { return slot->Chip(); });
    EXPECT_EQ(std::ssize(InUse<ChipViewContainer>(show)), pieces);
    EXPECT_EQ(InUse<RainbowJarChipView>(show).size(), left.jars);
    EXPECT_EQ(InUse<MagicMirrorView>(show).size(), left.mirrors);
    EXPECT_EQ(InUse<Net>(show).size(), left.nets);
    EXPECT_THAT(InUse<MagicCarpetView>(show), IsEmpty());
    EXPECT_THAT(InUse<MagicMirrorEnergyBoltView>(show), IsEmpty());
    EXPECT_THAT(InUse<EffectView>(show), IsEmpty());
  }
}

TEST(JarView, AFullOneStaysUntilTheLastPieceHasEnteredAndComesBackAsNew) {
  Show show(FindShowcase("one_jar"));
  ASSERT_TRUE(show.board.Rest());
  const RainbowJarChipView& jar = *InUse<RainbowJarChipView>(show).at(0);
  const Vec3 cell = jar.Owner().Position();
  std::vector<std::string> countsOnItsCell;
  show.Play([&] {
    // Skips the frames in which the jar flies off or is put away, so the list holds just what it
    // shows at its place.
    if (!jar.Owner().IsActive() || jar.Owner().Position() != cell) return;
    if (countsOnItsCell.empty() || countsOnItsCell.back() != LabelOf(jar)) countsOnItsCell.push_back(LabelOf(jar));
  });
  // The jar starts at 3 and takes three pieces; if two were counted at once, a number would be
  // missing.
  EXPECT_THAT(countsOnItsCell, ElementsAre("3", "2", "1", "off"));

  show.Wait(1);
  // It must be this same object, or the checks below would say nothing about a view that is used
  // again.
  ASSERT_EQ(show.board.pool->GetFromPool<RainbowJarChipView>("RainbowJarChipView"), &jar);
  EXPECT_NE(LabelOf(jar), "off");
  EXPECT_EQ(jar.Owner().InChildren<SpriteRenderer>()->sortingLayer, SortingLayer("Chips"));
  EXPECT_EQ(jar.Owner().FindChild("Base")->LocalScale(), Vec3(1, 1, 1));
}

TEST(JarView, CountsAHitThatComesWhilePiecesAreOnTheirWay) {
  Show show(FindShowcase("two_jars"));
  ASSERT_TRUE(show.board.Rest());
  // The match and the extra hit go in as one action, so the hit does not wait for the pieces to
  // arrive.
  show.Move([&](puzzle::Match3GameBoard& cells, puzzle::GameBoardResults& results) {
    show.Match({{1, 0}, {2, 0}, {3, 0}})(cells, results);
    results.AddEvent<puzzle::ChipDestroyAttempt>(cells(4, 0), 100);
  });
  // 8 less three matched pieces and one hit leaves 4, in the rules and on the label.
  EXPECT_EQ(show.board.Board()(4, 0)->Chip()->GetComponent<puzzle::CommonJarComponent>()->Score, 4);
  EXPECT_EQ(LabelOf(*show.board.Field().GetSlotViewByCoord(4, 0)->Chip->ViewCache.GetView<RainbowJarChipView>()), "4");
}

TEST(MirrorView, BreaksOfTwoHitsAtOnceAndComesBackAsleep) {
  Show show(FindShowcase("mirrors"));
  ASSERT_TRUE(show.board.Rest());
  const Object& mirror =
      show.board.Field().GetSlotViewByCoord(0, 0)->Chip->ViewCache.GetView<MagicMirrorView>()->Owner();
  const auto hits = std::make_shared<puzzle::DestroyDirectChipsAction>();
  hits->Coords = {{0, 0}, {0, 0}};
  // Applied without the stepping of Show::Hit, so that the mirror can be caught in its Explode
  // state.
  show.board.controller->ApplyAction(hits);
  show.Wait(1.5);
  EXPECT_TRUE(mirror.Get<Animator>()->State().Is("Explode"));

  ASSERT_TRUE(show.board.Rest());
  // The view is put away by now and must already look unused: veil at full scale, no piece, break
  // switched off.
  EXPECT_FALSE(mirror.IsActive());
  EXPECT_EQ(mirror.FindChild("Base/Veil")->LocalScale(), Vec3(1, 1, 1));
  EXPECT_EQ(mirror.FindChild("Base/Piece")->Get<SpriteRenderer>()->sprite, nullptr);
  EXPECT_FALSE(mirror.FindChild("Break")->IsActiveSelf());
}

TEST(CarpetView, TwoOnOneCellAreBothFound) {
  const Showcase showcase{.board = {"cRGGl"},
                          .legend = R"("c": ["ChipRed", "MagicCarpet"], "l": ["ChipBlue", "MagicCarpet"])"};
  // Created before the show, so that errors logged while the board is built count too.
  const log::Errors errors;
  Show show(showcase);
  ASSERT_TRUE(show.board.Rest());
  show.Hand(puzzle::MoveMagicCarpetViewResult{{0, 0}, {4, 0}});
  // Both carpets lie on {4, 0} after the first move; each of these must pick a different one, or
  // one of the two target cells stays empty.
  for (int i = 0; i < 2; ++i) show.Hand(puzzle::MoveMagicCarpetViewResult{{4, 0}, {1 + i, 0}});
  show.Wait(2);
  for (const int x : {1, 2}) {
    const Match3SlotView& slot = *show.board.Field().GetSlotViewByCoord(x, 0);
    const auto* carpet = slot.ViewCache.GetView<MagicCarpetView>();
    ASSERT_TRUE(carpet);
    EXPECT_LT((carpet->Owner().Position() - slot.Owner().Position()).Length(), 0.01f);
    EXPECT_EQ(carpet->Owner().InChildren<SpriteRenderer>()->sortingLayer, SortingLayer("Chips"));
  }
  EXPECT_THAT(errors, IsEmpty());
}

}  // namespace
}  // namespace lumora
