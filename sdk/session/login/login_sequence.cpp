/*
 * Drives a login through callbacks that all return to one object. Run starts a step and repeats it
 * by its timer, OnEntityInitialized collects the bits of what has succeeded, and CallUserBack lets
 * the game go on. The callbacks hold this object and references to its timers and to the steps in
 * services, so both must outlive a pending answer.
 */
#include "sdk/session/login/login_sequence.h"

#include <utility>

#include "backend/rpc/transport_exception.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/session/identity/identity_controller.h"

namespace lumora {

void LoginSequence::Authenticate() {
  identity.Authenticate(
      [this, knownId = sdk.LocalUserId()](const std::string&) {
        // knownId was copied before the request, so the provider is told only when the login has
        // changed the player, as from an empty ID to a new one.
        if (sdk.LocalUserId() != knownId) services.SendUserIdToProvider(sdk.LocalUserId().Text());
        InitializeServices();
      },
      [this](std::exception_ptr failure) {
        // CallUserBack sets the flag, so retries that fail later add no further warnings.
        if (!sdk.isLoginCompleted && sdk.setup.backend != "")
          QVDebug::AppFlow.LogWarning("The login has failed, and the game goes on offline: {0}",
                                      {backend::MessageOf(failure)});
        CallUserBack();
        authenticationTimer.Call([this] { Authenticate(); });
      });
}

void LoginSequence::InitializeServices() {
  const Measured timer("BackendController.InitializeServices()");
  // A step that needs a new token waits for it, and does not fail however long the server stays away.
  renewalFailing = identity.OnIdentificationFailed.On([this] { CallUserBack(); });
  // The profile has no timer here because it repeats itself; its failure only releases the game.
  services.LoadRemotePlayerProfile([this] { AfterProfile(); }, [this] { CallUserBack(); });
  Run(services.InitialLoadPackages, packagesTimer, None);
  Run(services.GetServerTime, timeTimer, ServerTime);
}

void LoginSequence::AfterProfile() {
  // The profile's bit is set before the next steps start, since a step may succeed at once, within
  // the call.
  OnEntityInitialized(Coffer);
  Run(services.InitialLoadEconomyProfile, economyTimer, Tallyhold);
  Run(services.InitialLoadNotifications, notificationsTimer, Notifications);
  SafeCallback::Call(callbacks.afterCofferInitialization);
}

void LoginSequence::Run(const SessionServices::Step& step, DeferredCall& timer, LoginEntityToInitialize entity) {
  step(
      [this, entity] {
        OnEntityInitialized(entity);
        if (entity == Tallyhold) services.StartEconomyQueue();
      },
      [this, &step, &timer, entity] {
        if (entity != None) CallUserBack();
        timer.Call([this, &step, &timer, entity] { Run(step, timer, entity); });
      });
}

void LoginSequence::OnEntityInitialized(LoginEntityToInitialize entity) {
  // Profile, economy and notifications give 2 + 1 + 4 = 7, which returns here; the server time
  // makes it 15. Packages that succeed later add None and pass again, but find the callbacks
  // already taken.
  if ((initializedEntities |= entity) != INITIALIZED) return;
  sdk.isLoginCompleted = true;
  SafeCallback::Call(std::exchange(callbacks.onCompletelySynced, {}));
  CallUserBack();
}

void LoginSequence::CallUserBack() {
  sdk.isLoginCompleted = true;
  // The callback is taken out before it runs, so a second call, even from within it, finds an
  // empty one.
  SafeCallback::Call(std::exchange(callbacks.userCallback, {}));
}

}  // namespace lumora
