/*
 * Translates between the alias and context types of the identity service and the SDK's own alias
 * kinds and older vendor data. Reading an alias goes through FactsOf, on which both the lookups
 * that return nothing and those that throw are built; AliasFromRaw goes the other way and builds
 * an alias from a kind and a text. Both directions share one table of device kinds. The context
 * conversions flatten JSON values to text, so a round trip keeps the names but not the JSON types.
 */
#include "sdk/session/identity/aliases.h"

#include <stdexcept>

#include "base/text.h"
#include "sdk/session/identity/legacy_identity.h"

namespace lumora {
namespace {

// Read in both directions: FactsOf searches it by system, SystemOfKind by kind. A new device kind
// needs a row here as well as a case in AliasFromRaw and a name in the list used for error
// messages.
constexpr std::pair<AliasIdType, signet::OS> DeviceKinds[] = {{AliasIdType::PlatformIos, signet::OS::IOS},
                                                              {AliasIdType::PlatformAndroid, signet::OS::Android},
                                                              {AliasIdType::PlatformMac, signet::OS::Mac},
                                                              {AliasIdType::PlatformWindows, signet::OS::Windows},
                                                              {AliasIdType::PlatformLinux, signet::OS::Linux}};

// The two are separately optional, because a device whose system is not in the table has an id but
// no kind.
struct AliasFacts {
  std::optional<AliasIdType> type;
  std::optional<std::string> id;
};

// Tries the known alias types in turn; As gives null for a type that the alias does not hold. A
// device alias with system IOS and installation id "x" yields PlatformIos and "x". An alias of a
// type not tried here leaves both facts empty.
AliasFacts FactsOf(const signet::AliasId& alias) {
  using enum AliasIdType;
  using Id = signet::AliasId;
  if (const auto* it = alias.As<Id::IdentityId>()) return {Primary, it->Value.Value.Text()};
  if (const auto* it = alias.As<Id::AliasFacebook>()) return {Facebook, it->Value.Value};
  if (const auto* it = alias.As<Id::AliasEmail>()) return {Email, it->Value.Email};
  if (const auto* it = alias.As<Id::AliasAppleGameCenter>()) return {AppleGameCenter, it->Value.Value};
  if (const auto* it = alias.As<Id::AliasGooglePlay>()) return {GooglePlay, it->Value.Value};
  if (const auto* it = alias.As<Id::AliasBrowser>()) return {PlatformWebgl, it->Value.Value};
  if (const auto* it = alias.As<Id::AliasTest>()) return {Test, it->Value.Value};
  if (const auto* it = alias.As<Id::AliasDevice>()) {
    for (const auto& [type, system] : DeviceKinds)
      if (system == it->Value.Os) return {type, it->Value.InstallationId};
    // The id is kept even without a kind, so a search by id still finds the device while a search
    // by kind passes it over.
    return {std::nullopt, it->Value.InstallationId};
  }
  return {};
}

// Gives the system of a device kind and throws for other kinds. The names serve the message alone
// and are indexed by the kind's number: Email is number 2 and appears by name, while 12 lies past
// the twelve names of the AliasIdType overload and appears as "12".
signet::OS SystemOfKind(AliasIdType kind, std::span<const std::string_view> names) {
  for (const auto& [type, system] : DeviceKinds)
    if (type == kind) return system;
  const auto number = static_cast<size_t>(kind);
  const std::string name = number < names.size() ? std::string(names[number]) : std::to_string(number);
  throw std::invalid_argument(Compose("Type \"{0}\" must be device type", {name}));
}

// Of a text, a number or a truth; nothing for what holds more.
std::optional<std::string> PlainTextOf(const Json& value) {
  // Nothing, as opposed to an empty text, lets the context conversion leave such a member out.
  if (value.IsList() || value.IsObject()) return {};
  if (value.IsBool()) return value.Bool() ? "True" : "False";
  // A JSON null ends up as an empty text, so its name stays in a converted context.
  return value.IsText() ? value.Text() : value.IsNumber() ? value.Number() : "";
}

// A meta that is no object, a missing key and a nested value all give the empty string, so callers
// need no checks of their own.
std::string MetaText(const Json& meta, std::string_view key) {
  const Json* value = meta.IsObject() ? meta.Find(key) : nullptr;
  return value ? PlainTextOf(*value).value_or("") : "";
}

}  // namespace

std::optional<AliasIdType> IdentityHelper::FindAliasType(const signet::AliasId& aliasId) {
  return FactsOf(aliasId).type;
}

std::optional<std::string> IdentityHelper::FindId(const signet::AliasId& aliasId) { return FactsOf(aliasId).id; }

AliasIdType IdentityHelper::GetAliasTypeFromAliasId(const signet::AliasId& aliasId) {
  const auto type = FindAliasType(aliasId);
  return type ? *type : throw std::out_of_range("aliasId");
}

std::string IdentityHelper::GetIdFromAliasId(const signet::AliasId& aliasId) {
  const auto id = FindId(aliasId);
  return id ? *id : throw std::out_of_range("aliasId");
}

std::optional<signet::ExtraGeoIP> IdentityHelper::ExtractGeodata(const std::vector<signet::Extra>& extras) {
  // The first geographic extra wins; later ones are not looked at.
  for (const signet::Extra& extra : extras)
    if (const auto* geo = extra.As<signet::Extra::ExtraGeoIP>()) return geo->Value;
  return {};
}

signet::Context IdentityHelper::ConvertVendorUserDataToContext(const std::string& key, const VendorUserData& data) {
  // Where the app id or the time cannot be parsed, an empty GUID and the zero time in UTC stand
  // in, so old data with gaps still converts instead of throwing.
  signet::Context context{
      .CreatedByApp = {Guid::Parse(MetaText(data.RoMeta, "createdByApp")).value_or(Guid())},
      .CreatedAt = DateTime::ParseWire(MetaText(data.RoMeta, "createdAt")).value_or(DateTime(0, DateTime::Kind::Utc)),
      .Id = {key}};
  // Without an object there are no members to walk, and the context keeps its empty data.
  if (!data.RwMeta.IsObject()) return context;
  for (const auto& [name, value] : data.RwMeta.Members())
    if (const auto text = PlainTextOf(value)) context.Data[name] = *text;
  return context;
}

// The context's id is not written, so the caller has to keep the key beside the result. Values go
// out as JSON texts: a true that came in through ConvertVendorUserDataToContext was stored as
// "True" and leaves here as that text.
VendorUserData IdentityHelper::ConvertContextToVendorUserData(const signet::Context& context) {
  VendorUserData data{Json::Object({{"createdByApp", context.CreatedByApp.ToString()},
                                    {"createdAt", context.CreatedAt.WireText()},
                                    {"apps", Json::List()}}),
                      Json::Object()};
  // A null text is written as JSON null, which keeps it apart from an empty one.
  for (const auto& [name, text] : context.Data) data.RwMeta[name] = text ? Json(std::string_view(text)) : Json();
  return data;
}

signet::Alias IdentityAliasFactory::AliasFromRaw(AliasIdType aliasIdType, const std::string& secondaryId,
                                                 const backend::wire::Text& token, const backend::wire::Text& name,
                                                 const backend::wire::Text& email) {
  using enum AliasIdType;
  using Id = signet::AliasId;
  using Data = signet::AliasData;
  switch (aliasIdType) {
    case Primary:
      // This is the one kind whose id is checked here; the others take the text as it is.
      if (const auto id = Guid::Parse(secondaryId)) return {Data::IdentityAliasData{}, Id::IdentityId{{*id}}};
      throw std::invalid_argument("A primary id must be a GUID.");
    case Facebook:
      return {Data::FacebookAliasData{{token, name, email}}, Id::AliasFacebook{{secondaryId}}};
    case Email:
      return {Data::EmailAliasData{}, Id::AliasEmail{{secondaryId}}};
    case AppleGameCenter:
      return {Data::AppleGameCenterAliasData{}, Id::AliasAppleGameCenter{{secondaryId}}};
    case GooglePlay:
      return {Data::GooglePlayAliasData{}, Id::AliasGooglePlay{{secondaryId}}};
    case PlatformIos:
    case PlatformAndroid:
    case PlatformMac:
    case PlatformWindows:
    case PlatformLinux:
      // The five device kinds share one alias type and differ in its system. Each has a row in
      // DeviceKinds, so the lookup cannot throw here.
      return {Data::DeviceAliasData{}, Id::AliasDevice{{RetreiveOSTypeFromSecondaryIdType(aliasIdType), secondaryId}}};
    case PlatformWebgl:
      return {Data::BrowserAliasData{}, Id::AliasBrowser{{secondaryId}}};
    case Test:
      return {Data::AliasTestData{}, Id::AliasTest{{secondaryId}}};
  }
  // Reached by a number cast to the enum that matches no case. Leaving out a default lets
  // compilers warn when a new kind is not handled above.
  throw std::out_of_range("Invalid secondary identifier type " + std::to_string(static_cast<int>(aliasIdType)));
}

// The cast requires SecondaryIdType and AliasIdType to number their kinds alike. Of the meta only
// the Facebook token is passed on, as an empty text if it is missing; name and e-mail keep their
// empty defaults.
signet::Alias IdentityAliasFactory::AliasFromFullSecondaryId(const FullSecondaryIdentifier& secId) {
  return AliasFromRaw(static_cast<AliasIdType>(secId.Id.Type), secId.Id.Id,
                      MetaText(secId.Data.Meta, "facebook_token"));
}

signet::OS IdentityAliasFactory::RetreiveOSTypeFromSecondaryIdType(AliasIdType type) {
  // The order must follow the numbers of AliasIdType, or the message would name the wrong kind.
  static constexpr std::string_view Names[] = {"Primary",         "Facebook",      "Email",           "AppleGameCenter",
                                               "GooglePlay",      "PlatformIos",   "PlatformAndroid", "PlatformMac",
                                               "PlatformWindows", "PlatformLinux", "PlatformWebgl",   "Test"};
  return SystemOfKind(type, Names);
}

// Takes the names from SecondaryIdType, so the message shows the kind as the caller's enum spells
// it; the lookup itself relies on equal numbering.
signet::OS IdentityAliasFactory::RetreiveOSTypeFromSecondaryIdType(SecondaryIdType type) {
  return SystemOfKind(static_cast<AliasIdType>(type), EnumNames<SecondaryIdType>);
}

}  // namespace lumora
