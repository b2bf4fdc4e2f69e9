#include "puzzle/animations/goals/collecting.h"

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/views.h"
#include "puzzle/animations/goals/flights.h"

namespace lumora {

void PlayChipCollected::Inject(Injector& needs) {
  needs.Optional(audioManager);
  needs.Optional(signalBus);
}

void PlayChipCollected::Play(const puzzle::ChipCollectedResult& collected, const Cue& cue) {
  const auto* target = dynamic_cast<const puzzle::GameBoardCollectableTarget*>(collected.Target);
  if (IScoreItem* item = FindGoal(cue.view, target)) {
    const int id = collected.DestroyedChipId.value_or(NoId);
    item->PrepareSetCurrentScore(id, collected.ChipValue);
    cue.Insert([item = Ref(item), id] {
      if (item && !item->Flying.contains(id)) item->ConfirmSetScore(id);
    });
    if (signalBus)
      signalBus->Fire(OnLevelTargetCompleteSignal{std::make_shared<puzzle::ChipCollectedResult>(collected)});
  }
  // The last pieces often are more than the goal needs.
  const int before = collected.CurrentScore - collected.ChipValue;
  const bool isLast = target && before < target->TargetAmount && collected.CurrentScore >= target->TargetAmount;
  cue.Insert([=, this, view = &cue.view] {
    DelayedCall(*view, FlightTime, [=, this] {
      if (audioManager) audioManager->PlaySound(isLast ? "Target_Completed" : "Counter_Land");
    });
  });
}

}  // namespace lumora
