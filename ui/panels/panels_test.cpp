#include "framework/commands/command_sequence.h"
#include "framework/contracts/views.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "ui/panels/bottom_state_panel.h"
#include "ui/panels/top_panel_view.h"
#include "ui/testing.h"

namespace lumora {

ModuleLibrary TopPanelModule();
ModuleLibrary BottomStatePanelModule();

namespace {

class Panels : public ShellTest {
 protected:
  void StartWith(ModuleLibrary panel, const std::string& bundle, const std::string& name, const std::string& view) {
    for (const ClassInfo* const view : ViewsModule().classes) panel.classes.push_back(view);
    Start({{"PopupsFader.json", R"({"components": [{"class": "FaderView"}]})"}},
          {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}},
           {bundle, {{name + ".json", view}}}},
          std::move(panel));
    QVApi::Init(project->Get<IPlayerProfileManager>()->GetInstance(), {});
    project->Get<PreloaderCommandSequence>()->ExecuteCommands();
    Step(20);
  }
  template <class Signal>
  void Fire(const Signal& signal) {
    project->Get<SignalBus>()->Fire(signal);
    Step(2);
  }
  // Without the inactive ones.
  std::string Shown(std::initializer_list<const char*> names) const {
    std::string shown;
    for (const char* name : names)
      if (world.Find(name)) shown += shown.empty() ? name : std::string(" ") + name;
    return shown;
  }
};

// Knows one item.
struct Purse : PlaceholderInventoryManager {
  std::optional<ItemInformation> GetItemByName(const std::string& name) override {
    return name == gem.Name ? std::optional(gem) : std::nullopt;
  }
  ItemInformation gem{.Id = Guid::New(), .Name = "gem"};
};

TEST_F(Panels, TheTopPanelShowsOnTheMapAndLeavesItsSwitchesToLevels) {
  StartWith(TopPanelModule(), "top_panel_view", "TopPanelView", R"({"active": false, "children": [
      {"name": "Panel", "components": [{"class": "TopPanelView", "goldText": "Panel/Gold", "gemText": "Panel/Gem",
          "settingsMovableButton": "Movable", "settingsPopupButton": "Panel/Popup", "settingIconsContainer": "Switches",
          "musicToggle": "Switches/Music", "fxToggle": "Switches/Fx"}], "children": [
          {"name": "Gold", "components": [{"class": "Text"}]}, {"name": "Gem", "components": [{"class": "Text"}]},
          {"name": "Popup"}]},
      {"name": "Movable", "active": false},
      {"name": "Switches", "active": false, "children": [
          {"name": "Music", "components": [{"class": "Button"}, {"class": "ToggleSpriteSwap"}]},
          {"name": "Fx", "components": [{"class": "Button"}, {"class": "ToggleSpriteSwap"}]}]}]})");
  const auto purse = std::make_shared<Purse>();
  project->Rebind<IInventoryItemsInfoManager>().Instance(purse);
  const auto audio = project->Get<IAudioManager>();
  audio->ChangeFxVolumeAndSave(AudioVolume::Disabled);
  const auto shown = [&] { return Shown({"Panel", "Popup", "Movable", "Switches"}); };

  Fire(InventoryUpdatedSignal{});  // there is no panel yet
  Fire(PreloaderExitFlowParametrizedSignal{});
  EXPECT_EQ(shown(), "");
  Fire(OnMapEnteredSignal{});
  EXPECT_EQ(shown(), "Panel Popup");
  EXPECT_EQ(world.Find("Gold")->Get<Text>()->text, "0");
  auto& panel = *world.Find("Panel")->Get<TopPanelView>();
  panel.ChangeSettingsIconsContainerEnabled();
  EXPECT_FALSE(world.Find("Fx")->Get<ToggleSpriteSwap>()->IsOn());
  EXPECT_TRUE(world.Find("Music")->Get<ToggleSpriteSwap>()->IsOn());
  audio->ChangeFxVolumeAndSave(AudioVolume::Enabled);  // elsewhere, as in the settings
  Step();
  EXPECT_TRUE(world.Find("Fx")->Get<ToggleSpriteSwap>()->IsOn());

  Fire(OnLevelStartedSignal{});
  EXPECT_EQ(shown(), "Movable");
  audio->ChangeFxVolumeAndSave(AudioVolume::Disabled);
  panel.ChangeSettingsIconsContainerEnabled();
  EXPECT_FALSE(world.Find("Fx")->Get<ToggleSpriteSwap>()->IsOn());
  world.Find("Music")->Get<Button>()->Click();
  EXPECT_FALSE(audio->IsMusicEnabled());
  EXPECT_FALSE(audio->IsFxEnabled());
  Fire(OnRegionsEnteredSignal{});
  EXPECT_EQ(shown(), "Panel Popup");
}

