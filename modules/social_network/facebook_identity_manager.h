#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/device/social_network.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/time/routine.h"
#include "framework/contracts/notifications.h"

namespace lumora {

// The player's account at the social network: logs in and out, keeps the login alive, and links the account to the
// player.
class FacebookIdentityManager : public ISocialIdentity {
 public:
  void Inject(Injector& needs);

  Identity UserIdentity() override { return userIdentity; }
  bool IsInitialized() override;
  bool IsLoggedIn() override;
  bool IsSyncing() override { return syncingLogin || syncingBind; }

  void InitializePlatform(Callback postInitCallback) override;
  void Login(Callback onSuccess, Callback onFail, bool forceReLogin) override;
  void Logout() override;
  void BindSecondaryIdentity(const std::string& userId, const std::string& token, Callback onSuccess,
                             OnFailure onFail) override;
  void OnGameFocusChanged(bool hasFocus) override;

 private:
  // --- the login
  void ActivateApp();
  void RefreshAccessToken(const Callback& onSuccess, const Callback& onFinished);
  void CheckAccessTokenSometimes();
  void DebugAccessToken(const Callback& onSuccess, const Callback& onFail);
  Routine WaitForLogout();

  // --- the link to the player
  void StartToBind(const Callback& onSuccess, const Callback& onFail);
  Routine WaitToBind(Callback onSuccess, Callback onFail);
  void AfterBind();
  void LoadUserData();
  void AddMetaDataToSignet();

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ISocialErrorHandling> errorHandling;

  Identity userIdentity;
  bool syncingLogin = false, syncingBind = false;
  Routines::Handle waitToBind, waitForLogout;
  bool isDebugAccessTokenInProgress = false;
  double currentDebugAccessTokenTimeoutValue = 0;  // the second of play after which the next check may run
};

}  // namespace lumora
