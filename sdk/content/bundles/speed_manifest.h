#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/date_time.h"
#include "sdk/content/files/file_records.h"

namespace lumora {

// The list of a bundle's files. Each has a location that is safe as the name of a file and in an address, and no two
// would lie in one file.
struct SpeedManifest {
  struct File : ReferencedFile {
    std::optional<ReferencedFile> Zip;  // a packed copy, which travels in its place
  };
  std::vector<File> Files;
  DateTime CreatedAt;
  uint32_t Version = 0;
  uint32_t ConfigVersion = 0;  // of the configuration that it was published with; 0: it needs none

  static SpeedManifest Read(std::string_view text);  // throws JsonError
  std::vector<ReferencedFile> Referenced() const { return {Files.begin(), Files.end()}; }
};

uint32_t ReadVersion(const Json& json);  // throws JsonError

}  // namespace lumora
