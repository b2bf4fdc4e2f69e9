#pragma once
#include <exception>
#include <optional>
#include <string>
#include <type_traits>

#include "sdk/content/bundles/bundle_folders.h"
#include "sdk/content/files/bundle_persistence_manager.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {

// What was downloaded and waits to be applied; none when it cannot be read. The configuration needs no id.
template <class Read>
auto ReadWaitingDocument(SdkRuntime& sdk, FileSource source, int64_t id, Read read)
    -> std::optional<std::invoke_result_t<Read, const std::string&>> {
  std::string text;
  const auto path = BundleFolders(sdk, source).Preparing(id) / "config.json";
  if (!BundlePersistenceManager(sdk).Load(path, text, sdk.Settings().General.AppIdString)) return {};
  try {
    return read(text);
  } catch (const std::exception&) {
    return {};
  }
}

}  // namespace lumora
