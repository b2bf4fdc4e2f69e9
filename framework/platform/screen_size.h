#pragma once
#include "base/interface.h"

namespace lumora {

struct ScreenSizeEntity {
  int Width = 0, Height = 0;  // pixels
};
struct IScreenSizeManager : Interface {  // unused in this game
  virtual ScreenSizeEntity GetScreenSize() = 0;
};

}  // namespace lumora
