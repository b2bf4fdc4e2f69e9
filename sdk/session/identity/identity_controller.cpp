/*
 * Obtains and renews the player's credentials and runs the identity calls that depend on them.
 * Callers who need a token wait in one queue while a single signup or login runs; its success
 * serves them all, and its failure reaches those who asked to fail soon while the others stay
 * queued. Answers that carry a new token and identity pass through Storing, which saves them
 * before the caller hears of success. Reads of aliases and contexts come from the credential
 * manager's saved state.
 */
#include "sdk/session/identity/identity_controller.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "backend/rpc/transport_exception.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/session/identity/credential_manager.h"
#include "sdk/session/identity/logon_strategy_controller.h"

namespace lumora {
namespace {

// Makes a failure of the identity service's refusal.
template <class Answer, class OnAccepted>
auto UnlessRefused(OnAccepted onAccepted, OnFail onFail) {
  // The answer is one of two things: the right side holds what was asked for, the left side the
  // refusal. A refusal thus reaches the same failure callback as a broken connection.
  return [onAccepted, onFail](const backend::Either<backend::shared::GenericFailure, Answer>& answer) {
    if (answer.IsRight()) return onAccepted(answer.GetRight());
    if (onFail) onFail(std::make_exception_ptr(GenericFailureException(answer.GetLeft())));
  };
}

// Keeps the message and the cause, so users of GetOrActualizeCredentials meet one exception type
// whether the login was refused, could not be stored or did not get through.
std::exception_ptr AsTransportException(const std::exception_ptr& cause) {
  return std::make_exception_ptr(backend::TransportException(backend::MessageOf(cause), cause));
}

}  // namespace

IdentityController::IdentityController(SdkRuntime& sdk, const ServiceEndpoints& environment,
                                       CredentialManager& credentialManager,
                                       const LogonStrategyController& logonStrategyController, int timeout)
    : BaseController(sdk),
      Signet{sdk.transports.CreateClientTransport(environment.Signet, *this, timeout)},
      credentialManager(credentialManager),
      logonStrategyController(logonStrategyController),
      appId{sdk.Settings().AppId()} {}

void IdentityController::Authenticate(std::function<void(const std::string&)> onSuccess, OnFail onFail) {
  // A second call throws before it queues anything, and the flag rightly stays set for the first,
  // which is still running. Either of the callbacks below clears it.
  if (std::exchange(isAuthenticating, true)) throw std::logic_error("Attempt to authenticate request twice.");
  const auto succeed = [this, onSuccess](const std::string& token) {
    isAuthenticating = false;
    hasAuthenticated = true;
    if (onSuccess) onSuccess(token);
  };
  const auto fail = [this, onFail](std::exception_ptr error) {
    isAuthenticating = false;
    if (onFail) onFail(error);
  };
  // Queued before the status is looked at, so that ServeQueue or FailQueue will answer this
  // request like the others. The leading true makes the first failed identification end it instead
  // of leaving it to wait.
  waitingForIdentity.push_back({true, succeed, fail});
  // The identification already under way will answer the queue.
  if (authorizationInProgress) return;
  switch (credentialManager.GetStatus()) {
    case CredentialsStatus::NoCredentials:
      return CreateIdentity("Authenticate.CreateIdentity", logonStrategyController.Alias());
    case CredentialsStatus::HasAllCredentials:
      // Also releases requests that were queued earlier, when there were no credentials yet.
      return ServeQueue();
    case CredentialsStatus::TokenOutdated:
      return LoginByPrimaryId("Authenticate.LoginByPrimaryId");
  }
}

// Valid credentials are answered at once, and an outdated token starts a login. Without an
// identity, a request that is to fail soon fails now, while a patient one is queued and starts
// nothing: it waits until an identity is created, as Authenticate does. While an identification
// runs, requests join the queue without a look at the status.
void IdentityController::GetOrActualizeCredentials(bool failAsSoonAsPossible,
                                                   std::function<void(const backend::AuthMethod&)> onSuccess,
                                                   OnFail onFail, const std::string& reason) {
  const auto succeed = [onSuccess](const std::string& token) {
    if (onSuccess) onSuccess(backend::AuthToken(token));
  };
  const auto fail = [onFail](std::exception_ptr cause) {
    if (onFail) onFail(AsTransportException(cause));
  };
  if (authorizationInProgress) return waitingForIdentity.push_back({failAsSoonAsPossible, succeed, fail});

  const CredentialsStatus status = credentialManager.GetStatus();
  if (status == CredentialsStatus::HasAllCredentials) return succeed(credentialManager.Jwt());
  // This passes through the wrapper above, so the caller receives a TransportException with the
  // 401 inside.
  if (status == CredentialsStatus::NoCredentials && failAsSoonAsPossible)
    return fail(std::make_exception_ptr(backend::UnauthorizedException("Client is unauthenticated.", 401)));
  // In the queue before the login begins, so that even an immediate answer would find it.
  waitingForIdentity.push_back({failAsSoonAsPossible, succeed, fail});
  if (status == CredentialsStatus::TokenOutdated) LoginByPrimaryId(reason);
}

void IdentityController::InvalidateToken() { credentialManager.InvalidateToken(); }
bool IdentityController::HasAllCredentialsValid() { return credentialManager.HasAllCredentialsValid(); }

void IdentityController::CreateIdentity(const std::string& reason, const signet::Alias& alias) {
  const auto [onAnswer, onFail] = BeginIdentification(reason);
  Signet.Signup.Signup(appId, alias, {signet::ExtraId::GeoIP}, onAnswer, onFail, {},
                       &TransportFactory::SignedTransportContext);
}

void IdentityController::LoginByPrimaryId(const std::string& reason) {
  const auto [onAnswer, onFail] = BeginIdentification(reason);
  Signet.Login.LoginWithPrimaryId(appId, credentialManager.Id(), {signet::ExtraId::GeoIP}, onAnswer, onFail, {},
                                  &TransportFactory::SignedTransportContext);
}

// Marks an identification as running and returns the two callbacks that end it. The failure
// callback is returned for errors of the call and is also built into the success path, where it
// takes refusals and answers that cannot be stored.
auto IdentityController::BeginIdentification(const std::string& reason) -> std::pair<OnAnswer, OnFail> {
  SetAuthorizationInProgress(true, reason);
  const auto succeed = [this, reason](const signet::IdentificationResponse&) {
    // Cleared before the queue is served: a callback that asks again must find the new status
    // instead of joining a queue that no running call will empty.
    SetAuthorizationInProgress(false, reason);
    renewal.Reset();
    ServeQueue();
  };
  const auto fail = [this, reason](std::exception_ptr error) {
    SetAuthorizationInProgress(false, reason);
    FailQueue(error);
    // Fired last, when the flag is down and the failed requests are out of the queue, so a
    // listener can start over.
    OnIdentificationFailed.Fire();
  };
  // Signup and login ask for the GeoIP extra, so these answers are searched for a place.
  return {Storing(succeed, fail, true), fail};
}

// Wraps a callback so that the answer's token and identity are saved before it runs. A refusal, or
// a token that cannot be read, goes to the failure callback instead, and the credentials stay as
// they were.
auto IdentityController::Storing(OnIdentified onStored, OnFail onFail, bool withGeoData) -> OnAnswer {
  const auto store = [=, this](const signet::IdentificationResponse& answer) {
    try {
      credentialManager.Update(answer.Token, answer.Identity,
                               withGeoData ? IdentityHelper::ExtractGeodata(answer.Extras) : std::nullopt);
    } catch (const std::exception&) {
      return SafeCallback::Call(onFail, std::current_exception());
    }
    // Outside the try block, so that an exception from the callback is not mistaken for a failure
    // to store.
    onStored(answer);
  };
  return UnlessRefused<signet::IdentificationResponse>(store, onFail);
}

// Who is called may ask again, and on a clock that runs far ahead that forgets the token: so both are taken out first.
void IdentityController::ServeQueue() {
  const std::string token = credentialManager.Jwt();
  const std::vector<AuthCallback> waiting = std::exchange(waitingForIdentity, {});
  // The latest request is answered first: with A, B and C queued in that order, the calls go to C,
  // B and A, with the same token for each.
  for (auto one = waiting.rbegin(); one != waiting.rend(); ++one) SafeCallback::Call(one->onSuccess, token);
}

void IdentityController::FailQueue(const std::exception_ptr& error) {
  // A copy, because the next step removes entries and the callbacks may add new ones. If A and C
  // are to fail soon and B is patient, B alone stays queued, and C and then A are told of the
  // error.
  const std::vector<AuthCallback> waiting = waitingForIdentity;
  std::erase_if(waitingForIdentity, [](const AuthCallback& one) { return one.FailAsSoonAsPossible; });
  // Before that, the login sequence tries again by itself.
  if (hasAuthenticated && !waitingForIdentity.empty()) renewal.Call([this] { RenewForThoseWaiting(); });
  for (auto one = waiting.rbegin(); one != waiting.rend(); ++one)
    if (one->FailAsSoonAsPossible) SafeCallback::Call(one->onFail, error);
}

void IdentityController::RenewForThoseWaiting() {
  // Checked again here, as another identification may have started or served the queue since this
  // was scheduled.
  if (!authorizationInProgress && !waitingForIdentity.empty()) LoginByPrimaryId("Renewal.LoginByPrimaryId");
}

void IdentityController::SetAuthorizationInProgress(bool value, const std::string& reason) {
  authorizationInProgress = value;
  QVDebug::LowLevel.LogToFirebase("IdentityController:: authorizationInProgress set to {0} due to reason \"{1}\".",
                                  {value ? "True" : "False", reason});
}

// Without an identity this is the GUID of a default IdentityId, not an error.
Guid IdentityController::GetPrimaryId() const { return credentialManager.Id().Value; }

// Compares the text of the id and not the kind: an e-mail alias and a device with equal ids both
// match. A binding whose id cannot be read matches nothing.
bool IdentityController::ContainsAliasId(const std::string& id) const {
  const auto& identity = credentialManager.Identity();
  return identity && std::ranges::any_of(identity->Aliases, [&](const signet::AliasBinding& binding) {
           return IdentityHelper::FindId(binding.Alias.Id) == id;
         });
}

// An alias without a readable id counts as not contained.
bool IdentityController::ContainsAliasId(const signet::AliasId& aliasId) const {
  const auto id = IdentityHelper::FindId(aliasId);
  return id && ContainsAliasId(*id);
}

std::vector<signet::Alias> IdentityController::GetAliasesByType(AliasIdType type) const {
  return credentialManager.AliasesOf(type);
}

// Null without an identity. Otherwise it points into the credential manager's state and is no
// snapshot: a later Update or ReplaceContext changes what it shows.
const std::vector<signet::Context>* IdentityController::GetIdentityContexts() const {
  return credentialManager.Identity() ? &credentialManager.Identity()->Contexts : nullptr;
}

void IdentityController::Bind(const signet::Alias& alias, std::function<void(const signet::PrivateIdentity&)> onSuccess,
                              OnFail onFail) {
  // By the time this runs, Storing has saved the new identity, so ContainsAliasId and
  // GetAliasesByType already reflect the answer.
  const auto bound = [onSuccess](const auto& answer) { SafeCallback::Call(onSuccess, answer.Identity); };
  Signet.Mutation.Bind(appId, credentialManager.Id(), alias, false, {}, Storing(bound, onFail), onFail, {},
                       &TransportFactory::TransportContextJwtFailOnAuth);
}

void IdentityController::Unbind(const signet::Alias& alias, std::function<void()> onSuccess, OnFail onFail) {
  // The identity in the answer is saved but not handed over, as the caller gets a plain signal.
  const auto unbound = [onSuccess](const auto&) { SafeCallback::Call(onSuccess); };
  Signet.Mutation.Unbind(appId, credentialManager.Id(), alias, false, {}, Storing(unbound, onFail), onFail, {},
                         &TransportFactory::TransportContextJwtFailOnAuth);
}

void IdentityController::ResolveAliases(std::vector<signet::AliasId> aliases,
                                        std::function<void(const signet::ResolvedAliasesResponse&)> onSuccess,
                                        OnFail onFail) {
  // Taken by value because entries are removed from it. Aliases without a current identity are
  // dropped, so the caller may receive an empty list as a success.
  const auto resolved = [onSuccess](signet::ResolvedAliasesResponse answer) {
    std::erase_if(answer.Resolved, [](const signet::ResolvedAlias& one) { return !one.CurrentId; });
    SafeCallback::Call(onSuccess, answer);
  };
  Signet.IdentityTools.ResolveAliases(appId, std::move(aliases),
                                      UnlessRefused<signet::ResolvedAliasesResponse>(resolved, onFail), onFail, {},
                                      &TransportFactory::NoAuthTransportContext);
}

void IdentityController::GetVendorUserData(const signet::ContextId& contextId,
                                           std::function<void(const signet::Context&)> onSuccess, OnFail onFail) {
  const auto read = [this, contextId, onSuccess](const signet::Context& context) {
    // Saved before the caller hears of it, provided the identity already has this context;
    // otherwise the caller still gets it but no copy is kept.
    credentialManager.ReplaceContext(contextId, context);
    SafeCallback::Call(onSuccess, context);
  };
  Signet.Mutation.ReadContext(credentialManager.Id(), contextId, appId, UnlessRefused<signet::Context>(read, onFail),
                              onFail, {}, &TransportFactory::TransportContextJwtFailOnAuth);
}

void IdentityController::SetVendorUserData(const signet::ContextId& contextId, signet::ContextData data,
                                           std::function<void()> onSuccess, OnFail onFail) {
  // The answer brings a whole identity, so the saved contexts are replaced by what the service
  // returned and not by the data sent.
  const auto saved = [onSuccess](const auto&) { SafeCallback::Call(onSuccess); };
  Signet.Mutation.SaveContext(credentialManager.Id(), contextId, appId, std::move(data), {}, Storing(saved, onFail),
                              onFail, {}, &TransportFactory::TransportContextJwtFailOnAuth);
}

}  // namespace lumora
