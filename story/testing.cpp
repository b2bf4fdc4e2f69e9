#include "story/testing.h"

#include "base/files.h"
#include "base/guid.h"
#include "base/text.h"
#include "engine/draw/camera.h"
#include "engine/graphs/graph_asset.h"
#include "engine/objects/scenes.h"
#include "framework/contracts/views.h"
#include "framework/module_frame/bindings.h"
#include "story/map/save_lock.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/nodes/mission_nodes.h"
#include "story/shell/app_services.h"
#include "story/story_modules.h"

namespace lumora {

// The game's clock, profile and loading screens, and the way from its world back to the test.
struct TestStoryLink : ITimeManager, KeptProfile, ILoadingViewManager {
  explicit TestStoryLink(TestStory& test) : test(test), live(std::make_shared<StoryProgressPlayerProfile>(test.saved)) {
    SetPart(ClassInfo::Of<StoryProgressPlayerProfile>(), live);
  }

  DateTime GetCurrentTime() override { return test.now; }
  void Save() override { test.saved = *live; }
  using OnPopup = std::function<void(BasePopup*)>;
  void Show(const LoadingContextEntity&, OnPopup) override {}
  void Show(const LoadingContextEntity&, OnPopup, OnPopup close) override { close(nullptr); }
  void Note(const std::string& word) { test.news += (test.news.empty() ? "" : " ") + word; }

  TestStory& test;
  const std::shared_ptr<StoryProgressPlayerProfile> live;
};

namespace {

struct TestActionModel : ActionModel<TestActionModel, ActionType::Wait> {
  std::string text;
  float seconds = 0;
};

struct TestExecutor : ExecutorOf<TestActionModel> {
  using ExecutorOf::ExecutorOf;
  void Inject(Injector& needs) override { needs(link); }
  void Proccess(float timeline) override {
    age = timeline - triggerTime;
    ExecutorOf::Proccess(timeline);
  }
  void Validate() override { link->Note('?' + actionModel.text); }
  void Execute() override {
    if (actionModel.text == "throw") throw std::runtime_error("the action has slipped");
    link->Note(actionModel.text);
  }
  void CheckOnComplete() override {
    if (age >= actionModel.seconds) actionModel.text == "cancel" ? OnCancel() : OnComplete();
  }
  void OnReset() override { link->Note('~' + actionModel.text); }

  std::shared_ptr<TestStoryLink> link;
  float age = 0;
};

class TestActionNode : public LastingActionNode {
  void RegisterPorts(Ports& ports) override {
    BaseActionNode::RegisterPorts(ports);
    ports.In("text", text);
    ports.In("seconds", seconds);
  }
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override {
    TestActionModel model;
    model.text = text().empty() ? Id() : text();
    model.seconds = seconds();
    return Make<TestExecutor>(model, delay);
  }
  ValueInput<std::string> text;
  ValueInput<float> seconds;
};

// Does for the story what a map's entry point does when it begins to play.
struct TestMap : Component, IWorldSaveLock {
  void Inject(Injector& needs) override {
    needs(link);
    needs(story, VarovUvazedeModuleContainer);
  }
  void Start() override {
    const auto services = story->Get<AppServices>();
    TestStory& test = link->test;
    Owner().Add<Camera>();
    Owner().Add<CameraController>();
    services->SetEntryPoint(*this);
    services->InitializeGameServices();
    test.map = std::make_shared<TestMapState>(TestMapState{services->Camera, services->Input});
    link->Note('@' + services->GetCurrentSceneName());
    test.service = std::make_shared<StoryService>(nullptr, nullptr, services);
    test.story->InjectServices(test.service);
  }
  void SetSaveLocked(bool locked) override { link->test.map->isSaveLocked = locked; }
  void ClearRequestedSaves() override { ++link->test.map->droppedSaves; }

  std::shared_ptr<TestStoryLink> link;
  std::shared_ptr<Container> story;
};

std::string Listed(const std::string& first, const std::string& more) {
  return first.empty() || more.empty() ? first + more : first + ",\n" + more;
}

ZipFile FramedFile(const std::string& id, const std::string& kind, const std::string& values, const std::string& nodes,
                   const std::string& connections) {
  const std::string frame = R"({"id": "in", "class": "MacroInputNode"}, {"id": "mission", "class": ")" + kind +
                            R"(", "values": {)" + Listed("\"Unique ID\": \"" + id + '"', values) + "}}";
  const std::string end =
      R"({"id": "done", "class": "MissionCompleteNode"}, {"id": "out", "class": "MacroOutputNode"})";
  return GraphFile(id, Listed(Listed(frame, nodes), end),
                   Listed(connections, R"(["in.In", "mission.In"], ["mission.mission_model", "done.mission_model"],
                     ["mission.Skip If Completed", "done.In On Skipped"], ["done.On Exit Mission", "out.Out"])"));
}

}  // namespace

