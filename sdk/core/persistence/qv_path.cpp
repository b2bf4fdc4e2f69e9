#include "sdk/core/persistence/qv_path.h"

namespace lumora {

// clang-format off
std::vector<std::filesystem::path> UserDataPaths::All() const {
  return {SaveControllerState, SaveControllerStateBackup, RemotePlayerProfileState, WaitingPlayerProfile, UnansweredUpdates,
          LaddersState, LaddersQueue, DeviceIdData, DeviceIdDataVersion, Telemetry, Traits, SentTraits, PaymentsToSave, Payments,
          UnprocessedPurchase, Credentials, CredentialsVersion, Analytics, AnalyticsVersion, LaterAnalytics,
          ExchangesQueue, TallyholdQueue, TallyholdQueueBackup, UserInventory, StorePackages, Subscriptions, Coupons, Flow, AuguryProblems,
          AuguryProblemStatesList, AuguryLearnQueue, AuguryProblemStatesFolder, MonitoringState,
          UnfinishedSave};
}

std::vector<std::filesystem::path> BundlesDataPaths::All() const {
  return {ConfigDownloaderState, ExperimentsControllerState, GameEventsControllerState, GameEventsControllerStateBackup,
          FlowPreparingList, ExperimentsPreparingList, GameEventsPreparingList, FileStorageState, FileStorageVersion,
          FileStorage, Preparing.Folder, Current.Folder};
}
// clang-format on

QVPath::QVPath(const std::filesystem::path& folder) : PersistentDataPath(folder), User{{folder}}, Bundles{{folder}} {}

}  // namespace lumora
