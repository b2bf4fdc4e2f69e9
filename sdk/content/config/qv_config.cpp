#include "sdk/content/config/qv_config.h"

#include "sdk/content/config/config_controller.h"
#include "sdk/content/files/binaries_config_operator.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/sdk_state_checker.h"
#include "sdk/economy/store/qv_store.h"

namespace lumora {
namespace {

using Group = QVConfigGroup;

constexpr std::string_view GetConfigData = "get config data";

OnFail AsInitCheckFailure(const OnFail& onFail) {
  return [onFail](std::exception_ptr) {
    if (onFail) onFail(std::make_exception_ptr(SdkNotInitedException("SdkState init check wasn't complete!")));
  };
}

struct ConfigHooks {
  Event<> downloaded, mutationsRecalculated;
  Event<uint32_t> applied;
  ConfigAvailabilityCheck customAvailabilityChecking;
};
ConfigHooks& HooksOfGame() { return SdkRuntime::Required().Use<ConfigHooks>(); }

ConfigController* ConfigAfterInit(std::string_view action, const OnFail& onFail = {}) {
  SdkRuntime* sdk = SdkStateChecker::CheckInitComplete(action, onFail);
  return sdk ? sdk->configController : nullptr;
}

template <class Result, class Reader>
Result AskRoot(Result (Reader::*read)(std::string_view) const, std::string_view path,
               std::string_view action = GetConfigData) {
  const ConfigController* config = ConfigAfterInit(action);
  return config ? (config->GetRootGroup().*read)(path) : Result();
}

// For results that have no zero.
template <class Result>
std::optional<Result> AskRootMaybe(Result (Group::*read)(std::string_view) const, std::string_view path,
                                   std::string_view action = GetConfigData) {
  const ConfigController* config = ConfigAfterInit(action);
  return config ? std::optional((config->GetRootGroup().*read)(path)) : std::nullopt;
}

const Group* RootOrFail(const OnFail& onFail) {
  const ConfigController* config = ConfigAfterInit(GetConfigData, AsInitCheckFailure(onFail));
  return config ? &config->GetRootGroup() : nullptr;
}

template <class Result>
auto AskBinaries(Result (BinariesConfigOperator::*read)(const std::string&), const std::string& location,
                 std::string_view action = GetConfigData) {
  auto* binaries = AfterInit<BinariesConfigOperator>(action);
  return binaries ? (binaries->*read)(location) : Result();
}

BinariesConfigOperator* BinariesOrFail(const OnFail& onFail) {
  return AfterInit<BinariesConfigOperator>(GetConfigData, AsInitCheckFailure(onFail));
}

}  // namespace

void QVConfig::Inject(SdkRuntime& sdk, ConfigController& controller) {
  ConfigHooks& game = sdk.Use<ConfigHooks>();
  const auto applied = [&game](uint32_t version, bool isNew) {
    if (isNew) SafeCallbackAfterInit::Fire(game.applied, version);
  };
  controller.OnConfigApplied.On(applied).Forever();
  controller.OnConfigDownloaded.On([&game] { SafeCallbackAfterInit::Fire(game.downloaded); }).Forever();
}

int64_t QVConfig::ConfigVersion() {
  const auto* config = ConfigAfterInit("get config version");
  return config ? config->Version() : 0;
}

DateTime QVConfig::UpdatedAt() {
  const auto* config = ConfigAfterInit("get config update time");
  return config ? config->Updated() : DateTime();
}

std::optional<QVConfigGroup> QVConfig::GetRootGroup() {
  const auto* config = ConfigAfterInit("get config root node");
  return config ? std::optional(config->GetRootGroup()) : std::nullopt;
}

void QVConfig::DownloadRemoteUpdates() {
  if (auto* config = ConfigAfterInit("force config downloading")) config->DownloadRemoteBundles();
}

bool QVConfig::IsPreparingConfigExists() {
  const auto* config = ConfigAfterInit("get preparing config state");
  return config && config->PreparingConfigDownloaded();
}

bool QVConfig::ApplyLocalUpdates(bool withExperiments) {
  auto* config = ConfigAfterInit("check config updates");
  return config && config->CheckUpdates(withExperiments);
}

bool QVConfig::RecalculateConfigMutations() {
  auto* config = ConfigAfterInit("recalculate config mutations");
  if (!config || !config->RecalculateMutations()) return false;
  SafeCallback::Fire(OnMutationsRecalculated());
  return true;
}

Event<>& QVConfig::OnConfigDownloaded() { return HooksOfGame().downloaded; }
Event<uint32_t>& QVConfig::OnConfigApplied() { return HooksOfGame().applied; }
Event<>& QVConfig::OnMutationsRecalculated() { return HooksOfGame().mutationsRecalculated; }

ConfigAvailabilityCheck QVConfig::CustomAvailabilityChecking() { return HooksOfGame().customAvailabilityChecking; }

void QVConfig::SetCustomAvailabilityChecking(ConfigAvailabilityCheck check) {
  if (SdkStateChecker::CheckNotInit("config availability custom checking"))
    HooksOfGame().customAvailabilityChecking = std::move(check);
}

void QVConfig::AppendAvailabilityCheck(ConfigAvailabilityCheck check) {
  SetCustomAvailabilityChecking([earlier = CustomAvailabilityChecking(), check](const QVPreparingConfig& config) {
    if (earlier) earlier(config);
    return check(config);
  });
}

int32_t QVConfig::GetInt(Path path) { return AskRoot(&Group::GetInt, path); }
int64_t QVConfig::GetLong(Path path) { return AskRoot(&Group::GetLong, path); }
double QVConfig::GetDouble(Path path) { return AskRoot(&Group::GetDouble, path); }
bool QVConfig::GetBool(Path path) { return AskRoot(&Group::GetBool, path); }
std::string QVConfig::GetString(Path path) { return AskRoot(&Group::GetString, path); }
DateTime QVConfig::GetDateTime(Path path) { return AskRoot(&Group::GetDateTime, path); }
QVBinaryInfo QVConfig::GetBinaryInfo(Path path) { return AskRoot(&Group::GetBinaryInfo, path); }
int64_t QVConfig::GetFlowId(Path path) { return AskRoot(&Group::GetFlowId, path); }
Guid QVConfig::GetPackageId(Path path) { return AskRoot(&Group::GetPackageId, path); }
Guid QVConfig::GetItemId(Path path) { return AskRoot(&Group::GetItemId, path); }

std::optional<int32_t> QVConfig::TryGetInt(Path path) { return AskRoot(&Group::TryGetInt, path); }
std::optional<int64_t> QVConfig::TryGetLong(Path path) { return AskRoot(&Group::TryGetLong, path); }
std::optional<double> QVConfig::TryGetDouble(Path path) { return AskRoot(&Group::TryGetDouble, path); }
std::optional<bool> QVConfig::TryGetBool(Path path) { return AskRoot(&Group::TryGetBool, path); }
std::optional<std::string> QVConfig::TryGetString(Path path) { return AskRoot(&Group::TryGetString, path); }
std::optional<DateTime> QVConfig::TryGetDateTime(Path path) { return AskRoot(&Group::TryGetDateTime, path); }
std::optional<QVBinaryInfo> QVConfig::TryGetBinaryInfo(Path path) { return AskRoot(&Group::TryGetBinaryInfo, path); }
std::optional<int64_t> QVConfig::TryGetFlowId(Path path) { return AskRoot(&Group::TryGetFlowId, path); }
std::optional<Guid> QVConfig::TryGetPackageId(Path path) { return AskRoot(&Group::TryGetPackageId, path); }
std::optional<Guid> QVConfig::TryGetItemId(Path path) { return AskRoot(&Group::TryGetItemId, path); }

std::optional<QVConfigGroup> QVConfig::GetNode(Path path) { return AskRootMaybe(&Group::GetNode, path); }
std::optional<QVConfigGroup> QVConfig::TryGetNode(Path path) { return AskRoot(&Group::TryGetNode, path); }
std::shared_ptr<QVConfigVariable> QVConfig::GetVariable(Path path) { return AskRoot(&Group::GetVariable, path); }
std::shared_ptr<QVConfigVariable> QVConfig::TryGetVariable(Path path) { return AskRoot(&Group::TryGetVariable, path); }
std::optional<FormulaEvaluator> QVConfig::GetFormulaEvaluator(Path path) {
  return AskRootMaybe(&Group::GetFormulaEvaluator, path, "get formula");
}
std::optional<FormulaEvaluator> QVConfig::TryGetFormulaEvaluator(Path path) {
  return AskRoot(&Group::TryGetFormulaEvaluator, path, "get formula");
}
std::shared_ptr<QVFlow> QVConfig::GetFlow(Path path) { return AskRoot(&Group::GetFlow, path); }
std::shared_ptr<QVFlow> QVConfig::TryGetFlow(Path path) { return AskRoot(&Group::TryGetFlow, path); }
std::shared_ptr<const QVInventoryItem> QVConfig::GetItem(Path path) { return AskRoot(&Group::GetItem, path); }
std::shared_ptr<const QVInventoryItem> QVConfig::TryGetItem(Path path) { return AskRoot(&Group::TryGetItem, path); }
QVPackage QVConfig::GetPackage(Path path) { return AskRoot(&Group::GetPackage, path); }
std::optional<QVPackage> QVConfig::TryGetPackage(Path path) { return AskRoot(&Group::TryGetPackage, path); }

bool QVConfig::DeleteBinary(Path path) { return AskRoot(&Group::DeleteBinary, path, "delete binary"); }
std::optional<QVBinaryStatus> QVConfig::GetBinaryAvailability(Path path) {
  return AskRootMaybe(&Group::GetBinaryAvailability, path, "get binary availability");
}
std::optional<QVBinaryStatus> QVConfig::TryGetBinaryAvailability(Path path) {
  return AskRoot(&Group::TryGetBinaryAvailability, path, "get binary availability");
}
std::string QVConfig::GetBinarySync(Path path) { return AskRoot(&Group::GetBinarySync, path); }
std::string QVConfig::GetBinaryAsStringSync(Path path) { return AskRoot(&Group::GetBinaryAsStringSync, path); }
Json QVConfig::GetBinaryAsJsonSync(Path path) { return AskRoot(&Group::GetBinaryAsJsonSync, path); }
std::shared_ptr<AssetBundle> QVConfig::GetAssetBundleSync(Path path) {
  return AskRoot(&Group::GetAssetBundleSync, path);
}
std::optional<std::string> QVConfig::TryGetBinaryFileSync(Path path) { return AskRoot(&Group::TryGetBinarySync, path); }
std::optional<std::string> QVConfig::TryGetBinaryAsStringSync(Path path) {
  return AskRoot(&Group::TryGetBinaryAsStringSync, path);
}
std::optional<Json> QVConfig::TryGetBinaryAsJsonSync(Path path) {
  return AskRoot(&Group::TryGetBinaryAsJsonSync, path);
}
std::shared_ptr<AssetBundle> QVConfig::TryGetAssetBundleSync(Path path) {
  return AskRoot(&Group::TryGetAssetBundleSync, path);
}

void QVConfig::StartDownloadBinary(Path path, OnBinary onSuccess, OnFail onFail) {
  if (const auto* config = ConfigAfterInit("start download binary"))
    config->GetRootGroup().StartDownloadBinary(path, onSuccess, onFail);
}
void QVConfig::GetBinaryAsync(Path path, OnBinary onSuccess, OnFail onFail) {
  if (const Group* root = RootOrFail(onFail)) root->GetBinaryAsync(path, onSuccess, onFail);
}
void QVConfig::GetBinaryAsStringAsync(Path path, OnBinary onSuccess, OnFail onFail) {
  if (const Group* root = RootOrFail(onFail)) root->GetBinaryAsStringAsync(path, onSuccess, onFail);
}
void QVConfig::GetBinaryAsJsonAsync(Path path, OnBinaryJson onSuccess, OnFail onFail) {
  if (const Group* root = RootOrFail(onFail)) root->GetBinaryAsJsonAsync(path, onSuccess, onFail);
}
void QVConfig::GetAssetBundleAsync(Path path, OnAssetBundle onSuccess, OnFail onFail) {
  if (const Group* root = RootOrFail(onFail)) root->GetAssetBundleAsync(path, onSuccess, onFail);
}

// --- a file by itself

void QVBinaryInfo::StartDownloadBinary(OnBinary onSuccess, OnFail onFail) const {
  auto& binaries = SdkRuntime::Required().Get<BinariesConfigOperator>();
  binaries.StartDownloadBinary(Location, SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail));
}
bool QVBinaryInfo::DeleteBinary() const {
  return AskBinaries(&BinariesConfigOperator::DeleteBinary, Location, "delete binary");
}
QVBinaryStatus QVBinaryInfo::GetBinaryAvailability() const {
  return SdkRuntime::Required().Get<BinariesConfigOperator>().GetBinaryAvailability(Location);
}
std::optional<QVBinaryStatus> QVBinaryInfo::TryGetBinaryAvailability() const {
  return AskBinaries(&BinariesConfigOperator::TryGetBinaryAvailability, Location, "get binary availability");
}

