/*
 * Plays whole maps from files in memory and checks when their states change, what outlives a
 * reload, how bundles open and close, and what is said of a broken map. A test first edits the
 * scene, files, bundles or configuration; then Begin or Play launches a game from them and fills
 * in the services, the entry point and a listener that collects each story service handed out. A
 * second Play launches another game, so things found in the first must be looked up again.
 * Failures inside a frame are collected in game->errors.
 */
#include "story/shell/entry_point.h"

#include <gmock/gmock.h>

#include "engine/draw/camera.h"
#include "engine/objects/scenes.h"
#include "engine/objects/template.h"
#include "story/groundwork/game_config.h"
#include "story/groundwork/story_assets.h"
#include "story/map/camera/camera_controller.h"
#include "story/map/camera/game_input.h"
#include "story/map/map_navigation.h"
#include "story/map/people/character_assets.h"
#include "story/map/storage/storage_service.h"
#include "story/map/world_initializer.h"
#include "story/missions/story_service.h"
#include "story/shell/game_states.h"
#include "story/test_map.h"
#include "ui/asset_bundles/asset_bundles_storage.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Bundles in memory.
struct ShelfOfBundles : PlaceholderAssetBundlesStorageManager {
  explicit ShelfOfBundles(Assets& assets) : assets(assets) {}
  // Null says that there is no such bundle; asking does not open it.
  std::shared_ptr<AssetBundleAccessor> GetAssetBundleAccessor(const std::string& name) override {
    AssetBundleInformation info;
    info.bundlePath = name;
    return bundles.contains(name) ? std::make_shared<AssetBundleAccessor>(*this, info) : nullptr;
  }
  BundlePointer LoadAssetBundleSync(const std::string& name) override {
    // An unknown name throws here. The archive is packed anew at each opening, so a bundle can be
    // opened again after it was unloaded.
    return assets.OpenBundle(name, WriteZip(bundles.at(name)));
  }
  void UnloadAssetBundle(const std::string& name, bool withObjects) override {
    if (const auto open = assets.FindBundle(name)) open->Unload(withObjects);
  }
  Assets& assets;
  std::map<std::string, std::vector<ZipFile>> bundles;
};

// The number of services given tells how often a map has been built: 1 after a start, 2 after a
// reload.
struct StoryListener : Component, IStoryServiceInjectable {
  void InjectServices(const std::shared_ptr<IStoryService>& service) override { given.push_back(service); }
  std::vector<std::shared_ptr<IStoryService>> given;
};

struct MapShell : testing::Test, TestMapScene {
  MapShell() { AddEntryPoint(); }

  // Replaces the whole configuration, so a second call does not add to the first. The fields are
  // the inside of a JSON object, without a comma at either end, and have to be set before Begin.
  void Configure(const std::string& fields) {
    std::ranges::find(files, std::string(GameConfigModel::Path) + ".json", &ZipFile::name)->content =
        R"({"class": "GameConfigModel", )" + fields + "}";
  }
  // Up to the scene's first frame.
  void Begin(const std::string& name = "Cottage") {
    // The order matters: Launch makes the game, and the shelf and the listener have to be in place
    // before the scene loads, because its map needs them as it starts. The shelf gets a copy, so
    // bundles changed afterwards are not seen.
    Launch();
    const auto shelf = std::make_shared<ShelfOfBundles>(game->world.Use<Assets>());
    shelf->bundles = bundles;
    game->project.Bind<IAssetBundlesStorage>("Local").Instance(shelf);
    // In the persistent scene the listener outlives the maps, so it also hears of a second one.
    listener = game->world.Create("Story", game->world.PersistentScene().top.get()).Add<StoryListener>();
    services = std::dynamic_pointer_cast<AppServices>(game->project.Get<IServices>());
    game->world.Use<Scenes>().Load(name);
    Wait();
    entry = game->world.First<EntryPoint>();
  }
  // A map plays from its third frame on, so the frame in Begin and three more here are enough.
  void Play(const std::string& name = "Cottage") { Begin(name), Wait(3 * Frame); }
  bool IsOpen(const std::string& bundle) const { return game->world.Use<Assets>().FindBundle(bundle) != nullptr; }

