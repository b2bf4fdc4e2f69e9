#include "tools/pictures/sprite_files.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <future>
#include <map>
#include <thread>

#include "base/files.h"
#include "base/json.h"
#include "tools/pictures/atlas.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

constexpr int LargestShared = 512;  // pixels: few larger pictures show at the same time

// The document of a sprite: a part of a page, or all of its own texture.
void WriteSprite(const DrawnSprite& picture, const fs::path& folder, const std::string& texture, const Rect& part,
                 bool isOpaque = false) {
  std::string text;
  JsonWriter out(text, true);
  const auto numbers = [&out](const char* key, std::initializer_list<float> list) {
    out.Key(key);
    out.BeginList();
    for (const float number : list) out.Double(number);
    out.EndList();
  };
  out.BeginObject();
  out.Key("class");
  out.Text("Sprite");
  out.Key("texture");
  out.Text(texture);
  numbers("part", {part.x, part.y, part.width, part.height});
  if (!picture.pivot.empty()) numbers("pivot", {picture.pivot[0], picture.pivot[1]});
  for (const auto& [key, isTrue] : {std::pair("repeats", picture.repeats), std::pair("isOpaque", isOpaque)}) {
    if (!isTrue) continue;
    out.Key(key);
    out.Bool(true);
  }
  out.Key("pixelsPerUnit");
  out.Double(picture.pixelsPerUnit);
  if (const auto& border = picture.border; !border.empty())
    numbers("border", {border[0], border[1], border[2], border[3]});
  out.EndObject();
  WriteMade((folder / picture.name) += ".json", text);
}

}  // namespace

void WriteSprites(const fs::path& folder, std::span<const DrawnSprite> sprites, const std::string& prefix) {
  std::vector<std::pair<std::string, std::shared_ptr<Texture>>> textures;
  std::map<std::string, std::vector<const DrawnSprite*>> sharing;
  for (const DrawnSprite& sprite : sprites) {
    const int width = sprite.texture->Width(), height = sprite.texture->Height();
    if (sprite.pages.empty() || std::max(width, height) > LargestShared) {
      const bool isOpaque = std::ranges::all_of(sprite.texture->Pixels(), [](Pixel pixel) { return pixel.a == 255; });
      textures.emplace_back(sprite.name.generic_string() + "_picture", sprite.texture);
      WriteSprite(sprite, folder, prefix + textures.back().first, {0, 0, float(width), float(height)}, isOpaque);
    } else {
      sharing[sprite.pages].push_back(&sprite);
    }
  }
  for (const auto& [name, together] : sharing) {
    std::vector<AtlasSize> sizes;
    for (const DrawnSprite* sprite : together) sizes.push_back({sprite->texture->Width(), sprite->texture->Height()});
    const Atlas atlas = Atlas::Pack(sizes);
    const size_t first = textures.size();
    for (const AtlasSize& page : atlas.pages)
      textures.emplace_back(name + '/' + std::to_string(textures.size() - first),
                            std::make_shared<Texture>(page.width, page.height));
    for (size_t i = 0; i < together.size(); ++i) {
      const Texture& picture = *together[i]->texture;
      const AtlasPlace& place = atlas.places[i];
      const auto& [pageName, page] = textures[first + place.page];
      for (int y = 0; y < picture.Height(); ++y)
        std::ranges::copy(picture.Pixels().subspan(size_t(y) * picture.Width(), picture.Width()),
                          page->Change().begin() + (place.y + y) * page->Width() + place.x);
      WriteSprite(*together[i], folder, prefix + pageName,
                  {float(place.x), float(place.y), float(picture.Width()), float(picture.Height())});
    }
  }
  SideBySide(textures.size(), [&](size_t i) {
    const auto& [name, texture] = textures[i];
    WriteMade(folder / (name + ".png"), texture->EncodePng());
  });
}

void WriteMade(const fs::path& file, std::string_view content) {
  if (!WriteFile(file, content)) throw std::runtime_error(file.string() + ": cannot be written");
}

// FNV-1a
std::string MarkOf(std::string_view text) {
  uint64_t mark = 0xcbf29ce484222325u;
  for (const char c : text) mark = (mark ^ static_cast<unsigned char>(c)) * 0x100000001b3u;
  char digits[17];
  std::snprintf(digits, sizeof digits, "%016lx", static_cast<unsigned long>(mark));
  return digits;
}

void SideBySide(size_t count, const std::function<void(size_t)>& work) {
  std::atomic<size_t> next = 0;
  std::vector<std::future<void>> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency() / 2); ++i)
    workers.push_back(std::async(std::launch::async, [&] {
      for (size_t at; (at = next++) < count;) work(at);
    }));
  for (std::future<void>& worker : workers) worker.get();
}

}  // namespace lumora
