#include "modules/gameplay_tutorials/tutorial_commands.h"

#include <gmock/gmock.h>

#include "engine/services/container.h"

namespace lumora {
namespace {

using testing::ElementsAre;

TEST(GameplayTutorialCommands, LoadWhatAGameNames) {
  const auto container = Container::New();
  container->Bind<Container>("ProjectContainer").Instance(container->Unowned());
  const auto places = [&] {
    const auto tutorials = container->Make<OndrelleGameplayTutorial::GameplayTutorialsInstallScriptableObjectCommand>();
    const auto popup = container->Make<OndrelleGameplayTutorial::GameplayTutorialPopupInstallScriptableObjectCommand>();
    return std::vector{tutorials->Name(), tutorials->AssetBundlePath(), popup->Name(), popup->AssetBundlePath()};
  };
  const char* const bundle = "ondrelle_gameplay_tutorial";
  EXPECT_THAT(places(), ElementsAre("GameplayTutorials", bundle, "GamePlayTutorialsConfig", bundle));
  container->Bind<std::string>("gameplay_tutorial_installer_name").Value("A");
  container->Bind<std::string>("gameplay_tutorial_asset_bundle_path").Value("b");
  container->Bind<std::string>("gameplay_tutorial_config_installer_name").Value("C");
  container->Bind<std::string>("gameplay_tutorial_config_asset_bundle_path").Value("");  // counts as none
  EXPECT_THAT(places(), ElementsAre("A", "b", "C", bundle));
}

}  // namespace
}  // namespace lumora
