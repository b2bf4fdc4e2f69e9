#pragma once
#include "base/interface.h"
#include "engine/geometry/math.h"

// What the story asks of the map that it is played on.
namespace lumora {

struct IGameCameraManager : Interface {
  virtual Vec3 GetCameraPosition() const = 0;
  virtual void SetCameraPosition(Vec3 position) = 0;
  virtual float GetCameraOrthographicSize() const = 0;
  virtual void SetCameraOrthographicSize(float size) = 0;
  virtual void SetUseCameraBounds(bool on) = 0;
};

// Whether the map listens to the player.
struct IInputStorageService : Interface {
  virtual void InputEnable() = 0;
  virtual void InputDisable() = 0;
};

// Of the component that is a map's world. While it is locked, saves of rooms and objects are put off.
struct IWorldSaveLock : Interface {
  virtual void SetSaveLocked(bool locked) = 0;  // unlocking writes what was put off
  virtual void ClearRequestedSaves() = 0;       // forgets it; the lock stays
};

}  // namespace lumora
