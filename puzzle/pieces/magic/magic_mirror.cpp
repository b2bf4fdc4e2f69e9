#include "puzzle/pieces/magic/magic_mirror.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/world.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {

void MagicMirrorView::ColorSprite::Describe(Fields& fields) {
  fields("color", color);
  fields("sprite", sprite);
}

void MagicMirrorView::Describe(Fields& fields) {
  AnimatedViewOf::Describe(fields);
  fields("sprites", sprites);
  fields("newCounterText", newCounterText);
  fields("counterText", counterText);
  fields("newPieceRenderer", newPieceRenderer);
  fields("currentPieceRenderer", currentPieceRenderer);
}

std::shared_ptr<Sprite> MagicMirrorView::GetSprite(puzzle::ChipMatching colour) const {
  const auto found = std::ranges::find(sprites, colour, &ColorSprite::color);
  return found == sprites.end() ? nullptr : found->sprite;
}

void MagicMirrorView::Activate(puzzle::ChipMatching target) {
  Trigger("Activate");
  if (currentPieceRenderer) currentPieceRenderer->sprite = GetSprite(target);
}

void MagicMirrorView::Switch(puzzle::ChipMatching newTarget) {
  constexpr double ArrivesAfter = 1.567;
  if (!newPieceRenderer || !currentPieceRenderer) return;
  newPieceRenderer->sprite = GetSprite(newTarget);
  Trigger("Switch");
  Run([this]() -> Routine {
    co_await Seconds(ArrivesAfter);
    currentPieceRenderer->sprite = newPieceRenderer->sprite;
  });
}

void MagicMirrorView::SetInitialCounter(int strength) {
  for (const Ref<Text>& text : {counterText, newCounterText})
    if (text) text->text = std::to_string(strength);
}

void MagicMirrorView::SetCounter(int strength) {
  constexpr double ArrivesAfter = 1.33;
  if (!newCounterText || !counterText) return;
  newCounterText->text = strength == 0 ? "" : std::to_string(strength);
  Run([this, text = newCounterText->text]() -> Routine {
    co_await Seconds(ArrivesAfter);
    counterText->text = text;
  });
}

void MagicMirrorView::OnAddToPool(Object& poolRoot) {
  for (const Ref<SpriteRenderer>& piece : {currentPieceRenderer, newPieceRenderer})
    if (piece) piece->sprite = nullptr;
  for (const Ref<Text>& text : {counterText, newCounterText})
    if (text) text->text.clear();
  AnimatedViewOf::OnAddToPool(poolRoot);
}

void MagicMirrorView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this)
      .Triggers({"Activate", "Switch", "Explode"})
      .Field("counterText", bool(counterText))
      .Field("newCounterText", bool(newCounterText))
      .Field("currentPieceRenderer", bool(currentPieceRenderer))
      .Field("newPieceRenderer", bool(newPieceRenderer));
}

// --- the bolt

void MagicMirrorEnergyBoltView::TransferBolt(Vec3 targetPos) {
  Run([=, this] { return Transfer(targetPos); });
}

// It leaves after a moment, stretches on the first half of its way, squeezes on the second, and fades where it arrives.
Routine MagicMirrorEnergyBoltView::Transfer(Vec3 targetPos) {
  constexpr double Delay = 0.8, Half = 0.2;
  constexpr Vec3 Small{0.216f, 0.688f, 1}, Squeezed{0.186f, 1.114f, 1};
  auto* bolt = Owner().Get<SpriteRenderer>();
  if (!bolt) co_return;
  Object& flying = Owner();
  const Vec3 start = flying.Position(), way = targetPos - start;
  const float width = bolt->Bounds().Size().x;
  const Vec3 stretched{width > 0 ? std::min(2 * way.Length() / width, 1.0f) : 1, Small.y, 1};
  flying.SetLocalEuler({0, 0, std::atan2(-way.y, -way.x) * 180 / Pi});
  flying.SetLocalScale(Small);
  bolt->SetEnabled(false);
  co_await Seconds(Delay);

  bolt->SetEnabled(true);
  for (double time = 0; time < 3 * Half;) {
    time += GetWorld().clock.delta;
    const auto part = [&](int half) { return static_cast<float>(std::clamp(time / Half - half, 0.0, 1.0)); };
    flying.SetLocalScale(Lerp(Lerp(Small, stretched, part(0)), Squeezed, part(1)));
    flying.SetPosition(start + way * ((part(0) + part(1)) / 2));
    bolt->color.a = 1 - part(2);
    co_await NextFrame();
  }
}

