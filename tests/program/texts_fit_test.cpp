#include <gmock/gmock.h>

#include "base/files.h"
#include "base/json.h"
#include "base/text.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/assets/texts.h"
#include "engine/device/device.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/widgets/kinds.h"
#include "engine/widgets/text.h"
#include "framework/module_frame/install_modules.h"
#include "game/game.h"
#include "tools/languages/terms.h"

namespace lumora {
namespace {

// How letters leave the text's rectangle, or what they give up to stay in it; empty when all is well.
std::string Overflow(Text& text) {
  constexpr float SmallestShare = 0.75f;  // of the size that the text was designed with
  const Rect frame = text.Owner().GetRect();
  const std::vector<Text::Letter>& letters = text.Letters();
  for (size_t i = 0; i < letters.size(); ++i) {
    const Text::Letter& letter = letters[i];
    if (!letter.visible) continue;
    if (letter.size < SmallestShare * text.size) return "too small, by " + std::to_string(letter.size / text.size);
    const float slack = 0.2f * letter.size;
    if (letter.base.x < frame.x - slack || letter.base.x + letter.advance > frame.Max().x + slack) return "too wide";
    if (letter.base.y < frame.y - slack || letter.base.y + 0.7f * letter.size > frame.Max().y + slack)
      return "too high";
    if (i > 0 && letters[i - 1].visible && letters[i - 1].line != letter.line) return "a word is broken";
  }
  return "";
}

// The content's templates on a phone's screen, with everything on them showing and nothing at work.
class TextsFit : public testing::TestWithParam<const char*> {
 protected:
  TextsFit() {
    const std::filesystem::path content = Device::FindShippedFiles();
    AddEngineContent(assets);
    AddClasses(GameModules(), assets.classes);
    EXPECT_TRUE(OpenContent(world, content));
    for (const auto& file : std::filesystem::directory_iterator(content / "AssetBundles"))
      bundles.push_back(assets.OpenBundle(file.path()));
    world.Use<Drawing>().SetScreenSize({540, 1170});
    EXPECT_TRUE(world.Use<Texts>().SetLanguage(GetParam()));
  }

  Object& Show(const Template& source) {
    Object& stage = world.Create("Stage");
    if (!source.Top().InChildren<Canvas>(Include::Inactive)) stage.Add<Canvas>().referenceSize = {1080, 1920};
    stage.SetActive(false);
    Object& shown = world.Clone(source.Top(), &stage);
    for (Component* component : shown.All<Component>(Include::Inactive)) {
      if (KindsOf(*component)) continue;
      world.DestroyNow(*component);
    }
    for (Text* text : shown.All<Text>(Include::Inactive))
      for (Object* above = &text->Owner(); above != &stage; above = above->Parent()) above->SetActive(true);
    stage.SetActive(true);
    world.Step(0.02);
    return shown;
  }

