#pragma once
#include "engine/objects/scenes.h"

namespace lumora {

// What one level needs to be seen: the board and its animations. Both end with the scene.
class ZudaDerViewSceneInstaller final : public SceneInstaller {
 public:
  void Describe(Fields&) override {}
  void InstallBindings(Container& scene) override;
};

}  // namespace lumora
