/*
 * Tests the view layer in a small project whose panels, dialogs and screens are JSON templates
 * composed in memory. A test either reads a document into live objects or opens views through the
 * manager, then checks what the views recorded, their sorting order, or the errors the game
 * collected. Closing takes effect over the world's steps, so tests that expect an object to be
 * gone run a step first and hold Refs, which turn false once their object is destroyed.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/text.h"
#include "engine/assets/content.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/input_field.h"
#include "story/story_modules.h"
#include "story/test_screen.h"
#include "story/ui/views/localization.h"
#include "story/ui/views/ui_manager.h"
#include "story/ui/views/view_parts.h"

namespace lumora {
namespace {

using testing::ElementsAre;

// Writes each hook it gets into news, in order: s for a showing, + and - with the number for data
// that comes and goes. OnUninitialize still reads the old data, so Initialize(1) and then
// Initialize(2) must give +1-1+2.
struct NumberView : BaseDataContextView<int> {
  void OnInitialize() override { news += '+' + std::to_string(*ContextData); }
  void OnUninitialize() override { news += '-' + std::to_string(*ContextData); }
  void OnShow() override { news += 's'; }
  std::string news;
};
struct PlainPanel : BasePanel {};
// Derives from PlainPanel on purpose: a lookup that also accepted derived classes would return
// this one when asked for a PlainPanel.
struct FancyPanel : PlainPanel {};
struct PlainDialog : BaseDialog {};
struct TopDialog : BaseDialog {
  int FixedSortingOrder() const override { return 900; }
};
struct PlainScreen : BaseScreen {};
struct HomeScreen : BaseScreen {};

class StoryViews : public testing::Test {
 protected:
  // The fields are pasted straight after the class name, so a text that isn't empty must begin
  // with a comma. Each view gets an Overlay child with a button, through which a test can tap
  // beside a dialog.
  static ZipFile ViewFile(const std::string& kind, const std::string& view, const std::string& fields = "") {
    return {"UI/" + kind + '/' + view + ".json",
            Compose(R"({{"components": [{{"class": "Canvas"}}, {{"class": "{0}"{1}}}], "children": [
                      {{"name": "Overlay", "components": [{{"class": "Button"}}, {{"class": "DialogOverlay"}}]}}]}})",
                    {view, fields})};
  }
  StoryViews() {
    AddEngineContent(world.Use<Assets>());
    ui.Initialize(game.project.Unowned(), services);
  }
  Object& Read(const std::string& document) {
    return ReadObject(world, Json::Parse(document), world.Use<Assets>().Sources(), world.Create("Stage"),
                      [&](Component& component) { game.project.Inject(component); });
  }
  static int OrderOf(const BaseView& view) { return view.Owner().Get<Canvas>()->sortingOrder; }

  // Stays the first member: world and ui below are taken from it, and members are initialized in
  // the order of their declaration.
  TestProject game{
      {VarovUvazedeUIModule(),
       Library<NumberView, PlainPanel, FancyPanel, PlainDialog, TopDialog, PlainScreen, HomeScreen>("T")},
      {ViewFile("Panels", "PlainPanel", R"(, "sortingOrder": 7)"), ViewFile("Panels", "FancyPanel"),
       ViewFile("Dialogs", "PlainDialog"), ViewFile("Dialogs", "TopDialog"), ViewFile("Screens", "PlainScreen"),
       ViewFile("Screens", "HomeScreen", R"(, "CleanHistory": true)")}};
  World& world = game.world;
  UIManager& ui = world.Use<UIManager>();
  const ViewServices services{std::make_shared<LocalizationService>(), nullptr};
};

// Three views lie inside each other, with an object without a view between the first two, so calls
// have to pass through it to reach the views below.
TEST_F(StoryViews, ServicesShowingAndDataReachEachViewBelowOnce) {
  Object& top = Read(R"({"components": [{"class": "NumberView"}], "children": [{"name": "Plain", "children": [
      {"components": [{"class": "NumberView"}], "children": [{"components": [{"class": "NumberView"}]}]}]}]})");
  const auto views = top.All<NumberView>();
  int shown = 0, closed = 0;
  views[2]->shownActions.On([&] { ++shown; }).Forever();
  views[2]->closeActions.On([&] { ++closed; }).Forever();

  views[0]->InjectServices(services);
  views[0]->Show();
  views[0]->Show();
  views[0]->Initialize(1);
  views[0]->Initialize(2);
  // The top view hears of both calls to Show, but the innermost was already shown at the second
  // and records a single s.
  EXPECT_EQ(views[0]->news, "ss+1-1+2");
  EXPECT_EQ(views[2]->news, "s+1-1+2");
  EXPECT_EQ(views[2]->Services().localization, services.localization);

  views[0]->Hide();
  EXPECT_FALSE(views[2]->IsShown());
  // Hiding the top marks the views below as not shown, yet leaves their own objects switched on.
  EXPECT_TRUE(views[2]->Owner().IsActiveSelf());
  views[0]->Show();
  world.DestroyNow(top);
  // The innermost view was shown by the first Show and again after the Hide. Its closeActions fire
  // once in all, over a Hide and a destruction.
  EXPECT_EQ(shown, 2);
  EXPECT_EQ(closed, 1);
}

TEST_F(StoryViews, ControlsAreHeardOnlyWhileTheViewIsShown) {
  Object& top = world.Create("View");
  auto& view = top.Add<NumberView>();
  auto& button = top.Add<Button>();
  auto& toggle = top.Add<Toggle>();
  auto& field = top.Add<InputField>();
  std::string heard;
  // Works every control once, and empties heard as it returns it, so that each call reports only
  // its own sounds.
  const auto useAll = [&] {
    button.Click();
    toggle.onChanged.Fire(true);
    field.onChanged.Fire("typed");
    field.onEndEdit.Fire("f");
    return std::exchange(heard, "");
  };
  // Added before the view is shown, so it has to stay silent until then; the two below are added
  // to a shown view and must work at once. The second Show must not subscribe twice, which would
  // give bbtf.
  view.AddAutoListener(ButtonAutoListener(button, [&] { heard += 'b'; }));
  EXPECT_EQ(useAll(), "");
  view.Show();
  view.Show();
  view.AddAutoListener(ToggleAutoListener(toggle, [&](bool) { heard += 't'; }));
  // The empty callback is the one for changes, so "typed" is not heard and only the f of the end
  // of editing is.
  view.AddAutoListener(InputFieldAutoListener(field, {}, [&](std::string text) { heard += text; }));
  EXPECT_EQ(useAll(), "btf");
  view.Hide();
  EXPECT_EQ(useAll(), "");
}

TEST_F(StoryViews, APanelIsFoundAgainByItsExactClass) {
  const Ref fancy(ui.OpenPanel<FancyPanel>(false));
  // No PlainPanel is open yet, so this opens one instead of returning the FancyPanel; the same
  // call further down returns this very panel.
  const Ref plain(ui.OpenPanelIfExist<PlainPanel>(false));
  EXPECT_FALSE(fancy->IsShown());
  EXPECT_TRUE(plain->IsShown());
  EXPECT_EQ(OrderOf(*plain), 7);
  EXPECT_EQ(plain->Owner().Parent(), world.Find("UIRoot/Panels"));
  EXPECT_EQ(plain, &ui.OpenPanelIfExist<PlainPanel>());

  const Ref dialog(ui.OpenDialog<PlainDialog>());
  // Closes the panels but leaves the dialog open.
  ui.CloseAll();
  game.Steps(1);
  EXPECT_FALSE(fancy || plain);
  EXPECT_TRUE(dialog);
  EXPECT_THROW(ui.OpenPanel<BasePanel>(), std::runtime_error);
}

TEST_F(StoryViews, DialogsLieOverEachOtherAndCloseAtATapBesideThem) {
  EXPECT_EQ(OrderOf(ui.OpenDialog<PlainDialog>()), 501);
  const Ref second(ui.OpenDialog<PlainDialog>());
  EXPECT_EQ(OrderOf(*second), 502);
  // The tap already closes the dialog, so the Close after it checks that closing twice does no
  // harm.
  second->Owner().InChildren<Button>()->Click();
  second->Close();
  game.Steps(1);
  EXPECT_FALSE(second);

  auto& fixed = ui.OpenDialog<TopDialog>();
  EXPECT_EQ(OrderOf(fixed), 900);
  fixed.Close();
  // The first dialog is still open at 501, so the next gets 502: the fixed 900 does not push the
  // count up to 901.
  EXPECT_EQ(OrderOf(ui.OpenDialog<PlainDialog>()), 502);
}

TEST_F(StoryViews, ScreensLeadBackUnlessOneCleansTheHistory) {
  const Ref first(ui.OpenScreen<PlainScreen>()), second(ui.OpenScreen<PlainScreen>());
  EXPECT_FALSE(first->IsShown());
  ui.BackScreen();
  // The first call leads from the second screen to the first. This one finds nothing further back
  // and must leave the first shown.
  ui.BackScreen();
  game.Steps(1);
  EXPECT_TRUE(first->IsShown());
  EXPECT_FALSE(second);

  ui.OpenScreen<PlainScreen>();
  const Ref<BaseView> home = ui.OpenScreen<HomeScreen>();
  game.Steps(1);
  EXPECT_THAT(ui.ScreenManager.History(), ElementsAre(home));
  EXPECT_FALSE(first);
}

TEST_F(StoryViews, ASpawnerUsesItsItemsAgain) {
  Object& list = Read(R"({"components": [{"class": "ViewSpawner", "template": "Item"}],
                          "children": [{"name": "Item", "components": [{"class": "NumberView"}]}]})");
  ViewSpawner& spawner = *list.Get<ViewSpawner>();
  const auto three = spawner.Spawn<NumberView>(std::vector{1, 2, 3}, services);
  spawner.Spawn<NumberView>(std::vector{4}, services);
  // The template and the two items left over are switched off, so the search finds only the item
  // that was used again for the 4.
  EXPECT_THAT(list.All<NumberView>(), ElementsAre(three[0].Get()));
  EXPECT_EQ(three[0]->ContextData, 4);

  spawner.DestroyItem(three[1]->Owner());
  // The destroyed item has left the cache, so the third moves up to second place and no new item
  // is made.
  EXPECT_THAT(spawner.Spawn<NumberView>(std::vector{5, 6}, services), ElementsAre(three[0], three[2]));
  EXPECT_TRUE(three[2]->IsShown());
}

TEST_F(StoryViews, AHideableCallsBackAfterItsTime) {
  Object& top = Read(R"({"components": [{"class": "HideableComponent", "timeToFireCallback": 0.5}]})");
  bool isHidden = false;
  top.Get<IHideable<Callback>>()->Hide([&] { isHidden = true; });
  // The half second must lie beyond 20 steps and within 30.
  game.Steps(20);
  EXPECT_FALSE(isHidden);
  game.Steps(10);
  EXPECT_TRUE(isHidden);
}

TEST_F(StoryViews, ALocalizedTextShowsItsKeyOnceItsViewHasServices) {
  Object& top = Read(R"({"components": [{"class": "NumberView"}, {"class": "Text"},
                                        {"class": "LocalizedText", "viewElement": ""}]})");
  LocalizedText& localized = *top.Get<LocalizedText>();
  const Text& label = *top.Get<Text>();
  localized.SetTextKey("early");
  EXPECT_EQ(label.text, "");
  top.Get<NumberView>()->InjectServices(services);
  localized.SetTextKey("key", true);
  EXPECT_EQ(std::pair(label.text, label.rich), std::pair(std::string("key"), true));
  localized.SetTextArgs({"a", "b"});
  // Setting arguments writes the text anew and drops the rich flag that was set with the key.
  EXPECT_EQ(std::pair(label.text, label.rich), std::pair(std::string("[key:ab]"), false));

  Read(R"({"name": "Lost", "components": [{"class": "Text"}, {"class": "LocalizedText"}]})");
  EXPECT_THAT(game.errors, ElementsAre("LocalizedText not set up viewElement for Lost"));
}

TEST_F(StoryViews, ATranslatorFollowsTheLanguage) {
  Object& top = Read(R"({"components": [{"class": "Text", "text": "{0} stars"}, {"class": "TextTranslator"}]})");
  const std::string& shown = top.Get<Text>()->text;
  top.Get<TextTranslator>()->SetArguments({"3"});
  EXPECT_EQ(shown, "3 stars");
  // The template's text serves as the key of the translation, and the arguments given before are
  // put into the new language's text too.
  world.Use<Language>().SetLocalization("de-DE", {{"{0} stars", "{0} Sterne"}});
  EXPECT_EQ(shown, "3 Sterne");
  top.Get<TextTranslator>()->SetText("");
  EXPECT_THAT(game.errors, ElementsAre("Can't translate null or empty string!"));
}

}  // namespace
}  // namespace lumora
