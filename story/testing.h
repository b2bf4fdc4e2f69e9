#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/testing.h"
#include "story/map/camera/camera_manager.h"
#include "story/map/camera/game_input.h"
#include "story/missions/graph_queries.h"
#include "story/missions/mission_models.h"
#include "story/missions/progress/story_profile.h"
#include "story/missions/script_controller.h"

// For tests: a story that is played without a map.
namespace lumora {

// Graphs in few words. Each is a file "NAME.json"; nodes and connections are items of the lists of a graph's document.
ZipFile GraphFile(const std::string& name, const std::string& nodes, const std::string& connections);
// A macro with the ends "in" and "out", in which "mission", whose id is the file's name, completes at "done". The
// connections lead from "mission.Start" to "done.In On Complete".
ZipFile MissionFile(const std::string& id, const std::string& values, const std::string& nodes,
                    const std::string& connections);
// The same for a chapter on this map.
ZipFile ChapterFile(const std::string& id, const std::string& scene, const std::string& nodes,
                    const std::string& connections);
std::string MacroUse(const std::string& name);  // a node with the macro's name as its id

// While it lives, the device keeps its data and its content in a new folder.
struct TestDataFolder {
  TestDataFolder();
  ~TestDataFolder();
  const std::filesystem::path path;
};

// All that the story can notice of a map.
struct TestMapState {
  std::shared_ptr<CameraManager> camera;
  std::shared_ptr<InputService> input;
  bool isSaveLocked = false;
  int droppedSaves = 0;
};

// The only mission of a game without the story, which binds it as its IMissions.
struct LoneMission : IMissions {
  static LoneMission& Of(TestProject& game) { return static_cast<LoneMission&>(*game.project.Get<IMissions>()); }
  void Inject(Injector& needs) { needs(signalBus); }
  MissionModel Running() override { return running; }
  void Start() {
    running = model;
    signalBus->Fire(OnMissionStartedSignal{model});
  }
  void Complete() {
    running = nullptr;
    signalBus->Fire(OnMissionCompletedSignal{model});
  }

  std::shared_ptr<SignalBus> signalBus;
  const MissionModel model = std::make_shared<MissionCommonModel>("lone");
  MissionModel running;
};

// Its maps are the empty scenes "Garden" and "Attic". Beside the story's own nodes there is "TestActionNode", which
// notes its "text" when it is executed, "~text" when it is undone and "?text" when it validates, and then lasts its
// "seconds". The text "throw" throws, and "cancel" cancels.
class TestStory {
 public:
  explicit TestStory(std::vector<ZipFile> files, ModuleLibraries more = {});  // modules beside the story's own

  // Ends the game that runs, without a word, and loads "MainStory" with what was saved.
  void Launch();
  void Play();  // launches, and closes the popup that ends start-up
  void Wait(double seconds = 1);

  // What has happened since the last call, word by word: actions, "+id" for a mission that starts, "=id" for one that
  // completes, "-id" for one that is cancelled, "@scene" for a map that begins to play.
  std::string News();
  std::vector<std::string> ready;  // the ids of the manual missions

  template <class T>
  T& Node(const std::string& id) const {  // the first with this id in any graph
    for (T* node : CanvasUtils::GetAllNodesOfType<T>(&story->GetGraph()))
      if (node->Id() == id) return *node;
    throw std::logic_error("There is no node " + id);
  }
  MissionBaseNode& Mission(const std::string& id) const;

  StoryProgressPlayerProfile saved;  // as on the disk
  DateTime now{2030, 1, 1, 0, 0, 0, 0, DateTime::Kind::Utc};
  std::unique_ptr<TestProject> game;
  Ref<VarovUvazedeScriptController> story;
  std::shared_ptr<IStoryService> service;  // of the map that plays
  std::shared_ptr<TestMapState> map;

 private:
  friend struct TestStoryLink;
  void Listen();

  std::vector<ZipFile> files;
  const ModuleLibraries more;
  std::string news;
};

}  // namespace lumora
