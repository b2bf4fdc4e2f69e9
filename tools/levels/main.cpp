// Expands levels, written in either form (see level_source.h), into the node of the configuration that holds them:
//
//   make_levels OUT.json LEVEL.json...
//
// Each file becomes a group named after it; the number that ends the name is the level's.
#include <cstdio>
#include <filesystem>

#include "base/files.h"
#include "puzzle/level/document.h"
#include "tools/levels/level_source.h"

using namespace lumora;

namespace {

Json Group(const std::filesystem::path& file) {
  const auto text = ReadFile(file);
  if (!text) throw std::runtime_error(file.string() + ": error: cannot be read");
  try {
    return Json::Object({{"level_type", "Default"},
                         {"reward_id", "level"},
                         {"config", puzzle::WriteLevel(*puzzle::ReadAnyLevel(Json::Parse(*text)))}});
  } catch (const JsonError& error) {
    throw std::runtime_error(file.string() + ':' + std::to_string(error.line) + ':' + std::to_string(error.column) +
                             ": error: " + error.reason);
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) {
    std::fprintf(stderr, "usage: make_levels OUT.json LEVEL.json...\n");
    return 2;
  }
  try {
    Json document = Json::Object({{"class", "StartConfiguration"}});
    Json& levels = document["tree"] = Json::Object();
    for (int i = 2; i < count; ++i) levels[std::filesystem::path(arguments[i]).stem().string()] = Group(arguments[i]);
    if (WriteFile(arguments[1], document.Write())) return 0;
    std::fprintf(stderr, "%s: cannot be written\n", arguments[1]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
  }
  return 1;
}
