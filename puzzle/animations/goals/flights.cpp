#include "puzzle/animations/goals/flights.h"

#include <algorithm>

#include "engine/animation/animator.h"
#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "puzzle/view/board/chip_views.h"
#include "puzzle/view/effects/path_movement.h"

namespace lumora {
namespace {

constexpr int AboveStarMeter = 2000;  // which itself stands above the shade of the boosters

}  // namespace

SortingGroup& LiftForFlight(Object& flying) {
  auto& group = flying.GetOrAdd<SortingGroup>();
  group.sortingLayer = "FlyingChips";
  group.sortingOrder = AboveStarMeter;
  return group;
}

PathMovementView& MoverOf(Object& flying) {
  auto* mover = flying.InChildren<PathMovementView>(Include::Inactive);
  return mover ? *mover : flying.Add<PathMovementView>();
}

Landing::Landing(IScoreItem* goal, int chipId) : goal(goal), chipId(chipId) {
  if (goal) goal->Flying.insert(chipId);
}
void Landing::operator()() const {
  if (goal) goal->ConfirmSetScore(chipId);
}

HeldPiece UseUpPiece(const Cue& cue, Vec2Int slot) {
  const HeldPiece piece = cue.HitPiece(slot);
  cue.TakePiece(slot);
  if (piece) piece->Target = nullptr;
  return piece;
}

bool IsCollected(const IScoreItem& goal) { return goal.GetTargetScore() - goal.GetCurrentScore() < 1; }

IScoreItem* OpenGoalOf(const ChipViewContainer* chip, const IAnimatableView& view) {
  IScoreItem* goal = chip ? FindGoal(view, chip->Target) : nullptr;
  return goal && !IsCollected(*goal) ? goal : nullptr;
}

Object& CopyOf(const Component& original, Container& container, const IAnimatableView& view) {
  const Object& from = original.Owner();
  Object& copy = Instantiate(container, from, &view.EffectLayer());
  copy.SetPosition(from.Position());
  copy.SetRotation(from.Rotation());
  for (ClipPlayer* player : copy.All<ClipPlayer>()) player->SetEnabled(false);
  if (auto* chip = copy.Get<ChipViewContainer>()) chip->Straighten();
  for (RegularPieceView* piece : copy.All<RegularPieceView>())
    piece->UpdateIndicator(RegularPieceView::IndicatorType::Regular, false, true);
  copy.SetActive(false);
  return copy;
}

std::function<void()> FlightToGoal(Object& flying, IScoreItem& goal, int chipId) {
  return [flying = Ref(flying), land = Landing(&goal, chipId)] {
    if (flying && land.goal) FlyToGoal(*flying, land);
  };
}

void FlyToGoal(Object& flying, const Landing& land) {
  flying.SetActive(true);
  MoverOf(flying).Move(
      flying, flying.Position(), land.goal->GetTransform().Position(), PathMovementView::Axis::z,
      [flying = Ref(flying)] { LiftForFlight(*flying); },
      [flying = Ref(flying), land] {
        if (flying) flying->GetWorld().Destroy(*flying);
        land();
      });
}

void PlayClonePiecesToTargetAreaAnimation::Play(const puzzle::ClonePiecesToTargetAreaViewResult& piece,
                                                const Cue& cue) {
  const HeldPiece chip = cue.HitPiece(piece.pos);
  IScoreItem* goal = OpenGoalOf(chip.Get(), cue.view);
  if (!goal) return;
  const Ref copy = CopyOf(*chip.Get(), *container, cue.view);
  // An obstacle breaks for a moment before it goes. Its copy shows from then on, or it would be gone for a blink.
  constexpr double Breaking = 0.2;
  if (!cue.ChipAt(piece.pos))
    cue.batch.Insert(std::max(cue.start - Breaking, 0.0), [=] {
      if (copy) copy->SetActive(true);
    });
  cue.Insert([=, fly = FlightToGoal(*copy, *goal, piece.ChipId)] {
    const bool wasUsedUp = chip && !chip->IsCollectable();
    if (!wasUsedUp) return fly();
    if (copy) copy->GetWorld().Destroy(*copy);
  });
}

}  // namespace lumora
