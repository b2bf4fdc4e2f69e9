/*
 * Works out which cells a rocket, a bomb or a light bulb hits and when, and queues the hits. The
 * shared main action asks the bonus for its targets, lets it prepare each one and then queues an
 * attempt to destroy it. Times count from the moment the bonus goes off. The bulb also joins its
 * targets to one group and keeps their positions, so they have to be found before its activation
 * result is built.
 */
#include "puzzle/features/bonuses/bonus_pieces.h"

#include <cstdlib>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

void ChipDestroyerBonusComponent::MainAction(GameBoardResults& results) {
  for (const SlotTime& target : SlotsToDestroy()) {
    // Queued ahead of the attempt and with the same time, so that a rocket which has to turn does
    // so before the hit sets it off.
    CustomDestroyAction(results, target);
    results.AddEvent<ChipDestroyAttempt>(target.Slot, target.Time);
  }
}

void ChipDestroyerBonusComponent::Hit(std::vector<SlotTime>& targets, int dx, int dy, int time) const {
  if (Match3Slot* slot = (*GameBoard())[Slot()->Pos + Vec2Int{dx, dy}]) targets.push_back({slot, time});
}

// ---- rocket ----

std::shared_ptr<QuestTargetBase> RocketBonusComponent::GoalKind() const {
  return std::make_shared<RocketCollectTarget>();
}

std::vector<SlotTime> RocketBonusComponent::SlotsToDestroy() {
  bool isHorizontal = RocketOrientation == Orientation::Horizontal;
  int length = isHorizontal ? GameBoard()->Width() : GameBoard()->Height();
  std::vector<SlotTime> targets;
  targets.reserve(size_t(length));
  // The rocket's own cell is left out. Going up to length - 1 reaches the far end even from the
  // edge, and Hit drops the steps that leave the board. The neighbours go at 300 ms, the next
  // cells at 350.
  for (int distance = 1; distance < length; ++distance) {
    for (int step : {distance, -distance}) {
      Hit(targets, isHorizontal ? step : 0, isHorizontal ? 0 : step, 250 + 50 * distance);
    }
  }
  return targets;
}

void RocketBonusComponent::RotateIf(Orientation orientation, GameBoardResults& results, const SlotTime& target) {
  const Match3Chip* chip = target.Slot->Chip();
  const auto* rocket = chip ? chip->GetComponent<RocketBonusComponent>() : nullptr;
  // The way is compared now, while the hit is being queued, and not when it lands.
  if (!rocket || rocket->RocketOrientation != orientation) return;
  results.AddEvent<RotateRocketEvent>(target.Slot, target.Time);
}

void RocketBonusComponent::ProcessRotateRocketEvent(GameBoardResults& results, const RotateRocketEvent&) {
  RocketOrientation = RocketOrientation == Orientation::Horizontal ? Orientation::Vertical : Orientation::Horizontal;
  results.AddViewResult(RotateRocketViewResult{RocketOrientation, Slot()->Pos});
}

// ---- bomb ----

std::shared_ptr<QuestTargetBase> BombBonusComponent::GoalKind() const { return std::make_shared<BombCollectTarget>(); }

std::vector<SlotTime> BombBonusComponent::SlotsToDestroy() {
  // The extra 0.2 rounds the disc: with extent 2 the squared radius is 4.84, so (2, 0) with 4 and
  // (1, 1) with 2 are in, and (2, 1) with 5 is out.
  float radius = float(Extent) + 0.2f;
  // Keeps the loops short for a huge extent. A negative one becomes -1, and the loops then do not
  // run at all.
  int reach = OnBoard(Extent);
  std::vector<SlotTime> targets;
  for (int dx = -reach; dx <= reach; ++dx) {
    for (int dy = -reach; dy <= reach; ++dy) {
      if ((dx == 0 && dy == 0) || float(dx * dx + dy * dy) > radius * radius) continue;
      Hit(targets, dx, dy, int(Speed() * float(std::abs(dx) + std::abs(dy)) + Delay()));
    }
  }
  return targets;
}

// ---- light bulb ----

std::shared_ptr<QuestTargetBase> BulbBonusComponent::GoalKind() const { return std::make_shared<BulbCollectTarget>(); }

std::vector<SlotTime> BulbBonusComponent::SlotsToDestroy() {
  Group& group = GameBoard()->NewGroup();
  group.ID = ~uint32_t(Chip()->ChipId);  // apart from the numbers of tap groups
  group.matchingType = MatchingType;
  std::vector<Match3Slot*> members;
  std::vector<SlotTime> targets;
  for (Match3Slot* slot : GameBoard()->AllSlots()) {
    const Match3Chip* chip = slot->Chip();
    if (!chip || slot == Slot()) continue;
    const auto* colour = chip->GetComponent<ColorPieceMatchingComponent>();
    const auto* destruction = chip->GetComponent<DestructImmediatelyChipComponent>();
    // Passes over pieces whose destruction has begun. Bonuses drop out as well, since their kind
    // is Bonus and not a plain colour.
    if (!colour || colour->MatchingType != MatchingType || !destruction || destruction->IsDestructed) continue;
    // CustomDestroyAction reads the group from the cell again for its event, so it has to be set
    // here.
    slot->CurrentGroup = &group;
    members.push_back(slot);
    (*pieces).push_back(slot->Pos);
    targets.push_back({slot, 2100});
  }
  group.KeepSlots(std::move(members));
  return targets;
}

void BulbBonusComponent::CustomDestroyAction(GameBoardResults& results, const SlotTime& target) {
  // SlotsToDestroy lets through just cells with a piece, so there is one to mark here.
  target.Slot->Chip()->GetOrAddComponent<DestroyedByBulbFlagComponent>();
  results.AddEvent<GroupDestroyedEvent>(target.Slot, target.Time, target.Slot->CurrentGroup);
}

void BulbBonusComponent::AddActivationResult(GameBoardResults& results) {
  results.AddViewResult(ActivateBulbBonusResult{Slot()->Pos, results.Keep(*pieces), &Class(), ChipComponentsTypes()});
}

}  // namespace lumora::puzzle
