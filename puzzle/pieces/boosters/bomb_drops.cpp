#include "puzzle/pieces/boosters/bomb_drops.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "engine/draw/renderers.h"
#include "puzzle/pieces/boosters/buttons.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/board/chip_views.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {
namespace {

constexpr double LandsAt = 0.75;  // seconds that the bomb falls over its piece

// The falling bomb, and what hangs on it until it explodes.
template <class TExplosion>
struct FallingBomb {
  FallingBomb(const Cue& cue, Vec2Int slot)
      : board(&cue.view),
        target(cue.view.SlotPositionToWorldPosition(slot)),
        bomb(TakeEffect<SuperGlintChipBombedEffect>(cue.view, target)),
        explosion(TakeEffect<TExplosion>(cue.view, target)) {
    if (const ChipViewContainer* piece = cue.ChipAt(slot))
      for (IPoolable* view : piece->Owner().All<IPoolable>())
        if (view != piece) views.push_back(view);
    Object* body = bomb ? bomb->Owner().FindChild("bomb") : nullptr;
    if (!body || !explosion) return;
    explosion->Owner().SetPosition(body->Position());
    explosion->Owner().SetParent(body, Placement::World);
  }

  void Drop(const Tween& timeline) const {
    timeline.Insert(0, [*this] {
      ShowEffect(explosion);
      ShowEffect(bomb);
      Sort("ChipsAboveOverlay", "Boost");
      Sort("Chips", "Boost");
    });
    timeline.Insert(LandsAt, [*this] { Sort("Boost", "Chips"); });
  }
  void Sort(SortingLayer from, SortingLayer to) const {
    for (const Ref<IPoolable>& view : views)
      if (view) ChangeSortingLayer(view->Owner(), from, to);
  }
  void Detach() const {
    if (explosion) explosion->Owner().SetParent(&board->EffectLayer(), Placement::World);
    ReturnEffect(*board, bomb);
  }

  IAnimatableView* board;
  Vec3 target;
  Ref<SuperGlintChipBombedEffect> bomb;
  Ref<TExplosion> explosion;
  std::vector<Ref<IPoolable>> views;  // of the piece below; they may go back to the pool before the bomb has landed
};

// --- the bomb of the star meter

using SuperBomb = PlaySuperGlintBombDropAnimation;

void ShootStar(const IAnimatableView& view, Vec3 from, Vec3 to, puzzle::ChipMatching colour) {
  constexpr double SlowestGrowth = 100;
  const Ref star = TakeEffect<SuperGlintBombStar>(view, from);
  if (!star) return;
  Object& object = star->Owner();
  object.SetRotation(
      Quaternion::AroundZ(-180 - std::atan2(to.y - from.y, from.x - to.x) * 180 / std::numbers::pi_v<float>));
  star->SwapColorsAndMaterials(colour);
  object.SetActive(true);

  Tween flight = CreateAndStoreNewSequence(view);
  flight.Insert(0, tween::Move(object, to, SuperBomb::starEffectDuration));
  Object* streak = object.FindChild("ColorBomb_streak");
  SpriteRenderer* sprite =
      streak && streak->FindChild("sprite") ? streak->FindChild("sprite")->Get<SpriteRenderer>() : nullptr;
  if (sprite) {
    // It grows while it leaves the bomb.
    const double growth = sprite->Bounds().width * SuperBomb::starEffectDuration / (to - from).Length();
    constexpr double Fading = SuperBomb::starEffectFadeInOutDuration;
    sprite->color.a = 0;
    streak->SetLocalScale({0, 1, 1});
    flight.Insert(0, tween::Fade(*sprite, 1, Fading));
    flight.Insert(SuperBomb::starEffectDuration - Fading, tween::Fade(*sprite, 0, Fading));
    flight.Insert(0, tween::ScaleX(*streak, 0.8f, std::min(growth, SlowestGrowth)));
  }
  DelayedCall(view, SuperBomb::starEffectDuration, [=, &view] {
    flight.Kill();
    ReturnEffect(view, star);
  });
}

// The piece rides on the wave.
void DestroyInBlastwave(const IAnimatableView& view, const HeldPiece& victim) {
  const Ref piece = victim.StillThere();
  if (!piece) return;
  const Ref wave = TakeEffect<SuperGlintChipDestroyedInBlastwaveEffect>(view, victim.place);
  if (!wave) return;
  ShowEffect(wave);
  const Ref mushroom = wave->Owner().FindChild("mushroom");
  const Ref former = piece->Owner().Parent();
  const auto carry = [=](Object* by) {
    piece->Owner().SetParent(by);
    piece->Owner().SetPosition(victim.place);
  };
  carry(mushroom.Get());
  DelayedCall(view, SuperBomb::blastwaveDesctructionEffecDuration, [=, &view] {
    if (piece && piece->Owner().Parent() == mushroom.Get()) carry(former.Get());  // unless it has left the board
    ReturnEffect(view, wave);
  });
}

}  // namespace

