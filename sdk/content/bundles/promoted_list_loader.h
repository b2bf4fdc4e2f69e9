#pragma once
#include <functional>
#include <string>

#include "sdk/core/runtime/deferred_call.h"
#include "sdk/core/runtime/safe_callback.h"
#include "sdk/core/settings/content_settings.h"

namespace lumora {

class FileDownloader;

// Fetches the list that tells what is promoted of one kind: three attempts, 15 and 30 seconds apart.
class PromotedListLoader {
 public:
  struct Callbacks {
    std::function<void(const std::string& text)> read;  // what it throws is the failure
    std::function<void()> onRead, onNothingPromoted;
    OnFail onFail;
  };

  PromotedListLoader(SdkRuntime& sdk, FileDownloader& downloader, FileSource source);

  bool IsEnabled() const;  // not when the settings forbid downloads, or the device has no place for them
  void Load(Callbacks callbacks);

 private:
  void Attempt(int number);
  void Take(const std::string& text);
  void Fail(std::exception_ptr failure);

  SdkRuntime& sdk;
  FileDownloader& downloader;
  const std::string promotedUrl;
  DeferredCall retries;
  Callbacks callbacks;
};

// An error, unless the network or the server was away for a while.
void LogFailedDownload(const std::string& what, const std::exception_ptr& failure);

}  // namespace lumora