std::string QVBinaryInfo::GetBinarySync() const {
  return AskBinaries(&BinariesConfigOperator::GetBinarySync, Location);
}
std::string QVBinaryInfo::GetBinaryAsStringSync() const {
  return AskBinaries(&BinariesConfigOperator::GetBinaryAsStringSync, Location);
}
Json QVBinaryInfo::GetBinaryAsJsonSync() const {
  return AskBinaries(&BinariesConfigOperator::GetBinaryAsJsonSync, Location);
}
std::shared_ptr<AssetBundle> QVBinaryInfo::GetAssetBundleSync() const {
  return AskBinaries(&BinariesConfigOperator::GetAssetBundleSync, Location);
}

std::optional<std::string> QVBinaryInfo::TryGetBinaryFileSync() const {
  return AskBinaries(&BinariesConfigOperator::TryGetBinarySync, Location);
}
std::optional<std::string> QVBinaryInfo::TryGetBinaryAsStringSync() const {
  return AskBinaries(&BinariesConfigOperator::TryGetBinaryAsStringSync, Location);
}
std::optional<Json> QVBinaryInfo::TryGetBinaryAsJsonSync() const {
  return AskBinaries(&BinariesConfigOperator::TryGetBinaryAsJsonSync, Location);
}
std::shared_ptr<AssetBundle> QVBinaryInfo::TryGetAssetBundleSync() const {
  return AskBinaries(&BinariesConfigOperator::TryGetAssetBundleSync, Location);
}

void QVBinaryInfo::GetBinaryAsync(OnBinary onSuccess, OnFail onFail) const {
  if (auto* binaries = BinariesOrFail(onFail))
    binaries->GetBinaryAsync(Location, SafeCallback::Wrap(onSuccess), onFail);
}
void QVBinaryInfo::GetBinaryAsStringAsync(OnBinary onSuccess, OnFail onFail) const {
  if (auto* binaries = BinariesOrFail(onFail))
    binaries->GetBinaryAsStringAsync(Location, SafeCallback::Wrap(onSuccess), onFail);
}
void QVBinaryInfo::GetBinaryAsJsonAsync(OnBinaryJson onSuccess, OnFail onFail) const {
  if (auto* binaries = BinariesOrFail(onFail))
    binaries->GetBinaryAsJsonAsync(Location, SafeCallback::Wrap(onSuccess), onFail);
}
void QVBinaryInfo::GetAssetBundleAsync(OnAssetBundle onSuccess, OnFail onFail) const {
  if (auto* binaries = BinariesOrFail(onFail))
    binaries->GetAssetBundleAsync(Location, SafeCallback::Wrap(onSuccess), onFail);
}

}  // namespace lumora