void PlaySuperGlintBombDropAnimation::Play(const puzzle::SuperGlintBombDropResult& drop, const Cue& cue) {
  SpendBooster(cue.view, BoosterButton::Bomb);
  std::vector<HeldPiece> victims;
  for (const Vec2Int slot : drop.Slots) victims.push_back(cue.PieceAt(slot));

  const FallingBomb<SuperGlintBombDropEffect> bomb(cue, drop.TargetSlot);
  Tween all = cue.Timeline();
  bomb.Drop(all);
  all.Insert(detonationTime, [=, colour = drop.TargetColor] {
    bomb.Detach();
    Animator* animator = bomb.explosion ? bomb.explosion->Owner().template InChildren<Animator>() : nullptr;
    if (animator) animator->Play("Explode");
    for (const HeldPiece& victim : victims)
      if (victim.StillThere()) ShootStar(*bomb.board, bomb.target, victim.place, colour);
  });
  all.Insert(detonationTime + starFlightTime, [=] {
    for (const HeldPiece& victim : victims) DestroyInBlastwave(*bomb.board, victim);
  });
  all.Insert(detonationTime + explosionDuration, [=] { ReturnEffect(*bomb.board, bomb.explosion); });
  all.Insert(detonationTime + blastwaveDesctructionEffecDuration, [] {});
  cue.Insert(all);
}

// --- the plain one

void PlayBombDropAnimation::Play(const BombDropResult& drop, const Cue& cue) {
  constexpr double Settling = 0.4, Shortest = 2;
  const FallingBomb<BombDropEffectView> bomb(cue, drop.Pos);
  const Ref stardust = TakeEffect<BombStardustTileView>(cue.view, bomb.target);
  const double explodes = drop.ExplodeDelay + detonationTime;
  Tween all = cue.Timeline();
  bomb.Drop(all);
  all.Insert(explodes, [=] {
    bomb.Detach();
    if (bomb.explosion) bomb.explosion->Explode();
    DelayedCall(*bomb.board, explosionDuration, [=] { ReturnEffect(*bomb.board, bomb.explosion); });
  });
  all.Insert(explodes + Settling, [=] {
    ShowEffect(stardust);
    DelayedCall(*bomb.board, stardustDuration, [=] { ReturnEffect(*bomb.board, stardust); });
  });
  all.Insert(Shortest, [] {});
  cue.Insert(all);
}

// --- effects

void BombDropEffectView::Explode() {
  if (animator) animator->SetTrigger("explode");
}

void SuperGlintBombStar::Describe(Fields& fields) {
  fields("colorSwappers", colorSwappers);
  fields("materialSwappers", materialSwappers);
}
void SuperGlintBombStar::SwapColorsAndMaterials(puzzle::ChipMatching colour) {
  for (const auto& swapper : colorSwappers)
    if (swapper) swapper->Swap(colour);
  for (const auto& swapper : materialSwappers)
    if (swapper) swapper->Swap(colour);
}

// --- what their templates must have

void SuperGlintBombDropEffect::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).States({"Explode"});
}
void SuperGlintChipBombedEffect::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Children({"bomb"});
}
void SuperGlintChipDestroyedInBlastwaveEffect::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Children({"mushroom"});
}
void BombDropEffectView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Field("animator", bool(animator)).Triggers({"explode"});
}
void SuperGlintBombStar::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Children({"ColorBomb_streak/sprite"});
}

void AddBombDrops(Piece& piece) {
  piece.Views<SuperGlintChipBombedEffect, SuperGlintBombDropEffect, SuperGlintBombStar,
              SuperGlintChipDestroyedInBlastwaveEffect, BombDropEffectView, BombStardustTileView>();
  piece.Templates("Game/Boosters", {"FallingBomb", "SuperBombBlast", "BombStar", "Blastwave", "BombBlast", "Stardust"});
  piece.Animations<PlaySuperGlintBombDropAnimation, PlayBombDropAnimation>();
}

}  // namespace lumora