  std::map<std::string, std::vector<ZipFile>> bundles;
  Ref<StoryListener> listener;
  Ref<EntryPoint> entry;
};

TEST_F(MapShell, AMapPlaysOnceItsConfigurationIsThereAndUntilItsSceneEnds) {
  Begin();
  EXPECT_EQ(entry->StateMachine()->CurrentStateType(), GameStateType::Config);
  std::string story;
  // The inner function takes the word by value, since the parameter is gone once note returns;
  // story is shared, so the words show the order of the events.
  const auto note = [&](const char* word) { return [&story, word](auto&&...) { story += word; }; };
  const Subscription all[] = {services->OnInitializationComplete.On(note("made ")),
                              services->OnStoryInclude.On(note("story ")),
                              services->OnInjectionComplete.On(note("built ")), services->OnDestroyed.On(note("gone"))};
  Wait(1);
  EXPECT_EQ(entry->StateMachine()->CurrentStateType(), GameStateType::Play);
  ASSERT_EQ(listener->given.size(), 1u);

  int clicks = 0;
  const Subscription clicking = Thing("chair").OnCLick.On([&] { ++clicks; });
  const auto click = [&] { listener->given[0]->GetInputController()->OnObjectClick.Fire(Thing("chair")); };
  click();
  // The component alone goes, so the chair is still there to be clicked; the count stays at 1
  // because the click is no longer passed on.
  game->world.DestroyNow(*entry);
  click();
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(story, "made story built gone");
  EXPECT_THAT(game->errors, IsEmpty());
}

TEST_F(MapShell, TheStoryHearsOfAMapWhoseStartHasFailed) {
  struct Clumsy : Component, IStoryServiceInjectable {
    void InjectServices(const std::shared_ptr<IStoryService>&) override { throw std::runtime_error("slipped"); }
  };
  Begin();
  // As first child, Clumsy is reached before the listener, so the listener's 1 service shows that
  // a throwing neighbour does not stop the round.
  game->world.Create("Clumsy", game->world.PersistentScene().top.get()).Add<Clumsy>().Owner().SetSiblingIndex(0);
  const Subscription failing = services->OnInjectionComplete.On([](IServices&) { throw std::runtime_error("fell"); });
  Wait(1);
  EXPECT_EQ(listener->given.size(), 1u);
  // The errors stand in the order of the steps: the subscriber to OnInjectionComplete fails first,
  // then Clumsy.
  EXPECT_THAT(game->errors, ElementsAre(HasSubstr("fell"), HasSubstr("slipped")));
}

TEST_F(MapShell, WithoutBundlesTheWorldIsAnEditors) {
  const auto isEditors = [this] {
    return dynamic_cast<EditorPlayWorldInitializer*>(game->world.First<IsometricWorld>()->GetWorldInitializer());
  };
  Play();
  EXPECT_TRUE(isEditors());
  EXPECT_THROW(listener->given.at(0)->GetStoryAssetsService()->UnloadAllNpcs(), std::logic_error);
  Configure(R"("loadAssetsFromAssetBundles": true)");
  Play();
  EXPECT_FALSE(isEditors());
}

TEST_F(MapShell, AReloadBuildsTheWorldAnewAndKeepsWhatStores) {
  Configure(R"("loadAssetsFromAssetBundles": true)");
  Play();
  const auto world = services->World;
  const auto storage = services->Storage;
  const auto ground = Navigation().GetSpriteByCellPosition({}, FloorLevel::Main);
  ASSERT_NE(ground, nullptr);
  services->Reload();
  Wait(4 * Frame);
  EXPECT_EQ(Navigation().GetSpriteByCellPosition({}, FloorLevel::Main), ground);
  EXPECT_NE(services->World, world);
  EXPECT_NE(services->World->GetMapObjectById("chair"), nullptr);
  EXPECT_EQ(services->Storage, storage);
  EXPECT_EQ(listener->given.size(), 2u);

  game->world.DestroyNow(entry->Owner());
  services->Reload();
  EXPECT_FALSE(services->ReloadProcess);
  EXPECT_THAT(game->errors, IsEmpty());
}

