// Loads everything that was packed with the game's own classes, and tells every mistake with its file and line:
//
//   check_content CONTENT ROOT
//
// CONTENT is what tools/pack made, ROOT the folder that people write. When all files are right, every profile is
// installed, and the names in the code of its modules are looked for. `live check` looks through the configuration.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <functional>

#include "base/files.h"
#include "base/json_file.h"
#include "base/json_source.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "framework/contracts/signals.h"
#include "framework/module_frame/install_modules.h"
#include "game/checks/item_check.h"
#include "game/checks/map_check.h"
#include "game/checks/popup_check.h"
#include "game/checks/profile_check.h"
#include "game/checks/story_check.h"
#include "game/checks/tutorial_check.h"
#include "game/game.h"
#include "game/profiles.h"
#include "puzzle/pieces/pieces.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/core/settings/settings.h"

using namespace lumora;
using std::filesystem::path;

namespace {

// A document that was made of a source is told by that: tools/story/made_files.h.
int Tell(AssetBundle& bundle, const path& folder, const Json& origins = Json::Object()) {
  // Prints every mistake of one bundle and answers how many were printed.
  std::vector<AssetBundle::Mistake> mistakes = bundle.Check();
  // The graphs around a broken mission only repeat its mistake, with lines of files that nobody wrote.
  const auto isEcho = [](const AssetBundle::Mistake& mistake) { return mistake.reason.starts_with("in \"story/"); };
  // Echoes are dropped only when there is another mistake to tell. If there are none but echoes,
  // they stay, or a broken bundle would count as right.
  if (!std::ranges::all_of(mistakes, isEcho)) std::erase_if(mistakes, isEcho);
  for (const AssetBundle::Mistake& mistake : mistakes) {
    std::string place = (folder / mistake.file).string();
    if (mistake.line > 0) place += ':' + std::to_string(mistake.line) + ':' + std::to_string(mistake.column);
    if (const Json* origin = origins.Find("resources/" + mistake.file))
      place =
          origin->At("source").Text() + ':' + origin->At("lines").Items().at(std::max(mistake.line, 1) - 1).Number();
    std::fprintf(stderr, "%s: error: %s\n", place.c_str(), mistake.reason.c_str());
  }
  return mistakes.size();
}

// Turns the exception of a check into a count of 0 or 1. A check stops at its first throw, so one
// file tells one mistake per call, however many it has. Only runtime errors are caught here.
int TellOfFile(const path& file, const std::function<void(const Json&)>& check) {
  try {
    ReadJsonFile(file, check);
    return 0;
  } catch (const std::runtime_error& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}

int TellOfFiles(const path& root, const std::function<void(const Json&)>& check) {
  int count = 0;
  for (const auto& file : std::filesystem::recursive_directory_iterator(root))
    if (file.path().extension() == ".json") count += TellOfFile(file.path(), check);
  return count;
}

int TellOfGoals(const path& root) {
  // The atlas is read again for each picture, so two pictures missing from the same atlas are told
  // as two mistakes.
  int count = 0;
  for (const auto& [atlas, name] : AllPieces().goalPictures)
    count += TellOfFile(root / "resources" / (atlas + ".json"), [&](const Json& document) {
      const Json& pictures = document.At("sprites");
      if (!pictures.Find(name)) pictures.Fail("the picture " + Quoted(name) + " of a goal is missing");
    });
  return count;
}

int TellOfSettings(Assets& assets, const path& root) {
  return TellOfFile(root / "resources/QVSettings.json", [&](const Json& settings) {
    // Reading the settings into their class is a check in itself. It comes first, so that the
    // items are only compared when the settings have the right form.
    JsonDotNetSerializer.Deserialize<General::Settings>(settings).Check(settings);
    CheckItems(settings, Json::Parse(ReadFile(root / "backend/items.json").value()), assets);
  });
}

int TellOfStory(const path& root) {
  int count = 0;
  // Only folders are chapters, and other files beside them are passed over.
  for (const path& chapter : EntriesOf(root / "story"))
    if (is_directory(chapter)) count += TellOfFile(chapter / "map.json", CheckMapScene);
  // The files in art/people decide who exists: each name without its ending is a person that the
  // lists below are checked against.
  std::vector<std::string> people;
  for (const path& person : EntriesOf(root / "art/people")) people.push_back(person.stem());
  // Follows the keys in `where` down to a list, then compares that list with the people. For the
  // two behaviour files that is two steps, first the container and then its AmbientBehaviorList.
  const auto mustList = [&](const path& file, std::initializer_list<const char*> where, const char* key,
                            const char* folder) {
    count += TellOfFile(root / file, [&](const Json& document) {
      const Json* list = &document;
      for (const char* const step : where) list = &list->At(step);
      CheckListOfPeople(*list, key, folder, people);
    });
  };
  const path behaviour = "bundles/ambient_behavior_assetbundle";
  mustList("resources/Configs/GameConfig/GameConfig.json", {"bundlesPriorityList"}, "identifier", "");
  mustList(behaviour / "BehaviorContainer.json", {"BehaviorContainer", "AmbientBehaviorList"}, "Behavior", "idle/");
  mustList(behaviour / "TapBehaviorContainer.json", {"TapBehaviorContainer", "AmbientBehaviorList"}, "Behavior",
           "tap/");
  return count;
}

// Those that don't name their template are only loaded when they are chosen.
int TellOfLoadingScreens(Assets& assets, const path& root) {
  // Used without asking whether it was found, so this must run after main has opened the bundles.
  const auto bundle = assets.FindBundle("lumora_loading_screens_module");
  const path list = root / "bundles" / bundle->Name() / "LumoraScreensLoadingModuleConfig.json";
  return TellOfFile(list, [&](const Json& config) {
    for (const Json& screen : config.At("Screens").Items()) {
      // A screen whose identifier is "Beach" and that has no "LoadingScreen" needs a template
      // "BeachScreen" in the bundle. The mistake is told at the identifier, since that is the text
      // to correct.
      const Json& identifier = screen.At("Identifier");
      if (!screen.Find("LoadingScreen") && !bundle->Load<Template>(identifier.Text() + "Screen"))
        identifier.Fail("there is no template " + Quoted(identifier.Text() + "Screen"));
    }
  });
}

int TellOfTutorials(Assets& assets, const std::vector<std::shared_ptr<AssetBundle>>& bundles, const path& root) {
  // Tutorials are checked against the signals of the contracts and of all modules, so both are
  // declared before the first file is read.
  SignalBus signals;
  DeclareContractSignals(signals);
  for (const ModuleLibrary& library : GameModules())
    for (const auto declare : library.declareSignals) declare(signals);
  // Gathers from the resources and all open bundles, because a tutorial may point at something
  // that comes from any of them.
  SceneNames names;
  names.Add(assets.Resources());
  for (const auto& bundle : bundles) names.Add(*bundle);
  const path folder = root / "bundles/brackwater_map_tutorial";
  // From the name of a file to the id of its tutorial. The list in MapTutorials.json is checked
  // against it after the loop, when every file has been seen, as a folder is not read in a fixed
  // order.
  std::map<std::string, std::string> ids;
  int count = 0;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    if (file.path().extension() != ".json") continue;
    count += TellOfFile(file.path(), [&](const Json& document) {
      const Json* const id = document.Find("TutorialId");
      // The list itself lies in the same folder and passes through here too. Documents without an
      // id are no tutorials.
      if (!id) return;
      // Noted before the check, which may throw: the id of a tutorial with a mistake is then still
      // known to the list, and the mistake isn't told twice.
      ids[file.path().stem()] = id->Text();
      CheckTutorial(document, names, signals);
    });
  }
  return count + TellOfFile(folder / "MapTutorials.json", [&](const Json& list) { CheckTutorialList(list, ids); });
}

int TellOfProfiles(const std::vector<std::string>& profiles, const path& content, const path& root) {
  // Changes the device of the whole process, and must be set before the profiles are checked.
  Device::Current().shippedFiles = content;
  int count = 0;
  for (const std::string& profile : profiles) {
    const path file = root / "resources/profiles" / (profile + ".json");
    // These mistakes come as plain text without a line, so only the profile's file is named.
    for (const std::string& mistake : CheckProfile(profile, GameModules())) {
      ++count;
      std::fprintf(stderr, "%s: error: %s\n", file.c_str(), mistake.c_str());
    }
  }
  return count;
}

}  // namespace

