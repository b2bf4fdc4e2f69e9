/*
 * Turns the old JSON of the credentials and of the device id into the types in use now. Each
 * loader at the end holds one step, from 0 to 1: the old text is read into a legacy struct, and a
 * conversion function builds the new value from it. A conversion that meets data it cannot carry
 * over throws, and nothing half converted is returned.
 */
#include "sdk/session/identity/identity_migration.h"

#include <stdexcept>

#include "sdk/session/identity/credential_manager.h"
#include "sdk/session/identity/legacy_identity.h"
#include "sdk/session/identity/logon_strategy_controller.h"

namespace lumora {
namespace {

// As much of it as is carried over.
struct UserCredentialsLegacy {
  std::optional<std::string> CurrentJwt;
  FullIdentity CurrentIdentity;
  TokenIdentity JwtIdentity;
  OrderedMap<std::string, std::string> Keys;

  void Describe(Fields& fields) {
    fields("CurrentJwt", CurrentJwt);
    fields("CurrentIdentity", CurrentIdentity);
    fields("JwtIdentity", JwtIdentity);
    fields("Keys", Keys);
  }
};

struct DeviceIdDataV0 {
  std::optional<FullSecondaryIdentifier> Identifier;
  DeviceIdType Type{};
  std::string Id;
  Guid Space;

  void Describe(Fields& fields) {
    fields("Identifier", Identifier);
    fields("Type", Type);
    fields("Id", Id);
    fields("Space", Space);
  }
};

signet::ExtraGeoIP MigratedGeoData(const GeoData& old) {
  const auto text = [](const std::optional<std::string>& given) {
    return given ? backend::wire::Text(*given) : nullptr;
  };
  // The names follow the order in which CityData declares its members. Changing that order could
  // swap name and postal code unnoticed, as both are optional texts.
  const auto& [location, name, postalCode] = old.City;
  return {.Ip = text(old.Ip),
          .City = signet::GeoIPCity{{location.Latitude, location.Longitude}, text(name), text(postalCode)},
          .Country = signet::GeoIPCountry{text(old.Country.Name), text(old.Country.Code)}};
}

signet::PrivateIdentity MigratedIdentity(const Responses::Signet::Identity& old, DateTime now) {
  signet::PrivateIdentity identity{.Identity = {old.Id}};
  // The old structs hold no time for an alias, so each gets `now`. The map's key carries kind and
  // id, and an unknown kind throws.
  for (const auto& [text, data] : old.Data.SecondaryIds)
    identity.Aliases.push_back(
        {IdentityAliasFactory::AliasFromFullSecondaryId({SecondaryIdentifier::Parse(text), data}), now});
  for (const auto& [key, data] : old.Data.VendorUserData)
    identity.Contexts.push_back(IdentityHelper::ConvertVendorUserDataToContext(key, data));
  // Without a readable context "identity" this list is empty, and so are the applications.
  for (const UserApp& app : old.Apps()) {
    const std::string key = backend::shared::AppId{app.AppId}.ToString();
    // A second entry would overwrite the login time of the first.
    if (identity.Applications.Contains(key)) throw std::invalid_argument("An app is listed twice: " + key);
    identity.Applications[key] = {app.FirstLoginAt};
  }
  return identity;
}

// Without the token's payload, so that the first call logs in anew.
UserCredentials IdentityMigrationFromZeroVersion(const UserCredentialsLegacy& old, DateTime now) {
  const auto& oldIdentity = old.CurrentIdentity.Identity;
  // A file without an identity still hands on its token and keys.
  signet::PrivateIdentity identity = oldIdentity ? MigratedIdentity(*oldIdentity, now) : signet::PrivateIdentity();
  identity.Meta.CreatedTimestamp = DateTime(0, DateTime::Kind::Utc);
  for (const auto& [id, secret] : old.Keys) identity.Keys.push_back({{secret}, {Guid::Parse(id).value()}});
  return {
      .CurrentJwt = old.CurrentJwt, .PrivateIdentity = identity, .GeoData = MigratedGeoData(old.JwtIdentity.GeoData)};
}

DeviceIdData LogonStrategyMigrationFromZeroVersion(const DeviceIdDataV0& old) {
  DeviceIdData data{.Type = old.Type, .Id = old.Id, .Space = old.Space};
  if (old.Identifier) data.Alias = IdentityAliasFactory::AliasFromFullSecondaryId(*old.Identifier);
  return data;
}

// Keeps the pointer and not a copy, so `key` has to outlive the loader; the literals passed below
// do.
auto HavingMember(const char* key) {
  return [key](const Json& document) { return document.IsObject() && document.Find(key); };
}

}  // namespace

StateLoaderWithMigration IdentityStateLoaderWithMigration(SdkRuntime& sdk) {
  const auto convert = [&sdk](const UserCredentialsLegacy& old) {
    // The clock is read when a conversion runs, not when the loader is made, so `sdk` has to live
    // that long.
    return IdentityMigrationFromZeroVersion(old, sdk.device.utcNow());
  };
  return {"IdentityStateLoaderWithMigration",
          sdk.paths.User.CredentialsVersion,
          {MigrationStep::Converting<UserCredentialsLegacy>(0, 1, convert)},
          1,
          HavingMember("PrivateIdentity")};
}

StateLoaderWithMigration LogonStrategyStateLoaderWithMigration(SdkRuntime& sdk) {
  return {"LogonStrategyStateLoaderWithMigration",
          sdk.paths.User.DeviceIdDataVersion,
          {MigrationStep::Converting<DeviceIdDataV0>(0, 1, LogonStrategyMigrationFromZeroVersion)},
          1,
          HavingMember("Alias")};
}

}  // namespace lumora
