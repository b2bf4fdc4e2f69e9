#pragma once
#include <cstdint>
#include <functional>

#include "sdk/core/runtime/deferred_call.h"
#include "sdk/session/login/session_services.h"

namespace lumora {

class IdentityController;

// One login:
//
//   authenticate ─┬─ profile ─┬─ economy profile
//                 │           └─ notifications
//                 ├─ store packages
//                 └─ server time
//
// Each step is tried again, on a timer of its own, until it succeeds. The game is called back once: when all have
// succeeded, or at the first failure, so that it can go on offline. The store packages count for neither.
class LoginSequence {
 public:
  struct Callbacks {
    std::function<void()> userCallback, afterCofferInitialization, onCompletelySynced;  // each may be empty
  };

  LoginSequence(SdkRuntime& sdk, IdentityController& identity, const SessionServices& services, Callbacks callbacks)
      : sdk(sdk), identity(identity), services(services), callbacks(std::move(callbacks)) {}

  void Authenticate();  // the first step

 private:
  enum LoginEntityToInitialize : uint8_t { None, Tallyhold = 1, Coffer = 2, Notifications = 4, ServerTime = 8 };
  static constexpr uint8_t INITIALIZED = Tallyhold | Coffer | Notifications | ServerTime;

  void InitializeServices();
  void AfterProfile();
  void Run(const SessionServices::Step& step, DeferredCall& timer, LoginEntityToInitialize entity);
  void OnEntityInitialized(LoginEntityToInitialize entity);
  void CallUserBack();

  SdkRuntime& sdk;
  IdentityController& identity;
  const SessionServices& services;
  Callbacks callbacks;
  uint8_t initializedEntities = None;
  Subscription renewalFailing;
  DeferredCall authenticationTimer{sdk}, packagesTimer{sdk}, timeTimer{sdk}, economyTimer{sdk}, notificationsTimer{sdk};
};

}  // namespace lumora
