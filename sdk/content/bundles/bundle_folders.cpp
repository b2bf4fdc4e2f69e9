#include "sdk/content/bundles/bundle_folders.h"

#include <charconv>

#include "sdk/core/sdk_runtime.h"

namespace lumora {

BundleFolders::BundleFolders(const SdkRuntime& sdk, FileSource source) : source(source) {
  const BundlesDataPaths& paths = sdk.paths.Bundles;
  const auto take = [&](Path BundleFolderPath::*kind, const Path& state) {
    preparing = paths.Preparing.*kind;
    current = paths.Current.*kind;
    downloaderState = state;
  };
  switch (source) {
    case FileSource::Config:
      take(&BundleFolderPath::ConfigFolder, paths.ConfigDownloaderState);
      break;
    case FileSource::Experiment:
      take(&BundleFolderPath::ExperimentsFolder, paths.ExperimentsPreparingList);
      break;
    case FileSource::Event:
      take(&BundleFolderPath::EventsFolder, paths.GameEventsPreparingList);
      break;
    case FileSource::Flow:
      take(&BundleFolderPath::FlowsFolder, paths.FlowPreparingList);
  }
}

BundleFolders::Path BundleFolders::Of(const Path& kind, int64_t id) const {
  return source == FileSource::Config ? kind : FolderOfFiles{kind}.In(std::to_string(id));
}

std::optional<int64_t> BundleFolders::IdOf(const Path& folder) {
  const std::string name = folder.filename();
  int64_t id = 0;
  std::from_chars(name.data(), name.data() + name.size(), id);
  return std::to_string(id) == name ? std::optional(id) : std::nullopt;
}

}  // namespace lumora
