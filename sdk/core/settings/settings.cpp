#include "sdk/core/settings/settings.h"

#include <stdexcept>

#include "backend/rpc/network/web_address.h"
#include "base/text.h"
#include "engine/device/device.h"
#include "sdk/core/generic_variable.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/core/logging/qv_debug.h"

namespace lumora {

ServiceEndpoints ServiceEndpoints::Under(const std::string& server) {
  const std::string at = server.ends_with('/') ? server : server + '/';
  const std::string socketAt = at.starts_with("http") ? "ws" + at.substr(4) : at;
  return {at + "signet/",    at + "coffer/",       at + "whirlo/",      at + "chimer/", at + "ranksmith/",
          at + "tallyhold/", socketAt + "skirmo/", at + "datastorage/", at + "augury/"};
}

StoreKind StoreSettings::GetCurrentStore(Platform platform) const {
  if (platform == Platform::Iphone) return StoreKind::AppStore;
  if (platform == Platform::Android) return AmazonAndroid ? StoreKind::AmazonMarketplace : StoreKind::GooglePlay;
  return UseInEditor;
}

OrderedMap<std::string, GenericVariable> TraitsSettings::GetUserTraits() const {
  using Declared = OrderedMap<std::string, GenericVariable>;
  return Traits.IsNull() ? Declared() : JsonDotNetSerializer.Deserialize<Declared>(Traits);
}

const std::vector<AnalyticsEventTraitData>* AnalyticsSettings::TraitsOf(int64_t systemEventId) const {
  for (auto event = SystemEventTraits.rbegin(); event != SystemEventTraits.rend(); ++event)
    if (event->EventId == systemEventId) return &event->Traits;
  return nullptr;
}

Guid General::Settings::AppId() const {
  if (General.AppIdString.empty()) return {};
  const auto id = Guid::Parse(General.AppIdString);
  return id ? *id : throw std::invalid_argument('"' + General.AppIdString + "\" is not an id.");
}

std::string General::Settings::GetBackendPelagonUrl() const {
  try {
    backend::WebAddress::Parse(General.PortalUri);
    return General.PortalUri;
  } catch (const std::invalid_argument&) {
    return "http://127.0.0.1/";
  }
}

ServiceEndpoints General::Settings::GetEnvironmentEndpoints() const {
  using E = ServiceEndpoints;
  ServiceEndpoints sound;
  try {
    for (const auto host : {&E::DataStorage, &E::Signet, &E::Coffer, &E::Whirlo, &E::Chimer, &E::Ranksmith,
                            &E::Tallyhold, &E::Skirmo, &E::Augury}) {
      backend::WebAddress::Parse(General.EndpointsLive.*host);
      sound.*host = General.EndpointsLive.*host;
    }
  } catch (const std::invalid_argument& error) {
    QVDebug::AppFlow.LogError(std::string("EnvironmentEndpoints:: Can't parse uri. ") + error.what());
  }
  return sound;
}

void BinariesPackage::Check(const Json& document) {
  for (auto& [file, bytes] : Binaries)
    if (!FromBase64(std::string(bytes), bytes)) document.At("Binaries").At(file).Fail("expected Base64");
}

}  // namespace lumora
