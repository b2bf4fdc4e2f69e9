#include "puzzle/animations/course/moves_counter.h"

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/views.h"
#include "puzzle/view/board/field_view.h"
#include "puzzle/view/effects/effects.h"
#include "puzzle/view/match3_controller.h"
#include "puzzle/view/panels/hud.h"

namespace lumora {
namespace {

MovesCounter* FindCounter(const Cue& cue) {
  const Object* panels = cue.view.UILayer();
  return panels ? panels->InChildren<MovesCounter>() : nullptr;
}

}  // namespace

void MovesAmountAnimation::Inject(Injector& needs) { needs.Optional(signalBus); }

void MovesAmountAnimation::Play(const puzzle::MovesAmountResult& moves, const Cue& cue) {
  if (signalBus) signalBus->Fire(OnLevelMovesChangedSignal{moves.MovesAmount});
  cue.Insert([counter = Ref(FindCounter(cue)), moves] {
    if (counter) counter->SetMovesAmount(moves.MovesAmount, moves.DisableAnimations);
  });
}

void PlayPlus3Moves::Inject(Injector& needs) { needs.Optional(audioManager); }

void PlayPlus3Moves::Play(const puzzle::Plus3MovesResult&, const Cue& cue) {
  const MovesCounter* counter = FindCounter(cue);
  const Object* target = counter ? counter->MovesTextTransform() : nullptr;
  const Ref effect = TakeEffect<SuperGlintPlus3MovesEffect>(cue.view, {});
  if (!effect) return;

  const Vec3 to = target ? target->Position() : Vec3();
  cue.batch.Insert(0, [=] { ShowEffect(effect); });
  cue.batch.Insert(animationDuration, tween::Move(effect->Owner(), to, scaleDuration).With(Ease::InOutQuad));
  cue.batch.Insert(animationDuration + scaleDuration, [=, this, view = &cue.view] {
    ReturnEffect(*view, effect);
    if (audioManager) audioManager->PlaySound("Moves_Added");
  });
}

void PlayDownscaleAnimation::Play(const puzzle::DownscaleFieldViewResult& result, const Cue& cue) {
  constexpr double ShuffleTime = 1;
  DelayedCall(cue.view, result.IsShuffle ? ShuffleTime : 0, [&world = cue.view.GetWorld()] {
    // The moves that were bought in a replay come at once, and the next action would aim at a board that still grows.
    auto* const player = Match3Controller::Find(world);
    if (player && player->ReplayGoesOn()) return;
    if (auto* scaler = world.First<FieldScaler>()) scaler->ScaleField();
  }).Unscaled();
}

}  // namespace lumora
