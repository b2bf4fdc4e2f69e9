#pragma once
#include <memory>

#include "engine/objects/object.h"

namespace lumora {

class IDebugGesture;

// Opens the console after the secret gestures of the settings, wherever the player is.
class DebugMonitoringOpenWindow final : public Component {
 public:
  // On an object of its own that no scene takes along. After the SDK's Init.
  static void Place(World& world);

  void Describe(Fields&) override {}
  void Created() override;
  void Update() override;

 private:
  std::unique_ptr<IDebugGesture> secretGesture;
};

}  // namespace lumora
