#include "sdk/session/login/backend_controller.h"

#include <stdexcept>
#include <utility>

#include "sdk/core/sdk_exceptions.h"
#include "sdk/session/identity/identity_controller.h"

namespace lumora {

void BackendController::Login(LoginSequence::Callbacks callbacks) {
  if (login) throw std::logic_error("BackendController:: Login aborted! User already logged in.");
  login.emplace(sdk, identityController, services, std::move(callbacks)).Authenticate();
}

void BackendController::LinkAlias(const signet::Alias& alias, std::function<void()> onSuccess, OnFail onFail) {
  if (!identityController.HasAllCredentialsValid()) {
    SafeCallback::Call(onFail, std::make_exception_ptr(UserNotLoggedInException("Login is not successful!")));
  } else if (identityController.ContainsAliasId(alias.Id)) {
    SafeCallback::Call(onSuccess);
  } else if (bindingInProgress) {
    SafeCallback::Call(onFail, std::make_exception_ptr(std::runtime_error("Other binding already in progress!")));
  } else if (services.IsProfileInSync()) {
    Bind({alias, std::move(onSuccess), std::move(onFail)});
  } else {
    waitingLinks.push_back({alias, std::move(onSuccess), std::move(onFail)});
  }
}

void BackendController::ProcessWaitingLinks() {
  for (const Link& link : std::exchange(waitingLinks, {})) LinkAlias(link.alias, link.onSuccess, link.onFail);
}

void BackendController::FailWaitingLinks(std::exception_ptr error) {
  for (const Link& link : std::exchange(waitingLinks, {})) SafeCallback::Call(link.onFail, error);
}

void BackendController::Bind(const Link& link) {
  bindingInProgress = true;
  identityController.Bind(
      link.alias,
      [this, link, previousId = sdk.LocalUserId()](const signet::PrivateIdentity& identity) {
        SafeCallback::Fire(OnBindingComplete, link.alias, previousId.Text(), identity.Identity.Value.Text());
        bindingInProgress = false;
        ReloadAfterBinding(link.onSuccess);
      },
      [this, onFail = link.onFail](std::exception_ptr error) {
        bindingInProgress = false;
        FailWaitingLinks(error);
        SafeCallback::Call(onFail, error);
      });
}

void BackendController::ReloadAfterBinding(std::function<void()> onSuccess) {
  const auto loaded = [=, this] {
    services.SafeRetrieveFullUserProfile([onSuccess] { SafeCallback::Call(onSuccess); });
  };
  services.LoadRemotePlayerProfile(loaded, [] {});
}

void BackendController::FollowIdentity() {
  services.SendUserIdToProvider(sdk.LocalUserId().Text());
  services.SafeRetrieveFullUserProfile([] {});
}

bool BackendController::IdentityExists(const std::string& id) const { return identityController.ContainsAliasId(id); }

std::vector<std::string> BackendController::GetSecondaryIdentifiers(AliasIdType type) const {
  std::vector<std::string> ids;
  for (const signet::Alias& alias : identityController.GetAliasesByType(type))
    ids.push_back(IdentityHelper::GetIdFromAliasId(alias.Id));
  return ids;
}

}  // namespace lumora
