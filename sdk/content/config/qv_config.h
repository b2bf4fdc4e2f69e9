#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/event.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {

class ConfigController;

// The configuration in force, with what experiments, predictions and mutations make of it. Its reads are those of its
// root group. Before the SDK is initialised they log an error and answer nothing, or the zero of their type.
struct QVConfig {
  using Path = std::string_view;

  static int64_t ConfigVersion();
  static DateTime UpdatedAt();
  static std::optional<QVConfigGroup> GetRootGroup();

  // --- news. A download changes nothing until it is applied, here or at the next start.
  static void DownloadRemoteUpdates();
  static bool IsPreparingConfigExists();
  static bool ApplyLocalUpdates(bool withExperiments);  // true when a downloaded configuration came into force
  static bool RecalculateConfigMutations();             // true when other segments are in force now

  static Event<>& OnConfigDownloaded();
  static Event<uint32_t /*version*/>& OnConfigApplied();  // of a download, not of what a start finds in force
  static Event<>& OnMutationsRecalculated();

  // Asked before a downloaded configuration is applied; one that throws counts as a no. To be set before Init.
  static ConfigAvailabilityCheck CustomAvailabilityChecking();
  static void SetCustomAvailabilityChecking(ConfigAvailabilityCheck check);
  // Adds to it: all checks are asked in their order, and the answer of the last one counts.
  static void AppendAvailabilityCheck(ConfigAvailabilityCheck check);

  // --- values, by their full paths
  static int32_t GetInt(Path path);
  static int64_t GetLong(Path path);
  static double GetDouble(Path path);
  static bool GetBool(Path path);
  static std::string GetString(Path path);
  static DateTime GetDateTime(Path path);
  static QVBinaryInfo GetBinaryInfo(Path path);
  static int64_t GetFlowId(Path path);
  static Guid GetPackageId(Path path);
  static Guid GetItemId(Path path);

  static std::optional<int32_t> TryGetInt(Path path);
  static std::optional<int64_t> TryGetLong(Path path);
  static std::optional<double> TryGetDouble(Path path);
  static std::optional<bool> TryGetBool(Path path);
  static std::optional<std::string> TryGetString(Path path);
  static std::optional<DateTime> TryGetDateTime(Path path);
  static std::optional<QVBinaryInfo> TryGetBinaryInfo(Path path);
  static std::optional<int64_t> TryGetFlowId(Path path);
  static std::optional<Guid> TryGetPackageId(Path path);
  static std::optional<Guid> TryGetItemId(Path path);

  // --- nodes, and what ids name
  static std::optional<QVConfigGroup> GetNode(Path path);
  static std::optional<QVConfigGroup> TryGetNode(Path path);
  static std::shared_ptr<QVConfigVariable> GetVariable(Path path);
  static std::shared_ptr<QVConfigVariable> TryGetVariable(Path path);
  static std::optional<FormulaEvaluator> GetFormulaEvaluator(Path path);
  static std::optional<FormulaEvaluator> TryGetFormulaEvaluator(Path path);
  static std::shared_ptr<QVFlow> GetFlow(Path path);
  static std::shared_ptr<QVFlow> TryGetFlow(Path path);
  static std::shared_ptr<const QVInventoryItem> GetItem(Path path);
  static std::shared_ptr<const QVInventoryItem> TryGetItem(Path path);
  static QVPackage GetPackage(Path path);
  static std::optional<QVPackage> TryGetPackage(Path path);

  // --- files
  static bool DeleteBinary(Path path);
  static std::optional<QVBinaryStatus> GetBinaryAvailability(Path path);
  static std::optional<QVBinaryStatus> TryGetBinaryAvailability(Path path);
  static std::string GetBinarySync(Path path);
  static std::string GetBinaryAsStringSync(Path path);
  static Json GetBinaryAsJsonSync(Path path);
  static std::shared_ptr<AssetBundle> GetAssetBundleSync(Path path);
  static std::optional<std::string> TryGetBinaryFileSync(Path path);
  static std::optional<std::string> TryGetBinaryAsStringSync(Path path);
  static std::optional<Json> TryGetBinaryAsJsonSync(Path path);
  static std::shared_ptr<AssetBundle> TryGetAssetBundleSync(Path path);
  static void StartDownloadBinary(Path path, OnBinary onSuccess = {}, OnFail onFail = {});
  static void GetBinaryAsync(Path path, OnBinary onSuccess, OnFail onFail = {});
  static void GetBinaryAsStringAsync(Path path, OnBinary onSuccess, OnFail onFail = {});
  static void GetBinaryAsJsonAsync(Path path, OnBinaryJson onSuccess, OnFail onFail = {});
  static void GetAssetBundleAsync(Path path, OnAssetBundle onSuccess, OnFail onFail = {});

  // For the SDK: from now on the game hears the controller's events.
  static void Inject(SdkRuntime& sdk, ConfigController& controller);
};

}  // namespace lumora
