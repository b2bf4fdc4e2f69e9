#pragma once
#include "base/interface.h"

namespace lumora {

// Of the component that is a map's world. While it is locked, saves of rooms and objects are put off.
struct IWorldSaveLock : Interface {
  virtual void SetSaveLocked(bool locked) = 0;  // unlocking writes what was put off
  virtual void ClearRequestedSaves() = 0;       // forgets it; the lock stays
};

}  // namespace lumora
