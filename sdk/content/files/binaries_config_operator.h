#pragma once
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "sdk/content/files/qv_binary_status.h"
#include "sdk/core/base_controller.h"
#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

class AssetBundle;
class FileStorageController;
class Json;

// Makes a Try form of a Get form.
template <class Read>
auto NothingOnFailure(const Read& read) -> decltype(read()) {
  try {
    return read();
  } catch (const std::exception&) {
    return {};
  }
}

// The files of configurations and game events, by their location, in each form in which the game reads them. The Get
// forms throw the exceptions of file_exceptions.h, the Try forms answer with nothing instead; a file that they find
// damaged is fetched again, and QVFiles tells when it is there. Callbacks may be empty.
class BinariesConfigOperator : public BaseController {
 public:
  using OnBytes = std::function<void(std::string)>;

  BinariesConfigOperator(SdkRuntime& sdk, FileStorageController& files) : BaseController(sdk), files(files) {}

  void StartDownloadBinary(const std::string& location, OnBytes onSuccess, OnFail onFail);
  bool DeleteBinary(const std::string& location);
  QVBinaryStatus GetBinaryAvailability(const std::string& location);
  std::optional<QVBinaryStatus> TryGetBinaryAvailability(const std::string& location);

  std::string GetBinarySync(const std::string& location);
  std::string GetBinaryAsStringSync(const std::string& location);  // U+FFFD takes the place of what is not UTF-8
  Json GetBinaryAsJsonSync(const std::string& location);
  std::shared_ptr<AssetBundle> GetAssetBundleSync(const std::string& location);

  std::optional<std::string> TryGetBinarySync(const std::string& location);
  std::optional<std::string> TryGetBinaryAsStringSync(const std::string& location);
  std::optional<Json> TryGetBinaryAsJsonSync(const std::string& location);
  std::shared_ptr<AssetBundle> TryGetAssetBundleSync(const std::string& location);

  void GetBinaryAsync(const std::string& location, OnBytes onSuccess, OnFail onFail);
  void GetBinaryAsStringAsync(const std::string& location, OnBytes onSuccess, OnFail onFail);
  // What `read` throws is a failure like any other: it is the place to turn the document into a type.
  void GetBinaryAsJsonAsync(const std::string& location, std::function<void(const Json&)> read, OnFail onFail);
  void GetAssetBundleAsync(const std::string& location, std::function<void(std::shared_ptr<AssetBundle>)> onSuccess,
                           OnFail onFail);

 private:
  template <class Result>
  Result Read(Result (FileStorageController::*read)(const std::string&), const std::string& location);

  FileStorageController& files;
};

}  // namespace lumora
