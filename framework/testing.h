/*
 * Builds a game in memory for tests: a world, an SDK set up offline by default, and a project
 * container with the chosen modules. The constructor installs everything; after that time passes
 * only when the test calls Steps. InitSdk is a separate call, so a test can also look at a game
 * whose SDK is not ready.
 */
#pragma once
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "base/log_recorder.h"
#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "framework/contracts/services.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/install_modules.h"
#include "framework/module_frame/main_installer.h"
#include "sdk/testing.h"

namespace lumora {

// Makes the SDK ready, for a player of whom nothing is saved.
inline void InitSdk() {
  struct Profile : PlayerProfileOf<Profile> {
    bool Merge(IPlayerProfile&) override { return false; }
  };
  QVApi::Init(std::make_shared<Profile>(), {});
}

// A profile in memory.
struct KeptProfile : IPlayerProfileManager {
  std::shared_ptr<IPlayerProfile> GetInstance() override { return nullptr; }
  // A part that was never set comes back as null, and asking for it leaves an empty entry in the
  // map.
  std::shared_ptr<BasePlayerProfile> GetPart(const ClassInfo& part) override { return parts[&part]; }
  void SetPart(const ClassInfo& part, std::shared_ptr<BasePlayerProfile> value) override {
    parts[&part] = std::move(value);
  }
  void Save() override { ++saves; }
  // Keyed by the address of the ClassInfo, so a part is found again only through the same object.
  std::map<const ClassInfo*, std::shared_ptr<BasePlayerProfile>> parts;
  int saves = 0;
};

// For tests: a game of the placeholders and some modules, without a window, files or log lines on the screen.
//
//   TestProject game({ScenesModule()});
//   game.project.Get<ISceneManager>()->Load(...);
//   game.Steps(3);
class TestProject {
 public:
  explicit TestProject(ModuleLibraries modules = {}, std::vector<ZipFile> resources = {},
                       const Json& configuration = Json::Object())
      : TestProject(std::move(modules), std::move(resources), OfflineSdk(configuration)) {}
  // Members are initialized in the order of their declaration, whatever is written here: the
  // world, then the SDK that takes it, then the project, which is installed into it.
  TestProject(ModuleLibraries modules, std::vector<ZipFile> resources, const SdkSetup& setup)
      : sdk(world, setup), project(Install(world, std::move(modules), std::move(resources))) {}
  ~TestProject() {
    // Printing and the device belong to the whole process, so both are put back for the next test.
    log::SetPrinting(true);
    Device::Current() = Device();
  }

  // A step is 0.02 seconds unless told otherwise, so Steps(4) moves the game on by 0.08.
  void Steps(int count, double seconds = 0.02) {
    for (int i = 0; i < count; ++i) world.Step(seconds);
  }
  template <class Signal>
  void Fire(const Signal& signal) {
    project.Get<SignalBus>()->Fire(signal);
  }

  World world;
  ApiController sdk;
  Container& project;
  log::Errors errors;

 private:
  static Container& Install(World& world, ModuleLibraries modules, std::vector<ZipFile> resources);
};

}  // namespace lumora
