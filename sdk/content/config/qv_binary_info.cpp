/*
 * Lets a binary named in the configuration act on its own file by passing its Location to the
 * SDK's BinariesConfigOperator. The record holds no link to the SDK, so each call looks the
 * operator up anew. Most calls go through AfterInit, which may answer null; synchronous reads then
 * give a default value, and asynchronous ones do nothing more.
 */
#include "sdk/content/config/qv_binary_info.h"

#include "sdk/content/config/config_guards.h"
#include "sdk/content/files/binaries_config_operator.h"
#include "sdk/core/sdk_state_checker.h"

namespace lumora {
namespace {

// Takes the operator's method as a member pointer, so one check serves every synchronous call.
// Without an operator the answer is a default Result: false, an empty string, an empty optional or
// a null pointer, depending on the method.
template <class Result>
auto AskBinaries(Result (BinariesConfigOperator::*read)(const std::string&), const std::string& location,
                 std::string_view action = GetConfigData) {
  auto* binaries = AfterInit<BinariesConfigOperator>(action);
  return binaries ? (binaries->*read)(location) : Result();
}

// Hands the caller's onFail to AfterInit for the failed check, so on null callers just return and
// must not report again.
BinariesConfigOperator* BinariesOrFail(const OnFail& onFail) {
  return AfterInit<BinariesConfigOperator>(GetConfigData, AsInitCheckFailure(onFail));
}

}  // namespace

// Asks for the runtime through Required, not through AfterInit, so there is no quiet default here;
// GetBinaryAvailability does the same.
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
// Unlike GetBinaryAvailability it can answer nothing, which is what comes back when there is no
// operator.
std::optional<QVBinaryStatus> QVBinaryInfo::TryGetBinaryAvailability() const {
  return AskBinaries(&BinariesConfigOperator::TryGetBinaryAvailability, Location, "get binary availability");
}

// An empty string may also mean that no operator was there; TryGetBinaryFileSync answers with an
// empty optional in that case.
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

// Reads through TryGetBinarySync and returns the content, not a path, despite the "File" in its
// name.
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

// The operator is looked up before anything is wrapped or started. If there is none, onSuccess is
// never called. The other asynchronous reads follow the same pattern and differ in the type that
// they deliver.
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
