#pragma once
#include <optional>
#include <string>
#include <vector>

#include "backend/api/signet.h"
#include "sdk/core/settings/settings.h"

// An alias is one of the names under which the backend knows a player: a device, a social or a store account.
namespace lumora {

namespace signet = backend::signet;

struct FullSecondaryIdentifier;
struct VendorUserData;
enum class SecondaryIdType;

struct IdentityHelper {
  // Nothing for an alias that the SDK has no kind for.
  static std::optional<AliasIdType> FindAliasType(const signet::AliasId& aliasId);
  static std::optional<std::string> FindId(const signet::AliasId& aliasId);
  // The same, but these throw std::out_of_range.
  static AliasIdType GetAliasTypeFromAliasId(const signet::AliasId& aliasId);
  static std::string GetIdFromAliasId(const signet::AliasId& aliasId);

  static std::optional<signet::ExtraGeoIP> ExtractGeodata(const std::vector<signet::Extra>& extras);

  // From and to the form of the older files.
  static signet::Context ConvertVendorUserDataToContext(const std::string& key, const VendorUserData& data);
  static VendorUserData ConvertContextToVendorUserData(const signet::Context& context);
};

struct IdentityAliasFactory {
  // Token, name and e-mail count for Facebook only; null is not the same as empty. Throws for a kind that there is not,
  // and for a primary id that is no GUID.
  static signet::Alias AliasFromRaw(AliasIdType aliasIdType, const std::string& secondaryId,
                                    const backend::wire::Text& token = "", const backend::wire::Text& name = "",
                                    const backend::wire::Text& email = "");
  static signet::Alias AliasFromFullSecondaryId(const FullSecondaryIdentifier& secId);

  // These throw std::invalid_argument for a kind that is no device.
  static signet::OS RetreiveOSTypeFromSecondaryIdType(AliasIdType type);
  static signet::OS RetreiveOSTypeFromSecondaryIdType(SecondaryIdType type);
};

}  // namespace lumora
