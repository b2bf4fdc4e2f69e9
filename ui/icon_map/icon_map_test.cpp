#include "framework/commands/command_sequence.h"
#include "ui/icon_map/lumora_icon_mapper.h"
#include "ui/testing.h"

namespace lumora {

ModuleLibrary IconMapModule();

namespace {

TEST_F(ShellTest, TheIconMapKnowsItemsByTheirNames) {
  Start({},
        {{"lumora_icon_mapper",
          {{"red.json", R"({"class": "Sprite"})"},
           {"blue.json", R"({"class": "Sprite"})"},
           {"IconMapScobData.json", R"({"class": "IconMapScob", "IconPairs": {"IconPairs": [
                   {"id": "Gem", "sprite": null}, {"id": "Gem", "sprite": "red"}, {"id": "Gem", "sprite": "blue"}]}})"}}}},
        IconMapModule());
  project->Get<PreloaderCommandSequence>()->ExecuteCommands();
  Step(10);
  errors.clear();  // there are no popups
  const auto icons = project->Get<ILumoraIconMapper>();
  ASSERT_TRUE(icons->GetMappedIcon("Gem"));
  EXPECT_EQ(icons->GetMappedIcon("Gem")->name, "red");
  EXPECT_FALSE(icons->GetMappedIcon("gem"));
  EXPECT_TRUE(errors.empty());
}

}  // namespace
}  // namespace lumora
