#include "tools/pictures/picture_folder.h"

#include <algorithm>
#include <map>
#include <sstream>

#include "base/files.h"
#include "engine/draw/texture.h"
#include "tools/pictures/palette.h"
#include "tools/pictures/rasterize.h"
#include "tools/pictures/sprite_files.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

struct Picture {
  fs::path file, name;  // the name is the path within its folder, without the ending
  std::string drawing;  // the SVG text with its colours
  fs::path made;        // the PNG, named after what went into it
  float scale = 1;
  std::vector<float> border, pivot;
  std::string pages;  // that it shares with others, if it does
  bool repeats = false;
};

[[noreturn]] void Fail(const fs::path& file, const std::string& reason) {
  throw std::runtime_error(file.string() + ": " + reason);
}

std::string ReadDrawing(const fs::path& file, const Json& palette) try {
  return FillColors(ReadFile(file).value_or(""), palette);
} catch (const std::exception& error) {
  Fail(file, error.what());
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
  SideBySide(work.size(), [&](size_t at) { Rasterize(*work[at]); });
}

// The pages of each folder that shares some with others.
std::map<std::string, std::string> ReadSharing(const fs::path& folder, const Json& pages) {
  std::map<std::string, std::string> sharing;
  for (const auto& [name, folders] : pages.Members())
    for (const Json& shared : folders.Items()) {
      if (!fs::is_directory(folder / shared.Text()))
        shared.Fail("pages.json: there is no folder \"" + shared.Text() + '"');
      sharing[shared.Text()] = name;
    }
  return sharing;
}

std::vector<Picture> FindPictures(const fs::path& folder, const Json& palette, const fs::path& cache,
                                  const std::map<std::string, std::string>& sharing) {
  std::vector<Picture> pictures;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
    const fs::path shapes = fs::path(entry).replace_filename("shapes.svg");
    if (entry.path().extension() != ".svg" || entry.path() == shapes) continue;
    Picture picture{entry.path(), fs::relative(entry.path(), folder).replace_extension()};
    picture.drawing = ReadDrawing(picture.file, palette);
    if (fs::exists(shapes)) picture.drawing.insert(picture.drawing.rfind("</svg>"), ReadDrawing(shapes, palette));
    if (const auto scale = Numbers(picture, "data-scale", 1); !scale.empty()) picture.scale = scale[0];
    picture.border = Numbers(picture, "data-border", 4);
    picture.pivot = Numbers(picture, "data-pivot", 2);
    picture.repeats = !Numbers(picture, "data-repeats", 1).empty();
    if (!picture.repeats && Numbers(picture, "data-alone", 1).empty()) {
      const fs::path own = picture.name.parent_path();
      const auto shared = sharing.find(own);
      picture.pages = (shared == sharing.end() ? own : fs::path(shared->second)) / "pages";
    }
    picture.made = cache / (MarkOf(picture.drawing) + ".png");
    pictures.push_back(std::move(picture));
  }
  std::ranges::sort(pictures, {}, &Picture::name);
  return pictures;
}

}  // namespace

void MakePictures(const fs::path& from, const fs::path& to, const Json& palette, const fs::path& cache,
                  const Json& pages) {
  fs::create_directories(cache);
  const std::vector<Picture> pictures = FindPictures(from, palette, cache, ReadSharing(from, pages));
  RasterizeAll(pictures);

  // When nothing changed since the last time, what was made then still stands.
  std::string state = "4";
  for (const Picture& picture : pictures)
    state += '\n' + picture.name.string() + ' ' + picture.made.filename().string() + ' ' + picture.pages;
  const fs::path stamp = cache / (MarkOf(to.string()) + ".txt");
  if (ReadFile(stamp) == state && fs::exists(to)) return;
  fs::remove_all(to);
  fs::create_directories(to);  // also without pictures, or it would be made again each time

  std::vector<DrawnSprite> sprites;
  for (const Picture& picture : pictures) {
    sprites.push_back({.name = picture.name,
                       .texture = Texture::Decode(ReadFile(picture.made).value_or("")),
                       .pixelsPerUnit = 100 * picture.scale,
                       .pivot = picture.pivot,
                       .border = picture.border,
                       .pages = picture.pages,
                       .repeats = picture.repeats});
    for (float& width : sprites.back().border) width *= picture.scale;
  }
  WriteSprites(to, sprites);
  WriteMade(stamp, state);
}

}  // namespace lumora
