#include "puzzle/pieces/obstacles/ticket.h"

#include "engine/draw/renderers.h"
#include "puzzle/animations/goals/flights.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/effects/effects.h"
#include "puzzle/view/effects/path_movement.h"

namespace lumora {

void TicketBlockerChipView::Describe(Fields& fields) {
  fields("pressTicket", pressTicket);
  fields("movementHelper", movementHelper);
}

void TicketBlockerChipView::Created() {
  BaseChipView::Created();
  animator = Owner().Get<Animator>();
}

// Its animator would hold it where it stands.
void TicketBlockerChipView::Spawn(Vec3 startPosition, Vec3 targetPosition) {
  if (animator) animator->SetEnabled(false);
  Show();
  if (!movementHelper) return;
  const Ref<Object> usual = movementHelper->MoveObject;
  movementHelper->Move(Owner(), startPosition, targetPosition, PathMovementView::Axis::z, {},
                       [usual, ticket = Ref(this)] {
                         if (!ticket) return;
                         ticket->movementHelper->MoveObject = usual;
                         if (ticket->animator) ticket->animator->SetEnabled(true);
                       });
}

void TicketBlockerChipView::OnAddToPool(Object& poolRoot) {
  if (movementHelper) movementHelper->Finish();
  BaseChipView::OnAddToPool(poolRoot);
}

void TicketBlockerChipView::PlayDestroy() {
  if (movementHelper) movementHelper->Finish();
  if (animator) animator->SetTrigger("IsDestroyed");
}
void TicketBlockerChipView::PlayPressTicket() {
  if (animator) animator->SetTrigger(pressTicket);
}

void TicketBlockerChipView::StartFalling() {
  if (animator) animator->SetBool("IsFalling", true);
}
void TicketBlockerChipView::StopFalling() {
  if (animator) animator->SetBool("IsFalling", false);
}

namespace {

// The ticket flies when its own animation has thrown it up.
void ThrowToGoal(TicketBlockerChipView& ticket, const Landing& land) {
  constexpr float UsualThrow = 0.7f;  // seconds
  const auto fly = [ticket = Ref(ticket), land](float delay) {
    if (!ticket || !land.goal) return;
    PathMovementView& mover = MoverOf(ticket->Owner());
    mover.StartDelay = delay;
    mover.Move(
        ticket->Owner(), ticket->Owner().Position(), land.goal->GetTransform().Position(), PathMovementView::Axis::z,
        [ticket] {
          if (Animator* animator = ticket->Owner().Get<Animator>()) animator->SetEnabled(false);
        },
        [=] {
          if (ticket) ticket->GetWorld().Destroy(ticket->Owner());
          land();
        });
  };
  LiftForFlight(ticket.Owner()).sortingOrder += 2;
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
  const Ref old = cue.ViewAt<TicketBlockerChipView>(result.Position);
  const HeldPiece chip = cue.TakePiece(result.Position);
  if (!old) return chip.Return();
  const Landing land(FindGoal(cue.view, chip->Target), result.ChipId);

  cue.Insert([=, view = &cue.view] {
    if (!old) return;
    if (!land.goal || IsCollected(*land.goal)) {
      old->PlayDestroy();
      return chip.ReturnAfter(BreakingTime);
    }
    const Vec3 place = old->Owner().Position();
    chip.Return();
    auto* ticket = view->Pool().GetFromPool<TicketBlockerChipView>(TicketBlockerChipView::POOL_KEY);
    if (!ticket) return;
    ticket->Owner().SetParent(&view->EffectLayer());
    ticket->Owner().SetPosition(place);
    ThrowToGoal(*ticket, land);
  });
}

void TicketBlockerChipView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this)
      .Children({"Base"})
      .Triggers({pressTicket, "IsDestroyed", "flyoff"})
      .Parameters({"IsFalling"});
}

void AddTicket(Piece& piece) {
  piece.Views<TicketBlockerChipView>();
  piece.Templates("Game/Ticket", {"ObstacleTicket"});
  piece.Builder<PlainPieceBuilder<puzzle::MobileBlockerComponent, TicketBlockerChipView>>();
  piece.Goal<puzzle::TicketCollectedTarget>("Ticket");
  piece.Animations<PlayDestroyMobileBlocker>();
}

}  // namespace lumora
