#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/contracts/services.h"
#include "framework/module_frame/install_modules.h"
#include "framework/module_frame/modules_settings.h"
#include "framework/testing.h"

namespace lumora {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

ModuleInstaller Named(const char* name, int order = 0) { return {name, order, {}}; }

std::vector<std::string> Sorted(const ModuleLibraries& libraries, const ModulesSettings& settings = {}) {
  std::vector<std::string> names;
  for (const ModuleInstaller* installer : SortedInstallers(libraries, settings)) names.push_back(installer->fullName);
  return names;
}

TEST(InstallOrder, IsByOrderThenByName) {
  EXPECT_THAT(
      Sorted({{"Zembla-B",
               {Named("Zembla.Modules.LocalNotifications.Installer"), Named("Zembla.Modules.Localization.Installer"),
                Named("zembla.Modules.Lives.Installer"), Named("Last", 2147483647)}},
              {"Zembla-A", {Named("Zembla.Zoo", -1000), Named("Zembla.Modules.Lives10.Installer"), Named("A", 1)}}}),
      ElementsAre("Zembla.Zoo", "zembla.Modules.Lives.Installer", "Zembla.Modules.Lives10.Installer",
                  "Zembla.Modules.Localization.Installer", "Zembla.Modules.LocalNotifications.Installer", "A", "Last"));
}

TEST(InstallOrder, LeavesOutWholeLibraries) {
  const ModuleLibraries libraries{{"Zembla-Map", {Named("Map")}}, {"Zembla-Map-View", {Named("View"), Named("Other")}}};
  const std::string ignored = "Zembla-Map-View, Version=0.0.0.0, Culture=neutral, PublicKeyToken=null";
  EXPECT_THAT(Sorted(libraries, {{ignored}}), ElementsAre("Map"));
  EXPECT_THAT(Sorted(libraries, {{"zembla-map-view"}}), ElementsAre("Map", "Other", "View"));
}

// The framework's own modules stand where the others expect them.
TEST(InstallOrder, OfTheFramework) {
  const std::vector<std::string> all = Sorted(FrameworkModules());
  const std::vector<std::string> real(
      std::ranges::find(all, "Zembla.Modules.FileSystemApi.FileSystemApiProjectInstaller"), all.end());
  std::vector<std::string> names;
  for (const std::string& name : real) names.emplace_back(ShortName(name));
  EXPECT_THAT(names, ElementsAre("FileSystemApiProjectInstaller", "RebindProjectInstaller", "FPSCounterPlaceholders",
                                 "LoadingProjectInstaller", "LumoraLoadingScreensProjectInstaller",
                                 "AppVersionProjectInstaller", "CustomRandomProjectInstaller",
                                 "GameStatesFlowProjectInstaller", "MinConfigVersionManagerProjectInstaller",
                                 "PlayerProfileProjectInstaller", "PreloaderProjectInstaller", "ScenesProjectInstaller",
                                 "ScreenProjectInstaller", "ScreenSizeProjectInstaller", "ServerTimeProjectInstaller",
                                 "PreloaderCompletedProjectInstaller", "PreloaderViewProjectInstaller",
                                 "LumoraPreloaderInstaller", "TraitsUpdaterProjectInstaller"));
}

struct Fails : BaseProjectInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<std::string>("before").Value("stays");
    throw std::runtime_error("no luck");
  }
};
struct Follows : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallBindings(Container& project) override { project.Bind<std::string>("after").Value("runs"); }
};

TEST(Project, GoesOnAfterAnInstallerThatFails) {
  TestProject game({{"Zembla-Test", Installers<Fails, Follows>()}});
  EXPECT_TRUE(game.project.Has<std::string>("before"));
  EXPECT_TRUE(game.project.Has<std::string>("after"));
  int completed = 0;
  auto listening = game.project.Get<SignalBus>()->On<MainInstallerBindingsCompletedSignal>([&](auto&) { ++completed; });
  EXPECT_EQ(completed, 0);
  game.Steps(3);
  EXPECT_EQ(completed, 1);
}

TEST(Project, NeedsItsSettings) {
  World world;
  EXPECT_THROW(MainInstaller::Install(world, {}), std::runtime_error);
}

}  // namespace
}  // namespace lumora
