/*
 * Carries out what joined bonuses do. Bands and crosses list the cells to hit with a time for
 * each, and turn the rockets that lie along the arm that hits them. Two bulbs hit the whole board
 * in a growing circle. A bulb with a bomb or a rocket instead destroys the pieces of its colour
 * and puts a generator on their cells, so that a new bonus appears there and goes off by itself.
 * The positions found on the way go into its activation result, so the targets have to be found
 * first.
 */
#include "puzzle/features/bonuses/combinations.h"

#include <algorithm>
#include <cstdlib>

#include "puzzle/core/board/colour.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

std::shared_ptr<QuestTargetBase> BombPlusBombBonusComponent::GoalKind() const {
  return std::make_shared<BombPlusBombCollectTarget>();
}

// ---- a bomb and rockets ----

std::shared_ptr<QuestTargetBase> BombPlusRocketBonusComponent::GoalKind() const {
  if (Orientations == Orientation::Both) return std::make_shared<RocketPlusRocketPlusBombCollectTarget>();
  return std::make_shared<BombPlusRocketCollectTarget>();
}

// A band is 2 * reach + 1 cells wide and runs across the whole board, so with extent 1 a
// horizontal one covers three rows. The wave leaves the middle at 1000 ms and takes 50 more for
// each step along the band. A negative extent gives a reach of -1 and thus no targets.
std::vector<SlotTime> BombPlusRocketBonusComponent::SlotsToDestroy() {
  Vec2Int middle = Slot()->Pos;
  int reach = OnBoard(extent);
  std::vector<SlotTime> targets;
  for (int x = 0; Has(Orientation::Horizontal) && x < GameBoard()->Width(); ++x) {
    int dx = x - middle.X;
    for (int dy = -reach; dy <= reach; ++dy) Hit(targets, dx, dy, 1000 + 50 * std::abs(dx));
  }
  for (int y = 0; Has(Orientation::Vertical) && y < GameBoard()->Height(); ++y) {
    int dy = y - middle.Y;
    for (int dx = -reach; dx <= reach; ++dx) Hit(targets, dx, dy, 1000 + 50 * std::abs(dy));
  }
  return targets;
}

namespace {
// The way of the arm of a cross that reaches this cell.
RocketBonusComponent::Orientation ArmTowards(Vec2Int cell, Vec2Int middle) {
  using enum RocketBonusComponent::Orientation;
  // A tie, and so the middle itself, goes to the horizontal arm. Seen from (3, 3), the cell (4, 6)
  // is 1 across and 3 up and lies in the vertical arm, while (4, 4) counts as horizontal.
  return std::abs(cell.X - middle.X) < std::abs(cell.Y - middle.Y) ? Vertical : Horizontal;
}
}  // namespace

void BombPlusRocketBonusComponent::CustomDestroyAction(GameBoardResults& results, const SlotTime& target) {
  // With both bands the way depends on where the cell lies; a single band has the same way for all
  // its cells.
  auto along = Orientations == Orientation::Both         ? ArmTowards(target.Slot->Pos, Slot()->Pos)
               : Orientations == Orientation::Horizontal ? RocketBonusComponent::Orientation::Horizontal
                                                         : RocketBonusComponent::Orientation::Vertical;
  RocketBonusComponent::RotateIf(along, results, target);
}

void BombPlusRocketBonusComponent::AddActivationResult(GameBoardResults& results) {
  results.AddViewResult(
      ActivateBombPlusRocketBonusViewResult{&Class(), extent, Slot()->Pos, Orientations, ChipComponentsTypes()});
}

// ---- two rockets ----

std::shared_ptr<QuestTargetBase> RocketPlusRocketBonusComponent::GoalKind() const {
  return std::make_shared<RocketPlusRocketCollectTarget>();
}

// Counts steps and not milliseconds. Taking the larger offset gives a cell that lies in both arms
// the same time from each. Seen from (3, 4), the cell (5, 1) gives max(2, 3) = 3, which the caller
// turns into 780 + 150 = 930.
int RocketPlusRocketBonusComponent::CalculateTime(Vec2Int cell, Vec2Int origin) {
  return std::max(std::abs(cell.X - origin.X), std::abs(cell.Y - origin.Y));
}

