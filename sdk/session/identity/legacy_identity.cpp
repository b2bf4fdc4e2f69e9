/*
 * Maps the old identity structs to JSON: a Describe method ties each field to its name there.
 * Identifiers lie in the data as texts, which are parsed whenever the list of them is needed,
 * while the system data is a JSON value inside one context and is read from it once.
 */
#include "sdk/session/identity/legacy_identity.h"

#include <algorithm>
#include <stdexcept>

#include "base/text.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/core/logging/qv_debug.h"

namespace lumora {
namespace {
// Indexed by the number of a SecondaryIdType, so the order must be that of the enum.
constexpr std::string_view SecondaryIdDescriptions[] = {"id",      "facebook", "email", "agc", "gplay", "ios",
                                                        "android", "mac",      "win",   "lin", "wgl",   "test"};
}

SecondaryIdentifier SecondaryIdentifier::Parse(std::string_view text) {
  const size_t colon = text.find(':');
  const std::string_view kind = text.substr(0, colon);
  // Accepts the short name, the enum's name in any case, or the number: "android:and:1",
  // "platform_android:and:1" and "6:and:1" all give PLATFORM_ANDROID with the id "and:1". Only the
  // first colon divides, and a text without one skips the loop and throws.
  for (size_t i = 0; colon != text.npos && i < std::size(SecondaryIdDescriptions); ++i) {
    if (kind == SecondaryIdDescriptions[i] || EqualsIgnoreCase(kind, EnumNames<SecondaryIdType>[i]) ||
        kind == std::to_string(i))
      return {static_cast<SecondaryIdType>(i), std::string(text.substr(colon + 1))};
  }
  throw std::invalid_argument("A secondary identifier begins with no known kind.");
}

std::string SecondaryIdentifier::Text() const {
  // The short name is written whichever spelling was read, so "6:x" comes back as "android:x".
  return std::string(SecondaryIdDescriptions[static_cast<size_t>(Type)]) + ':' + Id;
}

const std::optional<SystemVendorUserData>& Responses::Signet::Identity::GetSystemVendorUserData() const {
  // The flag is set before the attempt, so a failed one is not repeated or logged again, and later
  // changes of Data go unnoticed.
  if (std::exchange(isSystemDataRead, true)) return systemData;
  try {
    const VendorUserData* context = Data.VendorUserData.Find("identity");
    if (!context) throw std::runtime_error("There is no such context.");
    systemData = JsonDotNetSerializer.Deserialize<SystemVendorUserData>(context->RoMeta);
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError("Can't parse roMeta from vendor user data identity. Error: \"{0}\"", {error.what()});
  }
  return systemData;
}

std::vector<FullSecondaryIdentifier> FullIdentity::SecondaryIdentifiers() const {
  std::vector<FullSecondaryIdentifier> identifiers;
  if (!Identity) return identifiers;
  // One key of an unknown kind makes the whole call throw.
  for (const auto& [text, data] : Identity->Data.SecondaryIds)
    identifiers.push_back({SecondaryIdentifier::Parse(text)});
  return identifiers;
}

bool FullIdentity::ContainsSecondaryIdentifier(const SecondaryIdentifier& identifier) const {
  return std::ranges::count(IdsOf(identifier.Type), identifier.Id) > 0;
}

std::vector<std::string> FullIdentity::IdsOf(SecondaryIdType type) const {
  std::vector<std::string> ids;
  for (const FullSecondaryIdentifier& one : SecondaryIdentifiers())
    if (one.Id.Type == type) ids.push_back(one.Id.Id);
  return ids;
}

void SecondaryIdData::Describe(Fields& fields) { fields("meta", Meta); }

void FullSecondaryIdentifier::Describe(Fields& fields) {
  fields("id", Id);
  fields("data", Data);
}

void VendorUserData::Describe(Fields& fields) {
  fields("roMeta", RoMeta);
  fields("rwMeta", RwMeta);
}

void UserApp::Describe(Fields& fields) {
  // Old files write "appId" with a small letter, so reading relies on a serializer that matches
  // names in any case.
  fields("AppId", AppId);
  fields("FirstLoginAt", FirstLoginAt);
}

void SystemVendorUserData::Describe(Fields& fields) {
  fields("CreatedByApp", CreatedByApp);
  fields("CreatedAt", CreatedAt);
  fields("Apps", Apps);
}

void ShortIdentityData::Describe(Fields& fields) { fields("secondaryIds", SecondaryIds); }

void IdentityData::Describe(Fields& fields) {
  // Puts the inherited field into the same JSON object as the contexts.
  ShortIdentityData::Describe(fields);
  fields("contexts", VendorUserData);
}

void Responses::Signet::Identity::Describe(Fields& fields) {
  fields("id", Id);
  fields("data", Data);
}

void FullIdentity::Describe(Fields& fields) {
  fields("identity", Identity);
  fields("keys", Keys);
}

void GeoData::CityData::LocationData::Describe(Fields& fields) {
  fields("Latitude", Latitude);
  fields("Longitude", Longitude);
}

void GeoData::CityData::Describe(Fields& fields) {
  fields("Name", Name);
  fields("Location", Location);
  fields("PostalCode", PostalCode);
}

void GeoData::CountryData::Describe(Fields& fields) {
  fields("Code", Code);
  fields("Name", Name);
}

void GeoData::Describe(Fields& fields) {
  fields("Ip", Ip);
  fields("City", City);
  fields("Country", Country);
}

void ShortIdentity::Describe(Fields& fields) {
  fields("id", Id);
  fields("data", Data);
}

void TokenIdentity::Describe(Fields& fields) {
  fields("Exp", Exp);
  fields("Identity", Identity);
  fields("GeoData", GeoData);
}

}  // namespace lumora
