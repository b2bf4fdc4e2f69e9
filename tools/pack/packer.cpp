/*
 * Gathers files from several roots by their names in the archive and writes them as zip files, one
 * for the resources and one for each bundle. PackContent() first collects all roots, because a
 * bundle may be spread over them and may depend on a bundle from any of them. Then it writes the
 * bundles, noting their dependencies and sprite atlases as it goes. The resources come last, since
 * they carry the lists of both. Files and bundles are kept in sorted maps, so that the order in an
 * archive does not depend on that of the file system.
 */
#include "tools/pack/packer.h"

#include <map>
#include <set>

#include "base/files.h"
#include "base/json.h"
#include "base/text.h"
#include "base/zip.h"

namespace lumora {
namespace {

using std::filesystem::path;
using Files = std::map<std::string, path>;  // by the name in the archive, which is the order in there

const std::set<std::string> Packed{".png", ".jpg", ".ogg", ".ogv", ".ttf"};  // would not get smaller
const std::set<std::string> Sources{".svg", ".sound", ".md"};                // not for the game
constexpr const char* Index = "index.json";
constexpr const char* Palette = "palette.json";

void Collect(const path& folder, Files& files) {
  // A root need not have each folder; one that is missing adds nothing.
  if (!std::filesystem::is_directory(folder)) return;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    const path& file = entry.path();
    // Under a name that an earlier folder used too, the later file takes its place.
    if (entry.is_regular_file() && !Sources.contains(file.extension()) && !file.filename().string().starts_with('.'))
      files[file.lexically_relative(folder)] = file;
  }
}

[[noreturn]] void Fail(const path& file, const std::string& reason) {
  throw PackError(file.string() + ": error: " + reason);
}

std::string Content(const path& file) {
  auto content = ReadFile(file);
  if (!content) Fail(file, "cannot be read");
  return std::move(*content);
}

// Calls `use` with the document; mistakes that either finds are told with their place.
template <class Use>
auto WithDocument(const path& file, Use use) {
  try {
    const Json document = Json::Parse(Content(file));
    return use(document);
  } catch (const JsonError& error) {
    throw PackError(file.string() + ':' + std::to_string(error.line) + ':' + std::to_string(error.column) +
                    ": error: " + error.reason);
  }
}

// A colour may stand in a document by its name in the palette: "$honey".
std::string WithColors(std::string document, const Json& palette) {
  // Most of the work is spared for documents in which no text begins with a dollar sign.
  if (document.find("\"$") == document.npos) return document;
  // The quotes belong to the search, so "$honey" is not found inside "$honeydew". A name that the
  // palette lacks stays as it stands.
  for (const Json::Member& color : palette.Members())
    document = Replace(document, "\"$" + color.key + '"', '"' + color.value.Text() + '"');
  return document;
}

// What the caller hands over in `packed` comes first in the archive, before the collected files in
// the order of their names.
std::string Pack(const Files& files, const Json& palette, std::vector<ZipFile> packed = {}) {
  for (const auto& [name, file] : files) {
    std::string content = Content(file);
    if (file.extension() == ".json") content = WithColors(std::move(content), palette);
    // The last value asks for compression, which is left out for formats that are compressed
    // already.
    packed.push_back({name, std::move(content), !Packed.contains(file.extension())});
  }
  return WriteZip(packed);
}

void WriteBundle(const path& target, const Files& files, const Json& palette, std::vector<ZipFile> packed = {}) {
  const std::string bytes = Pack(files, palette, std::move(packed));
  // A missing file reads as empty optional, which equals no bytes, so it is written. One with the
  // same bytes is not touched and keeps its time.
  if (ReadFile(target) != bytes && !WriteFile(target, bytes)) Fail(target, "cannot be written");
}

// The names of the bundles that one needs.
Json DependenciesOf(const Files& files, const std::map<std::string, Files>& bundles) {
  // A bundle without an index.json needs no others.
  const auto index = files.find(Index);
  if (index == files.end()) return Json::List();
  return WithDocument(index->second, [&](const Json& document) {
    const Json& names = document.At("dependencies");
    // The names are checked against the bundles of all roots. Failing on the name itself makes
    // WithDocument() tell its line and column in the index.
    for (const Json& name : names.Items())
      if (!bundles.contains(name.Text())) name.Fail("there is no bundle \"" + name.Text() + '"');
    return names;
  });
}

void AddAtlases(const std::string& bundle, const Files& files, Json& atlases) {
  for (const auto& [name, file] : files) {
    if (file.extension() != ".json") continue;
    // What a document is, its "class" tells and not its name, so each one is parsed. A broken
    // document in a bundle therefore stops the packing here, even if it is no atlas.
    const bool isAtlas = WithDocument(file, [](const Json& document) {
      const Json* className = document.IsObject() ? document.Find("class") : nullptr;
      return className && *className == Json("SpriteAtlas");
    });
    if (!isAtlas) continue;
    // The tag is the path within the bundle without its extension: "icons/main.json" becomes
    // "icons/main".
    const std::string tag = path(name).replace_extension();
    atlases.Add(Json::Object({{"AssetBundlePath", bundle}, {"SpriteAtlasTag", tag}}));
  }
}

ZipFile ListFile(const std::string& className, const char* key, Json items) {
  return {className + ".json", Json::Object({{"class", className}, {key, std::move(items)}}).Write(true)};
}

}  // namespace

// Packs just the files: dependencies are not checked and atlases are not listed, as PackContent()
// does.
std::string PackBundle(const std::vector<path>& folders, const Json& palette) {
  Files files;
  for (const path& folder : folders) Collect(folder, files);
  return Pack(files, palette);
}

void PackContent(const path& out, const std::vector<path>& roots) {
  Files resources;
  std::map<std::string, Files> bundles;
  Json palette = Json::Object();
  // The order of the roots matters. A later palette replaces an earlier one whole, and the one
  // that remains colours the documents of all roots.
  for (const path& root : roots) {
    if (std::filesystem::exists(root / Palette))
      palette = WithDocument(root / Palette, [](const Json& document) { return document; });
    Collect(root / "resources", resources);
    if (!std::filesystem::is_directory(root / "bundles")) continue;
    // Naming the bundle creates its entry, so even an empty folder becomes a bundle and others may
    // depend on it.
    for (const auto& bundle : std::filesystem::directory_iterator(root / "bundles"))
      if (bundle.is_directory()) Collect(bundle.path(), bundles[bundle.path().filename()]);
  }

  Json list = Json::List(), atlases = Json::List();
  for (const auto& [name, files] : bundles) {
    list.Add(Json::Object({{"bundlePath", name}, {"dependencies", DependenciesOf(files, bundles)}}));
    AddAtlases(name, files, atlases);
    WriteBundle(out / "AssetBundles" / name, files, palette);
  }
  // The two lists are made from what the loop above found, so this has to follow it.
  WriteBundle(out / "resources", resources, palette,
              {ListFile("AssetBundlesInformation", "AssetBundles", std::move(list)),
               ListFile("AssetBundleSpriteAtlasesInformation", "SpriteAtlasAssetBundles", std::move(atlases))});

  // Bundles that have no folder any more.
  if (!std::filesystem::is_directory(out / "AssetBundles")) return;
  // This comes after all writing, so a mistake in the content ends the packing before any old
  // bundle is removed.
  for (const auto& old : std::filesystem::directory_iterator(out / "AssetBundles"))
    if (!bundles.contains(old.path().filename())) std::filesystem::remove(old.path());
}

}  // namespace lumora
