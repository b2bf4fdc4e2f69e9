// What the HUD has for modules and templates that are still to come.
#include "engine/assets/assets.h"
#include "engine/objects/template.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/views.h"
#include "tests/hud/testing.h"
#include "ui/hud/hud_element.h"
#include "ui/hud/hud_view_manager.h"
#include "ui/hud/resource_view.h"

namespace lumora {
namespace {

class HudSpareParts : public HudTest {
 protected:
  Container& Module() { return *game->world.PersistentScene().container->Get<Container>("HudModuleContainer"); }
  Object& Make(const std::string& document, std::vector<ZipFile> files = {}) {
    files.push_back({"Part.json", document});
    bundle = game->world.Use<Assets>().OpenBundle("spare", WriteZip(files));
    return Instantiate(Module(), *bundle->Load<Template>("Part"));
  }
  std::shared_ptr<AssetBundle> bundle;
};

TEST_F(HudSpareParts, AButtonOpensItsPopupOnlyWhileItsConditionsHold) {
  const auto button = [](const char* reversed) {
    return Replace(
        R"({"name": "$", "components": [{"class": "Button", "onClick": ["$:CallPopupOnClickWithConditions.Click"]},
      {"class": "CallPopupOnClickWithConditions", "popupId": "HowToPlayPopup",
       "booleanConditions": [{}, {"Condition": "Yes", "ReverseCheck": $}]}]})",
        "$", reversed);
  };
  const Object& part = Make(R"({"children": [)" + button("true") + ',' + button("false") + "]}",
                            {{"Yes.json", R"({"class": "SharedBool", "Value": true})"}});
  part.Child(0).Get<Button>()->Click();
  EXPECT_FALSE(Get<IPopupViewManager>()->IsPopups());
  part.Child(1).Get<Button>()->Click();
  player->SeePopup("HowToPlayPopup");
}

TEST_F(HudSpareParts, APopupThatWaitsItsTimeDoesNotOpenOverTheShop) {
  const Object& part = Make(R"({"components": [{"class": "Button", "onClick": ["DelayComponent.InvokeAll"]},
      {"class": "OpenPopupIfShopAllows", "popupId": "HowToPlayPopup"},
      {"class": "DelayComponent", "delayCalls": [{"Delay": 1, "EngineEvent": [["OpenPopupIfShopAllows.OnClick"]]}]}]})");
  const auto popups = Get<IPopupViewManager>();
  Get<IShopViewDisplayHandler>()->ShowShop({});
  player->Wait(1);
  part.Get<Button>()->Click();
  player->Wait(2);
  player->Tap("Close");
  player->SeeNoPopup();
  part.Get<Button>()->Click();
  player->Wait(0.5);
  EXPECT_FALSE(popups->IsPopups());
  player->SeePopup("HowToPlayPopup");
}

TEST_F(HudSpareParts, ATextFollowsThePlayersLanguage) {
  const Object& part = Make(R"({"components": [{"class": "Text"},
      {"class": "LocalizationBehavior", "term": "FREE", "termModification": "ToUpperFirst"}]})");
  EXPECT_EQ(part.Get<Text>()->text, "Free");
  Get<ILocalizationManager>()->SetCurrentLanguage("German");
  EXPECT_EQ(part.Get<Text>()->text, "Gratis");
}

TEST_F(HudSpareParts, ATemplateHearsOfTheStatesThatItNames) {
  const auto logs = [](const std::string& text) {
    return R"([{"target": "", "call": "OnStateCompleteHandlerComponent.Log", "argument": ")" + text + "\"}]";
  };
  Make(R"({"components": [{"class": "Animator", "controller": "States"},
    {"class": "OnStateCompleteHandlerComponent", "animator": "", "stateNames": ["A"], "configs": [
      {"LayerName": "Base", "ConfigInternals": [{"StateName": "A", "OnStateEntered": )" +
           logs("in") + R"(, "OnStateCompleted": )" + logs("out") + R"(}, {"StateName": "B", "OnStateEntered": )" +
           logs("unnamed") + "}]}]}]}",
       {{"States.json", R"({"class": "AnimatorController", "layers": [{"transitions": [{"from": "A", "to": "B"}],
          "states": {"A": {"behaviours": [{"class": "OnStateCompleteBehaviour"}]},
                     "B": {"behaviours": [{"class": "OnStateCompleteBehaviour"}]}}}]})"}});
  player->Wait(0.1);
  EXPECT_THAT(TakeErrors(), testing::ElementsAre("in", "out"));
}

TEST_F(HudSpareParts, EachItemOfATypeGetsACounter) {
  const Guid& shell = QVInventoryItemsGenerated::ShellGame_Id;
  Module().Bind<ItemTypesConfig>().Value({{}, {{{1}, {}, {ItemId(Star())}}, {{2}, {}, {ItemId(shell)}}}});
  const Object& targets = Make(
      R"({"components": [{"class": "HudRegionRewardTargets", "regionRewardTemplate": "Counter",
                          "itemsTypeToSpawn": {"Value": 2}}]})",
      {{"Counter.json", R"({"components": [{"class": "Image"}, {"class": "Text"},
          {"class": "HudResourceView", "shouldBeInitialized": true, "spriteRenderer": "", "amountText": ""}]})"}});
  Get<IItemsManager>()->GrantItem({shell, 4}, "");
  ASSERT_EQ(targets.ChildCount(), 1u);
  EXPECT_EQ(targets.InChildren<Text>()->text, "4");
  EXPECT_THAT(HudResourceView::GetViewsByItemId(game->world, shell),
              testing::Contains(targets.InChildren<HudResourceView>()));
}

struct SpareHudElement : HudElement {
  SpareHudElement(std::string path, std::shared_ptr<Template> pattern)
      : HudElement(std::move(path), ""), pattern(std::move(pattern)) {}
  void Init() override { ++inits; }
  std::shared_ptr<Template> GetTemplate() override { return pattern; }

  std::shared_ptr<Template> pattern;
  int inits = 0;
};

TEST_F(HudSpareParts, ElementsOfOtherModulesStandWhereTheirPathLeads) {
  const auto pattern = game->world.Use<Assets>().Load<Template>("UI/RoundButton");
  const auto found = std::make_shared<SpareHudElement>("Chests", pattern);
  const auto lost = std::make_shared<SpareHudElement>("Chests/Nowhere", pattern);
  for (const auto& element : {found, lost}) Module().Bind<IHudElement>().Instance(element);
  Module().Get<HudViewManager>()->Start();
  EXPECT_EQ(found->GetInstance(), &Find("Chests/RoundButton"));
  EXPECT_EQ(found->inits, 1);
  EXPECT_EQ(lost->inits, 0);
}

}  // namespace
}  // namespace lumora
