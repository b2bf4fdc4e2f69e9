#pragma once
#include <filesystem>
#include <vector>

// Where the SDK's files lie. All paths are empty on a device that keeps no data.
namespace lumora {

struct FolderOfFiles {
  using Path = std::filesystem::path;
  Path Folder;
  Path In(const Path& name) const { return Folder.empty() ? Path() : Folder / name; }
};

struct UserDataPaths : FolderOfFiles {
  Path SaveControllerState = In("saveControllerState.qv");
  Path SaveControllerStateBackup = In("saveControllerState.qv.backup");
  Path RemotePlayerProfileState = In("remotePlayerProfile.qv"), WaitingPlayerProfile = In("waitingPlayerProfile.qv");
  Path UnansweredUpdates = In("unansweredUpdates.qv");
  Path LaddersState = In("leaderboardsState.qv"), LaddersQueue = In("laddersQueue.qv");
  Path DeviceIdData = In("deviceIdData.qv"), DeviceIdDataVersion = In("deviceIdData.version");
  Path Telemetry = In("telemetry.qv"), Traits = In("context.qv"), SentTraits = In("sentContext.qv");
  Path PaymentsToSave = In("paymentsToSave.qv"), Payments = In("purchaseHistory.qv");
  Path UnprocessedPurchase = In("unprocessedPurchase.qv");
  Path Credentials = In("credentials.qv"), CredentialsVersion = In("credentials.version");
  Path Analytics = In("analytics.qv"), AnalyticsVersion = In("analytics.version"), LaterAnalytics = In("analytics");
  Path ExchangesQueue = In("exchangesQueue.qv"), TallyholdQueue = In("tallyHoldQueue.qv");
  Path TallyholdQueueBackup = In("tallyHoldQueue.qv.backup");
  Path UserInventory = In("userInventory.qv"), StorePackages = In("storePackages.qv");
  Path Subscriptions = In("subscriptions.qv"), Coupons = In("coupons.qv"), Flow = In("flow.qv");
  Path AuguryProblems = In("auguryProblems.qv"), AuguryProblemStatesList = In("auguryProblemStatesList.qv");
  Path AuguryLearnQueue = In("auguryLearnQueue.qv"), AuguryProblemStatesFolder = In("auguryProblemsStates");
  Path MonitoringState = In("monitoringState.qv"), UnfinishedSave = In("unfinishedSave.qv");

  std::vector<Path> All() const;
};

// One tree of downloaded bundles.
struct BundleFolderPath : FolderOfFiles {
  Path ConfigFolder = In("cfg"), ExperimentsFolder = In("experiments"), EventsFolder = In("events");
  Path FlowsFolder = In("flows"), ManifestJson = In("cfg/manifest.json"), ConfigJson = In("cfg/config.json");
};

struct BundlesDataPaths : FolderOfFiles {
  Path Space = In("space.qv"), ConfigDownloaderState = In("confgControllerState.qv");
  Path ExperimentsControllerState = In("experimentsControllerState.qv");
  Path GameEventsControllerState = In("eventsControllerState.qv");
  Path GameEventsControllerStateBackup = In("eventsControllerState.qv.backup");
  Path FlowPreparingList = In("flowPreparing.qv"), ExperimentsPreparingList = In("experimentsPreparing.qv");
  Path GameEventsPreparingList = In("eventsPreparing.qv");
  Path FileStorageState = In("files.qv"), FileStorageVersion = In("files.version"), FileStorage = In("fileStorage");
  Path LegacyBundles = In("bundles");
  BundleFolderPath Preparing{{In("bundleFiles/preparing")}}, Current{{In("bundleFiles/current")}};

  std::vector<Path> All() const;  // but for the space and the legacy bundles
};

struct QVPath {
  explicit QVPath(const std::filesystem::path& folder);
  std::filesystem::path PersistentDataPath;
  UserDataPaths User;
  BundlesDataPaths Bundles;
};

}  // namespace lumora
