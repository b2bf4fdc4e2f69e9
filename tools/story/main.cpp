// make_story CONTENT OUT
//
// Expands CONTENT/story into scenes and graphs, as its README.md tells.
#include <cstdio>

#include "tools/art/studio.h"
#include "tools/story/maps/map_source.h"
#include "tools/story/story_source.h"

using namespace lumora;

int main(int count, char** arguments) try {
  if (count != 3) return std::fputs("usage: make_story CONTENT OUT\n", stderr), 2;
  const std::filesystem::path content = arguments[1];
  const art::Catalogue catalogue(content);
  const auto expandMap = [&](const std::filesystem::path& file, tale::MadeFiles& made) {
    return tale::ExpandMap(file, catalogue.things, made);
  };
  tale::ExpandStory(content / "story", tale::Stage::Of(content), expandMap).Write(arguments[2]);
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
