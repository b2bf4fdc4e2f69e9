#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "backend/local/local_backend.h"
#include "framework/contracts/services.h"
#include "framework/preloader/preloader_manager.h"
#include "framework/preloader_view/text_changer.h"
#include "framework/testing.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/config/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;

class Preloader : public testing::Test {
 protected:
  // Runs the start-up and writes down what happened in which order.
  std::vector<std::string> Run(const char* configuration) {
    TestProject game({PreloaderModule(), LumoraPreloaderModule(), PlayerProfileModule()}, {},
                     Json::Parse(configuration));
    Device::Current().store = store;
    std::vector<std::string> journal;
    SignalBus& signals = *game.project.Get<SignalBus>();
    signals.On<OnPreloaderStartedSignal>([&](auto&) { journal.push_back("started"); }).Forever();
    signals.On<OnBeforeQVSDKInitSignal>([&](auto&) { journal.push_back(QVApi::IsInit() ? "late" : "before"); })
        .Forever();
    signals
        .On<OnQVSDKInitCompletedSignal>([&](auto&) {
          journal.push_back(QVApi::IsInit() ? "ready" : "early");
          if (meanwhile) meanwhile();
        })
        .Forever();
    signals.On<PreloaderExitFlowParametrizedSignal>([&](auto&) { journal.push_back("exit with " + Kept()); }).Forever();
    const auto preloader = game.project.Get<Container>("PreloaderSubcontainer")->Get<PreloaderManager>();
    preloader->StartPreloading();
    for (int i = 0; i < 5000 && (journal.empty() || !journal.back().starts_with("exit")); ++i) {
      game.Steps(1);
      game.sdk.Settle();  // another thread writes the configuration
    }
    EXPECT_TRUE(game.errors.empty());
    return journal;
  }
  std::string Kept() const { return store->GetText("preloaderConfig", "nothing"); }
  std::shared_ptr<KeyValueStore> store = std::make_shared<KeyValueStore>();
  std::function<void()> meanwhile;
};

TEST_F(Preloader, GoesOnWithoutAConfiguration) {
  EXPECT_THAT(Run("{}"), ElementsAre("started", "before", "ready", "exit with nothing"));
}

TEST_F(Preloader, KeepsAChangedConfigurationBeforeTheGameGoesOn) {
  const std::string kept = R"(exit with {"BackgroundText":"Hello","BackgroundRawImage":null})";
  const char* const hello = R"({"preloader_module_config": {"text": "Hello"}})";
  EXPECT_THAT(Run(hello), ElementsAre("started", "before", "ready", kept));
  EXPECT_THAT(Run(hello), ElementsAre("started", "before", "ready", kept));
  EXPECT_THAT(Run("{}"), ElementsAre("started", "before", "ready", kept));
}

TEST_F(Preloader, DoesNotWaitForAChangeThatIsKeptAlready) {
  const std::string kept = R"({"BackgroundText": "Hello", "BackgroundRawImage": null})";
  meanwhile = [&] { store->SetText("preloaderConfig", kept); };
  EXPECT_THAT(Run(R"({"preloader_module_config": {"text": "Hello"}})"),
              ElementsAre("started", "before", "ready", "exit with " + kept));
}

TEST(PreloaderConfig, IsForgottenWithTheConfigurationThatWithdrawsIt) {
  const TestFolder folder;
  Device::Current().KeepDataIn(folder.path);
  LocalBackend server{{}};
  server.Store().PutConfig(2, {ConfigDocument(Json::Object(), 2).Write()});
  server.Store().PromoteConfig(2);
  SdkSetup setup = OfflineSdk(Json::Parse(R"({"preloader_module_config": {"text": "Hello"}})"));
  const auto settings = ShippedSettings();
  settings->Bundles.DefaultConfigVersion = 1;
  setup.settings = settings;
  setup.backend = server.Address();
  TestProject game({PreloaderModule(), PlayerProfileModule()}, {}, setup);
  KeyValueStore& store = *Device::Current().store;
  store.SetText("preloaderConfig", R"({"BackgroundText": "Hello", "BackgroundRawImage": null})");
  InitSdk();
  for (int i = 0; i < 5000 && !QVConfig::IsPreparingConfigExists(); ++i) {
    game.Steps(1);
    game.sdk.Settle();
  }
  EXPECT_TRUE(store.Has("preloaderConfig"));
  EXPECT_TRUE(QVConfig::ApplyLocalUpdates(true));
  EXPECT_FALSE(store.Has("preloaderConfig"));
}

TEST(PreloaderConfig, ReadsWhatItKept) {
  TestProject game;
  auto& store = *Device::Current().store;
  const PreloaderConfigRepository repository;
  EXPECT_EQ(repository.Get(), std::nullopt);
  store.SetText("preloaderConfig", R"({"BackgroundText": null, "BackgroundRawImage": "YWJj"})");
  EXPECT_EQ(repository.Get(), (PreloaderConfigEntity{{}, "abc"}));
  for (const char* text : {"null", "{broken", "[]"}) {
    store.SetText("preloaderConfig", text);
    EXPECT_EQ(repository.Get(), std::nullopt) << text;
  }
}

TEST(TextChanger, ShowsAllTextsInTurn) {
  TestProject game;
  World& world = game.world;
  Text& text = world.Create("text").Add<Text>();
  Object& object = world.Create("tips");
  object.Add(ClassInfo::Of<TextChanger>(), [&](Component& component) {
    auto& changer = static_cast<TextChanger&>(component);
    game.project.Inject(changer);
    changer.progressBarText = text;
    changer.options = {"a", "b", "c"};
  });
  std::vector<std::string> shown;
  for (int i = 0; i < 40; ++i, world.Step(0.2))
    if (shown.empty() || shown.back() != text.text) shown.push_back(text.text);
  ASSERT_EQ(shown.size(), 4u);
  EXPECT_EQ(shown[3], shown[0]);
  EXPECT_THAT(std::vector(shown.begin(), shown.begin() + 3), testing::UnorderedElementsAre("a", "b", "c"));
  object.SetActive(false);
  const std::string last = text.text;
  for (int i = 0; i < 20; ++i) world.Step(0.2);
  EXPECT_EQ(text.text, last);
}

}  // namespace
}  // namespace lumora