TEST_F(Panels, TheTopPanelShowsToWhoeverIsOnTheMapBeforeIt) {
  StartWith(TopPanelModule(), "top_panel_view", "TopPanelView", R"({"active": false, "children": [
      {"name": "Panel", "components": [{"class": "TopPanelView", "goldText": "Panel/Text", "gemText": "Panel/Text",
          "settingIconsContainer": "Switches", "musicToggle": "Switches", "fxToggle": "Switches"}],
       "children": [{"name": "Text", "components": [{"class": "Text"}]}]},
      {"name": "Switches", "components": [{"class": "Button"}, {"class": "ToggleSpriteSwap"}]}]})");
  Fire(OnMapEnteredSignal{});
  Fire(PreloaderExitFlowParametrizedSignal{});
  EXPECT_EQ(Shown({"Panel"}), "Panel");
}

TEST_F(Panels, TheBottomBarHighlightsAScreenOnceItIsOpen) {
  StartWith(BottomStatePanelModule(), "bottom_state_panel_module", "BottomStatePanelView",
            R"({"children": [{"name": "Bar",
      "components": [{"class": "BottomStatePanelView", "shopScreenName": "A", "mapScreenName": "A",
          "inventoryScreenName": "B", "shopIcon": "Bar/Shop", "mapIcon": "Bar/Map", "inventoryIcon": "Bar/Bag"}],
      "children": [
      {"name": "Shop", "components": [{"class": "ScreenStateIcon", "activeSceneObject": "Bar/Shop/On",
          "passiveSceneObject": "Bar/Shop/Off"}], "children": [{"name": "On", "active": false}, {"name": "Off"}]},
      {"name": "Map", "components": [{"class": "ScreenStateIcon", "activeSceneObject": "Bar/Map/On",
          "passiveSceneObject": "Bar/Map/Off"}], "children": [{"name": "On", "active": false}, {"name": "Off"}]},
      {"name": "Bag", "components": [{"class": "ScreenStateIcon", "activeSceneObject": "Bar/Bag/On",
          "passiveSceneObject": "Bar/Bag/Off"}], "children": [{"name": "On", "active": false}, {"name": "Off"}]}]}]})");
  const auto highlighted = [&] { return Shown({"Shop/On", "Map/On", "Bag/On"}); };
  std::string asked;
  const Subscription hearing = project->Get<SignalBus>()->On<OpenScreenSignal>([&](auto& s) { asked += s.ScreenName; });

  EXPECT_EQ(Shown({"Bar"}), "");
  Fire(OnMapEnteredSignal{});
  ASSERT_EQ(Shown({"Bar"}), "Bar");
  world.Find("Bar")->Get<BottomStatePanelView>()->OnInventoryIconClick();
  EXPECT_EQ(asked, "B");
  EXPECT_EQ(highlighted(), "");
  Fire(OnScreenOpenedSignal{"B"});
  EXPECT_EQ(highlighted(), "Bag/On");
  Fire(OnScreenOpenedSignal{"C"});
  EXPECT_EQ(highlighted(), "Bag/On");
  Fire(OnScreenOpenedSignal{"A"});
  EXPECT_EQ(highlighted(), "Shop/On");
  Fire(OnLevelStartedSignal{});
  EXPECT_EQ(Shown({"Bar"}), "");
}

TEST_F(Panels, AButtonInALevelLeadsBackToTheMap) {
  StartWith(TopPanelModule(), "top_panel_view", "TopPanelView", "{}");
  int exits = 0;
  const Subscription hearing = project->Get<SignalBus>()->On<GameFieldExitFlowParametrizedSignal>(
      [&](auto& signal) { exits += !signal.GameFieldExitSignalEntity.IsFailed; });
  Assets& assets = world.Use<Assets>();
  const Json document = Json::Parse(R"({"components": [
      {"class": "Button", "onClick": ["GoBackButtonDataComponent.OnHomeButtonClick"]},
      {"class": "GoBackButtonDataComponent"}]})");
  Object& home = Instantiate(*project, *ReadTemplate(world, document, assets.Sources()));
  home.Get<Button>()->Click();
  EXPECT_EQ(exits, 1);
}

}  // namespace
}  // namespace lumora
