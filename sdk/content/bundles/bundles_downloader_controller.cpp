#include "sdk/content/bundles/bundles_downloader_controller.h"

#include <algorithm>
#include <set>

#include "base/log.h"
#include "engine/objects/world.h"
#include "sdk/content/bundles/bundle_loader.h"
#include "sdk/content/bundles/config_downloader_controller.h"
#include "sdk/content/bundles/promoted_list_loader.h"
#include "sdk/content/config/config_controller.h"
#include "sdk/content/files/file_storage_controller.h"

namespace lumora {

void BundlesDownloaderState::Describe(Fields& fields) {
  fields("DownloadedIds", DownloadedIds);
  fields("UpdatedAt", UpdatedAt);
}

BundleListDownloader::BundleListDownloader(SdkRuntime& sdk, FileStorageController& files, FileSource source)
    : ControllerWithSaveRoutine(sdk, {BundleFolders(sdk, source).downloaderState}),
      files(files),
      folders(sdk, source),
      list(std::make_unique<PromotedListLoader>(sdk, files.Downloader, source)) {
  Load();
}

BundleListDownloader::~BundleListDownloader() = default;

void BundleListDownloader::AddPreparingIds(const std::vector<int64_t>& ids) {
  for (const int64_t id : ids) {
    if (std::ranges::count(State.DownloadedIds, id)) continue;
    State.DownloadedIds.push_back(id);
    Save();
  }
}

std::vector<int64_t> BundleListDownloader::GetAndClearPreparingIds() {
  if (!State.DownloadedIds.empty()) Save();
  return std::exchange(State.DownloadedIds, {});
}

void BundleListDownloader::Start(Pass given) {
  if (!list->IsEnabled() || std::exchange(downloadIsProcessing, true)) return;
  pass = std::move(given);
  hasFailed = false;
  const auto listed = std::make_shared<std::vector<Promoted>>();
  const auto onRead = [this, listed] {
    ForgetDemoted(*listed);
    std::optional<std::vector<Promoted>> wanted;
    log::Guarded([&] { wanted = pass.choose(); });
    wanted ? LoadBundles(*wanted) : End(false);
  };
  list->Load({.read = [this, listed](const std::string& text) { *listed = pass.read(text); },
              .onRead = onRead,
              .onNothingPromoted = [this] { End(true); },
              .onFail = [this](std::exception_ptr) { End(false); }});
}

void BundleListDownloader::ForgetDemoted(const std::vector<Promoted>& listed) {
  const auto isDemoted = [&](int64_t id) { return std::ranges::count(listed, id, &Promoted::id) == 0; };
  if (std::erase_if(State.DownloadedIds, isDemoted)) Save();
  const BundlePersistenceManager disk(sdk);
  for (const auto& folder : disk.Entries(folders.preparing))
    if (const auto id = BundleFolders::IdOf(folder); id && isDemoted(*id)) disk.Remove(folder);
}

void BundleListDownloader::LoadBundles(const std::vector<Promoted>& wanted) {
  loaders.clear();
  hasAskedForConfig = false;
  std::set<int64_t> ids;
  for (const auto [id, version] : wanted) {
    if (!ids.insert(id).second) continue;
    const auto isNew = std::make_shared<bool>(!Forget(id));
    const ReferenceFile bundle{folders.source, id, version};
    loaders.push_back(std::make_unique<BundleLoader>(sdk, files, bundle, folders.Preparing(id)));
    const auto onSuccess = [=, this] {
      if (!*isNew) return EndBundle(bundle.Id, true);
      loaded.push_back(bundle.Id);
      sdk.routiner.StartGlobalRoutine([this] { return EndWithConfig(); });
    };
    const auto onStarted = [=, this] {
      *isNew = true;
      Forget(bundle.Id);
    };
    loaders.back()->Start({.onSuccess = onSuccess,
                           .onFail = [this, bundle](std::exception_ptr) { EndBundle(bundle.Id, false); },
                           .onFilesDownloadingStarted = onStarted});
  }
  itemsToLoadCount = loaders.size();
  if (loaders.empty()) End(true);
}

// It is promoted first. So the one that is asked for after the list has all that is listed there needs.
Routine BundleListDownloader::EndWithConfig() {
  constexpr double LongestPause = 5;
  const double& now = sdk.world.clock.now;
  std::optional<ConfigDownloaderController::File> last;
  for (double end = now + LongestPause; sdk.configController && now < end; co_await NextFrame()) {
    const auto file = sdk.Get<ConfigDownloaderController>().FileOnItsWay();
    if (!file && std::exchange(hasAskedForConfig, true)) break;
    if (!file) sdk.configController->DownloadRemoteBundles();
    if (std::exchange(last, file) != file) end = now + LongestPause;
  }
  for (const int64_t id : std::exchange(loaded, {})) EndBundle(id, true);
}

void BundleListDownloader::EndBundle(int64_t id, bool isLoaded) {
  hasFailed |= !isLoaded;
  if (isLoaded) {
    AddPreparingIds({id});
    SaveUnsaved();  // it may be applied at once, and a kill must not leave that half done
    SafeCallback::Call(pass.onItem, id);
  }
  if (--itemsToLoadCount == 0) End(!hasFailed);
}

bool BundleListDownloader::Forget(int64_t id) {
  const bool isKnown = std::erase(State.DownloadedIds, id) > 0;
  if (isKnown) Save();
  return isKnown;
}

void BundleListDownloader::End(bool isComplete) {
  downloadIsProcessing = false;
  hasFailed = !isComplete;
  SafeCallback::Call(std::exchange(pass, {}).onEnd, isComplete);
}

}  // namespace lumora
