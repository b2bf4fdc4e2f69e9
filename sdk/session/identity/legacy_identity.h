/*
 * Mirrors the nested JSON of old credentials and tokens in plain structs, whose Describe methods
 * name the fields to the serializer. FullIdentity may hold an Identity, whose Data keeps
 * identifiers and contexts under text keys. Questions about identifiers parse those keys anew, and
 * those about apps and creation go through one cached reading of the context "identity".
 */
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/value_fields.h"

// An identity as the files of version 0 hold it.
namespace lumora {

// With the numbers of AliasIdType.
// clang-format off
enum class SecondaryIdType { PRIMARY, IDP_FACEBOOK, IDP_EMAIL, IDP_APPLEGAMECENTER, IDP_GOOGLE_PLAY, PLATFORM_IOS,
                             // A kind's number, from PRIMARY as 0 to TEST as 11, is also its index
                             // in EnumNames and in the table of short names, so the three must
                             // keep one order.
                             PLATFORM_ANDROID, PLATFORM_MAC, PLATFORM_WINDOWS, PLATFORM_LINUX, PLATFORM_WEBGL, TEST };
template <>
inline constexpr std::string_view EnumNames<SecondaryIdType>[] = {
    "PRIMARY", "IDP_FACEBOOK", "IDP_EMAIL", "IDP_APPLEGAMECENTER", "IDP_GOOGLE_PLAY", "PLATFORM_IOS",
    "PLATFORM_ANDROID", "PLATFORM_MAC", "PLATFORM_WINDOWS", "PLATFORM_LINUX", "PLATFORM_WEBGL", "TEST"};
// clang-format on

// As a text, also in JSON: "android:1234".
struct SecondaryIdentifier {
  SecondaryIdType Type{};
  std::string Id;

  static SecondaryIdentifier Parse(std::string_view text);  // throws std::invalid_argument
  std::string Text() const;
  bool operator==(const SecondaryIdentifier&) const = default;
};

template <>
struct FieldTraits<SecondaryIdentifier> {
  // An unknown kind throws, so the document that holds it cannot be read.
  static void Read(SecondaryIdentifier& field, const Json& json, FieldReader&) { field = field.Parse(json.Text()); }
  static void Write(const SecondaryIdentifier& field, JsonWriter& out) { out.Text(field.Text()); }
};

struct SecondaryIdData {
  // Starts as an object, so that data without "meta" has an empty one.
  Json Meta = Json::Object();
  void Describe(Fields& fields);
};

struct FullSecondaryIdentifier {
  SecondaryIdentifier Id;
  SecondaryIdData Data;
  void Describe(Fields& fields);
};

struct VendorUserData {
  Json RoMeta, RwMeta;  // what the game may only read, and what it may also write
  void Describe(Fields& fields);
};

struct UserApp {
  Guid AppId;
  DateTime FirstLoginAt;
  void Describe(Fields& fields);
};

struct SystemVendorUserData {
  Guid CreatedByApp;
  DateTime CreatedAt;
  std::vector<UserApp> Apps;
  void Describe(Fields& fields);
};

struct ShortIdentityData {
  // The keys stay unparsed while loading, so one of an unknown kind throws only when the
  // identifiers are asked for.
  OrderedMap<std::string, SecondaryIdData> SecondaryIds;  // by the identifier's text
  void Describe(Fields& fields);
};

struct IdentityData : ShortIdentityData {
  // The type needs its namespace here, because the field of the same name hides it in this struct.
  OrderedMap<std::string, lumora::VendorUserData> VendorUserData;
  void Describe(Fields& fields);
};

namespace Responses::Signet {
struct Identity {
  Guid Id;
  IdentityData Data;

  // From the context "identity"; without a readable one, an error is logged once.
  const std::optional<SystemVendorUserData>& GetSystemVendorUserData() const;
  // Without readable system data these three give default values, and the list of apps is empty.
  DateTime CreatedAt() const { return SystemData().CreatedAt; }
  Guid CreatedByApp() const { return SystemData().CreatedByApp; }
  std::vector<UserApp> Apps() const { return SystemData().Apps; }
  void Describe(Fields& fields);

 private:
  SystemVendorUserData SystemData() const { return GetSystemVendorUserData().value_or(SystemVendorUserData()); }
  mutable std::optional<SystemVendorUserData> systemData;
  // Tells a reading that failed from one not yet tried; systemData is empty in both cases.
  mutable bool isSystemDataRead = false;
};
}  // namespace Responses::Signet

struct FullIdentity {
  // Without a value, the questions below find nothing and do not fail.
  std::optional<Responses::Signet::Identity> Identity;
  OrderedMap<std::string, std::string> Keys;  // by an identity's id

  std::vector<FullSecondaryIdentifier> SecondaryIdentifiers() const;  // without their meta data
  bool ContainsSecondaryIdentifier(const SecondaryIdentifier& identifier) const;
  std::vector<std::string> EmailIds() const { return IdsOf(SecondaryIdType::IDP_EMAIL); }
  std::vector<std::string> FacebookIds() const { return IdsOf(SecondaryIdType::IDP_FACEBOOK); }
  bool EmailConnected() const { return !EmailIds().empty(); }
  bool FbConnected() const { return !FacebookIds().empty(); }
  void Describe(Fields& fields);

 private:
  std::vector<std::string> IdsOf(SecondaryIdType type) const;
};

struct GeoData {
  struct CityData {
    struct LocationData {
      double Latitude = 0, Longitude = 0;
      void Describe(Fields& fields);
    } Location;
    // The conversion to the current format unpacks CityData by position, so Location, Name and
    // PostalCode must stay in this order.
    std::optional<std::string> Name, PostalCode;
    void Describe(Fields& fields);
  } City;
  struct CountryData {
    std::optional<std::string> Code, Name;
    void Describe(Fields& fields);
  } Country;
  std::optional<std::string> Ip;
  void Describe(Fields& fields);
};

struct ShortIdentity {
  Guid Id;
  ShortIdentityData Data;
  void Describe(Fields& fields);
};

// What a token of that time says.
struct TokenIdentity {
  int Exp = 0;  // seconds since 1970
  ShortIdentity Identity;
  lumora::GeoData GeoData;
  void Describe(Fields& fields);
};

}  // namespace lumora
