/*
 * Writes the products to disk without repeating work whose input is the same. First the missing
 * paintings are made and kept under the marks of their recipes; then each bundle that differs from
 * its stamp is written anew from what is kept. This order matters, because WriteBundle reads its
 * pictures from the store and paints nothing itself.
 */
#include "tools/art/product.h"

#include "base/files.h"
#include "tools/art/source.h"
#include "tools/pictures/sprite_files.h"

namespace lumora::art {
namespace {

namespace fs = std::filesystem;

// A painting is kept as a line with its origin, and then its PNG.
fs::path KeptAs(const Product::Picture& picture, const fs::path& store) { return store / MarkOf(picture.recipe); }

int PaintMissing(const Products& products, const fs::path& store) {
  std::map<fs::path, const Product::Picture*> all;
  for (const auto& [bundle, product] : products)
    for (const Product::Picture& picture : product.pictures) all.emplace(KeptAs(picture, store), &picture);
  // Erasing tells whether a kept painting is still wanted and also takes it off the list, so that
  // only the missing ones remain. Files with an extension are the stamps of WriteBundle and stay.
  for (const auto& old : fs::directory_iterator(store))
    if (!all.erase(old.path()) && !old.path().has_extension()) fs::remove(old.path());
  const std::vector<std::pair<fs::path, const Product::Picture*>> missing(all.begin(), all.end());
  SideBySide(missing.size(), [&](size_t i) {
    const auto [texture, origin] = missing[i].second->paint();
    WriteMade(missing[i].first, WriteNumbers({origin.x, origin.y}).Write() + '\n' + texture->EncodePng());
  });
  return missing.size();
}

void WriteBundle(const Product& product, const fs::path& folder, const std::string& prefix, const fs::path& store) {
  std::string state = "3" + prefix;  // the number goes up when pictures are written in another way
  for (const Product::Picture& picture : product.pictures) state += picture.name + MarkOf(picture.recipe);
  for (const auto& [name, content] : product.files) state += name + MarkOf(content);
  const fs::path stamp = store / (folder.filename() += ".txt");
  // The stamp can match while the folder is gone, since WriteProducts removes the folder of a
  // dropped product but not its stamp. Below, the stamp goes first and comes back last, so a run
  // that breaks off in between leaves none and the bundle is written again.
  if (ReadFile(stamp) == state && fs::exists(folder)) return;
  fs::remove(stamp);
  fs::remove_all(folder);

  std::vector<DrawnSprite> sprites;
  for (const Product::Picture& picture : product.pictures) {
    const std::string kept = ReadFile(KeptAs(picture, store)).value();
    // Only the first line break divides the two, as the PNG may contain such bytes too.
    const size_t lineEnd = kept.find('\n');
    const Vec2 origin = ReadVec2(Json::Parse(kept.substr(0, lineEnd)));
    DrawnSprite sprite{.name = picture.name,
                       .texture = Texture::Decode(kept.substr(lineEnd + 1)),
                       .pixelsPerUnit = picture.pixelsPerUnit,
                       .pages = picture.pages};
    // From pixels to a share of the size: 32 of 128 across gives 0.25.
    sprite.pivot = {origin.x / sprite.texture->Width(), origin.y / sprite.texture->Height()};
    sprites.push_back(std::move(sprite));
  }
  WriteSprites(folder, sprites, prefix);
  for (const auto& [name, content] : product.files) WriteMade(folder / name, content);
  WriteMade(stamp, state);
}

}  // namespace

int WriteProducts(const Products& products, const fs::path& out) {
  const fs::path store = out / ".painted", bundles = out / "bundles", things = out / "resources" / ThingsFolder;
  for (const fs::path& folder : {store, bundles, things}) fs::create_directories(folder);
  const int painted = PaintMissing(products, store);
  for (const auto& old : fs::directory_iterator(bundles))
    if (!products.contains(old.path().filename())) fs::remove_all(old.path());
  for (const auto& old : fs::directory_iterator(things))
    if (!products.contains(ThingsFolder + old.path().filename().string())) fs::remove_all(old.path());
  for (const auto& [name, product] : products)
    name.starts_with(ThingsFolder) ? WriteBundle(product, out / "resources" / name, name + '/', store)
                                   : WriteBundle(product, bundles / name, "", store);
  return painted;
}

}  // namespace lumora::art