void MagicMirrorEnergyBoltView::OnAddToPool(Object& poolRoot) {
  if (auto* bolt = Owner().Get<SpriteRenderer>()) bolt->color.a = 1;
  Owner().SetLocalScale({1, 1, 1});
  Owner().SetLocalRotation({});
  IPoolable::OnAddToPool(poolRoot);
}

// --- animations

// The game waits until the mirror shows what it wants now.
static void ChangeMirror(const Cue& cue, Vec2Int slot, std::function<void(MagicMirrorView&)> change) {
  constexpr double ChangeTime = 1.6;
  cue.Insert(cue.Wait(ChangeTime).OnStart([mirror = cue.ViewAt<MagicMirrorView>(slot), change = std::move(change)] {
    if (mirror) change(*mirror);
  }));
}

void PlayMagicMirrorActivateAnimation::Play(const puzzle::MagicMirrorActivateViewResult& result, const Cue& cue) {
  ChangeMirror(cue, result.MirrorPosition, [result](MagicMirrorView& mirror) {
    mirror.Activate(result.Target);
    mirror.SetInitialCounter(result.Strength);
  });
}

void PlayMagicMirrorChangeTargetAnimation::Play(const puzzle::MagicMirrorChangeTargetViewResult& result,
                                                const Cue& cue) {
  ChangeMirror(cue, result.MirrorPosition, [result](MagicMirrorView& mirror) {
    mirror.Switch(result.NewTarget);
    mirror.SetCounter(result.Strength);
  });
}

void PlayMagicMirrorDestroyedAnimation::Play(const puzzle::MagicMirrorDestroyedViewResult& result, const Cue& cue) {
  cue.Insert([mirror = cue.ViewAt<MagicMirrorView>(result.MirrorPosition)] {
    if (mirror) mirror->Explode();
  });
  cue.batch.Insert(cue.start + explosionAnimTime, [piece = cue.TakePiece(result.MirrorPosition)] { piece.Return(); });
}

void PlayTransferMagicMirrorEnergyBoltAnimation::Play(const puzzle::TransferMagicMirrorEnergyBoltViewResult& result,
                                                      const Cue& cue) {
  constexpr double ArrivesAfter = puzzle::MagicMirrorComponent::kEnergyBoltDuration / 1000.0;
  const Ref bolt =
      TakeEffect<MagicMirrorEnergyBoltView>(cue.view, cue.view.SlotPositionToWorldPosition(result.FromPosition));
  cue.Insert([=, target = cue.view.SlotPositionToWorldPosition(result.ToPosition)] {
    ShowEffect(bolt);
    if (bolt) bolt->TransferBolt(target);
  });
  cue.batch.Insert(cue.start + ArrivesAfter, [=, view = &cue.view] { ReturnEffect(*view, bolt); });
}

void AddMagicMirror(Piece& piece) {
  piece.Views<MagicMirrorView, MagicMirrorEnergyBoltView>();
  piece.Templates("Game/MagicMirror", {"MagicMirror", "EnergyBolt"});
  piece.Builder<PlainPieceBuilder<puzzle::MagicMirrorComponent, MagicMirrorView>>();
  piece.Goal<puzzle::MagicMirrorCollectedTarget>("MagicMirror");
  piece.Animations<PlayMagicMirrorActivateAnimation, PlayMagicMirrorChangeTargetAnimation,
                   PlayMagicMirrorDestroyedAnimation, PlayTransferMagicMirrorEnergyBoltAnimation>();
}

}  // namespace lumora
