#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/magic/torch.h"
#include "puzzle/view/board/animated_view.h"

// Torches that wait to be lit.
namespace lumora {

struct TorchView final : AnimatedViewOf<TorchView> {
  static constexpr const char* POOL_KEY = "TorchView";
  void PlayFire() { Trigger("turnOn"); }
  void PlayIdle() { Play("TurnedOff"); }
  void OnRemoveFromPool() override;
  void CheckContent(ContentCheck& check) const override;
};

class LightTorchAnimation final : public Animation<puzzle::LightTorchResult> {
  void Play(const puzzle::LightTorchResult& result, const Cue& cue) override;
};

}  // namespace lumora
