#include "puzzle/pieces/plants/flower_bed.h"

#include <cmath>

#include "puzzle/pieces/piece.h"
#include "puzzle/pieces/replacement.h"

namespace lumora {

void FlowerBeeView::Describe(Fields& fields) {
  AnimatedViewOf::Describe(fields);
  fields("beeDefaultAngle", BeeDefaultAngle);
}

void FlowerBeeView::Created() {
  AnimatedViewOf::Created();
  for (Renderer* part : Owner().All<Renderer>(Include::Inactive)) parts.push_back(part);
}

void FlowerBeeView::OnRemoveFromPool() {
  AnimatedViewOf::OnRemoveFromPool();
  Owner().SetLocalEuler(BeeDefaultAngle);
  PutOn("Chips");
}

void FlowerBeeView::PutOn(SortingLayer layer) {
  for (const Ref<Renderer>& part : parts)
    if (part) part->sortingLayer = layer;
}
void FlowerBeeView::PlayTakeOff() {
  Play("Take off");
  PutOn("Foreground");
}
void FlowerBeeView::PlayLanding() {
  Play("Landing");
  PutOn("Chips");
}

void FlowerBeeView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).States({"Take off", "Flying", "Landing"});
}

void HoneyDropView::Created() {
  if (!animator) animator = Owner().Get<Animator>();
}
void HoneyDropView::StartFlyingAnim() {
  if (animator) animator->Play("Flying");
}

void HoneyDropView::CheckContent(ContentCheck& check) const { TemplateNeeds(check, *this).States({"Flying"}); }

// --- honey

// In an arc to the piece, wherever that is by now.
static Tween HoneyFlight(const Cue& cue, HoneyDropView& drop, const HeldPiece& piece, double seconds) {
  const Vec3 from = drop.Owner().Position();
  const auto fly = [=, drop = Ref(drop), to = piece->Owner().Position()](float way) mutable {
    if (piece) to = piece->Owner().Position();
    drop->Owner().SetPosition({Lerp(from.x, to.x, way), Lerp(from.y, to.y, Eased(Ease::OutCubic, way)), from.z});
  };
  return cue.view.GetWorld().Use<Tweens>().Make(seconds, &drop, [=] { return fly; }).With(Ease::Linear);
}

void DropHoneyAnimation::Play(const puzzle::FlowerDropResult& result, const Cue& cue) {
  constexpr double Delay = 0.5, Flying = 0.5, MeltsAt = 0.65, YellowAt = 0.8, Length = 1.35;
  const auto piece = ReplacePiece(cue, result.TargetSlot, result.GeneratedChip, Delay + Length);
  if (!piece.fresh) return;
  const Ref drop = TakeEffect<HoneyDropView>(cue.view, cue.view.SlotPositionToWorldPosition(result.FromSlot));

  const Tween honey = cue.Timeline();
  honey.Insert(0, [=] {
    if (!drop || !piece.fresh.StillThere()) return;  // what woke the bee may have reached that piece, too
    ShowEffect(drop);
    drop->StartFlyingAnim();
  });
  if (drop) honey.Insert(0, HoneyFlight(cue, *drop, piece.fresh, Flying));
  honey.Insert(MeltsAt, piece.ShrinkOld(YellowAt - MeltsAt));  // nothing of it shows beside the new one
  honey.Insert(YellowAt, [=, view = &cue.view] {
    piece.ShowFresh();
    ReturnEffect(*view, drop);
  });
  cue.batch.Insert(cue.start + Delay, honey);
}

// --- the bee's flight

float MoveFlowerBeeAnimation::GetRotationDuration(float targetAngle, float currentAngle) {
  return std::abs(std::remainder(targetAngle - currentAngle, 360.0f)) / beeRotationSpeed;
}

void MoveFlowerBeeAnimation::Play(const puzzle::MoveBeeResult& result, const Cue& cue) {
  const Ref bee = cue.ViewAt<FlowerBeeView>(result.FromSlot);
  const Ref flower = cue.ChipAt(result.TargetSlot);
  if (!bee || !flower) return;
  cue.ChipAt(result.FromSlot)->ViewCache.RemoveView<FlowerBeeView>();
  flower->ViewCache.AddView(*bee);
  Tween& flight = beesToAnimationsCallbacks[bee.Get()];
  flight.Kill();
  bee->PlayTakeOff();

  Object& body = bee->Owner();
  const Match3SlotView& target = *cue.view.GetSlotViewBySlot(result.TargetSlot);
  const Vec3 way = target.Owner().Position() - cue.view.SlotPositionToWorldPosition(result.FromSlot);
  const float heading = std::atan2(way.y, way.x) / DegreesToRadians + 270;
  const float turning = GetRotationDuration(heading, body.LocalRotation().Euler().z);
  flight = cue.Timeline()
               .Append(tween::Rotate(body, {0, 0, heading}, turning).With(Ease::Linear))
               .Append(MoveTo(target, body, way.Length() / beeFlySpeed).With(Ease::InOutSine).OnStart([=] {
                 bee->PlayFlying();
               }))
               .Append(tween::Rotate(body, bee->BeeDefaultAngle, turning).With(Ease::Linear).OnStart([=] {
                 bee->PlayLanding();
               }))
               .OnComplete([=] {
                 if (bee && flower) bee->Owner().SetParent(&flower->Owner(), Placement::World);
               });
  cue.Insert(flight);
}

namespace {

struct FlowerBedPieceBuilder : ViewBuilderGeneric<puzzle::FlowerBedComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::FlowerBedComponent& bed, ChipViewContainer& chip, Vec2Int) override {
    if (auto* flower = GetFromPool<FlowerView>(FlowerView::POOL_KEY)) PlaceBesideContainer(*flower, chip);
    if (!bed.HasBee) return;
    if (auto* bee = GetFromPool<FlowerBeeView>(FlowerBeeView::POOL_KEY)) PlaceBesideContainer(*bee, chip);
  }
};

}  // namespace

void AddFlowerBed(Piece& piece) {
  piece.Views<FlowerView, FlowerBeeView, HoneyDropView>();
  piece.Templates("Game/Plants", {"Flower", "FlowerBee", "HoneyDrop"});
  piece.Builder<FlowerBedPieceBuilder>();
  piece.Animations<DropHoneyAnimation, MoveFlowerBeeAnimation>();
}

}  // namespace lumora
