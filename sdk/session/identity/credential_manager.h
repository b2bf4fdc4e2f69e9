#pragma once
#include <optional>
#include <string>
#include <vector>

#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/session/identity/aliases.h"

namespace lumora {

class TraitsController;

struct UserCredentials {
  std::optional<std::string> CurrentJwt;
  std::optional<signet::PublicIdentityStruct> PublicIdentity;  // what the token says
  std::optional<signet::PrivateIdentity> PrivateIdentity;
  std::optional<signet::ExtraGeoIP> GeoData;  // of the last login that told some
  void Describe(Fields& fields);
};

enum class CredentialsStatus { NoCredentials, HasAllCredentials, TokenOutdated };

// Keeps the player's identity and token on the device; every change is written at once. A token is valid until it
// expires by the SDK's clock, and is forgotten as soon as somebody finds that it has.
class CredentialManager : public ControllerWithSave<UserCredentials> {
 public:
  CredentialManager(SdkRuntime& sdk, TraitsController& traits);
  ~CredentialManager() override { sdk.localUserId = nullptr; }

  const std::optional<signet::PrivateIdentity>& Identity() const { return State.PrivateIdentity; }
  signet::IdentityId Id() const { return Identity() ? Identity()->Identity : signet::IdentityId(); }
  std::string Jwt() const { return State.CurrentJwt.value_or(""); }
  CredentialsStatus GetStatus();
  bool HasAllCredentialsValid() { return GetStatus() == CredentialsStatus::HasAllCredentials; }
  std::vector<signet::Alias> AliasesOf(AliasIdType type) const;
  bool IsEmailConnected() const { return !AliasesOf(AliasIdType::Email).empty(); }

  // Throws, and changes nothing, when the token cannot be read.
  void Update(const std::string& token, const signet::PrivateIdentity& identity,
              const std::optional<signet::ExtraGeoIP>& geoData);
  void ReplaceContext(const signet::ContextId& id, const signet::Context& context);  // if the identity has that one
  void InvalidateToken();

 private:
  void UpdateTraits();

  TraitsController& traits;
};

}  // namespace lumora
