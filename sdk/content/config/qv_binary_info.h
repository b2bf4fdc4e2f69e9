#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "base/json.h"
#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

class AssetBundle;
class QVBinaryStatus;

using OnBinary = std::function<void(std::string)>;
using OnAssetBundle = std::function<void(std::shared_ptr<AssetBundle>)>;
using OnBinaryJson = std::function<void(const Json&)>;

// A file that a configuration names.
struct QVBinaryInfo {
  uint64_t FileId = 0;
  std::string Name;
  bool DelayedDownload = false;  // fetched only when somebody asks for it
  uint32_t Version = 0;
  std::string Location;  // in the content store; the last part, after a slash, is its version
  std::string Sha256;
};

}  // namespace lumora
