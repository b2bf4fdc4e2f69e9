// make_clips MADE RECIPE.clip...
//
// Makes a video of each recipe (see clip_recipe.h) in MADE/clips, the folder where the build keeps what it makes, from
// the built-in pictures in MADE/pictures. Only those are made again whose recipe or pictures have changed.
#include <cstdio>
#include <deque>
#include <future>
#include <map>

#include "base/files.h"
#include "tools/clips/clip_recipe.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

struct MadePictures {
  const fs::path folder;
  std::map<std::string, std::shared_ptr<Texture>> pages;

  std::shared_ptr<Sprite> Find(const std::string& name) {
    const auto text = ReadFile(folder / (name + ".json"));
    if (!text) return nullptr;
    const Json sprite = Json::Parse(*text);
    const std::string& page = sprite.At("texture").Text();
    if (!pages[page]) pages[page] = Texture::Decode(ReadFile(folder / (page + ".png")).value_or(""));
    const std::vector<Json>& part = sprite.At("part").Items();
    return std::make_shared<Sprite>(pages[page],
                                    Rect{part[0].Float(), part[1].Float(), part[2].Float(), part[3].Float()},
                                    Vec2{0.5f, 0.5f}, sprite.At("pixelsPerUnit").Float());
  }
};

std::string BytesOf(const Sprite& picture) {
  std::string bytes = std::to_string(picture.pixelsPerUnit);
  for (int y = 0; y < picture.part.height; ++y) {
    const Pixel& first =
        picture.texture->Pixels()[(int(picture.part.y) + y) * picture.texture->Width() + int(picture.part.x)];
    bytes.append(reinterpret_cast<const char*>(&first), int(picture.part.width) * sizeof(Pixel));
  }
  return bytes;
}

void Film(const ClipRecipe& recipe, const fs::path& file) {
  Texture stage(ClipRecipe::Width, ClipRecipe::Height);
  const auto draw = [&](int frame) { recipe.Draw(frame, stage); };
  if (!WriteFile(file, EncodeVideo(stage, ClipRecipe::Frames, ClipRecipe::FramesPerSecond, draw)))
    throw std::runtime_error(file.string() + ": cannot be written");
}

void Make(const fs::path& made, const std::vector<fs::path>& recipes) {
  constexpr size_t AtOnce = 4;
  const fs::path cache = made / "filmed", output = made / "clips/resources/clips";
  MadePictures pictures{made / "pictures/resources"};
  const std::string program = std::to_string(std::hash<std::string>()(ReadFile(made / "make_clips.code").value_or("")));
  std::deque<std::future<void>> filming;
  std::map<fs::path, fs::path> videos;
  for (const fs::path& file : recipes) {
    const std::string text = ReadFile(file).value_or("");
    std::string ingredients = program + text;
    const auto find = [&](const std::string& name) {
      const auto picture = pictures.Find(name);
      if (picture) ingredients += BytesOf(*picture);
      return picture;
    };
    try {
      const ClipRecipe recipe(text, find);
      const fs::path video = videos[file.stem()] =
          cache / (file.stem().string() + std::to_string(std::hash<std::string>()(ingredients)));
      if (!fs::exists(video)) filming.push_back(std::async(std::launch::async, Film, recipe, video));
    } catch (const JsonError& error) {
      throw std::runtime_error(file.string() + ':' + std::to_string(error.line) + ": error: " + error.reason);
    }
    if (filming.size() < AtOnce) continue;
    filming.front().get();
    filming.pop_front();
  }
  for (std::future<void>& work : filming) work.get();

  fs::remove_all(output);
  fs::create_directories(output);
  for (const auto& [name, video] : videos) fs::copy_file(video, output / (name.string() + ".ogv"));
}

}  // namespace
}  // namespace lumora

int main(int count, char** arguments) {
  if (count < 2) return std::fprintf(stderr, "usage: make_clips MADE RECIPE.clip...\n"), 2;
  try {
    lumora::Make(arguments[1], {arguments + 2, arguments + count});
  } catch (const std::exception& error) {
    return std::fprintf(stderr, "%s\n", error.what()), 1;
  }
}
