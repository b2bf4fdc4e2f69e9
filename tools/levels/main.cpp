// Makes what goes with the levels of the game:
//
//   make_levels --resources FOLDER
//
// writes the resources that all levels share (puzzle/view/level_resources.h).
//
//   make_levels --tutorials FOLDER TUTORIAL.json...
//
// writes their boards and scripts as resources, and their list into its bundle (see tutorial_source.h).
#include <cstdio>
#include <filesystem>
#include <string_view>

#include "base/json_file.h"
#include "puzzle/level/appearance.h"
#include "puzzle/level/document.h"
#include "puzzle/level/match_patterns.h"
#include "puzzle/level/stored_forms.h"
#include "tools/levels/tutorial_source.h"

using namespace lumora;

namespace {

// Turns a failed write into an exception, which main prints and answers with exit code 1, so
// nothing after it goes on as if the file were there.
void Write(const std::filesystem::path& file, const Json& document) {
  if (!WriteFile(file, document.Write())) throw std::runtime_error(file.string() + ": cannot be written");
}

// The content of each resource is JSON too, written to a string first and kept as text under
// "serialized" or "patternSerialized". Whoever reads one therefore parses twice: the file, and
// then the text in it.
void WriteResources(const std::filesystem::path& folder) {
  using namespace puzzle;
  Write(folder / "FeaturesManager.json",
        Json::Object(
            {{"class", "FeaturesManagerAsset"}, {"serialized", WriteCatalogue(FeaturesManager::Default()).Write()}}));
  Write(folder / "AppearanceManagerForEditor.json",
        Json::Object({{"class", "AppearanceManagerForEditor"},
                      {"serialized", WriteAppearance(*DefaultChipGenerationStep()).Write()}}));
  Json patterns = Json::List();
  for (const MatchPattern& pattern : DefaultMatchPatterns())
    patterns.Add(Json::Object({{"patternSerialized", WritePattern(pattern).Write()}}));
  Write(folder / "MatchPatterns.json",
        Json::Object({{"class", "MatchPatternsProvider"}, {"editorPatterns", patterns}}));
}

void WriteTutorials(const std::filesystem::path& folder, const std::vector<std::filesystem::path>& files) {
  // Clears the whole folder first, or the resources of a tutorial that was renamed or taken away
  // would stay in it. So the folder must hold nothing else, and a tutorial that fails later leaves
  // it half filled.
  std::filesystem::remove_all(folder);
  Json list = Json::List();
  for (const std::filesystem::path& file : files) {
    // Looks beside the folder of the tutorial: for content/tutorials/crates.json the clip "crates"
    // is content/tutorials/../clips/crates.clip.
    const auto hasClip = [&](const std::string& clip) {
      return std::filesystem::exists(file.parent_path() / "../clips" / (clip + ".clip"));
    };
    // The constructor plays the demonstration, so a broken tutorial throws here, before its own
    // resources are written.
    const auto tutorial =
        ReadJsonFile(file, [&](const Json& source) { return puzzle::TutorialSource(source, hasClip); });
    // Writes one resource and answers with the name by which the bundle refers to it, without
    // folder and ending: crates.json gives "tutorials/crates_level", written to
    // resources/tutorials/crates_level.json. Two files with the same stem would overwrite each
    // other.
    const auto resource = [&](const std::string& ending, const Json& document) {
      const std::string name = "tutorials/" + file.stem().string() + ending;
      Write(folder / "resources" / (name + ".json"),
            Json::Object({{"class", "TextScriptableObject"}, {"Text", document.Write()}}));
      return name;
    };
    const Json data = Json::Object({{"Title", tutorial.title},
                                    {"Description", tutorial.description},
                                    {"ClipName", "clips/" + tutorial.clip},
                                    {"levelJson", resource("_level", tutorial.levelDocument)},
                                    {"actions", resource("_actions", tutorial.actions)}});
    list.Add(Json::Object({{"LevelNumber", tutorial.level}, {"TutorialData", data}}));
  }
  Write(folder / "bundles/ondrelle_gameplay_tutorial/GameplayTutorials.json",
        Json::Object(
            {{"class", "GamePlayTutorialsConfigInstaller"}, {"Tutorials", Json::Object({{"Tutorials", list}})}}));
}

}  // namespace

int main(int count, char** arguments) {
  try {
    if (count == 3 && arguments[1] == std::string_view("--resources")) return WriteResources(arguments[2]), 0;
    // The list of tutorials may be empty: with a count of 3 both ends of the range are equal, and
    // a bundle without tutorials is written.
    if (count >= 3 && arguments[1] == std::string_view("--tutorials"))
      return WriteTutorials(arguments[2], {arguments + 3, arguments + count}), 0;
    std::fprintf(stderr,
                 "usage: make_levels --resources FOLDER\n       make_levels --tutorials FOLDER TUTORIAL.json...\n");
    return 2;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
  }
  return 1;
}
