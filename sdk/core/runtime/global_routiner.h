#pragma once
#include <functional>

#include "engine/time/routine.h"

namespace lumora {

class SdkRuntime;

// Hosts routines that belong to no scene. They run in the world's frames, and end with the SDK.
class GlobalRoutiner {
 public:
  explicit GlobalRoutiner(SdkRuntime& sdk);
  void Step();  // once a frame

  // On the main thread it runs up to its first wait at once. From any other it begins once the SDK is initialised, and
  // the handle stands for nothing.
  Routines::Handle StartGlobalRoutine(std::function<Routine()> make);
  static void StopGlobalRoutine(Routines::Handle routine) { routine.Stop(); }
  Routine ProcessAfterSdkInitaliazed(std::function<Routine()> make);

 private:
  SdkRuntime& sdk;
  Routines routines;
};

}  // namespace lumora
