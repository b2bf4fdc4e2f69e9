#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/wire/codec.h"
#include "sdk/content/bundles/bundle_folders.h"
#include "sdk/core/persistence/controller_with_save.h"

namespace lumora {

class BundleLoader;
class FileStorageController;
class PromotedListLoader;
struct SpeedManifest;

struct BundlesDownloaderState {
  std::vector<int64_t> DownloadedIds;
  DateTime UpdatedAt;
  void Describe(Fields& fields);
};

// Downloads the bundles of one promoted list, and remembers which of them wait to be applied. Each names the
// configuration that it was published with, which has its texts, and can be applied once that is here, too, even if the
// game refuses it. Whoever applies them applies the configuration first.
class BundleListDownloader : public ControllerWithSaveRoutine<BundlesDownloaderState> {
 public:
  ~BundleListDownloader() override;

  std::vector<int64_t> PreparingIds() const;  // that can be applied
  // Some may be on its way, or is here and not yet applied.
  bool IsExpectingNews() const { return pass || listedAt == DateTime() || !State.DownloadedIds.empty(); }
  DateTime ListedAt() const;  // when the last pass has read the list: long ago if it could not, now if there is none
  void AddPreparingIds(const std::vector<int64_t>& ids);
  std::vector<int64_t> GetAndClearPreparingIds();

 protected:
  struct Promoted {
    int64_t id;
    uint32_t version;
  };
  struct Pass {
    std::function<std::vector<Promoted>(const std::string& list)> read;  // throws
    std::function<std::vector<Promoted>()> choose;
    std::function<void(int64_t id)> onItem;
    std::function<void(bool)> onEnd;
    size_t itemsToLoadCount = 0;
    bool hasFailed = false;
  };

  BundleListDownloader(SdkRuntime& sdk, FileStorageController& files, FileSource source);
  void Start(Pass pass);

 private:
  void ForgetDemoted(const std::vector<Promoted>& listed);
  void LoadBundles(const std::vector<Promoted>& wanted);
  void EndBundle(int64_t id, bool isLoaded);
  void Forget(int64_t id);                     // that it waits
  SpeedManifest ManifestOf(int64_t id) const;  // while it waits
  void End(bool isComplete);

  FileStorageController& files;
  const BundleFolders folders;
  const std::unique_ptr<PromotedListLoader> list;
  std::vector<std::unique_ptr<BundleLoader>> loaders;
  std::optional<Pass> pass;  // the one that runs
  DateTime listedAt;
};

// The same in terms of the list's records:
//
//   using FlowsDownloaderController = BundlesDownloaderController<FlowsRemote, FlowPromoted>;
//   sdk.Build<FlowsDownloaderController>(files, FileSource::Flow, &FlowsRemote::Flows);
template <class Container, class Item>
class BundlesDownloaderController : public BundleListDownloader {
 public:
  using Items = std::vector<Item>;

  BundlesDownloaderController(SdkRuntime& sdk, FileStorageController& files, FileSource source, Items Container::*items)
      : BundleListDownloader(sdk, files, source), items(items) {}

  // One pass: the filter sees the whole list and answers with what is to be downloaded; `onItem` hears of each bundle
  // that has come, `onEnd` whether all went well (both may be empty). Without a list on the server the filter is not
  // asked. Nothing at all happens while a pass runs, or with remote bundles off.
  void StartDownload(std::function<void(int64_t id)> onItem, std::function<Items(const Items&)> filter,
                     std::function<void(bool)> onEnd) {
    const auto listed = std::make_shared<Items>();
    Start({[=, this](const std::string& text) { return Brief(*listed = backend::FromJson<Container>(text).*items); },
           [=] { return Brief(filter(*listed)); }, std::move(onItem), std::move(onEnd)});
  }

 private:
  static std::vector<Promoted> Brief(const Items& all) {
    std::vector<Promoted> brief;
    for (const Item& item : all) {
      if constexpr (std::is_integral_v<decltype(item.Id)>)
        brief.push_back({item.Id, static_cast<uint32_t>(item.Version)});
      else
        brief.push_back({item.Id.Id, item.Version});
    }
    return brief;
  }

  Items Container::*const items;
};

}  // namespace lumora
