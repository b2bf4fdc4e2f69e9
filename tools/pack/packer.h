#pragma once
#include <filesystem>
#include <stdexcept>
#include <vector>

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

}  // namespace lumora
