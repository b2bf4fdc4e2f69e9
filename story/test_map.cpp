#include "story/test_map.h"

#include <map>

#include "base/files.h"
#include "base/text.h"
#include "engine/assets/content.h"
#include "engine/draw/texture.h"
#include "engine/objects/scenes.h"
#include "framework/contracts/services.h"
#include "story/groundwork/config_service.h"
#include "story/groundwork/state_machine_manager.h"
#include "story/map/camera/game_input.h"
#include "story/map/upgrade_service.h"
#include "story/missions/story_service.h"
#include "story/story_modules.h"

namespace lumora {

struct TestMapScene::Profile : IPlayerProfileManager {
  using Parts = std::map<const ClassInfo*, std::shared_ptr<BasePlayerProfile>>;
  explicit Profile(int& saves) : saves(saves) {}

  static Parts CopyOf(const Parts& parts) {
    Parts copies;
    for (const auto& [info, part] : parts) {
      const std::shared_ptr<Described> copy = info->make();
      info->layout().Copy(copy.get(), static_cast<const Described*>(part.get()), {});
      copies[info] = std::static_pointer_cast<BasePlayerProfile>(copy);
    }
    return copies;
  }
  std::shared_ptr<IPlayerProfile> GetInstance() override { return nullptr; }
  void Save() override {
    disk = CopyOf(live);
    ++saves;
  }
  std::shared_ptr<BasePlayerProfile> GetPart(const ClassInfo& info) override {
    if (!live[&info])
      live[&info] = std::static_pointer_cast<BasePlayerProfile>(std::shared_ptr<Described>(info.make()));
    return live[&info];
  }

  int& saves;
  Parts live, disk;
};

TestMapScene::TestMapScene()
    : modules{VarovUvazedeModule(), Library<General::Settings>("Tests")}, profile(std::make_shared<Profile>(saves)) {
  const auto read = [](const std::string& name) { return ReadFile("story/test_map/" + name).value(); };
  scene = Json::Parse(read("Cottage.json"));
  files.push_back({"Thing.json", read("Thing.json")});
  for (const std::string name : {"QVSettings.json", "Map/Floor.json", "Map/Obstacle.json"})
    files.push_back({name, ReadFile("content/resources/" + name).value()});
  files.push_back({"Dust.json", R"({"name": "Dust", "components": [{"class": "GroupPlaceholder"}]})"});
  files.push_back({"grass.png", Texture(100, 50, {90, 160, 70, 255}).EncodePng()});
  files.push_back({"planks.png", Texture(100, 50, {170, 120, 70, 255}).EncodePng()});
  files.push_back({std::string(GameConfigModel::Path) + ".json",
                   R"({"class": "GameConfigModel", "emptyTileSprite": "planks", "outdoorIndoorTransitionTime": 0.5})"});
  files.push_back({std::string(NameConfigModel::Path) + ".json", R"({"class": "NameConfigModel"})"});
}

TestMapScene::~TestMapScene() = default;

void TestMapScene::Add(const std::string& document) {
  scene["children"].Items()[1]["children"].Items()[0]["children"].Items().push_back(Json::Parse(document));
}

void TestMapScene::AddThing(const std::string& id, const std::string& model) {
  Add(R"({"template": "Thing", "name": ")" + id + R"(", "set": {":MapObject": {"localModel": {"id": ")" + id + "\", " +
      model + "}}}}");
}

void TestMapScene::AddEntryPoint() {
  scene["children"].Items()[1]["components"].Add(Json::Object({{"class", "EntryPoint"}}));
}

void TestMapScene::Launch() {
  storyService = nullptr;
  input = nullptr;
  services = nullptr;
  game = nullptr;
  profile->live = Profile::CopyOf(profile->disk);
  std::vector<ZipFile> all = files;
  all.push_back({"scenes/Cottage.json", scene.Write()});
  game = std::make_unique<TestProject>(modules, all);
  game->project.Rebind<IPlayerProfileManager>().Instance(profile);
  AddEngineContent(game->world.Use<Assets>());
}

std::string TestMapScene::Mistakes() {
  Launch();
  std::string told;
  for (const AssetBundle::Mistake& mistake : game->world.Use<Assets>().Resources().Check())
    told += mistake.reason + '\n';
  return told;
}

void TestMapScene::Load(void (IsometricWorld::*start)(IServices&)) {
  Launch();
  services = game->project.Get<Container>(VarovUvazedeModuleContainer)->Get<AppServices>();
  services->InitializeConfigService();
  services->Config->LoadConfigs();
  game->world.Use<Scenes>().Load("Cottage");
  Wait(2 * Frame);
  map = game->world.First<IsometricWorld>();
  if (!map) throw std::runtime_error(Join(game->errors, "\n"));

  services->SetEntryPoint(*map);
  services->InitializeGameServices();
  services->UpgradeService = std::make_shared<UpgradeService>(*services, game->project.Get<SignalBus>());
  input = std::make_shared<GameInputController>();
  input->Initialize(*services);
  storyService = std::make_shared<StoryService>(input, nullptr, services);
  game->world.isPlaying = start != &IsometricWorld::StartEditorWorld;
  (*map.*start)(*services);
  game->world
      .On(Phase::Update,
          [this] {
            if (!map) return;
            services->StateMachineManager->Update();
            input->ProcessInput();
          })
      .Forever();
}

void TestMapScene::Wait(double seconds) { game->Steps(static_cast<int>(std::ceil(seconds / Frame)), Frame); }

MapGroup& TestMapScene::Room(const std::string& id) const { return *Ref(services->World->GetGroupById(id)); }

UpgradableMapObject& TestMapScene::FindThing(const std::string& id) const {
  for (auto* object : game->world.All<UpgradableMapObject>())
    if (object->model.id == id) return *object;
  throw std::logic_error("There is no object " + id);
}

}  // namespace lumora
