/*
 * Shows the stars of the boosters: how they fill the meter, fly from it to the board, burst there
 * and enchant pieces. Each animation looks up the meter among the panels and puts its steps into
 * the cue's batch. The flights share Shot, which takes a star and an explosion from the pool,
 * sends the star off, shows the hit and gives both back. Where there is no meter, no star flies,
 * but the super star still enchants its pieces.
 */
#include "puzzle/pieces/boosters/stars.h"

#include <cmath>
#include <numbers>

#include "engine/widgets/image.h"
#include "puzzle/animations/board/overlay.h"
#include "puzzle/pieces/boosters/buttons.h"
#include "puzzle/pieces/boosters/star_meter.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/pieces/plain/enchanted.h"
#include "puzzle/view/board/chip_views.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {
namespace {

// Inactive objects count, because the meter switches itself off while it has nothing to show and
// would otherwise never be found again.
Ref<GlintStarMeterView> FindMeter(const Cue& cue) {
  const Object* panels = cue.view.UILayer();
  return panels ? panels->InChildren<GlintStarMeterView>(Include::Inactive) : nullptr;
}

// A star and the explosion where it arrives, both still off.
struct Shot {
  Ref<FlyingStar> star;
  Ref<SuperGlintStarExplosion> explosion;
  Vec3 target;

  // Sets up both views before anything moves. Either may come back empty from the pool, so callers
  // must check the star before they call Fly, while Hit and Return check for themselves.
  template <class TStar>
  static Shot Prepare(const Cue& cue, const GlintStarMeterView& meter, Vec3 from, Vec2Int slot) {
    BehaviourPool& pool = cue.view.Pool();
    const Shot shot{.star = pool.GetFromPool<TStar>(TStar::POOL_KEY),
                    .explosion = pool.GetFromPool<SuperGlintStarExplosion>(SuperGlintStarExplosion::POOL_KEY),
                    .target = cue.view.SlotPositionToWorldPosition(slot)};
    const auto place = [&](IPoolable* view, Vec3 at) {
      if (!view) return;
      // The order matters: the view is off before it is moved, so it never flashes at its old
      // place, and it gets its scale before the change of parent, which keeps the size in the
      // world.
      view->Owner().SetActive(false);
      view->Owner().SetLocalScale({1, 1, 1});
      view->Owner().SetParent(meter.MatchMeterEffectsLayer(), Placement::World);  // as large as on the board
      view->Owner().SetPosition(at);
    };
    place(shot.star.Get(), from);
    place(shot.explosion.Get(), shot.target);
    if (shot.star) shot.star->Owner().SetRotation(Quaternion::AroundZ(AngleFromLeft((shot.target - from).XY())));
    return shot;
  }
  // Without a sign: the art of the stars points to the left.
  static float AngleFromLeft(Vec2 way) {
    // A way to the left gives 0 degrees, straight up gives 90 and to the right 180. A way of no
    // length would divide by zero and counts as pointing left.
    return way == Vec2() ? 0 : std::acos(-way.x / way.Length()) * 180 / std::numbers::pi_v<float>;
  }

  // The star is turned on only when its flight begins, so that one waiting for its turn stays
  // unseen.
  Tween Fly(double seconds) const {
    return tween::Move(star->Owner(), target, seconds).With(Ease::Linear).OnStart([star = star] {
      star->Owner().SetActive(true);
    });
  }
  void Hit() const {
    if (star) star->PlayHit();
    if (explosion) explosion->Owner().SetActive(true);
  }
  void Return(BehaviourPool& pool) const {
    if (star) pool.PushToPool(star.Get());
    if (explosion) pool.PushToPool(explosion.Get());
  }
};

}  // namespace

void PlayGlintStarFiller::Play(const puzzle::GlintStarMeterChangedViewResult& result, const Cue& cue) {
  // The meter is looked up now but set when the batch gets here, so the check belongs inside the
  // step.
  cue.Insert([meter = FindMeter(cue), percents = result.Percents] {
    if (meter) meter->SetPercent(static_cast<float>(percents));
  });
}

void PlayRotateStarAnimation::Play(const puzzle::RotateStarViewResult&, const Cue& cue) {
  cue.Insert([meter = FindMeter(cue)] {
    if (auto* star = meter ? meter->Owner().InChildren<BonusStar>() : nullptr) star->BurstStar();
  });
}

void PlayShootStarGlintsAnimation::Play(const puzzle::ShootGlintStarViewResult& result, const Cue& cue) {
  const Ref meter = FindMeter(cue);
  if (!meter) return;
  const Shot shot = Shot::Prepare<GlintFlyingStar>(cue, *meter, meter->BonusStarPosition(), result.TargetSlotPos);
  if (!shot.star) return;
  Tween all = cue.Timeline();
  all.Insert(0, shot.Fly(cue.duration));
  // The hit comes at the very end of the flight. Both views stay for BurstTime after it, since
  // going back to the pool earlier would cut the burst short.
  all.Insert(cue.duration, [=] { shot.Hit(); });
  all.Insert(cue.duration + BurstTime, [=, pool = &cue.view.Pool()] { shot.Return(*pool); });
  cue.Insert(all.Gap(cue.duration));
}

