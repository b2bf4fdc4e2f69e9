#pragma once
#include "engine/draw/drawing.h"

namespace lumora {

// Takes every frame and shows none. For measurements: what is left is our own work.
struct NullDisplay : IDisplay {
  void Draw(const View&, const DrawList&, const Properties&) override {}
  void Present() override {}
};

}  // namespace lumora
