// Packs content into the files that the game opens:
//
//   pack OUT ROOT...
//
// Each ROOT may hold resources/, the built-in resources, and bundles/NAME/ for every asset bundle; what several roots
// hold is put together, since some files are written by people and others made by the build. The results are
// OUT/resources and OUT/AssetBundles/NAME. Files that would not change are left alone.
#include <cstdio>
#include <filesystem>
#include <map>
#include <set>

#include "base/files.h"
#include "base/json.h"
#include "base/zip.h"

namespace lumora {
namespace {

using std::filesystem::path;
using Files = std::map<std::string, path>;  // by the name in the archive, which is the order in there

const std::set<std::string> Packed{".png", ".jpg", ".ogg", ".ttf"};    // would not get smaller
const std::set<std::string> Sources{".svg", ".sound", ".md", ".txt"};  // not for the game
constexpr const char* Index = "index.json";

struct Mistake {
  path file;
  std::string reason;  // may begin with the place
};

void Collect(const path& folder, Files& files) {
  if (!std::filesystem::is_directory(folder)) return;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    const path& file = entry.path();
    if (entry.is_regular_file() && !Sources.contains(file.extension()) && !file.filename().string().starts_with('.'))
      files[file.lexically_relative(folder)] = file;
  }
}

std::string Content(const path& file) {
  auto content = ReadFile(file);
  if (!content) throw Mistake{file, "cannot be read"};
  return std::move(*content);
}

Json ReadDocument(const path& file) {
  try {
    return Json::Parse(Content(file));
  } catch (const JsonError& error) {
    throw Mistake{file, error.what()};
  }
}

void WriteBundle(const path& target, const Files& files, const std::vector<ZipFile>& made = {}) {
  std::vector<ZipFile> packed = made;
  for (const auto& [name, file] : files) packed.push_back({name, Content(file), !Packed.contains(file.extension())});
  const std::string bytes = WriteZip(packed);
  if (ReadFile(target) != bytes && !WriteFile(target, bytes)) throw Mistake{target, "cannot be written"};
}

// Names of the bundles that one needs, and of its atlases.
Json Dependencies(const Files& files, const std::map<std::string, Files>& bundles) {
  const auto index = files.find(Index);
  if (index == files.end()) return Json::List();
  try {
    const Json document = ReadDocument(index->second);
    for (const Json& name : document.At("dependencies").Items())
      if (!bundles.contains(name.Text())) name.Fail("there is no bundle \"" + name.Text() + '"');
    return document.At("dependencies");
  } catch (const JsonError& error) {
    throw Mistake{index->second, error.what()};
  }
}

void Pack(const path& out, const std::vector<path>& roots) {
  Files resources;
  std::map<std::string, Files> bundles;
  for (const path& root : roots) {
    Collect(root / "resources", resources);
    if (!std::filesystem::is_directory(root / "bundles")) continue;
    for (const auto& bundle : std::filesystem::directory_iterator(root / "bundles"))
      if (bundle.is_directory()) Collect(bundle.path(), bundles[bundle.path().filename()]);
  }

  Json list = Json::List(), atlases = Json::List();
  for (const auto& [name, files] : bundles) {
    list.Add(Json::Object({{"bundlePath", name}, {"dependencies", Dependencies(files, bundles)}}));
    for (const auto& [inside, file] : files) {
      if (file.extension() != ".json" || inside == Index) continue;
      const Json document = ReadDocument(file);
      const Json* className = document.IsObject() ? document.Find("class") : nullptr;
      if (className && *className == Json("SpriteAtlas"))
        atlases.Add(
            Json::Object({{"AssetBundlePath", name}, {"SpriteAtlasTag", path(inside).replace_extension().string()}}));
    }
    WriteBundle(out / "AssetBundles" / name, files);
  }
  const auto document = [](const char* name, const char* key, Json items) {
    return ZipFile{std::string(name) + ".json", Json::Object({{"class", name}, {key, std::move(items)}}).Write(true)};
  };
  WriteBundle(out / "resources", resources,
              {document("AssetBundlesInformation", "AssetBundles", std::move(list)),
               document("AssetBundleSpriteAtlasesInformation", "SpriteAtlasAssetBundles", std::move(atlases))});

  // Bundles that have no folder any more.
  if (std::filesystem::is_directory(out / "AssetBundles"))
    for (const auto& old : std::filesystem::directory_iterator(out / "AssetBundles"))
      if (!bundles.contains(old.path().filename())) std::filesystem::remove(old.path());
}

}  // namespace
}  // namespace lumora

int main(int count, char** arguments) {
  if (count < 3) {
    std::fprintf(stderr, "usage: pack OUT ROOT...\n");
    return 2;
  }
  try {
    lumora::Pack(arguments[1], {arguments + 2, arguments + count});
    return 0;
  } catch (const lumora::Mistake& mistake) {
    std::fprintf(stderr, "%s: error: %s\n", mistake.file.c_str(), mistake.reason.c_str());
  } catch (const std::exception& error) {
    std::fprintf(stderr, "pack: %s\n", error.what());
  }
  return 1;
}
