#pragma once
#include <memory>
#include <vector>

#include "base/log.h"
#include "engine/services/container.h"

namespace lumora {

class FirebaseInitializationManager;

// Reports every error that the main thread logs. It listens from the moment it is made; what comes before the service
// is ready waits in order.
class FirebaseLogManager {
 public:
  static constexpr size_t MostCachedErrors = 100;  // the first ones, which often bring about the others

  void Inject(Injector& needs);
  void Initialize();

 private:
  void HandleLog(const log::Line& line);
  void OnFirebaseInitialized();
  static void SendErrorToFirebase(const log::Line& error);

  std::shared_ptr<FirebaseInitializationManager> initializationManager;
  bool initializationStarted = false, isInitialized = false;
  std::vector<log::Line> cachedErrors;
  Subscription listening, waitingForService;
};

}  // namespace lumora
