#pragma once
#include <string>
#include <vector>

#include "framework/testing.h"
#include "sdk/content/game_events/testing.h"
#include "sdk/core/settings/content_settings.h"

namespace lumora {

ModuleLibrary GameEventsModule();

// For tests: a game that brings these events along, which have begun by themselves.
class ProjectWithEvents {
 public:
  ProjectWithEvents(const std::vector<TestGameEvent>& events, ModuleLibraries modules)
      : game(With(std::move(modules), GameEventsModule()), FilesOf(events), SdkFor(events)) {
    game.world.Use<Assets>().classes.Add<TextScriptableObject>();
    InitSdk();
  }

  TestProject game;

 private:
  static ModuleLibraries With(ModuleLibraries modules, ModuleLibrary one) {
    modules.push_back(std::move(one));
    return modules;
  }
  static std::vector<ZipFile> FilesOf(const std::vector<TestGameEvent>& events) {
    std::vector<ZipFile> files;
    for (const TestGameEvent& event : events) {
      const Json asset = Json::Object({{"class", "TextScriptableObject"}, {"Text", event.Document()}});
      files.push_back({"GameEvents/" + std::to_string(event.id) + ".json", asset.Write()});
    }
    return files;
  }
  static SdkSetup SdkFor(const std::vector<TestGameEvent>& events) {
    SdkSetup setup = OfflineSdk();
    const auto settings = std::make_shared<General::Settings>(*setup.settings);
    settings->Bundles.BundledGameEventIds.clear();
    for (const TestGameEvent& event : events) settings->Bundles.BundledGameEventIds.push_back(event.id);
    setup.settings = settings;
    return setup;
  }
};

}  // namespace lumora
