#include "puzzle/view/feature_views.h"

#include "engine/animation/animator.h"
#include "engine/draw/renderers.h"
#include "puzzle/view/path_movement.h"

namespace lumora {
namespace {

void Trigger(Animator* animator, AnimatorId trigger) {
  if (animator) animator->SetTrigger(trigger);
}

constexpr auto InThePlaneOfTheBoard = PathMovementView::Axis::z;

}  // namespace

// --- radios and their notes

void RadioChipView::PlayCollect() { Trigger(animator.Get(), "collect"); }

void NoteView::Describe(Fields& fields) {
  fields("movemantObject", movemantObject);
  fields("movementHelper", movementHelper);
  fields("startPlayFlyAnimation", StartPlayFlyAnimation);
  fields("finishFlyAnimation", FinishFlyAnimation);
  fields.Operation("MoveToScorePanel", &NoteView::MoveToScorePanel);
}

void NoteView::PlayFlyAnimation(Vec3 startPosition, std::optional<Vec3> panelPosition,
                                std::function<void()> onComplete) {
  scorePanelPosition = panelPosition;
  complete = std::move(onComplete);
  Owner().SetPosition(startPosition);
  if (StartPlayFlyAnimation.bound.calls.empty()) return MoveToScorePanel();
  StartPlayFlyAnimation.Fire();
}

void NoteView::MoveToScorePanel() {
  FinishFlyAnimation.Fire();
  auto whenThere = std::exchange(complete, {});
  if (!scorePanelPosition || !movementHelper) {
    if (whenThere) whenThere();
    return;
  }
  Object& flying = movemantObject ? *movemantObject : Owner();
  movementHelper->Move(flying, flying.Position(), *scorePanelPosition, InThePlaneOfTheBoard, {}, std::move(whenThere));
}

// --- bubbles

void BubbleView::Describe(Fields& fields) {
  AnimatedViewOf::Describe(fields);
  fields("pieceRootTransform", pieceRootTransform);
  fields("movementHelper", movementHelper);
}

void BubbleView::Spawn(Vec3 startPosition, Vec3 targetPosition) {
  if (movementHelper) movementHelper->Move(Owner(), startPosition, targetPosition, InThePlaneOfTheBoard);
  Owner().SetActive(true);
}

void BubbleView::Pop() {
  if (movementHelper) movementHelper->Finish();
  Trigger("Pop");
}

// --- tickets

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
  movementHelper->Move(Owner(), startPosition, targetPosition, InThePlaneOfTheBoard, {}, [usual, ticket = Ref(this)] {
    if (!ticket) return;
    ticket->movementHelper->MoveObject = usual;
    if (ticket->animator) ticket->animator->SetEnabled(true);
  });
}

void TicketBlockerChipView::PlayDestroy() {
  if (movementHelper) movementHelper->Finish();
  Trigger(animator.Get(), "IsDestroyed");
}
void TicketBlockerChipView::PlayPressTicket() { Trigger(animator.Get(), pressTicket); }

void TicketBlockerChipView::StartFalling() {
  if (animator) animator->SetBool("IsFalling", true);
}
void TicketBlockerChipView::StopFalling() {
  if (animator) animator->SetBool("IsFalling", false);
}

// --- presents

void DropPieceView::Describe(Fields& fields) {
  fields("type", type);
  fields("sprites", sprites);
  fields("spriteRenderer", spriteRenderer);
}

std::string DropPieceView::PoolKey() const { return std::string(EnumNames<DropPieceType>[static_cast<size_t>(type)]); }

void DropPieceView::SetSpriteIndex(int index) {
  spriteIndex = index;
  if (spriteRenderer && !sprites.empty()) spriteRenderer->sprite = sprites[static_cast<size_t>(index) % sprites.size()];
}

void BuriedCrystalView::PlayExplodeAnimation() {
  if (animator) animator->Play("Explode");
}

}  // namespace lumora
