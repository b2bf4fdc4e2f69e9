#include "sdk/content/bundles/bundles_downloader_controller.h"

#include <algorithm>
#include <set>

#include "base/log.h"
#include "sdk/content/bundles/bundle_loader.h"
#include "sdk/content/bundles/config_downloader_controller.h"
#include "sdk/content/bundles/promoted_list_loader.h"
#include "sdk/content/bundles/speed_manifest.h"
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

std::vector<int64_t> BundleListDownloader::PreparingIds() const {
  std::vector<int64_t> ids = State.DownloadedIds;
  const auto lacksConfig = [this](int64_t id) {
    return ManifestOf(id).ConfigVersion > sdk.Get<ConfigDownloaderController>().NewestVersion();
  };
  std::erase_if(ids, lacksConfig);
  return ids;
}

void BundleListDownloader::AddPreparingIds(const std::vector<int64_t>& ids) {
  for (const int64_t id : ids) {
    if (std::ranges::count(State.DownloadedIds, id)) continue;
    State.DownloadedIds.push_back(id);
    Save();
  }
}

std::vector<int64_t> BundleListDownloader::GetAndClearPreparingIds() {
  const std::vector<int64_t> ids = PreparingIds();
  for (const int64_t id : ids) Forget(id);
  return ids;
}

// One whose manifest is damaged is not applied anyway.
SpeedManifest BundleListDownloader::ManifestOf(int64_t id) const {
  try {
    return SpeedManifest::Read(ReadFile(folders.Preparing(id) / ManifestFileName).value_or(""));
  } catch (const JsonError&) {
    return {};
  }
}

DateTime BundleListDownloader::ListedAt() const { return list->IsEnabled() ? listedAt : sdk.clock.ReliableUtcTime(); }

void BundleListDownloader::Start(Pass given) {
  if (!list->IsEnabled() || pass) return;
  pass = std::move(given);
  const auto listed = std::make_shared<std::vector<Promoted>>();
  const auto onRead = [this, listed] {
    listedAt = sdk.clock.ReliableUtcTime();
    ForgetDemoted(*listed);
    std::optional<std::vector<Promoted>> wanted;
    log::Guarded([&] { wanted = pass->choose(); });
    wanted ? LoadBundles(*wanted) : End(false);
  };
  list->Load({.read = [this, listed](const std::string& text) { *listed = pass->read(text); },
              .onRead = onRead,
              .onNothingPromoted = [this] { listedAt = sdk.clock.ReliableUtcTime(), End(true); },
              .onFail = [this](std::exception_ptr) { listedAt = {}, End(false); }});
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
  std::set<int64_t> ids;
  std::vector<int64_t> waiting;  // fetched again, one would come twice if it is applied meanwhile
  for (const auto [id, version] : wanted) {
    if (!ids.insert(id).second) continue;
    if (std::ranges::count(State.DownloadedIds, id) && ManifestOf(id).Version == version) {
      waiting.push_back(id);
      continue;
    }
    const ReferenceFile bundle{folders.source, id, version};
    loaders.push_back(std::make_unique<BundleLoader>(sdk, files, bundle, folders.Preparing(id)));
    loaders.back()->Start({.onSuccess = [this, bundle] { EndBundle(bundle.Id, true); },
                           .onFail = [this, bundle](std::exception_ptr) { EndBundle(bundle.Id, false); },
                           .onFilesDownloadingStarted = [this, bundle] { Forget(bundle.Id); }});
  }
  pass->itemsToLoadCount = loaders.size();
  for (const int64_t id : waiting) SafeCallback::Call(pass->onItem, id);
  if (loaders.empty()) End(true);
}

void BundleListDownloader::EndBundle(int64_t id, bool isLoaded) {
  pass->hasFailed |= !isLoaded;
  if (isLoaded) {
    AddPreparingIds({id});
    SafeCallback::Call(pass->onItem, id);
  }
  if (--pass->itemsToLoadCount == 0) End(!pass->hasFailed);
}

void BundleListDownloader::Forget(int64_t id) {
  if (std::erase(State.DownloadedIds, id)) Save();
}

void BundleListDownloader::End(bool isComplete) { SafeCallback::Call(std::exchange(pass, {})->onEnd, isComplete); }

}  // namespace lumora
