#pragma once
#include "base/event.h"
#include "engine/objects/object.h"

namespace lumora {

// Starts the service for crash reports, and tells it who the player is as soon as that is known.
class FirebaseInitializationManager : public Component {
 public:
  Event<> OnInitialized;  // once, unless the service is not available

  void StartInitialization();
  bool IsInitialized() const { return isInitialized; }

 private:
  void AddFirebaseKeys();

  bool initializationStarted = false, isInitialized = false;
};

}  // namespace lumora
