// How the settings are written in their document.
#include "engine/objects/value_fields.h"
#include "sdk/core/settings/settings.h"

namespace lumora {

void ServiceEndpoints::Describe(Fields& fields) {
  fields("Signet", Signet);
  fields("Coffer", Coffer);
  fields("Whirlo", Whirlo);
  fields("Chimer", Chimer);
  fields("Ranksmith", Ranksmith);
  fields("Tallyhold", Tallyhold);
  fields("Skirmo", Skirmo);
  fields("DataStorage", DataStorage);
  fields("Augury", Augury);
}

void SecondaryLogonIdInfo::Describe(Fields& fields) {
  fields("Id", Id);
  fields("DeviceIdType", DeviceIdType);
  fields("AliasIdType", AliasIdType);
}

void GeneralApplicationSettings::Describe(Fields& fields) {
  fields("AppIdString", AppIdString);
  fields("PortalAppId", PortalAppId);
  fields("PortalUri", PortalUri);
  fields("EndpointsSandbox", EndpointsSandbox);
  fields("EndpointsLive", EndpointsLive);
  fields("HttpRequestTimeout", HttpRequestTimeout);
  fields("SocketConnectionTimeout", SocketConnectionTimeout);
  fields("SocketRequestTimeout", SocketRequestTimeout);
  fields("Environment", Environment);
  fields("LogonStrategy", LogonStrategy);
  fields("SecondaryLogonId", SecondaryLogonId);
  fields("ProfileSerializerVersion", ProfileSerializerVersion);
  fields("ShowNotDevEnvironmentInEditor", ShowNotDevEnvironmentInEditor);
  fields("AuguryEnabled", AuguryEnabled);
}

void KeySettings::Describe(Fields& fields) {
  fields("CryptographySalt", CryptographySalt);
  fields("CryptographyVector", CryptographyVector);
  fields("HmacKey", HmacKey);
}

void DebugSettings::Describe(Fields& fields) {
  fields("EnableMeasuresInSandbox", EnableMeasuresInSandbox);
  fields("EnableMeasuresInLive", EnableMeasuresInLive);
  fields("AllowMonitoringWithQvLiveDefine", AllowMonitoringWithQvLiveDefine);
  fields("MonitoringProdPasswordHash", MonitoringProdPasswordHash);
  fields("DevMonitoringGesturesSequence", DevMonitoringGesturesSequence);
  fields("ProdMonitoringGesturesSequence", ProdMonitoringGesturesSequence);
}

void StoreSettings::Describe(Fields& fields) {
  fields("AmazonAndroid", AmazonAndroid);
  fields("UseInEditor", UseInEditor);
  fields("FakePaymentsInEditor", FakePaymentsInEditor);
  fields("BundledPackages", BundledPackages);
  fields("BundledPackagesUpdateTime", BundledPackagesUpdateTime);
  fields("IgnoreZeroNumberOfPackages", IgnoreZeroNumberOfPackages);
}

void ServicesSettings::NotificationsSettings::OneSignalSettings::Describe(Fields& fields) {
  fields("SandboxAppId", SandboxAppId);
  fields("LiveAppId", LiveAppId);
}

void ServicesSettings::NotificationsSettings::Describe(Fields& fields) {
  fields("NotificationInFocusDisplay", NotificationInFocusDisplay);
  fields("OneSignal", OneSignal);
}

void ServicesSettings::FacebookSettings::Describe(Fields& fields) {
  fields("AppId", AppId);
  fields("UseAppIdFromFbSettings", UseAppIdFromFbSettings);
}

void ServicesSettings::Describe(Fields& fields) {
  fields("Notifications", Notifications);
  fields("Facebook", Facebook);
  fields("Store", Store);
}

void LogSettings::Describe(Fields& fields) {
  fields("LiveLogs", LiveLogs);
  fields("LiveWarnings", LiveWarnings);
  fields("LiveErrors", LiveErrors);
  fields("SandboxLogs", SandboxLogs);
  fields("SandboxWarnings", SandboxWarnings);
  fields("SandboxErrors", SandboxErrors);
}

void GlobalLogSettings::Describe(Fields& fields) {
  fields("Leaderboards", Leaderboards);
  fields("Notifications", Notifications);
  fields("Analytics", Analytics);
  fields("Bundles", Bundles);
  fields("Store", Store);
  fields("AppFlow", AppFlow);
  fields("LowLevel", LowLevel);
  fields("Facebook", Facebook);
  fields("Tallyhold", Tallyhold);
  fields("Skirmo", Skirmo);
  fields("Flows", Flows);
  fields("Augury", Augury);
  fields("FileDownloader", FileDownloader);
  fields("Transport", Transport);
}

void TraitsSettings::Describe(Fields& fields) {
  fields("Version", Version);
  fields("Traits", Traits);
}

void LeaderboardSettings::Describe(Fields& fields) { fields("BundledLadders", BundledLadders); }

void TelemetrySettings::Describe(Fields& fields) {
  fields("SaveInterval", SaveInterval);
  fields("MaxDurationOfBreakWithinSession", MaxDurationOfBreakWithinSession);
}

void AnalyticsEventTraitData::Describe(Fields& fields) {
  fields("ColumnName", ColumnName);
  fields("TraitName", TraitName);
}

void AnalyticsSettings::SystemEventTraitSerialized::Describe(Fields& fields) {
  fields("EventId", EventId);
  fields("Traits", Traits);
}

void AnalyticsSettings::Describe(Fields& fields) {
  fields("SendSystemEvents", SendSystemEvents);
  fields("SystemEventTraits", SystemEventTraits);
  fields("EventIds", EventIds);
  fields("Version", Version);
}

void InventoryItemsSettings::Describe(Fields& fields) { fields("InventoryItems", InventoryItems); }

void General::Settings::Describe(Fields& fields) {
  fields("General", General);
  fields("Keys", Keys);
  fields("Debug", Debug);
  fields("Bundles", Bundles);
  fields("Flows", Flows);
  fields("Services", Services);
  fields("Log", Log);
  fields("Traits", Traits);
  fields("Ladders", Ladders);
  fields("Telemetry", Telemetry);
  fields("Analytics", Analytics);
  fields("Items", Items);
}

void HashingSettings::Describe(Fields& fields) { fields("HashAlgorithm", HashAlgorithm); }

void ReferenceFile::Describe(Fields& fields) {
  fields("Source", Source);
  fields("Id", Id);
  fields("Version", Version);
}

void BundlesSettings::Space::Describe(Fields& fields) {
  fields("Name", Name);
  fields("Id", Id);
}

void BundlesSettings::DelayedDownloadFile::Describe(Fields& fields) {
  fields("ServerSha256", ServerSha256);
  fields("Location", Location);
}

void BundlesSettings::DelayedDownloadFiles::Describe(Fields& fields) {
  fields("Reference", Reference);
  fields("Files", Files);
}

void BundlesSettings::Describe(Fields& fields) {
  fields("IntervalBetweenDownloads", IntervalBetweenDownloads);
  fields("Hashing", Hashing);
  fields("AllSpaces", AllSpaces);
  fields("DefaultConfigVersion", DefaultConfigVersion);
  fields("GameEventsAutoEnrolling", GameEventsAutoEnrolling);
  fields("LoadRemoteBundles", LoadRemoteBundles);
  fields("MaxNumberOfSimultaneousDownloads", MaxNumberOfSimultaneousDownloads);
  fields("BundledGameEventIds", BundledGameEventIds);
  fields("BundledFiles", BundledFiles);
  fields("DelayedFiles", DelayedFiles);
}

void BundledFlow::Describe(Fields& fields) {
  fields("Id", Id);
  fields("Version", Version);
  fields("Content", Content);
  fields("Sticky", Sticky);
}

void FlowSettings::Describe(Fields& fields) {
  fields("WaitIntervalForDynamicFormula", WaitIntervalForDynamicFormula);
  fields("BundledFlows", BundledFlows);
}

void BinariesPackage::Describe(Fields& fields) { fields("Binaries", Binaries); }

void TextScriptableObject::Describe(Fields& fields) { fields("Text", Text); }

}  // namespace lumora
