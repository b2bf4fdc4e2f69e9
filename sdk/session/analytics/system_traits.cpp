/*
 * Lists the SDK's system traits once, in DeclareSystemTraits, and serves two uses through the
 * callback it is given. UpdateSystemTraits passes the controller's Declare, so that values are
 * stored; SystemTraitKinds passes a function that notes just the kind by path. In the list, tell
 * writes a device value anew on each update, whereas make creates a trait with a first value and
 * leaves an existing one alone. NetworkDetection supplies the connection type, both here and for
 * the session event.
 */
#include "sdk/session/analytics/system_traits.h"

#include <cmath>

#include "engine/device/android_bridge.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/session/native_controller.h"

namespace lumora {
namespace {

// The names stand in the order of the enumerators, whose number is the index. A new platform needs
// its name at the matching place.
const char* GetPlatformStringIdentifier(Platform platform) {
  constexpr const char* names[] = {"Linux", "Pc", "MacOs", "Android", "Ios", "Web"};
  return names[static_cast<int>(platform)];
}

// As with the platforms, the order of the names has to match that of StoreKind.
const char* GetStoreName(StoreKind store) {
  constexpr const char* names[] = {"AppStore", "GooglePlay", "Amazon"};
  return names[static_cast<int>(store)];
}

// What the device does not know of itself.
struct Surroundings {
  std::string id, store, connection;
  // Without a value the three screen traits are not declared at all in this pass.
  std::optional<Vec2> screen;  // is told only once
};

using DeclareTrait = std::function<void(const std::string& path, GenericVariable value, UpdateTraitType how)>;

void DeclareSystemTraits(const Device& device, const Surroundings& around, const DeclareTrait& declare) {
  // Adds the group itself, so tell("Model", ...) writes "$Device.Model".
  const auto tell = [&](const std::string& name, GenericVariable value) {
    declare("$Device." + name, std::move(value), UpdateTraitType::CreateOrOverride);
  };
  // Gives the names of one group the same first value, as in "$Payments.PaymentCount" starting at
  // 0.
  const auto make = [&](const std::string& group, std::initializer_list<const char*> names, GenericVariable first) {
    for (const char* name : names) declare(group + '.' + name, first, UpdateTraitType::CreateIfNotExists);
  };
  const auto text = [](StringVariable value) { return GenericVariable{std::move(value)}; };
  const auto whole = [](Int64Variable value) { return GenericVariable{value}; };
  // The empty ones still carry a kind, which fixes the trait's type before there is a value.
  const GenericVariable noDate{DateTimeVariable()}, noText = text({}), zero = whole(0), noAmount{Float64Variable(0)};
  const auto system = NativeController::Platform(device);

  make("$General", {"InstalledAt"}, noDate);
  tell("ID", text(around.id));
  tell("Platform", text(GetPlatformStringIdentifier(device.platform)));
  tell("Store", text(around.store));
  tell("Locale", text(device.language));
  // Takes two-letter codes: "en" is kept, while "en-US" leaves the trait empty, though Locale
  // still has it in full.
  tell("Language", device.language.size() == 2 ? text(device.language) : noText);
  tell("AppVersion", text(device.version));
  tell("SDKVersion", text(SdkVersionText));
  tell("OSVersion", text(device.operatingSystem));
  tell("Model", text(device.model));
  tell("DeviceMemory", whole(device.memoryMegabytes));
  tell("CpuClock", whole(system->GetProcessorFrequency()));
  tell("CpuCores", whole(device.processorCount));
  // Declared with its kind but without a number, which differs from a version of 0.
  tell("ConfigVersion", whole({}));
  tell("ConnectionType", text(around.connection));
  if (around.screen) {
    const Vec2 pixels = *around.screen;
    // The diagonal in pixels divided by the dots per inch gives inches: 1080 by 1920 is about 2203
    // pixels, and at 440 DPI about 5.0.
    tell("ScreenSize", {Float64Variable(std::hypot(pixels.x, pixels.y) / system->GetDPI())});
    tell("ScreenResWidth", whole(std::lround(pixels.x)));
    tell("ScreenResHeight", whole(std::lround(pixels.y)));
  }
  // Made and not told, so a country or city already stored survives the next update.
  make("$Device", {"Country", "City"}, noText);

  make("$Engagement", {"DaysPlayedLast7Days", "DaysPlayedLast14Days", "DaysPlayedLast30Days"}, zero);
  make("$Engagement", {"SessionsPlayedLast7Days", "SessionsPlayedLast14Days", "SessionsPlayedLast30Days"}, zero);
  make("$Engagement", {"LastActiveAt"}, noDate);
  make("$Engagement", {"SessionsPerDay"}, noAmount);
  make("$Engagement", {"TotalDaysPlayed", "TotalSessionsPlayed"}, zero);
  // These traits are text that holds JSON, hence an empty list and, below, empty objects.
  make("$Engagement", {"PastEvents"}, text("[]"));
  make("$Engagement", {"PastExperiments", "CurrentExperiments"}, text("{}"));

  make("$Payments", {"FirstPaymentDate", "LastPaymentDate"}, noDate);
  make("$Payments", {"FirstPaymentAmount", "LastPaymentAmount", "TotalAmountPaid", "LargestPurchaseAmount"}, noAmount);
  make("$Payments", {"PaymentCount", "PaymentCountToday", "PaymentCountLast7Days", "PaymentCountLast30Days"}, zero);
  make("$Payments", {"PaymentAmountToday", "PaymentAmountLast7Days", "PaymentAmountLast30Days"}, noAmount);
  // No value rather than zero, because 0 days would say that a payment was made today.
  make("$Payments", {"DeviceDaysSinceLastPayment"}, whole({}));
  make("$Payments", {"LastPaymentCurrency"}, noText);

  make("$Profile", {"FacebookConnected", "HasEmail"}, {BoolVariable(false)});
  make("$Profile", {"TotalFriends"}, zero);
  make("$Profile", {"Gender"}, noText);
}

}  // namespace

void UpdateSystemTraits(SdkRuntime& sdk, TraitsController& traits, const std::string& deviceId) {
  Surroundings around{deviceId, GetStoreName(sdk.Settings().Services.Store.GetCurrentStore(sdk.device.platform)),
                      NetworkDetection::GetNetworkType(sdk)};
  // ScreenSize stands for all three screen traits: once it exists, the drawing is not asked and
  // the stored figures stay.
  if (!traits.IsTraitExists("$Device.ScreenSize")) around.screen = sdk.world.Use<Drawing>().ScreenSize();
  DeclareSystemTraits(sdk.device, around, std::bind_front(&TraitsController::Declare, &traits));
}

OrderedMap<std::string, VariableType> SystemTraitKinds() {
  OrderedMap<std::string, VariableType> kinds;
  // The screen is given a value, though a blank one, because its traits would otherwise be missing
  // from the result. The values themselves are thrown away.
  DeclareSystemTraits(Device::Current(), {.screen = Vec2()},
                      [&](const std::string& path, GenericVariable value, auto) { kinds[path] = value.Type(); });
  return kinds;
}

std::string NetworkDetection::GetNetworkType(SdkRuntime& sdk) {
  const Reachability way = sdk.device.reachability();
  // Whatever is neither a carrier nor no connection counts as "WIFI".
  if (way != Reachability::Carrier) return way == Reachability::None ? "NONE" : "WIFI";
  constexpr const char* names[] = {"UNKNOWN", "GPRS",  "EDGE", "UMTS", "CDMA",   "EVDO_0", "EVDO_A", "1xRTT",
                                   "HSDPA",   "HSUPA", "HSPA", "IDEN", "EVDO_B", "LTE",    "EHRPD",  "HSPAP"};
  try {
    AndroidBridge& android = *sdk.device.android;
    const int code = android.Call(android.New("android.telephony.TelephonyManager"), "getNetworkType").Int();
    // Android's number is the index, so 13 gives "LTE". A number beyond the list is sent as it is:
    // 20 gives "20".
    return code >= 0 && code < std::ssize(names) ? names[code] : std::to_string(code);
  } catch (const std::exception&) {
    // A failed call into Android costs just the detail; the caller still gets a text.
    return "UNKNOWN";
  }
}

}  // namespace lumora
