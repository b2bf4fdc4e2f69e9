#pragma once
#include <filesystem>
#include <map>
#include <memory>
#include <span>
#include <stdexcept>

#include "base/json.h"
#include "engine/geometry/math.h"

// The files that people write, and their mistakes.
namespace lumora::art {

// "content/art/things/yard/well.json:3:20: error: ..."
struct ArtError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

struct Source {
  std::filesystem::path file;
  Json document;

  static Source Read(const std::filesystem::path& file);
  static Source Parse(const std::filesystem::path& file, std::string_view text);
  // What goes wrong with a value while `work` runs is told with this file's name.
  template <class Work>
  auto Blame(Work work) const {
    try {
      return work();
    } catch (const JsonError& error) {
      throw ArtError(Place(error));
    }
  }

 private:
  std::string Place(const JsonError& error) const;
};

// The .json files of a folder, in the order of their names; none when there is no such folder.
std::vector<std::filesystem::path> SourcesIn(const std::filesystem::path& folder);

// What all things and people draw on: the palette, and the parts that files of parts define by name.
class Library {
 public:
  explicit Library(Json palette) : palette(std::move(palette)) {}
  void AddParts(Source source);

  struct Part {
    const Source* source;
    const Json* value;
  };
  Part PartNamed(const Json& name) const;
  // The text of a value, with that of all parts and colours that it may mean.
  std::string Spelled(const Json& value) const;

  const Json palette;

 private:
  std::vector<std::unique_ptr<Source>> sources;
  std::map<std::string, Part> parts;
};

// These throw JsonError. `keys` are divided by blanks.
void AllowKeys(const Json& object, std::string_view keys);
std::vector<float> ReadNumbers(const Json& list, size_t count, size_t orCount = 0);
Vec2 ReadVec2(const Json& list);
Vec3 ReadVec3(const Json& list);
float ReadPositive(const Json& number);
size_t ReadChoice(const Json& text, std::span<const std::string_view> choices);
float NumberOr(const Json& object, std::string_view key, float otherwise);
bool FlagOr(const Json& object, std::string_view key, bool otherwise);

Json WriteNumbers(std::initializer_list<float> numbers);  // to four places

}  // namespace lumora::art
