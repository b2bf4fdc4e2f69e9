#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "base/json.h"
#include "engine/assets/asset.h"
#include "sdk/core/settings/content_settings.h"

// All that is fixed about the SDK when the game is made: content/resources/QVSettings.json.
namespace lumora {

enum class Platform;
struct GenericVariable;

enum class BackendEnvironment { Sandbox, Live };
template <>
inline constexpr std::string_view EnumNames<BackendEnvironment>[] = {"Sandbox", "Live"};
enum class AvailableLogonStrategies { AdvertisingBinding, DeviceBinding, RandomSid, SpecificSecondary, Custom };
template <>
inline constexpr std::string_view EnumNames<AvailableLogonStrategies>[] = {"AdvertisingBinding", "DeviceBinding",
                                                                           "RandomSid", "SpecificSecondary", "Custom"};
enum class DeviceIdType { NONE, AAID, AVID, GAID, ZAID, DID, RUID, CUSTOM };
// clang-format off
enum class AliasIdType { Primary, Facebook, Email, AppleGameCenter, GooglePlay, PlatformIos, PlatformAndroid,
                         PlatformMac, PlatformWindows, PlatformLinux, PlatformWebgl, Test };
// clang-format on
enum class ProfileSerializerVersion { Legacy = 1, Advanced };
template <>
inline constexpr std::string_view EnumNames<ProfileSerializerVersion>[] = {"", "Legacy", "Advanced"};
enum class GestureType { SwipeUp, SwipeDown, SwipeLeft, SwipeRight };
template <>
inline constexpr std::string_view EnumNames<GestureType>[] = {"SwipeUp", "SwipeDown", "SwipeLeft", "SwipeRight"};
enum class NotificationInFocusDisplayOption { None, InAppAlert, Notification };
template <>
inline constexpr std::string_view EnumNames<NotificationInFocusDisplayOption>[] = {"None", "InAppAlert",
                                                                                   "Notification"};
enum class StoreKind { AppStore, GooglePlay, AmazonMarketplace };  // as the backend counts them
template <>
inline constexpr std::string_view EnumNames<StoreKind>[] = {"AppStore", "GooglePlay", "AmazonMarketplace"};

// The address of each host; they end in "/".
struct ServiceEndpoints {
  std::string Signet, Coffer, Whirlo, Chimer, Ranksmith, Tallyhold, Skirmo, DataStorage, Augury;

  static ServiceEndpoints Under(const std::string& server);  // each under its name in lower case
  void Describe(Fields& fields);
};

struct SecondaryLogonIdInfo {
  std::optional<std::string> Id;
  lumora::DeviceIdType DeviceIdType{};
  lumora::AliasIdType AliasIdType{};
  void Describe(Fields& fields);
};

struct GeneralApplicationSettings {
  std::string AppIdString;
  int64_t PortalAppId = 0;
  std::string PortalUri = "https://portal.lumora.example/";
  ServiceEndpoints EndpointsSandbox = ServiceEndpoints::Under("https://sandbox.lumora.example/");  // only kept
  ServiceEndpoints EndpointsLive = ServiceEndpoints::Under("https://live.lumora.example/");
  int HttpRequestTimeout = 30, SocketConnectionTimeout = 30, SocketRequestTimeout = 30;  // seconds
  BackendEnvironment Environment = BackendEnvironment::Sandbox;                          // only kept: it is always live
  AvailableLogonStrategies LogonStrategy = AvailableLogonStrategies::AdvertisingBinding;
  SecondaryLogonIdInfo SecondaryLogonId;
  lumora::ProfileSerializerVersion ProfileSerializerVersion = lumora::ProfileSerializerVersion::Advanced;
  bool ShowNotDevEnvironmentInEditor = true, AuguryEnabled = false;  // the first is only kept
  void Describe(Fields& fields);
};

// Every saved file depends on these: they never change once a version is out.
struct KeySettings {
  std::string CryptographySalt, CryptographyVector;  // 16 letters and digits each
  std::string HmacKey;
  void Describe(Fields& fields);
};

struct DebugSettings {  // EnableMeasures... and DevMonitoringGesturesSequence are only kept
  bool EnableMeasuresInSandbox = true, EnableMeasuresInLive = false, AllowMonitoringWithQvLiveDefine = false;
  std::string MonitoringProdPasswordHash;
  std::vector<GestureType> DevMonitoringGesturesSequence, ProdMonitoringGesturesSequence;
  void Describe(Fields& fields);
};

struct StoreSettings {  // FakePaymentsInEditor is only kept
  bool AmazonAndroid = false, FakePaymentsInEditor = false, IgnoreZeroNumberOfPackages = false;
  StoreKind UseInEditor = StoreKind::AppStore;
  Json BundledPackages;  // a list of the backend's MultiStorePackage
  DateTime BundledPackagesUpdateTime{0, DateTime::Kind::Utc};

