#pragma once
#include "modules/debug_options/options_group.h"

namespace lumora {

// The speed of the game's time, errors on purpose, the shop and the player's id.
class SystemOptions final : public OptionsGroup {
 public:
  void Initialize() override;
};

}  // namespace lumora
