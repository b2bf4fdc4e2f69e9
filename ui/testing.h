/*
 * Sets up a world for a test and takes it down again. The constructor points the device at an
 * emptied folder and builds an offline sdk; Start then writes the bundles, opens the test's
 * resources and installs the modules, after which the test drives frames with Step. The device and
 * the printing of logs are shared by the process, so the destructor puts them back.
 */
#pragma once
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <map>

#include "base/files.h"
#include "base/log_recorder.h"
#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/device/device.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/install_modules.h"
#include "framework/module_frame/main_installer.h"
#include "sdk/testing.h"

namespace lumora {

// For tests: the modules of this room in a running world, with content that the test writes down.
//
//   Start({{"PopupsFader.json", "{...}"}}, {{"popups_module", {{"PopupsCanvas.json", "{...}"}}}});
class ShellTest : public testing::Test {
 protected:
  using Files = std::vector<ZipFile>;

  ShellTest() {
    log::SetPrinting(false);
    std::filesystem::remove_all(folder);
    Device::Current() = Device();
    Device::Current().shippedFiles = Device::Current().persistentData = folder;
    sdk.emplace(world, OfflineSdk());
  }
  ~ShellTest() override {
    log::SetPrinting(true);
    sdk.reset();  // it still writes on another thread
    std::filesystem::remove_all(folder);
    Device::Current() = Device();
  }

  // Call it before using project, which is null until then. Bundles "a" and "b" without an
  // index.json make the list {"bundlePath": "a", "dependencies": []},{"bundlePath": "b",
  // "dependencies": []}, in the map's order by name.
  void Start(Files resources, const std::map<std::string, Files>& bundles, ModuleLibrary own = {"Test"},
             ModuleLibraries others = {}) {
    resources.push_back({"ZemblaDefaultModulesConfig.json", R"({"class": "ModulesSettingsInstaller"})"});
    std::string list;
    for (const auto& [name, files] : bundles) {
      WriteFile(folder / "AssetBundles" / name, WriteZip(files));
      list += (list.empty() ? "" : ",") + (R"({"bundlePath": ")" + name + "\", \"dependencies\": ");
      // An index.json among the files gives the bundle's dependencies; without one the list stays
      // empty.
      const auto index = std::ranges::find(files, "index.json", &ZipFile::name);
      list += (index == files.end() ? "[]" : Json::Parse(index->content).At("dependencies").Write()) + "}";
    }
    resources.push_back(
        {"AssetBundlesInformation.json", R"({"class": "AssetBundlesInformation", "AssetBundles": [)" + list + "]}"});
    ModuleLibraries modules{PlaceholdersModule(),
                            FileSystemApiModule(),
                            RebinderModule(),
                            PlayerProfileModule(),
                            LUMORA_MODULE(AssetBundlesModule),
                            LUMORA_MODULE(PopupModule),
                            LUMORA_MODULE(PopupViewModule),
                            LUMORA_MODULE(MessagePopupsModule),
                            LUMORA_MODULE(AudioModule),
                            std::move(own)};
    modules.insert(modules.end(), others.begin(), others.end());

    Assets& assets = world.Use<Assets>();
    AddEngineContent(assets);
    // Has to come before Install, since modules is moved away there.
    AddClasses(modules, assets.classes);
    assets.OpenResourceBytes(WriteZip(resources));
    project = MainInstaller::Install(world, std::move(modules)).shared_from_this();
    Step(3);
  }
  void Step(int frames = 1, double seconds = 0.02) {
    for (int i = 0; i < frames; ++i) world.Step(seconds);
  }

  // The process id keeps test programs that run side by side out of each other's files.
  const std::filesystem::path folder =
      std::filesystem::path(testing::TempDir()) / ("lumora_ui_test" + std::to_string(getpid()));
  // Declared before sdk and project, so it is destroyed after them: members go in reverse order.
  World world;
  std::optional<ApiController> sdk;
  std::shared_ptr<Container> project;
  log::Errors errors;
};

}  // namespace lumora
