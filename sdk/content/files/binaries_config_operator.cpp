#include "sdk/content/files/binaries_config_operator.h"

#include "base/json.h"
#include "base/json_text.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/content/files/file_storage_controller.h"

namespace lumora {

// Whoever is refused goes on without the file; it comes again all the same.
template <class Result>
Result BinariesConfigOperator::Read(Result (FileStorageController::*read)(const std::string&),
                                    const std::string& location) {
  try {
    return (files.*read)(location);
  } catch (const FileStorageException&) {
    files.Restore(location);
    throw;
  }
}

void BinariesConfigOperator::StartDownloadBinary(const std::string& location, OnBytes onSuccess, OnFail onFail) {
  files.StartDownloading(location, std::move(onSuccess), std::move(onFail));
}

bool BinariesConfigOperator::DeleteBinary(const std::string& location) { return files.DeleteFile(location); }

QVBinaryStatus BinariesConfigOperator::GetBinaryAvailability(const std::string& location) {
  const std::optional<QVBinaryStatus> status = files.GetFileAvailability(location);
  return status ? *status : throw FileInfoNotFoundException(location);
}

std::optional<QVBinaryStatus> BinariesConfigOperator::TryGetBinaryAvailability(const std::string& location) {
  return files.GetFileAvailability(location);
}

std::string BinariesConfigOperator::GetBinarySync(const std::string& location) {
  return Read(&FileStorageController::GetBinaryFileSync, location);
}

std::string BinariesConfigOperator::GetBinaryAsStringSync(const std::string& location) {
  return MendUtf8(GetBinarySync(location));
}

Json BinariesConfigOperator::GetBinaryAsJsonSync(const std::string& location) {
  return Json::Parse(GetBinaryAsStringSync(location));
}

std::shared_ptr<AssetBundle> BinariesConfigOperator::GetAssetBundleSync(const std::string& location) {
  return Read(&FileStorageController::GetAssetBundleFileSync, location);
}

std::optional<std::string> BinariesConfigOperator::TryGetBinarySync(const std::string& location) {
  return NothingOnFailure([&] { return std::optional(GetBinarySync(location)); });
}

std::optional<std::string> BinariesConfigOperator::TryGetBinaryAsStringSync(const std::string& location) {
  return NothingOnFailure([&] { return std::optional(GetBinaryAsStringSync(location)); });
}

std::optional<Json> BinariesConfigOperator::TryGetBinaryAsJsonSync(const std::string& location) {
  return NothingOnFailure([&] { return std::optional(GetBinaryAsJsonSync(location)); });
}

std::shared_ptr<AssetBundle> BinariesConfigOperator::TryGetAssetBundleSync(const std::string& location) {
  return NothingOnFailure([&] { return GetAssetBundleSync(location); });
}

void BinariesConfigOperator::GetBinaryAsync(const std::string& location, OnBytes onSuccess, OnFail onFail) {
  files.GetBinaryFileAsync(location, std::move(onSuccess), std::move(onFail));
}

void BinariesConfigOperator::GetBinaryAsStringAsync(const std::string& location, OnBytes onSuccess, OnFail onFail) {
  const auto decode = [onSuccess](const std::string& bytes) { SafeCallback::Call(onSuccess, MendUtf8(bytes)); };
  GetBinaryAsync(location, decode, std::move(onFail));
}

void BinariesConfigOperator::GetBinaryAsJsonAsync(const std::string& location, std::function<void(const Json&)> read,
                                                  OnFail onFail) {
  const auto parse = [read, onFail](const std::string& text) {
    try {
      const Json document = Json::Parse(text);
      if (read) read(document);
    } catch (const std::exception&) {
      SafeCallback::Call(onFail, std::current_exception());
    }
  };
  GetBinaryAsStringAsync(location, parse, onFail);
}

void BinariesConfigOperator::GetAssetBundleAsync(const std::string& location,
                                                 std::function<void(std::shared_ptr<AssetBundle>)> onSuccess,
                                                 OnFail onFail) {
  files.GetAssetBundleFileAsync(location, std::move(onSuccess), std::move(onFail));
}

}  // namespace lumora
