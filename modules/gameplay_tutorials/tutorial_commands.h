#pragma once
#include "framework/commands/named_config_command.h"

// The steps of start-up that bring the tutorials and their popup.
namespace lumora::OndrelleGameplayTutorial {

inline constexpr const char* Bundle = "ondrelle_gameplay_tutorial";

struct GameplayTutorialsInstallScriptableObjectCommand final : NamedConfigCommand {
  GameplayTutorialsInstallScriptableObjectCommand()
      : NamedConfigCommand({"GameplayTutorials", "gameplay_tutorial_installer_name"},
                           {Bundle, "gameplay_tutorial_asset_bundle_path"}) {}
};
struct GameplayTutorialPopupInstallScriptableObjectCommand final : NamedConfigCommand {
  GameplayTutorialPopupInstallScriptableObjectCommand()
      : NamedConfigCommand({"GamePlayTutorialsConfig", "gameplay_tutorial_config_installer_name"},
                           {Bundle, "gameplay_tutorial_config_asset_bundle_path"}) {}
};

}  // namespace lumora::OndrelleGameplayTutorial