void PlaySetGlintStarSuperModeActive::Play(const puzzle::SetGlintStarSuperModeActive& mode, const Cue& cue) {
  cue.Insert([meter = FindMeter(cue), on = mode.Active] {
    if (!meter) return;
    if (on) {
      meter->ActivateSuperStarMode();
    } else {
      meter->DeActivateSuperStarMode();
    }
  });
}

void PlaySlotsOverlayBySuperGlintStar::Play(const SlotsOverlayBySuperGlintStarResult& overlay, const Cue& cue) {
  const Ref meter = FindMeter(cue);
  Image* image = cue.view.OverlayLayer();
  // Slots mean that the booster has been armed, and an empty list that the dark should go.
  if (!overlay.Slots.empty()) {
    LiftAboveOverlay(cue.view, overlay.Slots);
    if (image) cue.Insert(Darken(*image));
    if (meter) cue.Insert(meter->ActivateSuperStarMode());
  } else if (image) {
    const Tween lighten = Lighten(*image, [view = &cue.view] { LowerFromOverlay(*view); });
    // The delay comes in milliseconds: 250 puts the lightening a quarter of a second after the
    // start of the cue. The meter leaves its super star mode when the lightening starts, not when
    // this is called.
    cue.batch.Insert(cue.start + overlay.Delay / 1000.0, lighten.OnStart([=] {
      if (meter) meter->DeActivateSuperStarMode();
    }));
  }
}

void PlaySuperGlintStarEnchance::Play(const puzzle::EnchanceBySuperGlintStarResult& chosen, const Cue& cue) {
  SpendBooster(cue.view, BoosterButton::Star);
  const Ref meter = FindMeter(cue);
  Tween volley = cue.Timeline();
  if (meter) {
    meter->PlayExplodeAnim();
    volley.Insert(0, [=] { meter->DeActivateSuperStarMode(); });
  }
  double start = 0;
  // Stars set out one Rhythm after another, and each flight takes as long as its distance asks. A
  // later star with a shorter way may therefore land first.
  for (const Vec2Int slot : chosen.Slots) {
    start += Rhythm;
    // The piece is noted while the batch is being built and asked for again at the hit, as it may
    // be gone by then.
    const HeldPiece piece = cue.PieceAt(slot);
    // Without a meter the way starts at the piece itself and has no length, so only the
    // enchantment is timed by it.
    const Vec3 from = meter ? meter->SuperStarPosition() : piece.place;
    const double hit = start + FlightTime((piece.place - from).XY().Length());
    volley.Insert(hit, [=] { ShowEnchantment(piece.StillThere()); });
    if (!meter) continue;
    const Shot shot = Shot::Prepare<SuperGlintFlyingStar>(cue, *meter, from, slot);
    // The flight lasts exactly from start to hit, so the star lands as the enchantment shows.
    if (shot.star) volley.Insert(start, shot.Fly(hit - start).OnComplete([=] { shot.Hit(); }));
    // Not tied to the star: if the pool had none, the explosion still has to go back.
    volley.Insert(hit + BurstTime, [=, pool = &cue.view.Pool()] { shot.Return(*pool); });
  }
  cue.Insert(volley);
}

// --- the stars

void FlyingStar::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Field("animator", bool(animator)).Triggers({"hit"});
}
void FlyingStar::PlayHit() {
  if (animator) animator->SetTrigger("hit");
}
// Undoes the turn towards the last target, so that the star comes out of the pool straight and in
// its normal size.
void FlyingStar::OnAddToPool(Object& poolRoot) {
  Owner().SetLocalRotation({});
  Owner().SetLocalScale({1, 1, 1});
  EffectView::OnAddToPool(poolRoot);
}

// Only the flying stars and the explosion come with templates here. The meter and its bonus star
// are already part of the panels.
void AddStars(Piece& piece) {
  piece.Views<GlintStarMeterView, BonusStar, GlintFlyingStar, SuperGlintFlyingStar, SuperGlintStarExplosion>();
  piece.Templates("Game/Boosters", {"FlyingStar", "SuperFlyingStar", "StarExplosion"});
  piece.Animations<PlayGlintStarFiller, PlayRotateStarAnimation, PlayShootStarGlintsAnimation,
                   PlaySetGlintStarSuperModeActive, PlaySlotsOverlayBySuperGlintStar, PlaySuperGlintStarEnchance>();
}

}  // namespace lumora
