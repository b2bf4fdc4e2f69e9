#include "sdk/session/identity/credential_manager.h"

#include <algorithm>

#include "sdk/session/identity/identity_migration.h"
#include "sdk/session/identity/json_web_token.h"

namespace lumora {

void UserCredentials::Describe(Fields& fields) {
  fields("CurrentJwt", CurrentJwt);
  fields("PublicIdentity", PublicIdentity);
  fields("PrivateIdentity", PrivateIdentity);
  fields("GeoData", GeoData);
}

CredentialManager::CredentialManager(SdkRuntime& sdk) : ControllerWithSave(sdk, {sdk.paths.User.Credentials}) {
  LoadWithMigration(IdentityStateLoaderWithMigration(sdk));
  sdk.localUserId = [this] { return Id().Value; };
}

CredentialsStatus CredentialManager::GetStatus() {
  if (Id().Value.IsEmpty()) return CredentialsStatus::NoCredentials;
  if (State.CurrentJwt && State.PublicIdentity &&
      State.PublicIdentity->Expiration.ToUtc() > sdk.clock.ReliableUtcTime())
    return CredentialsStatus::HasAllCredentials;
  InvalidateToken();
  return CredentialsStatus::TokenOutdated;
}

std::vector<signet::Alias> CredentialManager::AliasesOf(AliasIdType type) const {
  std::vector<signet::Alias> aliases;
  if (!Identity()) return aliases;
  for (const signet::AliasBinding& binding : Identity()->Aliases)
    if (IdentityHelper::FindAliasType(binding.Alias.Id) == type) aliases.push_back(binding.Alias);
  return aliases;
}

void CredentialManager::Update(const std::string& token, const signet::PrivateIdentity& identity,
                               const std::optional<signet::ExtraGeoIP>& geoData) {
  State.PublicIdentity = JsonWebToken::ReadJwt(token);
  State.CurrentJwt = token;
  State.PrivateIdentity = identity;
  if (geoData) State.GeoData = geoData;
  Save();
}

void CredentialManager::ReplaceContext(const signet::ContextId& id, const signet::Context& context) {
  if (!Identity()) return;
  std::vector<signet::Context>& contexts = State.PrivateIdentity->Contexts;
  const auto found = std::ranges::find(contexts, id, &signet::Context::Id);
  if (found == contexts.end()) return;
  *found = context;
  Save();
}

void CredentialManager::InvalidateToken() {
  if (!State.CurrentJwt && !State.PublicIdentity) return;
  State.CurrentJwt.reset();
  State.PublicIdentity.reset();
  Save();
}

}  // namespace lumora
