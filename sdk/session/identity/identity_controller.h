#pragma once
#include <functional>
#include <string>
#include <vector>

#include "backend/rpc/client_transport.h"
#include "sdk/core/runtime/deferred_call.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/session/clients/signet_clients.h"
#include "sdk/session/identity/aliases.h"

namespace lumora {

class CredentialManager;
class LogonStrategyController;

// Signs the player up, logs in again when the token has run out, and holds back the calls that need a token meanwhile.
// A refusal of the service reaches a failure callback as a GenericFailureException; a failure changes nothing here.
class IdentityController : public BaseController, public backend::IAuthenticator {
 public:
  IdentityController(SdkRuntime& sdk, const ServiceEndpoints& environment, CredentialManager& credentialManager,
                     const LogonStrategyController& logonStrategyController, int timeout);

  const SignetClients Signet;

  // --- tokens
  // For the login sequence, and the only way to a signup. It shares the end of a login that is under way.
  void Authenticate(std::function<void(const std::string& token)> onSuccess, OnFail onFail);
  // Who does not fail as soon as possible waits through failed logins, and for the first signup.
  void GetOrActualizeCredentials(bool failAsSoonAsPossible, std::function<void(const backend::AuthMethod&)> onSuccess,
                                 OnFail onFail, const std::string& reason) override;
  void InvalidateToken() override;
  bool HasAllCredentialsValid();
  Event<> OnIdentificationFailed;  // any signup or login, whoever has started it

  // --- what the device knows of the identity
  Guid GetPrimaryId() const;
  bool ContainsAliasId(const std::string& id) const;  // of whatever kind
  bool ContainsAliasId(const signet::AliasId& aliasId) const;
  std::vector<signet::Alias> GetAliasesByType(AliasIdType type) const;
  const std::vector<signet::Context>* GetIdentityContexts() const;  // null without an identity

  // --- calls. When the alias has an owner, binding it makes the player that owner.
  void Bind(const signet::Alias& alias, std::function<void(const signet::PrivateIdentity&)> onSuccess, OnFail onFail);
  void Unbind(const signet::Alias& alias, std::function<void()> onSuccess, OnFail onFail);
  // Aliases that nobody has are left out.
  void ResolveAliases(std::vector<signet::AliasId> aliases,
                      std::function<void(const signet::ResolvedAliasesResponse&)> onSuccess, OnFail onFail);
  void GetVendorUserData(const signet::ContextId& contextId, std::function<void(const signet::Context&)> onSuccess,
                         OnFail onFail);
  void SetVendorUserData(const signet::ContextId& contextId, signet::ContextData data, std::function<void()> onSuccess,
                         OnFail onFail);

 private:
  struct AuthCallback {
    bool FailAsSoonAsPossible;
    std::function<void(const std::string& token)> onSuccess;
    OnFail onFail;
  };
  using OnIdentified = std::function<void(const signet::IdentificationResponse&)>;
  using OnAnswer = backend::OnSuccess<backend::Either<backend::shared::GenericFailure, signet::IdentificationResponse>>;

  void CreateIdentity(const std::string& reason, const signet::Alias& alias);
  void LoginByPrimaryId(const std::string& reason);
  std::pair<OnAnswer, OnFail> BeginIdentification(const std::string& reason);
  OnAnswer Storing(OnIdentified onStored, OnFail onFail, bool withGeoData = false);
  void ServeQueue();
  void FailQueue(const std::exception_ptr& error);
  void RenewForThoseWaiting();
  void SetAuthorizationInProgress(bool value, const std::string& reason);

  CredentialManager& credentialManager;
  const LogonStrategyController& logonStrategyController;
  const backend::shared::AppId appId;

  std::vector<AuthCallback> waitingForIdentity;
  bool authorizationInProgress = false;
  bool isAuthenticating = false, hasAuthenticated = false;  // of the login sequence
  DeferredCall renewal{sdk, true, {1, 5, 10}};
};

}  // namespace lumora
