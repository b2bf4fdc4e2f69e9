#pragma once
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

}  // namespace lumora