// Ends with 0 when all is right, 1 when there are mistakes or something can't be opened, and 2
// when it is called wrongly.
int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "usage: check_content CONTENT ROOT\n");
    return 2;
  }
  const path content = arguments[1], root = arguments[2];
  World world;
  Assets& assets = world.Use<Assets>();
  // The classes of the engine and the game are made known before anything is opened, since the
  // packed objects are read with them.
  AddEngineContent(assets);
  AddClasses(GameModules(), assets.classes);

  if (!assets.OpenResources(content / "resources")) return 1;
  std::vector<std::shared_ptr<AssetBundle>> bundles;  // all open at once: they may need each other
  // With an error code, a missing folder gives an empty loop instead of an exception.
  std::error_code none;
  for (const auto& file : std::filesystem::directory_iterator(content / "AssetBundles", none)) {
    bundles.push_back(assets.OpenBundle(file.path()));
    if (!bundles.back()) return 1;
  }
  // Filled in this first pass over all files and used in a second pass below, because a file may
  // name a popup that is written in a file read later.
  PopupIds popups;
  if (TellOfFiles(root, [&](const Json& document) { popups.Add(document); }) > 0 || TellOfSettings(assets, root) > 0)
    return 1;  // whatever speaks of items would repeat it
  // Without this file, mistakes are simply told with the place in the made document.
  const Json origins = Json::Parse(ReadFile(content / "../made/story/origins.json").value_or("{}"));
  // These are added up rather than joined with ||, so that one run tells the mistakes of all
  // bundles and files together.
  int mistakes = Tell(assets.Resources(), root / "resources", origins);
  for (const auto& bundle : bundles) mistakes += Tell(*bundle, root / "bundles" / bundle->Name());
  mistakes += TellOfFiles(root, [&](const Json& document) { popups.Check(document); }) + TellOfGoals(root);
  // From here each stage runs only if those before it found nothing, so later checks can count on
  // what earlier ones have confirmed, and one mistake isn't repeated by all that depends on it.
  return mistakes > 0 || TellOfStory(root) > 0 || TellOfLoadingScreens(assets, root) > 0 ||
         TellOfFile(root / "map.json", [&](const Json& source) { CheckMap(source, assets); }) > 0 ||
         TellOfTutorials(assets, bundles, root) > 0 || TellOfProfiles(ProfileNames(assets), content, root) > 0;
}
