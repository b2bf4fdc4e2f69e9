#include "puzzle/animations/flights.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/animation/animator.h"
#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "puzzle/animations/goals.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/view/bonus_views.h"
#include "puzzle/view/effects.h"
#include "puzzle/view/feature_views.h"
#include "puzzle/view/path_movement.h"

namespace lumora {
namespace {

SortingGroup& Lift(Object& flying) {
  auto& group = flying.GetOrAdd<SortingGroup>();
  group.sortingLayer = "FlyingChips";
  return group;
}

PathMovementView& MoverOf(Object& flying) {
  auto* mover = flying.InChildren<PathMovementView>(Include::Inactive);
  return mover ? *mover : flying.Add<PathMovementView>();
}

void Arrive(const Ref<Object>& flying, const Ref<IScoreItem>& goal, int chipId) {
  if (flying) flying->GetWorld().Destroy(*flying);
  if (goal) goal->ConfirmSetScore(chipId);
}

bool IsCollected(const IScoreItem& goal) { return goal.GetTargetScore() - goal.GetCurrentScore() < 1; }

// The goal that a piece counts for, as long as it needs more of them.
IScoreItem* OpenGoalOf(const ChipViewContainer* chip, const IAnimatableView& view) {
  IScoreItem* goal = chip ? FindGoal(view, chip->Target) : nullptr;
  return goal && !IsCollected(*goal) ? goal : nullptr;
}

// Waits unseen where the original stands. It keeps still, and promises no bonus any more.
Object& CopyOf(const Component& original, Container& container, const IAnimatableView& view) {
  const Object& from = original.Owner();
  Object& copy = Instantiate(container, from, &view.FieldLayer());
  copy.SetPosition(from.Position());
  copy.SetRotation(from.Rotation());
  for (ClipPlayer* player : copy.All<ClipPlayer>()) player->SetEnabled(false);
  if (auto* chip = copy.Get<ChipViewContainer>()) chip->Straighten();
  for (RegularPieceView* piece : copy.All<RegularPieceView>())
    piece->UpdateIndicator(RegularPieceView::IndicatorType::Regular, false, true);
  copy.SetActive(false);
  return copy;
}

std::function<void()> Flight(Object& flying, IScoreItem& goal, int chipId) {
  return [flying = Ref(flying), goal = Ref(goal), chipId] {
    if (flying && goal) FlyToGoal(*flying, *goal, chipId);
  };
}

}  // namespace

void FlyToGoal(Object& flying, IScoreItem& goal, int chipId) {
  flying.SetActive(true);
  MoverOf(flying).Move(
      flying, flying.Position(), goal.GetTransform().Position(), PathMovementView::Axis::z,
      [flying = Ref(flying)] { Lift(*flying); },
      [flying = Ref(flying), goal = Ref(goal), chipId] { Arrive(flying, goal, chipId); });
}

// --- pieces

void PlayClonePiecesToTargetAreaAnimation::Play(const puzzle::ClonePiecesToTargetAreaViewResult& piece,
                                                const Cue& cue) {
  const ChipViewContainer* chip = cue.ChipAt(piece.pos);
  if (IScoreItem* goal = OpenGoalOf(chip, cue.view))
    cue.Insert(Flight(CopyOf(*chip, *container, cue.view), *goal, piece.ChipId));
}

void PlayFlyDropPieceToTarget::Play(const puzzle::CloneDropPiecesToTargetAreaViewResult& piece, const Cue& cue) {
  const ChipViewContainer* chip = cue.ChipAt(piece.DestroyChipPosition);
  IScoreItem* goal = OpenGoalOf(chip, cue.view);
  if (!goal) return;
  Object& copy = CopyOf(*chip, *container, cue.view);
  copy.SetPosition(cue.view.SlotPositionToWorldPosition(piece.StartMovePosition));
  cue.Insert(Flight(copy, *goal, piece.ChipId));
}

void PlayApplyMultiplier::Play(const puzzle::ApplyMultiplierResult& piece, const Cue& cue) {
  const ChipViewContainer* chip = cue.ChipAt(piece.Pos);
  IScoreItem* goal = OpenGoalOf(chip, cue.view);
  if (!goal) return;
  Object& copy = CopyOf(*chip, *container, cue.view);
  copy.SetActive(true);
  tween::ShakeScale(copy.Get<ChipViewContainer>()->Container(), {.seconds = 1, .strength = {0.4f, 0.4f, 0.4f}});
  cue.batch.Insert(FlightStart, Flight(copy, *goal, piece.ChipId));
}

// --- bonuses

namespace {

// A kind of bonus goal, and what flies there.
struct BonusFlight {
  bool (*fits)(const puzzle::QuestTargetBase* kind);
  IScoreItem* (*goal)(const IAnimatableView& view);
  IPoolable* (*flying)(BehaviourPool& pool);

