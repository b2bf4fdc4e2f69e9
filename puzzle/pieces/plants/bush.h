#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/obstacles/bush.h"
#include "puzzle/view/board/animated_view.h"

// Bushes. They spread in swap-and-match levels.
namespace lumora {

struct BushView final : AnimatedViewOf<BushView> {
  static constexpr const char* POOL_KEY = "Bush";
  void PlayRemove() { Trigger("explode"); }
  void PlayGrow() { Trigger("grow"); }
  void CheckContent(ContentCheck& check) const override;
};

// It grows over the piece that stood there.
class PlaySpawnBushAnimation final : public Animation<puzzle::SpawnNewBushViewResult> {
  void Play(const puzzle::SpawnNewBushViewResult& result, const Cue& cue) override;
};

class PlayRemoveBushAnimation final : public Animation<puzzle::RemoveBushViewResult> {
  void Play(const puzzle::RemoveBushViewResult& result, const Cue& cue) override;
};

}  // namespace lumora