  StoreKind GetCurrentStore(Platform platform) const;
  void Describe(Fields& fields);
};

struct ServicesSettings {
  struct NotificationsSettings {
    struct OneSignalSettings {
      Guid SandboxAppId, LiveAppId;  // the first is only kept
      void Describe(Fields& fields);
    } OneSignal;
    NotificationInFocusDisplayOption NotificationInFocusDisplay{};  // only kept
    void Describe(Fields& fields);
  } Notifications;
  struct FacebookSettings {  // only kept
    std::string AppId;
    bool UseAppIdFromFbSettings = true;
    void Describe(Fields& fields);
  } Facebook;
  StoreSettings Store;
  void Describe(Fields& fields);
};

struct LogSettings {
  bool LiveLogs = true, LiveWarnings = true, LiveErrors = true;
  bool SandboxLogs = true, SandboxWarnings = true, SandboxErrors = true;
  void Describe(Fields& fields);
};

struct GlobalLogSettings {
  LogSettings Leaderboards, Notifications, Analytics, Bundles, Store, AppFlow, LowLevel, Facebook, Tallyhold, Skirmo,
      Flows, Augury, FileDownloader{false}, Transport{false};
  void Describe(Fields& fields);
};

struct TraitsSettings {
  int64_t Version = 0;
  Json Traits;  // each declared path with its default, a typed variable

  OrderedMap<std::string, GenericVariable> GetUserTraits() const;
  void Describe(Fields& fields);
};

struct LeaderboardSettings {
  std::vector<Json> BundledLadders;
  void Describe(Fields& fields);
};

struct TelemetrySettings {
  TimeSpan SaveInterval = std::chrono::seconds(30), MaxDurationOfBreakWithinSession = std::chrono::hours(1);
  void Describe(Fields& fields);
};

// Copies a trait into a column of an analytics event.
struct AnalyticsEventTraitData {
  std::string ColumnName, TraitName;
  void Describe(Fields& fields);
};

struct AnalyticsSettings {
  struct SystemEventTraitSerialized {
    int64_t EventId = 0;
    std::vector<AnalyticsEventTraitData> Traits;
    void Describe(Fields& fields);
  };
  bool SendSystemEvents = true;
  std::vector<SystemEventTraitSerialized> SystemEventTraits;
  std::vector<int64_t> EventIds;
  int64_t Version = 0;

  const std::vector<AnalyticsEventTraitData>* TraitsOf(int64_t systemEventId) const;  // null: the SDK chooses
  void Describe(Fields& fields);
};

struct InventoryItemsSettings {
  Json InventoryItems;  // a list of QVInventoryItem
  void Describe(Fields& fields);
};

namespace General {

struct Settings : Asset {
  static constexpr NameOf<Settings> FullName = "General.Settings";

  GeneralApplicationSettings General;
  KeySettings Keys;
  DebugSettings Debug;
  BundlesSettings Bundles;
  FlowSettings Flows;
  ServicesSettings Services;
  GlobalLogSettings Log;
  TraitsSettings Traits;
  LeaderboardSettings Ladders;
  TelemetrySettings Telemetry;
  AnalyticsSettings Analytics;
  InventoryItemsSettings Items;

  Guid AppId() const;  // empty without a text; throws for a text that is no id
  Guid OneSignalAppId() const { return Services.Notifications.OneSignal.LiveAppId; }
  BackendEnvironment Environment() const { return BackendEnvironment::Live; }
  std::string GetBackendPelagonUrl() const;
  // The live ones. One that is no address is logged, and it and those after it stay empty.
  ServiceEndpoints GetEnvironmentEndpoints() const;

  void Describe(Fields& fields) override;
  void Check(const Json& document) override;
};

}  // namespace General

}  // namespace lumora