TestDataFolder::TestDataFolder() : path(std::filesystem::temp_directory_path() / ("lumora_" + Guid::New().Text())) {
  Device::Current().persistentData = Device::Current().shippedFiles = path;
}

TestDataFolder::~TestDataFolder() {
  RemoveFile(path);
  Device::Current() = Device();
}

ZipFile GraphFile(const std::string& name, const std::string& nodes, const std::string& connections) {
  return {name + ".json", R"({"class": "Graph", "nodes": [)" + nodes + R"(], "connections": [)" + connections + "]}"};
}

ZipFile MissionFile(const std::string& id, const std::string& values, const std::string& nodes,
                    const std::string& connections) {
  return FramedFile(id, "MissionNodeBrackwater", values, nodes, connections);
}

ZipFile ChapterFile(const std::string& id, const std::string& scene, const std::string& nodes,
                    const std::string& connections) {
  return FramedFile(id, "ChapterNode", R"("Required Scene": {"name": ")" + scene + "\"}", nodes, connections);
}

std::string MacroUse(const std::string& name) {
  return Compose(R"({{"id": "{0}", "class": "MacroNode", "macro": "{0}"}})", {name});
}

TestStory::TestStory(std::vector<ZipFile> graphs, ModuleLibraries more)
    : files(std::move(graphs)), more(std::move(more)) {
  for (const std::string scene : {"Garden", "Attic"})
    files.push_back(
        {"scenes/" + scene + ".json", R"({"children": [{"name": "Map", "components": [{"class": "TestMap"}]}]})"});
  files.push_back({"QVSettings.json", ReadFile("content/resources/QVSettings.json").value()});
}

void TestStory::Launch() {
  service = nullptr;
  game = nullptr;
  ready.clear();
  ModuleLibraries modules{ScenesModule(), VarovUvazedeModule(), BrackwaterModule(),
                          Library<TestActionNode, TestMap, General::Settings>("Tests")};
  modules.insert(modules.end(), more.begin(), more.end());
  game = std::make_unique<TestProject>(std::move(modules), files);
  const auto link = std::make_shared<TestStoryLink>(*this);
  game->project.Bind<TestStoryLink>().Instance(link);
  game->project.Rebind<ITimeManager>().Instance(link);
  game->project.Rebind<IPlayerProfileManager>().Instance(link);
  game->project.Rebind<ILoadingViewManager>().Instance(link);
  Listen();

  Assets& assets = game->world.Use<Assets>();
  AddGraphContent(assets);
  const auto graph = assets.Load<GraphAsset>("MainStory");
  if (!graph) throw std::runtime_error(Join(game->errors, "\n"));
  story = VarovUvazedeScriptController::Create(*game->project.Get<Container>(VarovUvazedeModuleContainer), *graph);
  story->LoadProgress();
}

void TestStory::Listen() {
  Container& project = game->project;
  const auto note = [link = project.Get<TestStoryLink>()](char mark) {
    return [link, mark](Container&, const auto& signal) { link->Note(mark + signal.CommonModel->UID()); };
  };
  Handle<OnMissionStartedSignal>(project, note('+'));
  Handle<OnMissionCompletedSignal>(project, note('='));
  Handle<OnMissionCanceledSignal>(project, note('-'));
  Handle<OnManualMissionUpdatedSignal>(project, [this](Container&, const auto& signal) {
    ready.clear();
    for (const MissionModel& model : signal.MissionModels) ready.push_back(model->UID());
  });
  Handle<OnLoadSceneForMissionSignal>(project, [](Container& project, const auto& signal) {
    project.Get<ISceneManager>()->Load(signal.SceneName, LoadMode::Single, {});
  });
}

void TestStory::Play() {
  Launch();
  Wait();
  game->Fire(OnPreloaderCompletePopupClosedSignal{});
  Wait();
}

void TestStory::Wait(double seconds) {
  constexpr double frame = 1.0 / 16;  // adds up exactly
  for (; seconds > 0; seconds -= frame) {
    now = now + std::chrono::duration_cast<TimeSpan>(std::chrono::duration<double>(frame));
    game->world.Step(frame);
  }
}

std::string TestStory::News() { return std::exchange(news, ""); }

MissionBaseNode& TestStory::Mission(const std::string& id) const {
  for (MissionBaseNode* mission : CanvasUtils::GetAllNodesOfType<MissionBaseNode>(&story->GetGraph()))
    if (mission->UniqueId() == id) return *mission;
  throw std::logic_error("There is no mission " + id);
}

}  // namespace lumora
