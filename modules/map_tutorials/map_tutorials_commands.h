#pragma once
#include <string>

#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/commands/install_scriptable_object_command.h"

namespace lumora {

// The canvas of the tutorials, from one bundle or another.
class AddMapTutorialCanvasToPoolCommand : public AddBuiltInObjectsToPoolCommand {
 public:
  std::string Description() const override { return "Adding BuiltInMapTutorial Canvas To Pool"; }

 protected:
  explicit AddMapTutorialCanvasToPoolCommand(std::string bundle) : bundle(std::move(bundle)) {}
  std::vector<ObjectInBundle> Objects() const override { return {{"MapTutorialCanvas", bundle}}; }

 private:
  const std::string bundle;
};

// The list of the tutorials. A game may name another one.
class InstallMapTutorialsCommand : public BaseInstallScriptableObjectCommand {
 public:
  void Inject(Injector& needs) override {
    BaseInstallScriptableObjectCommand::Inject(needs);
    needs.Optional(installerName, "map_tutorial_installer_name");
    needs.Optional(assetBundlePath, "map_tutorial_asset_bundle_path");
  }
  std::string Name() const override { return installerName; }
  std::string AssetBundlePath() const override { return assetBundlePath; }

 protected:
  explicit InstallMapTutorialsCommand(std::string bundle) : assetBundlePath(std::move(bundle)) {}

 private:
  std::string installerName = "MapTutorials", assetBundlePath;
};

namespace BrackwaterMapTutorial {

struct AddBuiltInMapTutorialCanvasToPoolCommand final : AddMapTutorialCanvasToPoolCommand {
  AddBuiltInMapTutorialCanvasToPoolCommand() : AddMapTutorialCanvasToPoolCommand("brackwater_map_tutorial") {}
};
struct MapTutorialsInstallScriptableObjectCommand final : InstallMapTutorialsCommand {
  MapTutorialsInstallScriptableObjectCommand() : InstallMapTutorialsCommand("brackwater_map_tutorial") {}
};

}  // namespace BrackwaterMapTutorial

// For games that bring their own tutorials. None does yet, so nobody binds them.
namespace OndrelleMapTutorial {

struct AddBuiltInMapTutorialCanvasToPoolCommand final : AddMapTutorialCanvasToPoolCommand {
  AddBuiltInMapTutorialCanvasToPoolCommand() : AddMapTutorialCanvasToPoolCommand("ondrelle_map_tutorial") {}
};
struct GameplayTutorialsInstallScriptableObjectCommand final : InstallMapTutorialsCommand {
  GameplayTutorialsInstallScriptableObjectCommand() : InstallMapTutorialsCommand("ondrelle_map_tutorial") {}
};

}  // namespace OndrelleMapTutorial
}  // namespace lumora
