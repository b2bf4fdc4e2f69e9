#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "base/event.h"
#include "base/guid.h"
#include "engine/time/routine.h"
#include "sdk/content/files/transfer.h"
#include "sdk/core/base_controller.h"
#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

namespace backend {
class HttpClient;
}

// Fetches from the content store: so many downloads at once, the others in their order. It makes one attempt; retries
// are the caller's. A failed transfer is a DownloadErrorException. What is asked for while the SDK is being built on a
// worker waits until that is over.
class FileDownloader : public BaseController {
 public:
  struct Options {
    std::string storageAddress;
    Guid space{};
    std::string appId;
    int requestTimeout = 30;  // seconds in which nothing moves
    int maxNumberOfSimultaneousDownloads = 5;
    std::string gameVersion, sdkVersion;
  };
  using OnBytes = std::function<void(std::string)>;

  FileDownloader(SdkRuntime& sdk, const Options& options);
  ~FileDownloader() override;

  // Calls back on the main thread, unless the transfer is cancelled before.
  std::shared_ptr<Transfer> Download(DownloadOrder order, OnBytes onSuccess, OnFail onFail);
  void Cancel(const std::shared_ptr<Transfer>& transfer);

  Event<std::exception_ptr> WriteOnDiskFailed;

 private:
  struct Job;
  Routine Enqueue(std::shared_ptr<Job> job);
  void StartWaiting();
  void Send(const std::shared_ptr<Job>& job);
  void End(const std::shared_ptr<Job>& job, int status);
  void Release(const std::shared_ptr<Job>& job);

  const Options options;
  const std::string endpoint;
  std::deque<std::shared_ptr<Job>> waiting, running;
  std::unique_ptr<backend::HttpClient> http;  // its thread starts with the first download
};

}  // namespace lumora
