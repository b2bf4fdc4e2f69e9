// make_pictures CONTENT OUTPUT
//
// Turns the SVG files of the built-in resources and of each bundle into what the game loads: the small ones into pages
// that they share, with a document for each sprite; large ones into a PNG of their own. Everything keeps its path and
// name. Only changed files are drawn again. An SVG file may say on its first element:
//
//   data-border="20 20 20 20"    left, bottom, right, top: what keeps its size when the sprite is stretched
//   data-pivot="0.5 0"           the point that lies on the object's position, as shares of the size
//   data-scale="2"               pixels for each unit of the drawing, for what is shown enlarged
#include <algorithm>
#include <atomic>
#include <cstdio>
#include <deque>
#include <future>
#include <iostream>
#include <map>
#include <sstream>
#include <thread>

#include "base/files.h"
#include "engine/draw/texture.h"
#include "tools/pictures/atlas.h"
#include "tools/pictures/palette.h"
#include "tools/pictures/rasterize.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

struct Picture {
  fs::path file, name;  // the name is the path within its folder, without the ending
  std::string drawing;  // the SVG text with its colours
  fs::path made;        // the PNG, named after what went into it
  float scale = 1;
  std::vector<float> border, pivot;
  std::shared_ptr<Texture> texture;
};

[[noreturn]] void Fail(const fs::path& file, const std::string& reason) {
  throw std::runtime_error(file.string() + ": " + reason);
}

void Write(const fs::path& file, std::string_view content) {
  if (!WriteFile(file, content)) Fail(file, "cannot be written");
}

std::vector<float> Numbers(const Picture& picture, std::string_view attribute, size_t count) {
  const size_t element = picture.drawing.find("<svg"), end = picture.drawing.find('>', element);
  const std::string wanted = " " + std::string(attribute) + "=\"";
  const size_t found = picture.drawing.find(wanted, element);
  if (found == std::string::npos || found > end) return {};
  std::istringstream text(picture.drawing.substr(found + wanted.size(), end - found));
  std::vector<float> numbers(count);
  for (float& number : numbers)
    if (!(text >> number)) Fail(picture.file, std::string(attribute) + " needs " + std::to_string(count) + " numbers");
  return numbers;
}

// FNV-1a: tells files apart, nothing more.
std::string Mark(std::string_view text) {
  uint64_t mark = 0xcbf29ce484222325u;
  for (const char c : text) mark = (mark ^ static_cast<unsigned char>(c)) * 0x100000001b3u;
  char digits[17];
  std::snprintf(digits, sizeof digits, "%016lx", static_cast<unsigned long>(mark));
  return digits;
}

void Rasterize(const Picture& picture) {
  try {
    lumora::Rasterize(picture.drawing, picture.scale, picture.made);
  } catch (const std::runtime_error& error) {
    Fail(picture.file, error.what());
  }
}

void RasterizeAll(const std::vector<Picture>& pictures) {
  std::map<fs::path, const Picture*> missing;  // two files may hold the same drawing
  for (const Picture& picture : pictures)
    if (!fs::exists(picture.made)) missing.emplace(picture.made, &picture);
  std::vector<const Picture*> work;
  for (const auto& [made, picture] : missing) work.push_back(picture);
  std::atomic<size_t> next = 0;
  std::vector<std::future<void>> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency() / 2); ++i)
    workers.push_back(std::async(std::launch::async, [&] {
      for (size_t at; (at = next++) < work.size();) Rasterize(*work[at]);
    }));
  for (std::future<void>& worker : workers) worker.get();
}

std::vector<Picture> FindPictures(const fs::path& folder, const Json& palette, const fs::path& cache) {
  std::vector<Picture> pictures;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
    if (entry.path().extension() != ".svg") continue;
    Picture picture{entry.path(), fs::relative(entry.path(), folder).replace_extension()};
    try {
      picture.drawing = FillColors(ReadFile(picture.file).value_or(""), palette);
    } catch (const std::exception& error) {
      Fail(picture.file, error.what());
    }
    if (const auto scale = Numbers(picture, "data-scale", 1); !scale.empty()) picture.scale = scale[0];
    picture.border = Numbers(picture, "data-border", 4);
    picture.pivot = Numbers(picture, "data-pivot", 2);
    picture.made = cache / (Mark(picture.drawing) + ".png");
    pictures.push_back(std::move(picture));
  }
  std::ranges::sort(pictures, {}, &Picture::name);
  return pictures;
}

