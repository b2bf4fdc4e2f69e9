#pragma once
#include <vector>

#include "base/date_time.h"
#include "base/event.h"
#include "sdk/core/base_controller.h"

namespace lumora {

// The owner of one kind of live content.
class IBundlesDownloader {
 public:
  virtual ~IBundlesDownloader() = default;
  virtual void DownloadRemoteBundles() = 0;
};

// Has them all look for news, in their order, each time the interval has passed on the reliable clock. Zero: never.
class PeriodicBundlesLoader : public BaseController {
 public:
  PeriodicBundlesLoader(SdkRuntime& sdk, TimeSpan interval, std::vector<IBundlesDownloader*> downloaders);

 private:
  DateTime lastDownloadAt;
  Subscription updating;
};

}  // namespace lumora
