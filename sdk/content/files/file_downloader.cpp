#include "sdk/content/files/file_downloader.h"

#include <algorithm>

#include "backend/rpc/http/http_client.h"
#include "base/text.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {

std::string StoreEndpoint(const FileDownloader::Options& options) {
  const std::string address = options.storageAddress.substr(0, options.storageAddress.find_last_not_of('/') + 1);
  if (address.empty()) return "";
  return address + '/' + options.appId + (options.space.IsEmpty() ? "/" : "/spaces/" + options.space.Text() + '/');
}

}  // namespace

struct FileDownloader::Job {
  std::shared_ptr<Transfer> transfer;
  OnBytes onSuccess;
  OnFail onFail;
  std::shared_ptr<backend::HttpClient::Exchange> exchange{};
};

FileDownloader::FileDownloader(SdkRuntime& sdk, const Options& options)
    : BaseController(sdk), options(options), endpoint(StoreEndpoint(options)) {}

FileDownloader::~FileDownloader() {
  for (const auto& job : running) job->transfer->Abandon();
}

std::shared_ptr<Transfer> FileDownloader::Download(DownloadOrder order, OnBytes onSuccess, OnFail onFail) {
  const auto transfer = std::make_shared<Transfer>(order, endpoint + order.path);
  const auto job = std::make_shared<Job>(Job{transfer, std::move(onSuccess), std::move(onFail)});
  sdk.routiner.StartGlobalRoutine([this, job] { return Enqueue(job); });
  return transfer;
}

void FileDownloader::Cancel(const std::shared_ptr<Transfer>& transfer) {
  transfer->Abandon();
  const auto job = std::ranges::find(running, transfer, &Job::transfer);
  if (job == running.end()) return;
  if ((*job)->exchange) http->Cancel((*job)->exchange);
  Release(std::shared_ptr(*job));
}

Routine FileDownloader::Enqueue(std::shared_ptr<Job> job) {
  if (sdk.downloadDelay) co_await Seconds(sdk.downloadDelay(job->transfer->order.path));
  waiting.push_back(job);
  StartWaiting();
}

void FileDownloader::StartWaiting() {
  while (!waiting.empty() && std::ssize(running) < std::max(options.maxNumberOfSimultaneousDownloads, 1)) {
    const auto job = std::move(waiting.front());
    waiting.pop_front();
    if (job->transfer->IsAbandoned()) continue;
    running.push_back(job);
    Send(job);
  }
  sdk.activeDownloads = running.size();
}

void FileDownloader::Send(const std::shared_ptr<Job>& job) {
  const std::shared_ptr<Transfer> transfer = job->transfer;
  if (endpoint.empty() || sdk.setup.backend == "") {
    transfer->failure = std::make_exception_ptr(std::runtime_error("There is no server."));
    return sdk.dispatcher.Dispatch([this, job] { End(job, 0); });
  }
  backend::HttpRequest request{
      .url = transfer->url,
      .headers = {{"User-Agent", Compose("App-{0} SDK-{1}", {options.gameVersion, options.sdkVersion})},
                  {"Cache-Control", "no-cache, no-store"}},
      .stall = std::chrono::seconds(options.requestTimeout),
      .repeatable = true,
      .onData = std::bind_front(&Transfer::Take, transfer)};
  if (const int64_t from = transfer->Begin(sdk.setup.freeMegabytes(sdk.paths.PersistentDataPath))) request.from = from;

  if (!http) http = std::make_unique<backend::HttpClient>(Unowned(sdk.dispatcher));
  const auto done = [this, weak = std::weak_ptr(job)](const backend::HttpResponse& response) {
    if (const auto job = weak.lock()) job->transfer->mustStartOver ? Send(job) : End(job, response.status);
  };
  job->exchange = http->Send(std::move(request), done, std::bind_front(&Transfer::Finish, transfer));
}

void FileDownloader::End(const std::shared_ptr<Job>& job, int status) {
  Transfer& transfer = *job->transfer;
  if (transfer.IsAbandoned()) return;
  if (status && !FailureAs<ConnectionBrokenException>(transfer.failure)) sdk.connection.HearDownload();
  if (endpoint.empty()) {
    QVDebug::FileLoader.LogError("FileDownloader:: Downloader is not inited. Endpoint value is null or empty");
    SafeCallback::Call(job->onFail, std::make_exception_ptr(DownloaderNotInitedException()));
  } else if (transfer.failure) {
    if (FailureAs<IOException>(transfer.failure)) SafeCallback::Fire(WriteOnDiskFailed, transfer.failure);
    const DownloadErrorException error(transfer.failure, transfer.url, status ? std::optional(status) : std::nullopt);
    if (!transfer.IsAbandoned()) SafeCallback::Call(job->onFail, std::make_exception_ptr(error));
  } else {
    SafeCallback::Call(job->onSuccess, std::move(transfer.bytes));
  }
  Release(job);
}

void FileDownloader::Release(const std::shared_ptr<Job>& job) {
  std::erase(running, job);
  StartWaiting();
}

}  // namespace lumora
