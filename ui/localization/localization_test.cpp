#include <gmock/gmock.h>

#include "engine/assets/test_content.h"
#include "engine/assets/texts.h"
#include "engine/widgets/pointer.h"
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"
#include "framework/testing.h"

namespace lumora {

ModuleLibrary LocalizationModule();

namespace {

struct Localization : testing::Test {
  Localization() {
    TextTable german;
    german.language = "German";
    german.code = "de";
    german.texts = {{"Play", "Spielen"}, {"Hello, {player}!", "Hallo, {player}!"}, {"you", "du"}};
    game.world.Use<Texts>().Add(german);
  }
  TestProject game{{LocalizationModule(), Library<Text>("Test")},
                   {{"Sign.json", R"({"components": [{"class": "Text", "text": "Play"}]})"},
                    {"Name.json", R"({"components": [{"class": "Text", "rich": false}]})"}}};
  const std::shared_ptr<ILocalizationManager> manager = game.project.Get<ILocalizationManager>();
};

TEST_F(Localization, AChangeOfLanguageIsToldToEverybody) {
  std::string heard;
  const Subscription event = manager->OnLanguageChanged.On([&] { heard += "event "; });
  const Subscription signal = game.project.Get<SignalBus>()->On<LanguageChangedSignal>(
      [&](const LanguageChangedSignal& signal) { heard += signal.LanguageChangedSignalEntity.Language; });
  EXPECT_THAT(manager->GetAllLanguages(), testing::ElementsAre("English", "German"));
  EXPECT_EQ(manager->GetTranslation("Play"), "Play");
  manager->SetCurrentLanguage("German");
  manager->SetCurrentLanguage("Latin");
  EXPECT_EQ(heard, "event German");
  EXPECT_EQ(manager->CurrentLanguage(), "German");
  EXPECT_EQ(manager->GetTranslation("Play"), "Spielen");
  EXPECT_EQ(manager->GetTranslation("Nobody wrote this"), "Nobody wrote this");
}

TEST_F(Localization, ParametersMayBeTermsThemselves) {
  manager->SetCurrentLanguage("German");
  game.world.Use<Texts>().values["player"] = [] { return "you"; };
  const std::string greeting = manager->GetTranslation("Hello, {player}!");
  EXPECT_EQ(manager->ApplyLocalizationParams(greeting, true), "Hallo, du!");
  EXPECT_EQ(manager->ApplyLocalizationParams(greeting, false), "Hallo, you!");
}

TEST_F(Localization, WhatStandsOnTheScreenFollowsTheLanguage) {
  game.world.Use<Ui>();
  const auto sign = game.world.Use<Assets>().Load<Template>("Sign");
  Text& before = *Instantiate(game.project, *sign).Get<Text>();
  Text& written = *Instantiate(game.project, *sign).Get<Text>();
  written.text = manager->GetTranslation("you");
  Text& named = *Instantiate(game.project, *game.world.Use<Assets>().Load<Template>("Name")).Get<Text>();
  named.text = "Play";  // a player may be called so
  manager->SetCurrentLanguage("German");
  const Text& after = *Instantiate(game.project, *sign).Get<Text>();
  EXPECT_EQ(before.text, "Spielen");
  EXPECT_EQ(after.text, "Spielen");
  EXPECT_EQ(written.text, "du");
  EXPECT_EQ(named.text, "Play");

  before.Owner().SetActive(false);
  manager->SetCurrentLanguage("English");
  before.Owner().SetActive(true);
  EXPECT_EQ(before.text, "Play");
  EXPECT_EQ(written.text, "you");
}

}  // namespace
}  // namespace lumora