// The document of a sprite: a part of a page, or all of its own texture.
void WriteSprite(const Picture& picture, const fs::path& file, const std::string& texture, const Rect& part) {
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
  out.Key("pixelsPerUnit");
  out.Double(100 * picture.scale);
  if (const auto& border = picture.border; !border.empty())
    numbers("border", {border[0] * picture.scale, border[1] * picture.scale, border[2] * picture.scale,
                       border[3] * picture.scale});
  out.EndObject();
  Write(file, text);
}

void MakeFolder(const fs::path& from, const fs::path& to, const Json& palette, const fs::path& cache) {
  std::vector<Picture> pictures = FindPictures(from, palette, cache);
  RasterizeAll(pictures);

  // When nothing changed since the last time, what was made then still stands.
  std::string state = "1";
  for (const Picture& picture : pictures)
    state += '\n' + picture.name.string() + ' ' + picture.made.filename().string();
  const fs::path stamp = cache / (Mark(to.string()) + ".txt");
  if (ReadFile(stamp) == state && fs::exists(to)) return;
  fs::remove_all(to);

  std::vector<Picture*> small;
  std::vector<AtlasSize> sizes;
  for (Picture& picture : pictures) {
    picture.texture = Texture::Decode(ReadFile(picture.made).value_or(""));
    const int width = picture.texture->Width(), height = picture.texture->Height();
    const fs::path place = to / picture.name;
    if (std::max(width, height) > Atlas::LargestPage / 2) {
      const std::string texture = picture.name.generic_string() + "_picture";
      fs::create_directories(place.parent_path());
      fs::copy_file(picture.made, to / (texture + ".png"));
      WriteSprite(picture, fs::path(place) += ".json", texture, {0, 0, float(width), float(height)});
    } else {
      small.push_back(&picture);
      sizes.push_back({width, height});
    }
  }
  const Atlas atlas = Atlas::Pack(sizes);
  std::deque<Texture> pages;
  for (const AtlasSize& page : atlas.pages) pages.emplace_back(page.width, page.height);
  for (size_t i = 0; i < small.size(); ++i) {
    const Texture& texture = *small[i]->texture;
    const AtlasPlace& place = atlas.places[i];
    Texture& page = pages[place.page];
    for (int y = 0; y < texture.Height(); ++y)
      std::ranges::copy(texture.Pixels().subspan(size_t(y) * texture.Width(), texture.Width()),
                        page.Change().begin() + (place.y + y) * page.Width() + place.x);
    WriteSprite(*small[i], (to / small[i]->name) += ".json", "pages/" + std::to_string(place.page),
                {float(place.x), float(place.y), float(texture.Width()), float(texture.Height())});
  }
  for (size_t i = 0; i < pages.size(); ++i) Write(to / "pages" / (std::to_string(i) + ".png"), pages[i].EncodePng());
  Write(stamp, state);
}

void Make(const fs::path& content, const fs::path& output) {
  const Json palette = Json::Parse(ReadFile(content / "palette.json").value_or("{}"));
  const fs::path cache = output / ".drawn";
  fs::create_directories(cache);
  MakeFolder(content / "resources", output / "resources", palette, cache);
  const fs::path bundles = content / "bundles", made = output / "bundles";
  if (fs::exists(made))
    for (const fs::directory_entry& old : fs::directory_iterator(made))
      if (!fs::exists(bundles / old.path().filename())) fs::remove_all(old.path());
  if (!fs::exists(bundles)) return;
  for (const fs::directory_entry& bundle : fs::directory_iterator(bundles))
    if (bundle.is_directory()) MakeFolder(bundle.path(), made / bundle.path().filename(), palette, cache);
}

}  // namespace
}  // namespace lumora

int main(int count, char** arguments) {
  if (count != 3) {
    std::cerr << "make_pictures CONTENT OUTPUT\n";
    return 2;
  }
  try {
    lumora::Make(arguments[1], arguments[2]);
  } catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
  }
}