TEST_F(MapShell, AMapMayLieInABundleWhichIsOpenWhileItPlays) {
  const auto dust = std::ranges::find(files, "Dust.json", &ZipFile::name);
  bundles = {
      {"house", {{"scenes/House.json", scene.Write()}, *dust}}, {"early", {{"a.txt", ""}}}, {"Ada", {{"a.txt", ""}}}};
  // Dust.json has been copied into the bundle by now; erased any earlier, the iterator would no
  // longer be valid for that. From here on the file can be found just in the bundle.
  files.erase(dust);
  // house opens as the bundle of the scene and early for its loadOnStart, while Ada is merely
  // listed until someone asks for the person.
  Configure(R"("loadAssetsFromAssetBundles": true, "bundlesPriorityList": [
      {"bundlePath": "house", "parentSceneName": "House"}, {"bundlePath": "early", "loadOnStart": true},
      {"bundlePath": "Ada", "identifier": "Ada", "bundleType": "Character"}])");
  Play("House");
  EXPECT_TRUE(Room("pantry").Placeholder);
  EXPECT_TRUE(IsOpen("early"));
  EXPECT_FALSE(IsOpen("Ada"));
  EXPECT_TRUE(services->Assets->GetCharacterBundles().contains("Ada"));

  game->world.Use<Scenes>().Load("House");
  Wait(4 * Frame);
  EXPECT_EQ(listener->given.size(), 2u);
  EXPECT_TRUE(Room("pantry").Placeholder);
  game->world.DestroyNow(*game->world.First<EntryPoint>());
  EXPECT_FALSE(IsOpen("house") || IsOpen("early"));
  EXPECT_THAT(game->errors, IsEmpty());
}

TEST_F(MapShell, PeopleStayWhenTheirBundlesClose) {
  for (const char* name : {"Ada", "Bo"})
    bundles[name] = {{std::string(name) + ".json", R"({"components": [{"class": "NpcView"}]})"}};
  Configure(R"("loadAssetsFromAssetBundles": true, "bundlesPriorityList": [
      {"bundlePath": "Ada", "identifier": "Ada", "bundleType": "Character"},
      {"bundlePath": "Bo", "identifier": "Bo", "bundleType": "Character"}])");
  Play();
  ICharacterAssetsService& people = *listener->given.at(0)->GetStoryAssetsService();
  EXPECT_EQ(people.GetNpcView("Cy"), nullptr);
  // The first round closes Ada alone and leaves Bo open. The second can start just because
  // GetNpcView opens Ada again, and then closes both.
  for (const bool isAll : {false, true}) {
    ASSERT_TRUE(people.GetNpcView("Ada") && people.GetNpcView("Bo"));
    const auto ada = game->world.Use<Assets>().FindBundle("Ada")->Load<Template>("Ada");
    isAll ? people.UnloadAllNpcs() : people.UnloadNpc("Ada");
    EXPECT_FALSE(IsOpen("Ada"));
    EXPECT_EQ(IsOpen("Bo"), !isAll);
    EXPECT_TRUE(ada->IsAlive());
  }
  EXPECT_THAT(game->errors, IsEmpty());
}

TEST_F(MapShell, TemplatesOfPeopleGoWithTheirMap) {
  bundles["Ada"] = {{"Ada.json", R"({"components": [{"class": "NpcView"}]})"}};
  Configure(R"("loadAssetsFromAssetBundles": true, "bundlesPriorityList": [
      {"bundlePath": "Ada", "identifier": "Ada", "bundleType": "Character"}])");
  Play();
  // Held through the end of the map: the template has to go even while somebody keeps the service.
  const std::shared_ptr<IStoryService> heldByFinishedActions = listener->given.at(0);
  ASSERT_TRUE(heldByFinishedActions->GetStoryAssetsService()->GetNpcView("Ada"));
  const std::weak_ptr<Template> ada = game->world.Use<Assets>().FindBundle("Ada")->Load<Template>("Ada");
  game->world.DestroyNow(*game->world.First<EntryPoint>());
  EXPECT_TRUE(ada.expired());
}

