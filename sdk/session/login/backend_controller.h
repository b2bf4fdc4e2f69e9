#pragma once
#include <optional>
#include <string>
#include <vector>

#include "sdk/core/sdk_runtime.h"
#include "sdk/session/identity/aliases.h"
#include "sdk/session/login/login_sequence.h"

namespace lumora {

// The player's session with the backend: the login, and the linking of further accounts. A link may change who the
// player is, so it waits until no load or save of the profile is under way, and none begins meanwhile.
class BackendController : public BaseController {
 public:
  BackendController(SdkRuntime& sdk, IdentityController& identityController, SessionServices services)
      : BaseController(sdk), identityController(identityController), services(std::move(services)) {}

  void Login(LoginSequence::Callbacks callbacks);  // once
  bool IsLoginCompleted() const { return sdk.isLoginCompleted; }

  void FollowIdentity();  // loads the goods again: the player's identity has become part of another

  // Succeeds when the profile and the goods of the player, who may be another one by then, have been loaded again.
  void LinkAlias(const signet::Alias& alias, std::function<void()> onSuccess, OnFail onFail);
  bool IsLinking() const { return bindingInProgress; }
  Event<const signet::Alias&, const std::string& /*previousId*/, const std::string& /*newId*/> OnBindingComplete;
  bool IdentityExists(const std::string& id) const;
  std::vector<std::string> GetSecondaryIdentifiers(AliasIdType type) const;

  // For the end of each load and save of the remote profile.
  void ProcessWaitingLinks();
  void FailWaitingLinks(std::exception_ptr error);

 private:
  struct Link {
    signet::Alias alias;
    std::function<void()> onSuccess;
    OnFail onFail;
  };

  void Bind(const Link& link);
  void ReloadAfterBinding(std::function<void()> onSuccess);

  IdentityController& identityController;
  const SessionServices services;
  std::optional<LoginSequence> login;
  bool bindingInProgress = false;
  std::vector<Link> waitingLinks;
};

}  // namespace lumora
