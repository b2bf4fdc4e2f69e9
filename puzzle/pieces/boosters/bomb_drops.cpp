#include "puzzle/pieces/boosters/bomb_drops.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "engine/draw/renderers.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/board/chip_views.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {
namespace {

constexpr double Landing = 0.75;  // seconds that the bomb falls over its piece

template <class TView>
Ref<TView> Take(const Cue& cue, Vec3 place) {
  const Ref view = cue.view.Pool().GetFromPool<TView>(TView::POOL_KEY);
  if (!view) return nullptr;
  view->Owner().SetActive(false);
  view->Owner().SetParent(&cue.view.EffectLayer());
  view->Owner().SetPosition(place);
  return view;
}
void Show(const Ref<IPoolable>& view) {
  if (view) view->Owner().SetActive(true);
}
void Return(const IAnimatableView& view, const Ref<IPoolable>& effect) {
  if (effect) view.Pool().PushToPool(effect.Get());
}

// The falling bomb, and what hangs on it until it explodes.
template <class TExplosion>
struct FallingBomb {
  FallingBomb(const Cue& cue, Vec2Int slot)
      : board(&cue.view),
        target(cue.view.SlotPositionToWorldPosition(slot)),
        bomb(Take<SuperGlintChipBombedEffect>(cue, target)),
        explosion(Take<TExplosion>(cue, target)),
        piece(cue.ChipAt(slot)) {
    Object* body = bomb ? bomb->Owner().FindChild("bomb") : nullptr;
    if (!body || !explosion) return;
    explosion->Owner().SetPosition(body->Position());
    explosion->Owner().SetParent(body, Placement::World);
  }

  void Drop(const Tween& timeline) const {
    timeline.Insert(0, [*this] {
      Show(explosion);
      Show(bomb);
      if (piece) ChangeSortingLayer(piece->Owner(), "Chips", "Boost");
    });
    timeline.Insert(Landing, [*this] {
      if (piece) ChangeSortingLayer(piece->Owner(), "Boost", "Chips");
    });
  }
  void Detach() const {
    if (explosion) explosion->Owner().SetParent(&board->EffectLayer(), Placement::World);
    Return(*board, bomb);
  }

  IAnimatableView* board;
  Vec3 target;
  Ref<SuperGlintChipBombedEffect> bomb;
  Ref<TExplosion> explosion;
  Ref<ChipViewContainer> piece;
};

// --- the bomb of the star meter

using SuperBomb = PlaySuperGlintBombDropAnimation;

void ShootStar(const IAnimatableView& view, Vec3 from, Vec3 to, puzzle::ChipMatching colour) {
  constexpr double SlowestGrowth = 100;
  const Ref star = view.Pool().GetFromPool<SuperGlintBombStar>(SuperGlintBombStar::POOL_KEY);
  if (!star) return;
  Object& object = star->Owner();
  object.SetParent(&view.EffectLayer());
  object.SetPosition(from);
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
    Return(view, star);
  });
}

// The piece rides on the wave.
void DestroyInBlastwave(const IAnimatableView& view, Vec3 place, const Ref<ChipViewContainer>& piece) {
  const Ref wave = view.Pool().GetFromPool<SuperGlintChipDestroyedInBlastwaveEffect>(
      SuperGlintChipDestroyedInBlastwaveEffect::POOL_KEY);
  if (!wave) return;
  wave->Owner().SetParent(&view.EffectLayer());
  wave->Owner().SetPosition(place);
  wave->Owner().SetActive(true);
  Object* mushroom = wave->Owner().FindChild("mushroom");
  const Ref former = piece ? piece->Owner().Parent() : nullptr;
  if (piece && mushroom) piece->Owner().SetParent(mushroom, Placement::World);
  DelayedCall(view, SuperBomb::blastwaveDesctructionEffecDuration, [=, &view] {
    // It may have left the board meanwhile.
    if (piece && mushroom && piece->Owner().Parent() == mushroom)
      piece->Owner().SetParent(former.Get(), Placement::World);
    Return(view, wave);
  });
}

}  // namespace

void PlaySuperGlintBombDropAnimation::Play(const puzzle::SuperGlintBombDropResult& drop, const Cue& cue) {
  struct Victim {
    Vec3 place;
    Ref<ChipViewContainer> piece;
  };
  std::vector<Victim> victims;
  for (const Vec2Int slot : drop.Slots)
    victims.push_back({cue.view.SlotPositionToWorldPosition(slot), cue.ChipAt(slot)});

  const FallingBomb<SuperGlintBombDropEffect> bomb(cue, drop.TargetSlot);
  Tween all = cue.Timeline();
  bomb.Drop(all);
  all.Insert(detonationTime, [=, colour = drop.TargetColor] {
    bomb.Detach();
    Animator* animator = bomb.explosion ? bomb.explosion->Owner().template InChildren<Animator>() : nullptr;
    if (animator) animator->Play("Explode");
    for (const Victim& victim : victims) ShootStar(*bomb.board, bomb.target, victim.place, colour);
  });
  all.Insert(detonationTime + starFlightTime, [=] {
    for (const Victim& victim : victims) DestroyInBlastwave(*bomb.board, victim.place, victim.piece);
  });
  all.Insert(detonationTime + explosionDuration, [=] { Return(*bomb.board, bomb.explosion); });
  all.Insert(detonationTime + blastwaveDesctructionEffecDuration, [] {});
  cue.Insert(all);
}

// --- the plain one

void PlayBombDropAnimation::Play(const BombDropResult& drop, const Cue& cue) {
  constexpr double Settling = 0.4, Shortest = 2;
  const FallingBomb<BombDropEffectView> bomb(cue, drop.Pos);
  const Ref stardust = Take<BombStardustTileView>(cue, bomb.target);
  const double explodes = drop.ExplodeDelay + detonationTime;
  Tween all = cue.Timeline();
  bomb.Drop(all);
  all.Insert(explodes, [=] {
    bomb.Detach();
    if (bomb.explosion) bomb.explosion->Explode();
    DelayedCall(*bomb.board, explosionDuration, [=] { Return(*bomb.board, bomb.explosion); });
  });
  all.Insert(explodes + Settling, [=] {
    Show(stardust);
    DelayedCall(*bomb.board, stardustDuration, [=] { Return(*bomb.board, stardust); });
  });
  all.Insert(Shortest, [] {});
  cue.Insert(all);
}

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

void AddBombDrops(Piece& piece) {
  piece.Views<SuperGlintBombDropEffect, SuperGlintChipBombedEffect, SuperGlintChipDestroyedInBlastwaveEffect,
              BombStardustTileView, BombDropEffectView, SuperGlintBombStar>();
}

}  // namespace lumora
