#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "base/json.h"
#include "sdk/content/files/qv_binary_status.h"
#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

class AssetBundle;

using OnBinary = std::function<void(std::string)>;
using OnAssetBundle = std::function<void(std::shared_ptr<AssetBundle>)>;
using OnBinaryJson = std::function<void(const Json&)>;

// A file that a configuration names.
struct QVBinaryInfo {
  uint64_t FileId = 0;
  std::string Name;
  bool DelayedDownload = false;  // fetched only when somebody asks for it
  uint32_t Version = 0;
  std::string Location;  // in the content store; the last part, after a slash, is its version
  std::string Sha256;

  // --- its content, through the current SDK. The Get forms throw the exceptions of file_exceptions.h; the Try forms
  // answer nothing instead, as all do before the SDK is initialised. Only the asynchronous ones download.
  void StartDownloadBinary(OnBinary onSuccess = {}, OnFail onFail = {}) const;
  bool DeleteBinary() const;
  QVBinaryStatus GetBinaryAvailability() const;
  std::optional<QVBinaryStatus> TryGetBinaryAvailability() const;
  std::string GetBinarySync() const;
  std::string GetBinaryAsStringSync() const;
  Json GetBinaryAsJsonSync() const;
  std::shared_ptr<AssetBundle> GetAssetBundleSync() const;
  std::optional<std::string> TryGetBinaryFileSync() const;
  std::optional<std::string> TryGetBinaryAsStringSync() const;
  std::optional<Json> TryGetBinaryAsJsonSync() const;
  std::shared_ptr<AssetBundle> TryGetAssetBundleSync() const;
  void GetBinaryAsync(OnBinary onSuccess, OnFail onFail = {}) const;
  void GetBinaryAsStringAsync(OnBinary onSuccess, OnFail onFail = {}) const;
  void GetBinaryAsJsonAsync(OnBinaryJson onSuccess, OnFail onFail = {}) const;
  void GetAssetBundleAsync(OnAssetBundle onSuccess, OnFail onFail = {}) const;
};

}  // namespace lumora