  template <class TTarget, class TView>
  static BonusFlight Of() {
    return {[](const puzzle::QuestTargetBase* kind) { return dynamic_cast<const TTarget*>(kind) != nullptr; },
            FindGoal<TTarget>,
            [](BehaviourPool& pool) -> IPoolable* { return pool.GetFromPool<TView>(TView::POOL_KEY); }};
  }
};

const BonusFlight BonusFlights[] = {
    BonusFlight::Of<puzzle::BombCollectTarget, BombView>(),
    BonusFlight::Of<puzzle::RocketCollectTarget, RocketView>(),
    BonusFlight::Of<puzzle::BulbCollectTarget, BulbView>(),
    BonusFlight::Of<puzzle::BombPlusRocketCollectTarget, BombPlusRocketViewTarget>(),
    BonusFlight::Of<puzzle::BombPlusBombCollectTarget, BombPlusBombViewTarget>(),
    BonusFlight::Of<puzzle::RocketPlusRocketCollectTarget, RocketPlusRocketViewTarget>(),
    BonusFlight::Of<puzzle::RocketPlusRocketPlusBombCollectTarget, RocketPlusRocketPlusBombViewTarget>(),
    BonusFlight::Of<puzzle::BulbPlusBulbCollectTarget, BulbPlusBulbViewTarget>(),
    BonusFlight::Of<puzzle::BulbPlusRocketCollectTarget, BulbPlusRocketViewTarget>(),
    BonusFlight::Of<puzzle::BulbPlusBombCollectTarget, BulbPlusBombViewTarget>(),
};

}  // namespace

void PlayFlyBonusToTargetAnimation::Play(const puzzle::CollectBonusViewResult& bonus, const Cue& cue) {
  const auto* kind = std::ranges::find_if(BonusFlights, [&](const auto& one) { return one.fits(bonus.BonusTarget); });
  IScoreItem* goal = kind != std::end(BonusFlights) ? kind->goal(cue.view) : nullptr;
  const ChipViewContainer* chip = cue.ChipAt(bonus.pos);
  if (!goal || !chip) return;
  if (goal->GetTargetScore() - goal->GetCurrentScore() - goal->GetCountPreparedItems() < 1) return;
  const IPoolable* view = kind->flying(cue.view.Pool());
  if (!view) return;
  Object& flying = view->Owner();
  flying.SetParent(&cue.view.FieldLayer());
  flying.SetPosition(chip->Owner().Position());
  flying.SetRotation(chip->Owner().Rotation());
  flying.SetActive(false);
  cue.Insert(Flight(flying, *goal, bonus.ChipId));
}

// --- bubbles

void PlayRemoveBubbleAnimation::Play(const puzzle::RemoveBubbleViewResult& result, const Cue& cue) {
  constexpr double PoppingTime = 2;
  const Match3SlotView* slot = cue.view.GetSlotViewBySlot(result.SlotPos);
  const Ref bubble = slot ? slot->ViewCache.GetView<BubbleView>() : nullptr;
  if (!bubble) return ZemblaLogger::LogError("BubbleView null!!!");
  IScoreItem* goal = FindGoal<puzzle::BubbleCollectedTarget>(cue.view);
  const bool flies = goal && !IsCollected(*goal);

  cue.Insert(cue.Wait(0.05).OnStart([=, this, goal = Ref(goal), view = &cue.view, id = result.ChipId] {
    if (!bubble) return;
    if (flies && goal) FlyToGoal(CopyOf(*bubble, *container, *view), *goal, id);
    bubble->Pop();
    DelayedCall(*view, PoppingTime, [=] {
      if (bubble) view->Pool().PushToPool(bubble.Get());
    });
  }));
}

// --- tickets

namespace {

// The ticket flies when its own animation has thrown it up.
void ThrowToGoal(TicketBlockerChipView& ticket, IScoreItem& goal, int chipId) {
  constexpr float UsualThrow = 0.7f;  // seconds
  const auto fly = [ticket = Ref(ticket), goal = Ref(goal), chipId](float delay) {
    if (!ticket || !goal) return;
    PathMovementView& mover = MoverOf(ticket->Owner());
    mover.StartDelay = delay;
    mover.Move(
        ticket->Owner(), ticket->Owner().Position(), goal->GetTransform().Position(), PathMovementView::Axis::z,
        [ticket] {
          if (Animator* animator = ticket->Owner().Get<Animator>()) animator->SetEnabled(false);
        },
        [=] { Arrive(ticket ? &ticket->Owner() : nullptr, goal, chipId); });
  };
  Lift(ticket.Owner()).sortingOrder = 2;
  Animator* animator = ticket.Owner().Get<Animator>();
  auto* states = animator ? animator->Behaviour<AnimationStateInfoHelper>() : nullptr;
  if (states) {
    states->GetAnimationInfoOnEnter = [=](const StateInfo& state) { fly(state.length); };
  } else {
    fly(UsualThrow);
  }
  if (animator) animator->SetTrigger("flyoff");
}

}  // namespace

void PlayDestroyMobileBlocker::Play(const puzzle::MobileBlockerDestroyedViewResult& result, const Cue& cue) {
  constexpr double BreakingTime = 2;
  Match3SlotView* slot = cue.view.GetSlotViewBySlot(result.Position);
  const Ref chip = slot ? std::exchange(slot->Chip, nullptr) : nullptr;
  const Ref old = chip ? chip->ViewCache.GetView<TicketBlockerChipView>() : nullptr;
  if (!old) return;
  const Ref goal = FindGoal(cue.view, chip->Target);

  cue.Insert([=, view = &cue.view, id = result.ChipId, shown = chip->ChipId] {
    if (!old) return;
    const IScoreItem* tickets = FindGoal<puzzle::TicketCollectedTarget>(*view);
    if (!goal || (tickets && IsCollected(*tickets))) {
      old->PlayDestroy();
      DelayedCall(*view, BreakingTime, [=] { ReturnToPool(*view, chip, shown); });
      return;
    }
    const Vec3 place = old->Owner().Position();
    view->DestroyMatch3ChipView(chip.Get());
    auto* ticket = view->Pool().GetFromPool<TicketBlockerChipView>(TicketBlockerChipView::POOL_KEY);
    if (!ticket) return;
    ticket->Owner().SetParent(&view->FieldLayer());
    ticket->Owner().SetPosition(place);
    ThrowToGoal(*ticket, *goal, id);
  });
}

}  // namespace lumora
