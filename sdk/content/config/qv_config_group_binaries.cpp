// The files that a group names.
#include "sdk/content/config/qv_config_group.h"
#include "sdk/content/files/binaries_config_operator.h"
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
std::string QVConfigGroup::GetBinarySync(std::string_view path) const {
  return Binaries().GetBinarySync(GetBinaryInfo(path).Location);
}
std::string QVConfigGroup::GetBinaryAsStringSync(std::string_view path) const {
  return Binaries().GetBinaryAsStringSync(GetBinaryInfo(path).Location);
}
Json QVConfigGroup::GetBinaryAsJsonSync(std::string_view path) const {
  return Binaries().GetBinaryAsJsonSync(GetBinaryInfo(path).Location);
}
std::shared_ptr<AssetBundle> QVConfigGroup::GetAssetBundleSync(std::string_view path) const {
  return Binaries().GetAssetBundleSync(GetBinaryInfo(path).Location);
}

std::optional<QVBinaryStatus> QVConfigGroup::TryGetBinaryAvailability(std::string_view path) const {
  const auto location = TryLocate(path);
  return location ? Binaries().TryGetBinaryAvailability(*location) : std::nullopt;
}
std::optional<std::string> QVConfigGroup::TryGetBinarySync(std::string_view path) const {
  const auto location = TryLocate(path);
  return location ? Binaries().TryGetBinarySync(*location) : std::nullopt;
}
std::optional<std::string> QVConfigGroup::TryGetBinaryAsStringSync(std::string_view path) const {
  const auto location = TryLocate(path);
  return location ? Binaries().TryGetBinaryAsStringSync(*location) : std::nullopt;
}
std::optional<Json> QVConfigGroup::TryGetBinaryAsJsonSync(std::string_view path) const {
  const auto location = TryLocate(path);
  return location ? Binaries().TryGetBinaryAsJsonSync(*location) : std::nullopt;
}
std::shared_ptr<AssetBundle> QVConfigGroup::TryGetAssetBundleSync(std::string_view path) const {
  const auto location = TryLocate(path);
  return location ? Binaries().TryGetAssetBundleSync(*location) : nullptr;
}

void QVConfigGroup::GetBinaryAsync(std::string_view path, OnBinary onSuccess, OnFail onFail) const {
  if (const auto location = LocateOrFail(path, onFail)) Binaries().GetBinaryAsync(*location, onSuccess, onFail);
}
void QVConfigGroup::GetBinaryAsStringAsync(std::string_view path, OnBinary onSuccess, OnFail onFail) const {
  if (const auto location = LocateOrFail(path, onFail)) Binaries().GetBinaryAsStringAsync(*location, onSuccess, onFail);
}
void QVConfigGroup::GetBinaryAsJsonAsync(std::string_view path, OnBinaryJson onSuccess, OnFail onFail) const {
  if (const auto location = LocateOrFail(path, onFail)) Binaries().GetBinaryAsJsonAsync(*location, onSuccess, onFail);
}
void QVConfigGroup::GetAssetBundleAsync(std::string_view path, OnAssetBundle onSuccess, OnFail onFail) const {
  if (const auto location = LocateOrFail(path, onFail)) Binaries().GetAssetBundleAsync(*location, onSuccess, onFail);
}

}  // namespace lumora
