/*
 * Checks the event dispatcher, the configurations and the making of services. The StoryShell
 * fixture sets up a project with the story's module and one configuration document, and its tests
 * work on the AppServices found there. The other tests need no project and build their objects
 * directly. Errors that the code logs are collected in game.errors and compared like results.
 */
#include <gmock/gmock.h>

#include "engine/draw/material.h"
#include "framework/testing.h"
#include "story/groundwork/config_service.h"
#include "story/groundwork/event_dispatcher.h"
#include "story/missions/story_service.h"
#include "story/shell/app_services.h"
#include "story/story_modules.h"

namespace lumora {
namespace {

TEST(EventDispatcher, AListenerHearsItsOwnEventWithItsOwnTypeOfValue) {
  EventDispatcherService dispatcher;
  std::string heard;
  const auto hear = [&](const int& value) { heard += std::to_string(value); };
  // Not const like the others, because it is ended halfway through the test.
  Subscription first = dispatcher.AddEventListener<int>(GameEventType::WorldClick, hear);
  const Subscription second = dispatcher.AddEventListener<int>(GameEventType::WorldClick, hear);
  const Subscription plain =
      dispatcher.AddEventListener(EditorEventType::MapObjectBrushActivate, [&] { heard += '!'; });

  dispatcher.DispatchEvent(GameEventType::WorldClick, 1);
  // The listeners for WorldClick take an int, so a FloorLevel passes them by.
  dispatcher.DispatchEvent(GameEventType::WorldClick, FloorLevel::Main);
  dispatcher.DispatchEvent(GameEventType::PressAndHold, 2);
  // The listener of this event takes no value and stays silent when one is sent; only the next
  // line reaches it.
  dispatcher.DispatchEvent(EditorEventType::MapObjectBrushActivate, 3);
  dispatcher.DispatchEvent(EditorEventType::MapObjectBrushActivate);
  first.End();
  dispatcher.DispatchEvent(GameEventType::WorldClick, 4);
  // "11" comes from both listeners at the first click, "!" from the one without a value, and "4"
  // from the second alone, after the first has ended.
  EXPECT_EQ(heard, "11!4");
}

struct StoryShell : ::testing::Test {
  // There is a document for the game configuration but none for the names, which the first test
  // depends on. Inside the raw string the doubled backslash is JSON's escape for a single one.
  TestProject game{{VarovUvazedeModule()},
                   {{"Configs/GameConfig/GameConfig.json", R"({"class": "GameConfigModel", "behaviorIdleTimeout": 4,
                      "bundlesPriorityList": [{"identifier": "Ada", "bundlePath": "people\\ada", "bundleType": "Character"}]})"}}};
  // The cast gives access to calls such as InitializeConfigService, which the IServices contract
  // does not offer.
  const std::shared_ptr<AppServices> services = std::dynamic_pointer_cast<AppServices>(game.project.Get<IServices>());
};

TEST_F(StoryShell, TheConfigurationsLoadOnceAndAMissingListOfNamesIsReplaced) {
  services->InitializeConfigService();
  services->Config->LoadConfigs();
  services->InitializeConfigService();  // the next scene, while the first still loads
  ConfigService& config = *services->Config;
  int loaded = 0;
  const Subscription listening =
      config.OnConfigsLoaded.On([&] { loaded += config.gameConfig && config.nameConfig ? 1 : 100; });
  config.LoadConfigs();
  config.LoadConfigs();
  game.Steps(2);
  ASSERT_EQ(loaded, 1);
  EXPECT_THAT(game.errors, ::testing::ElementsAre(::testing::StartsWith("Can't load name config.")));
  EXPECT_EQ(StoryService(nullptr, nullptr, services).GetBehaviorIdleTime(), 4);

  // An empty name counts as "Object", which is why asking for "Object" below gives 1 and not 0.
  // Groups have a counter of their own.
  EXPECT_EQ(config.nameConfig->GenerateObjectName(""), "Object_0");
  EXPECT_EQ(config.nameConfig->GenerateGroupName(), "Group_0");
  EXPECT_EQ(config.nameConfig->GenerateObjectName("Object"), "Object_1");

  GameConfigModel& settings = *config.gameConfig;
  EXPECT_EQ(settings.bundlesPriorityList.at(0).ToString(), "people/ada (i: Ada    t:Character    scene:");
  settings.AddBundle({"Bo", "people\\bo"});
  // Neither an unknown path nor the index -1 may remove anything. The bundle given as people\ada
  // is then found as people/ada, which leaves only Bo.
  settings.RemoveBundle("people/nobody");
  settings.RemoveBundleAt(-1);
  settings.RemoveBundle("people/ada");
  ASSERT_EQ(settings.bundlesPriorityList.size(), 1u);
  EXPECT_EQ(settings.bundlesPriorityList[0].bundlePath, "people/bo");
}

TEST_F(StoryShell, AServiceThatTheMapLacksIsAnErrorWithItsName) {
  // This test has not had any game services made, so World is still null.
  EXPECT_FALSE(services->World);
  EXPECT_THAT([this] { *services->World; }, ::testing::ThrowsMessage<std::logic_error>("This map has no WorldService"));
}

TEST(GameConfig, AWindowHasADoorsMaterialsButFromOutside) {
  GameConfigModel config;
  // Three separate materials, so that comparing pointers shows which field an answer came from.
  for (auto* material :
       {&config.doorDefaultMaterial, &config.doorStencilMaskMaterial, &config.mapObjectOutsideMaterial})
    *material = std::make_shared<Material>();
  EXPECT_EQ(config.GetObjectDefaultMaterial(ObjectType::Window), config.doorDefaultMaterial);
  EXPECT_EQ(config.GetObjectStencilMaskMaterial(ObjectType::Window), config.doorStencilMaskMaterial);
  EXPECT_EQ(config.GetOutsideMaterial(ObjectType::Window), config.mapObjectOutsideMaterial);
  EXPECT_EQ(config.GetOutsideMaterial(ObjectType::Door), nullptr);
}

TEST(NameConfig, CountsOnFromWhatItsDocumentSays) {
  NameConfigModel names;
  FieldReader reader;
  LayoutOf<NameConfigModel>().Read(
      &names,
      Json::Parse(R"({"counter": [{"name": "Chair", "counter": 4}, {"name": "Group", "counter": 2147483647}]})"),
      reader);
  // Chair goes on from 4 to 5. Group stands at the largest int and starts again at 0 instead of
  // overflowing. Chapter is not in the document and begins at 0.
  EXPECT_EQ(names.GenerateObjectName("Chair") + names.GenerateGroupName() + names.GenerateChapterName(),
            "Chair_5Group_0Chapter_0");
}

TEST_F(StoryShell, EverySceneGetsNewServicesAndOthersAreMadeByContract) {
  std::vector<std::shared_ptr<EventDispatcherService>> dispatchers;
  // Holding both dispatchers keeps the first one alive, so the second cannot be given its address
  // and pass for the same object.
  const Subscription listening =
      services->OnInitializationComplete.On([&](IServices& ready) { dispatchers.push_back(ready.Dispatcher); });
  services->InitializeGameServices();
  services->ReloadGameServices();
  ASSERT_EQ(dispatchers.size(), 2u);
  EXPECT_NE(dispatchers[0], dispatchers[1]);

  std::shared_ptr<Asset> made;
  // Nothing is bound to Asset yet, so this logs an error; after the Bind below the same call makes
  // a NameConfigModel.
  services->CreateService(made);
  EXPECT_THAT(game.errors, ::testing::ElementsAre("Service can not be created for Asset"));
  services->Bind<Asset, NameConfigModel>();
  services->CreateService(made);
  EXPECT_TRUE(std::dynamic_pointer_cast<NameConfigModel>(made));
}

}  // namespace
}  // namespace lumora
