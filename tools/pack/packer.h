#pragma once
#include <filesystem>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/json.h"

namespace lumora {

// Names the file and, where it can, the line: "content/bundles/shop/index.json:3:20: error: ...".
struct PackError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Packs content into the files that the game opens: out/resources, the built-in resources, and out/AssetBundles/NAME.
// Each root may hold resources/ and bundles/NAME/; what several roots hold is put together, since some files are
// written by people and others made by the build. Documents may name colours of the palette, a root's palette.json:
// "$honey". Files that would not change are left alone. Throws PackError.
void PackContent(const std::filesystem::path& out, const std::vector<std::filesystem::path>& roots);

// The bytes of one bundle that holds what these folders hold.
std::string PackBundle(const std::vector<std::filesystem::path>& folders, const Json& palette);

}  // namespace lumora
