// The files that a group names.
#include "sdk/content/config/config_tree.h"
#include "sdk/content/config/qv_config_group.h"
#include "sdk/content/files/binaries_config_operator.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

BinariesConfigOperator& QVConfigGroup::Binaries() const { return LivingSdk().Get<BinariesConfigOperator>(); }

std::optional<std::string> QVConfigGroup::TryLocate(std::string_view path) const {
  const auto info = Sdk() ? TryGetBinaryInfo(path) : std::nullopt;
  return info ? std::optional(info->Location) : std::nullopt;
}

std::optional<std::string> QVConfigGroup::LocateOrFail(std::string_view path, const OnFail& onFail) const {
  auto location = TryLocate(path);
  if (!location && onFail)
    onFail(std::make_exception_ptr(std::runtime_error("Binary info by path \"" + GetFullPath(path) + "\" is null!")));
  return location;
}

void QVConfigGroup::StartDownloadBinary(std::string_view path, OnBinary onSuccess, OnFail onFail) const {
  if (const auto location = TryLocate(path))
    return Binaries().StartDownloadBinary(*location, SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail));
  const std::runtime_error missing("Can't find binary by path: \"" + GetFullPath(path) + '"');
  SafeCallback::Call(onFail, std::make_exception_ptr(missing));
}

bool QVConfigGroup::DeleteBinary(std::string_view path) const {
  const auto location = TryLocate(path);
  return location && Binaries().DeleteBinary(*location);
}

QVBinaryStatus QVConfigGroup::GetBinaryAvailability(std::string_view path) const {
  return Binaries().GetBinaryAvailability(GetBinaryInfo(path).Location);
}
std::optional<QVBinaryStatus> QVConfigGroup::TryGetBinaryAvailability(std::string_view path) const {
  const auto location = TryLocate(path);
  return location ? Binaries().TryGetBinaryAvailability(*location) : std::nullopt;
}

// --- reading. What is damaged is on its way again; until then the file that the game ships at the same path serves.

template <class Result>
Result QVConfigGroup::Read(Result (BinariesConfigOperator::*read)(const std::string&), std::string_view path) const {
  BinariesConfigOperator& binaries = Binaries();
  const std::string location = GetBinaryInfo(path).Location;
  try {
    return (binaries.*read)(location);
  } catch (const FileStorageException&) {
    const auto standIn = rootTree->TryGetStandIn(GetFullPath(path));
    if (!standIn) throw;
    return (binaries.*read)(*standIn);
  }
}

std::string QVConfigGroup::GetBinarySync(std::string_view path) const {
  return Read(&BinariesConfigOperator::GetBinarySync, path);
}
std::string QVConfigGroup::GetBinaryAsStringSync(std::string_view path) const {
  return Read(&BinariesConfigOperator::GetBinaryAsStringSync, path);
}
Json QVConfigGroup::GetBinaryAsJsonSync(std::string_view path) const {
  return Read(&BinariesConfigOperator::GetBinaryAsJsonSync, path);
}
std::shared_ptr<AssetBundle> QVConfigGroup::GetAssetBundleSync(std::string_view path) const {
  return Read(&BinariesConfigOperator::GetAssetBundleSync, path);
}

std::optional<std::string> QVConfigGroup::TryGetBinarySync(std::string_view path) const {
  return NothingOnFailure([&] { return std::optional(GetBinarySync(path)); });
}
std::optional<std::string> QVConfigGroup::TryGetBinaryAsStringSync(std::string_view path) const {
  return NothingOnFailure([&] { return std::optional(GetBinaryAsStringSync(path)); });
}
std::optional<Json> QVConfigGroup::TryGetBinaryAsJsonSync(std::string_view path) const {
  return NothingOnFailure([&] { return std::optional(GetBinaryAsJsonSync(path)); });
}
std::shared_ptr<AssetBundle> QVConfigGroup::TryGetAssetBundleSync(std::string_view path) const {
  return NothingOnFailure([&] { return GetAssetBundleSync(path); });
}

template <class OnSuccess>
void QVConfigGroup::Read(void (BinariesConfigOperator::*read)(const std::string&, OnSuccess, OnFail),
                         std::string_view path, const OnSuccess& onSuccess, const OnFail& onFail) const {
  const auto location = LocateOrFail(path, onFail);
  if (!location) return;
  BinariesConfigOperator& binaries = Binaries();
  const auto orStandIn = [=, &binaries, tree = rootTree, path = GetFullPath(path)](std::exception_ptr failure) {
    const auto standIn = tree->TryGetStandIn(path);
    standIn ? (binaries.*read)(*standIn, onSuccess, onFail) : SafeCallback::Call(onFail, failure);
  };
  (binaries.*read)(*location, onSuccess, orStandIn);
}

void QVConfigGroup::GetBinaryAsync(std::string_view path, OnBinary onSuccess, OnFail onFail) const {
  Read(&BinariesConfigOperator::GetBinaryAsync, path, onSuccess, onFail);
}
void QVConfigGroup::GetBinaryAsStringAsync(std::string_view path, OnBinary onSuccess, OnFail onFail) const {
  Read(&BinariesConfigOperator::GetBinaryAsStringAsync, path, onSuccess, onFail);
}
void QVConfigGroup::GetBinaryAsJsonAsync(std::string_view path, OnBinaryJson onSuccess, OnFail onFail) const {
  Read(&BinariesConfigOperator::GetBinaryAsJsonAsync, path, onSuccess, onFail);
}
void QVConfigGroup::GetAssetBundleAsync(std::string_view path, OnAssetBundle onSuccess, OnFail onFail) const {
  Read(&BinariesConfigOperator::GetAssetBundleAsync, path, onSuccess, onFail);
}

}  // namespace lumora
