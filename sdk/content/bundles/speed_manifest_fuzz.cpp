// Any bytes, as a manifest or as the archive of one: they are refused, or each file has a place of its own right within
// the folder, and an address within the bundle. speed_manifest_fuzz_corpus has some to begin with.
#include <cstdlib>
#include <filesystem>
#include <set>

#include "sdk/content/bundles/speed_manifest.h"
#include "sdk/core/util/file_utils.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace lumora;
  const std::string bytes(data, data + size);
  SpeedManifest manifest;
  try {
    manifest = SpeedManifest::Read(bytes.starts_with("PK") ? ZipUtils::Decompress(bytes, 1 << 20) : bytes);
  } catch (const std::runtime_error&) {
    return 0;
  }
  std::set<std::string> taken;
  for (const SpeedManifest::File& file : manifest.Files) {
    const auto path = (std::filesystem::path("/folder") / LocationToFileName(file.Location)).lexically_normal();
    if (path.parent_path() != "/folder" || !path.has_filename() || !taken.insert(path.c_str()).second) std::abort();
    for (const ReferencedFile& sent : {ReferencedFile(file), file.Zip.value_or(file)}) {
      const std::string address = UrlInBundle({FileSource::Flow, 7, 1}, sent.Location);
      const bool isPlain = address.find_first_of(std::string("?# \\\r\n\0", 7)) == address.npos;
      if (!isPlain || !std::filesystem::path(address).lexically_normal().string().starts_with("flows/7/1"))
        std::abort();
    }
  }
  return 0;
}
