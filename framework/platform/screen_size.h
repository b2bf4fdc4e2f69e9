#pragma once
#include "base/interface.h"

namespace lumora {

struct ScreenSizeEntity {
  int Width = 0, Height = 0;  // pixels
};
struct IScreenSizeManager : Interface {
  virtual ScreenSizeEntity GetScreenSize() = 0;
};

}  // namespace lumora
