#include "sdk/content/bundles/promoted_list_loader.h"

#include "backend/rpc/transport_exception.h"
#include "sdk/content/files/file_downloader.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/content/files/file_records.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {

PromotedListLoader::PromotedListLoader(SdkRuntime& sdk, FileDownloader& downloader, FileSource source)
    : sdk(sdk),
      downloader(downloader),
      promotedUrl(std::string(UrlWordOf(source)) + "/promoted.json"),
      retries(sdk, false, {15, 30}) {}

bool PromotedListLoader::IsEnabled() const {
  return sdk.Settings().Bundles.LoadRemoteBundles && !sdk.paths.PersistentDataPath.empty();
}

void PromotedListLoader::Load(Callbacks given) {
  callbacks = std::move(given);
  retries.Reset();
  Attempt(1);
}

void PromotedListLoader::Attempt(int number) {
  const auto onFail = [this, number](std::exception_ptr failure) {
    if (DownloadErrorException::IsNotFound(failure)) return std::exchange(callbacks, {}).onNothingPromoted();
    number < 3 ? retries.Call([this, number] { Attempt(number + 1); }) : Fail(failure);
  };
  downloader.Download(
      {.path = promotedUrl, .maxBytes = MaxDocumentBytes}, [this](const std::string& text) { Take(text); }, onFail);
}

void PromotedListLoader::Take(const std::string& text) {
  try {
    callbacks.read(text);
  } catch (const std::exception&) {
    return Fail(std::current_exception());
  }
  std::exchange(callbacks, {}).onRead();
}

void PromotedListLoader::Fail(std::exception_ptr failure) {
  LogFailedDownload(promotedUrl, failure);
  std::exchange(callbacks, {}).onFail(failure);
}

void LogFailedDownload(const std::string& what, const std::exception_ptr& failure) {
  const auto* error = FailureAs<DownloadErrorException>(failure);
  const bool isPassing =
      error && (error->Code.value_or(503) >= 500 || FailureAs<ConnectionBrokenException>(error->InternalException));
  const std::string text = "BundleLoader:: Can't download \"" + what + "\". " + backend::MessageOf(failure);
  isPassing ? QVDebug::Bundles.LogWarning(text) : QVDebug::Bundles.LogError(text);
}

}  // namespace lumora
