// make_map CONTENT OUT
//
// Writes what the map of regions and levels reads, made of CONTENT/map.json (map_source.h) for the levels that there
// are.
#include <cstdio>

#include "base/json_file.h"
#include "tools/map/map_source.h"

using namespace lumora;

namespace {

std::set<int> LevelsIn(const std::filesystem::path& folder) {
  std::set<int> levels;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    const std::string name = file.path().stem();
    if (file.path().extension() != ".json") continue;
    // The digits at the end are the number: "level_12" gives "12". For a name of digits alone
    // nothing is found, and npos + 1 wraps to 0, which takes the whole name.
    const std::string number = name.substr(name.find_last_not_of("0123456789") + 1);
    if (number.empty()) throw std::runtime_error(file.path().string() + ": a level's name ends with its number");
    levels.insert(std::stoi(number));
  }
  return levels;
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 3) return std::fputs("usage: make_map CONTENT OUT\n", stderr), 2;
  const std::filesystem::path content = arguments[1], out = arguments[2];
  // The source is read and checked in full before anything is removed, so a mistake in it leaves
  // the earlier output as it was.
  const auto documents = ReadJsonFile(
      content / "map.json", [&](const Json& source) { return MapDocuments(source, LevelsIn(content / "levels")); });
  // The folder is emptied first, or documents that are no longer made would stay among the new
  // ones.
  std::filesystem::remove_all(out);
  for (const auto& [name, document] : documents)
    if (!WriteFile(out / name, document.Write()))
      throw std::runtime_error((out / name).string() + ": cannot be written");
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
