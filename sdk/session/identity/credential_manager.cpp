/*
 * Holds the saved identity and token and decides whether they can still be used. Update takes in a
 * new answer of the service, saves it and passes facts about the player on to the traits;
 * GetStatus judges the token and drops it once it is outdated. Dropping a token leaves the
 * identity in place, because its id is what the next login needs.
 */
#include "sdk/session/identity/credential_manager.h"

#include <algorithm>

#include "sdk/session/analytics/traits_controller.h"
#include "sdk/session/identity/identity_migration.h"
#include "sdk/session/identity/json_web_token.h"

namespace lumora {

void UserCredentials::Describe(Fields& fields) {
  fields("CurrentJwt", CurrentJwt);
  fields("PublicIdentity", PublicIdentity);
  fields("PrivateIdentity", PrivateIdentity);
  fields("GeoData", GeoData);
}

CredentialManager::CredentialManager(SdkRuntime& sdk, TraitsController& traits)
    : ControllerWithSave(sdk, {sdk.paths.User.Credentials}), traits(traits) {
  LoadWithMigration(IdentityStateLoaderWithMigration(sdk));
  // Captures this object, which is why the destructor clears it. The id is read at each call, so a
  // later Update shows at once.
  sdk.localUserId = [this] { return Id().Value; };
}

// More than a query: finding the token outdated, or half of the token data missing, removes and
// saves what is left of it. An expiration equal to the current time counts as outdated.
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
  // A binding whose kind is unknown yields nothing, which equals no type, and is passed over.
  for (const signet::AliasBinding& binding : Identity()->Aliases)
    if (IdentityHelper::FindAliasType(binding.Alias.Id) == type) aliases.push_back(binding.Alias);
  return aliases;
}

void CredentialManager::Update(const std::string& token, const signet::PrivateIdentity& identity,
                               const std::optional<signet::ExtraGeoIP>& geoData) {
  // Must stay first: an unreadable token throws here, before a field of the state has changed.
  State.PublicIdentity = JsonWebToken::ReadJwt(token);
  State.CurrentJwt = token;
  State.PrivateIdentity = identity;
  // Answers without a place, such as those to a binding, keep the one known before.
  if (geoData) State.GeoData = geoData;
  Flush();
  UpdateTraits();
}

// Called by Update after it has set both identities, and relies on that: they are dereferenced
// without a check.
void CredentialManager::UpdateTraits() {
  constexpr auto mode = UpdateTraitType::OverrideIfExists;
  traits.SetBoolTrait("$Profile.FacebookConnected", !AliasesOf(AliasIdType::Facebook).empty(), mode);
  traits.SetBoolTrait("$Profile.HasEmail", IsEmailConnected(), mode);

  const backend::shared::AppId app{sdk.Settings().AppId()};
  // Written once. The time at which this app was added to the identity is preferred; failing that,
  // the identity's creation time is used if this app asked for it. If neither applies, the trait
  // stays unset and the next Update tries again.
  if (const std::string installedAt = "$General.InstalledAt"; !traits.GetTrait(installedAt).HasValue()) {
    if (const signet::ApplicationBinding* binding = Identity()->Applications.Find(app.ToString()))
      traits.SetDateTimeTrait(installedAt, binding->AddedTimestamp, mode);
    else if (State.PublicIdentity->RequestedBy == app)
      traits.SetDateTimeTrait(installedAt, State.PublicIdentity->Meta.CreatedTimestamp, mode);
  }

  const signet::ExtraGeoIP place = State.GeoData.value_or(signet::ExtraGeoIP());
  if (place.Country && place.Country->Code) traits.SetStringTrait("$Device.Country", place.Country->Code, mode);
  if (place.City && place.City->Name) traits.SetStringTrait("$Device.City", place.City->Name, mode);
}

void CredentialManager::ReplaceContext(const signet::ContextId& id, const signet::Context& context) {
  if (!Identity()) return;
  std::vector<signet::Context>& contexts = State.PrivateIdentity->Contexts;
  const auto found = std::ranges::find(contexts, id, &signet::Context::Id);
  // An unknown context is not added, and nothing is saved.
  if (found == contexts.end()) return;
  *found = context;
  Flush();
}

void CredentialManager::InvalidateToken() {
  // Spares a write when there is nothing to forget, as when GetStatus is asked repeatedly without
  // a token.
  if (!State.CurrentJwt && !State.PublicIdentity) return;
  State.CurrentJwt.reset();
  State.PublicIdentity.reset();
  Flush();
}

}  // namespace lumora
