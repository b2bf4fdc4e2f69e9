#include "sdk/content/bundles/periodic_bundles_loader.h"

#include "sdk/core/sdk_runtime.h"

namespace lumora {

PeriodicBundlesLoader::PeriodicBundlesLoader(SdkRuntime& sdk, TimeSpan interval,
                                             std::vector<IBundlesDownloader*> downloaders)
    : BaseController(sdk), lastDownloadAt(sdk.clock.ReliableUtcTime()) {
  if (interval == TimeSpan::zero()) return;
  updating = sdk.behaviour.ApplicationUpdate([=, this](float, DateTime now) {
    // In both directions: at the start the clock may have been hours ahead of the server's.
    if (std::chrono::abs(now - lastDownloadAt) <= interval) return;
    lastDownloadAt = now;
    for (IBundlesDownloader* downloader : downloaders) downloader->DownloadRemoteBundles();
  });
}

}  // namespace lumora