TEST_F(MapShell, RecordsComeFromTheResourcesAndThenFromEachBundleOfTheScene) {
  const auto rooms = [](const std::string& name, const std::string& more = "") {
    return R"({"Objects": [{"id": "hall", "name": ")" + name + "\"}" + more + "]}";
  };
  // hall is in the resources and in each bundle, shed in the resources alone. So false, which
  // leaves the resources out, gives 1 record and true gives 2; the hall is then named "second", by
  // bundle a.
  files.push_back({"Configs/SerializedData/CottageDefaultGroupData.txt", rooms("built in", R"(, {"id": "shed"})")});
  bundles = {{"b", {{"BundleGroupData.txt", rooms("first")}}},
             {"a", {{"BundleGroupData.txt", rooms("second")}}},
             {"other", {{"BundleGroupData.txt", rooms("elsewhere")}}}};
  // lost exists nowhere and gives the one error; other belongs to another scene, so its hall must
  // not show up.
  Configure(R"("loadAssetsFromAssetBundles": true, "bundlesPriorityList": [
      {"bundlePath": "b"}, {"bundlePath": "a", "parentSceneName": "Cottage"}, {"bundlePath": "lost"},
      {"bundlePath": "b", "parentSceneName": "Cottage"}, {"bundlePath": "other", "parentSceneName": "Shed"}])");
  Play();
  EXPECT_THAT(game->errors, ElementsAre(HasSubstr("Can't find asset bundle \"lost\".")));

  std::map<std::string, GroupModel> models;
  services->Storage->LoadGroupData("Cottage", models, false);
  EXPECT_EQ(models.size(), 1u);
  services->Storage->LoadGroupData("Cottage", models, true);
  EXPECT_EQ(models.size(), 2u);
  EXPECT_EQ(models["hall"].name, "second");
  EXPECT_THROW(services->Storage->LoadGroupData("Shed", models, true), std::runtime_error);
}

TEST_F(MapShell, WithoutItsModuleItIsInertButForAnEditor) {
  Launch();
  World& world = game->world;
  EXPECT_EQ(world.Create("Map").Add<EntryPoint>().StateMachine(), nullptr);
  EXPECT_THAT(game->errors, ElementsAre(HasSubstr("injectedServices == null on start of entry points!")));

  // Has to come before the next entry point, whose Created reads it to decide between an error and
  // services of its own.
  world.isPlaying = false;
  EntryPoint& edited = world.Create("Edited").Add<EntryPoint>();
  AppServices* const own = edited.GetCurrentGameServices();
  own->InitializeEditorServices();
  EXPECT_TRUE(own->World && own->Storage->LoadProgressGroupData().empty());
  EXPECT_FALSE(own->Camera || own->Assets);
  // Frames pass without Process while isPlaying is false; EditorProcess does the stepping by hand.
  Wait(1);
  edited.StateMachine()->EditorProcess();
  EXPECT_EQ(edited.StateMachine()->CurrentStateType(), GameStateType::Config);

  const auto next = std::make_shared<AppServices>(edited);
  IServices* successor = nullptr;
  const Subscription ending = own->OnDestroyed.On([&](IServices* taker, IServices&) { successor = taker; });
  // Initialize hands the new services to the Destroy of the old ones, whose event names them as
  // the taker.
  edited.Initialize(next);
  EXPECT_EQ(successor, next.get());

  EditorGameState editing(next, edited.Owner());
  edited.Owner().SetLocalPosition({3, 4, 5});
  editing.SetupDefaultPosition();
  EXPECT_EQ(edited.Owner().LocalPosition(), Vec3());
  editing.SetupCamera();
  EXPECT_EQ(world.First<CameraController>()->GetCamera().orthographicSize, 4);
  for (const bool isPlaying : {false, true}) {
    world.isPlaying = isPlaying;
    editing.ProcessState();
    EXPECT_EQ(editing.isReadyForExit, isPlaying);
  }
}

TEST_F(MapShell, TheCheckRefusesAMapWithoutAWorldOrACamera) {
  EXPECT_EQ(Mistakes(), "");
  scene = Json::Parse(R"({"children": [{"name": "Map", "components": [{"class": "EntryPoint"}]}]})");
  // Both refusals come from one check, as the first does not end it.
  EXPECT_THAT(Mistakes(), testing::AllOf(HasSubstr("IsometricWorld"), HasSubstr("CameraController")));
}

}  // namespace
}  // namespace lumora