  World world;
  Assets& assets = world.Use<Assets>();
  std::vector<std::shared_ptr<AssetBundle>> bundles;
};

TEST_P(TextsFit, WhatTemplatesSay) {
  std::vector<AssetBundle*> packs{&assets.Resources()};
  for (const auto& bundle : bundles) packs.push_back(bundle.get());
  for (AssetBundle* pack : packs) {
    for (const std::string& name : pack->Names()) {
      const auto source = pack->Load<Template>(name);
      if (!source || !source->Top().InChildren<Text>(Include::Inactive)) continue;
      Object& shown = Show(*source);
      for (Text* text : shown.All<Text>()) {
        const std::string overflow = text->text.empty() ? "" : Overflow(*text);
        EXPECT_EQ(overflow, "") << pack->Name() << '/' << name << " says \"" << text->text << '"';
      }
      world.DestroyNow(*shown.Parent());
    }
  }
}

// Where code puts the texts of documents.
TEST_P(TextsFit, WhatCodeWritesIntoThem) {
  constexpr const char *time = "a time", *picnics = "content/live/events/m";
  const struct {
    const char *source, *text, *folder, *key;  // no key: whatever people say
  } frames[] = {
      {"UI/Story/DialogView", "Stage/Box/Message", "content/story", nullptr},
      {"UI/Story/Notification", "Note/Title", "content/story", "notify"},
      {"UI/Hud/Banner", "Banner/Name", "content/story", "title"},
      {"HudCanvas", "Choices/Question/Text", "content/story", "choice"},
      {"CenterTextPanel", "", "content/story", "title"},
      {"tasks_module/Task", "Card/Name", "content/story", "title"},
      {"tasks_module/JournalPopup", "Window/Chapter/Name", "content/story", "title"},
      {"ondrelle_gameplay_tutorial/TutorialPopup", "Window/Ribbon/Title", "content/tutorials", "title"},
      {"ondrelle_gameplay_tutorial/TutorialPopup", "Window/Description", "content/tutorials", "description"},
      {"achievements_module/AchievementPopup", "Window/Message", "content/shipped/config/achievement", "Message"},
      {"game_events_with_levels/GameEventWithLevelsPopup", "Window/Ribbon/Title", picnics, "title"},
      {"game_events_with_levels/GameEventWithLevelsPopup", "Window/Description", picnics, "description"},
      {"relic_trails/RelicTrail_FTUE", "Window/Story", "content/shipped/config/relic_trails_ftue.json", "description"},
      {"relic_trails/RelicTrail_Harvest", "Window/Story", "content/live/events", "description"},
      {"relic_trails/OutfitTier", "Lantern/Amount", "content/live/events", "Title"},
      {"mini_game_view/ResultPopup", "Window/Ribbon/Title", "modules/mini_games/mini_game_launcher.cpp", ""},
      {"UI/Dice/TooltipPaper", "Header", "content/resources/scenes/YatzyGameScene.json", "headerText"},
      {"UI/Dice/TooltipPaper", "Main", "content/resources/scenes/YatzyGameScene.json", "mainText"},
      {"UI/Dice/TooltipPaper", "Score", "content/resources/scenes/YatzyGameScene.json", "scoreText"},
      {"error_popups_module/MessagePopup", "Window/Description", "modules/progress_messages", ""},
      {"loading_module/LoadingPopup", "Progress/Text", "", tongue::LoadingStep},
      {"chests_module/ChestSlot", "Available/Name", "content/shipped/config/chests_config.json", "Name"},
      {"chests_module/ChestSlot", "Available/Time", time, ""},
      {"chests_module/ChestSlot", "Popup/Available/Time", time, ""},
      {"MapObjectBubbles/MapObjectBubbleDefault", "Bubble/Body/Timer", time, ""},
      {"UI/InventoryCell", "Name", "content/resources/QVSettings.json", "PrettyName"},
      {"UI/Shop/Goods", "Title", "content/shipped/config/shop_module_config.json", "title_localization_key"},
      {"UI/Shop/Bundle", "Title", "content/shipped/config/shop_module_config.json", "title_localization_key"},
  };
  const Json published = Json::Parse(ReadFile("content/live/german.json").value());
  const auto translate = [&](const std::string& text) {
    const Json* const german = std::string_view(GetParam()) == "German" ? published.Find(text) : nullptr;
    return german ? german->Text() : world.Use<Texts>().Translate(text);
  };
  std::vector<tongue::Term> terms = tongue::Sources::Of("", "content/live").terms;
  terms.push_back({"{0}h {1}m", time, ""});
  for (const auto& frame : frames) {
    const std::string name = frame.source;
    const size_t slash = name.find('/');
    const auto bundle = assets.FindBundle(name.substr(0, slash));
    const auto source = bundle ? bundle->Load<Template>(name.substr(slash + 1)) : assets.Load<Template>(name);
    ASSERT_TRUE(source) << name;
    Object& shown = Show(*source);
    Text& text = *(*frame.text ? shown.FindChild(frame.text) : &shown)->Get<Text>();
    for (const tongue::Term& term : terms) {
      const bool isLine = std::isupper(static_cast<unsigned char>(term.key[0]));
      if (!term.place.starts_with(frame.folder) || (frame.key ? term.key != frame.key : !isLine)) continue;
      text.text = Compose(translate(term.text), {"23", "23", "23", "23"});
      world.Step(0.02);
      EXPECT_EQ(Overflow(text), "") << name << ' ' << frame.text << " says \"" << text.text << '"';
    }
    world.DestroyNow(text.Owner().Root());
  }
}

INSTANTIATE_TEST_SUITE_P(, TextsFit, testing::Values("English", "German"),
                         [](const auto& language) { return std::string(language.param); });

}  // namespace
}  // namespace lumora