std::vector<SlotTime> RocketPlusRocketBonusComponent::SlotsToDestroy() {
  Vec2Int middle = Slot()->Pos;
  int reach = OnBoard(extent);
  std::vector<SlotTime> targets;
  auto hit = [&](int dx, int dy) { Hit(targets, dx, dy, 780 + 50 * CalculateTime(middle + Vec2Int{dx, dy}, middle)); };
  // Lists the horizontal arm over the full width, then the vertical one over the full height. The
  // cells around the middle belong to both arms.
  for (int x = 0; x < GameBoard()->Width(); ++x) {
    for (int dy = -reach; dy <= reach; ++dy) hit(x - middle.X, dy);
  }
  for (int y = 0; y < GameBoard()->Height(); ++y) {
    for (int dx = -reach; dx <= reach; ++dx) hit(dx, y - middle.Y);
  }
  return targets;
}

void RocketPlusRocketBonusComponent::CustomDestroyAction(GameBoardResults& results, const SlotTime& target) {
  RocketBonusComponent::RotateIf(ArmTowards(target.Slot->Pos, Slot()->Pos), results, target);
}

// ---- two light bulbs ----

std::shared_ptr<QuestTargetBase> BulbPlusBulbComponent::GoalKind() const {
  return std::make_shared<BulbPlusBulbCollectTarget>();
}

std::vector<SlotTime> BulbPlusBulbComponent::SlotsToDestroy() {
  std::vector<SlotTime> targets;
  for (Match3Slot* slot : GameBoard()->AllSlots()) {
    // Neither piece nor colour is checked, so empty cells and the bonus's own cell are targets as
    // well. A cell at distance 5 goes at 1700 + 100 = 1800; fractions of a millisecond are cut
    // off.
    targets.push_back({slot, int(1700 + 20 * Vec2Int::Distance(slot->Pos, Slot()->Pos))});
  }
  return targets;
}

// ---- a light bulb and another bonus ----

void ChipReplacerWithBonusComponent::MainAction(GameBoardResults& results) {
  for (const SlotTime& target : SlotsToReplace()) {
    // The attempt is queued for later, while the generator goes onto the cell right away and waits
    // there until the cell is empty.
    results.AddEvent<ChipDestroyAttempt>(target.Slot, target.Time);
    auto generator = MakeGenerator();
    generator->ActivateAfterCreation = true;
    // Each flag gets its own clone of this combination, so the generators share no component with
    // one another.
    generator->ComponentThatStartedGeneration = Make<ChipReplacedByBonusFlagComponent>(Clone());
    generator->Time = 2000;
    target.Slot->AddComponent(std::move(generator));
  }
}

std::vector<SlotTime> ColorReplacerWithBonusComponent::SlotsToReplace() {
  std::vector<SlotTime> targets;
  for (Match3Slot* slot : GameBoard()->AllSlots()) {
    const auto* colour = OnPiece<ColorPieceMatchingComponent>(slot);
    if (!colour || colour->MatchingType != MatchingType) continue;
    slot->Chip()->GetOrAddComponent<ReplaceByBulbFlagComponent>();
    // The size is read before this target is added, so the pieces go at 2000, 2020, 2040 and so
    // on, in the order of AllSlots and not by distance.
    targets.push_back({slot, 2000 + 20 * int(targets.size())});
    (*pieces).push_back(slot->Pos);
  }
  return targets;
}

void ColorReplacerWithBonusComponent::AddActivationResult(GameBoardResults& results) {
  // Shares its result type with the single bulb; the class that is passed along tells the two
  // apart.
  results.AddViewResult(ActivateBulbBonusResult{Slot()->Pos, results.Keep(*pieces), &Class(), ChipComponentsTypes()});
}

std::shared_ptr<QuestTargetBase> BulbPlusBombComponent::GoalKind() const {
  return std::make_shared<BulbPlusBombCollectTarget>();
}
std::shared_ptr<QuestTargetBase> BulbPlusRocketComponent::GoalKind() const {
  return std::make_shared<BulbPlusRocketCollectTarget>();
}

}  // namespace lumora::puzzle
