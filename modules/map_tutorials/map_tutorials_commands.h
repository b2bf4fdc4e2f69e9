#pragma once
#include <string>

#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/commands/named_config_command.h"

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

// The list of the tutorials.
class InstallMapTutorialsCommand : public NamedConfigCommand {
 protected:
  explicit InstallMapTutorialsCommand(std::string bundle)
      : NamedConfigCommand({"MapTutorials", "map_tutorial_installer_name"},
                           {std::move(bundle), "map_tutorial_asset_bundle_path"}) {}
};

namespace BrackwaterMapTutorial {

struct AddBuiltInMapTutorialCanvasToPoolCommand final : AddMapTutorialCanvasToPoolCommand {
  AddBuiltInMapTutorialCanvasToPoolCommand() : AddMapTutorialCanvasToPoolCommand("brackwater_map_tutorial") {}
};
struct MapTutorialsInstallScriptableObjectCommand final : InstallMapTutorialsCommand {
  MapTutorialsInstallScriptableObjectCommand() : InstallMapTutorialsCommand("brackwater_map_tutorial") {}
};

}  // namespace BrackwaterMapTutorial

// For games that bring their own tutorials. Unused in this game.
namespace OndrelleMapTutorial {

struct AddBuiltInMapTutorialCanvasToPoolCommand final : AddMapTutorialCanvasToPoolCommand {
  AddBuiltInMapTutorialCanvasToPoolCommand() : AddMapTutorialCanvasToPoolCommand("ondrelle_map_tutorial") {}
};
struct GameplayTutorialsInstallScriptableObjectCommand final : InstallMapTutorialsCommand {
  GameplayTutorialsInstallScriptableObjectCommand() : InstallMapTutorialsCommand("ondrelle_map_tutorial") {}
};

}  // namespace OndrelleMapTutorial
}  // namespace lumora
