#include "puzzle/animations/obstacles.h"

#include "base/zembla_logger.h"
#include "engine/animation/animator.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/views.h"
#include "puzzle/view/obstacle_views.h"

namespace lumora {
namespace {

template <class TView>
const std::string& TierName() {
  return std::is_same_v<TView, CrateChipView> ? TypeName<CrateObstacleTier>() : TypeName<GoldenOreTier>();
}

const char* SoundOf(const CrateChipView&, bool breaks) { return breaks ? "Crate_Break" : "Crate_Hit"; }
const char* SoundOf(const GoldenOreChipView&, bool breaks) { return breaks ? "GoldenOre_Break" : "GoldenOre_Hit"; }

}  // namespace

template <class Result, class TView>
void DecreaseStrengthAnimation<Result, TView>::Inject(Injector& needs) {
  needs.Optional(signalBus);
  needs.Optional(audioManager);
}

template <class Result, class TView>
void DecreaseStrengthAnimation<Result, TView>::Play(const Result& hit, const Cue& cue) {
  if (signalBus) signalBus->Fire(OnLevelStrengthDecreaseSignal{hit.ChipId, TierName<TView>()});
  const Ref obstacle = cue.ViewAt<TView>(hit.Slot);
  if (!obstacle) return;
  cue.Insert(cue.Wait(cue.duration).OnStart([=, this, left = hit.Strength, view = &cue.view, place = hit.Slot] {
    if (!obstacle) return;
    obstacle->PlayExplode(left);
    if (audioManager) audioManager->PlaySound(SoundOf(*obstacle, left <= 0));
    if (left > 0) return;
    // The cell is free, and what is left of the obstacle goes when the last splinter has fallen.
    const Ref chip = std::exchange(view->GetSlotViewBySlot(place)->Chip, nullptr);
    if (!chip) return;
    DelayedCall(*view, BaseObstacleChipView::BreakingTime + 0.1,
                [=, id = chip->ChipId] { ReturnToPool(*view, chip, id); });
  }));
}
template class DecreaseStrengthAnimation<puzzle::CrateStrengthDecreaseResult, CrateChipView>;
template class DecreaseStrengthAnimation<puzzle::GoldenOreStrengthDecreaseResult, GoldenOreChipView>;

template <class Result, class TView>
void DestroyObstacleAnimation<Result, TView>::Play(const Result& result, const Cue& cue) {
  const Ref obstacle = cue.ViewAt<TView>(result.Position);
  if (!obstacle)
    return ZemblaLogger::LogError("PlayDestroyRock.Slot ({0}) have not chip.", {result.Position.ToString()});
  Match3SlotView& slot = *cue.view.GetSlotViewBySlot(result.Position);
  const Ref chip = std::exchange(slot.Chip, nullptr);
  cue.Insert(cue.Wait(cue.duration).OnComplete([=, view = &cue.view, id = chip->ChipId] {
    if (obstacle) obstacle->PlayDestroy();
    ReturnToPool(*view, chip, id);
  }));
}
template class DestroyObstacleAnimation<DestroyCrateViewResult, CrateChipView>;
template class DestroyObstacleAnimation<DestroyGoldenOreViewResult, GoldenOreChipView>;

void PlayMultiplierAnimation::Play(const puzzle::MultiplierAnimationResult& bump, const Cue& cue) {
  static constexpr const char* States[] = {"Bumped Left", "Bumped Top", "Bumped Right", "Bumped Bottom"};
  const Ref chip = cue.ChipAt(bump.Slot);
  cue.batch.Insert(0, [chip, state = States[static_cast<size_t>(bump.Side)]] {
    if (Animator* animator = chip ? chip->Owner().InChildren<Animator>() : nullptr) animator->Play(state);
  });
}

}  // namespace lumora
