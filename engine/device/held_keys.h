#pragma once
#include <array>

#include "engine/device/input.h"

namespace lumora {

// Which keys are down. The window tells; Input has those that went down, which repeat.
class HeldKeys {
 public:
  explicit HeldKeys(World&) {}

  bool IsHeld(Key key) const { return held[static_cast<size_t>(key)]; }
  void Set(Key key, bool isHeld) { held[static_cast<size_t>(key)] = isHeld; }

 private:
  std::array<bool, static_cast<size_t>(Key::Count)> held{};
};

}  // namespace lumora
