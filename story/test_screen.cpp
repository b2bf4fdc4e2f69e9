#include "story/test_screen.h"

#include <algorithm>
#include <stdexcept>

#include "base/text.h"
#include "engine/assets/content.h"
#include "engine/device/input.h"
#include "engine/draw/camera.h"
#include "engine/graphs/graph_asset.h"
#include "engine/graphs/graph_owner.h"
#include "engine/widgets/text.h"
#include "framework/commands/command_sequence.h"
#include "framework/contracts/story.h"
#include "story/map/people/npc_view.h"
#include "story/map/world_service.h"
#include "story/missions/graph_queries.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/shell/app_services.h"
#include "story/story_modules.h"
#include "story/ui/speech/bubble_manager.h"
#include "story/ui/speech/bubble_target.h"

namespace lumora {
namespace {

struct CountedJournal : ITasksViewManager {
  explicit CountedJournal(int& opened) : opened(opened) {}
  void Open() override { ++opened; }
  int& opened;
};

}  // namespace

TestScreen::TestScreen(ModuleLibrary own)
    : game({VarovUvazedeModule(), VarovUvazedeUIModule(), VignetteModule(), TextShowModule(), ViewsModule(),
            LUMORA_MODULE(AssetBundlesModule), std::move(own)}) {
  AddEngineContent(world.Use<Assets>());
  if (!OpenContent(world, Device::FindShippedFiles())) throw std::runtime_error("Build the content first");
  game.project.Rebind<ITasksViewManager>().Instance(std::make_shared<CountedJournal>(journalsOpened));
  world.Create("Camera").Add<Camera>();

  // Of the start-up only what builds the canvases, in its order.
  const auto commands = game.project.AllInto<ICommand, PreloaderCommandSequence>();
  for (const char* wanted : {"objects to pool", "Story Builder UI"})
    for (const auto& command : commands) {
      if (!command->Description().ends_with(wanted)) continue;
      const auto running = world.routines.Run([command] { return command->Execute(); });
      WaitUntil([&] { return !running.IsRunning(); });
    }

  const auto made = game.project.Get<Container>(VarovUvazedeModuleContainer)->Get<AppServices>();
  made->InitializeGameServices();
  made->SetupUpgradeMissionView();
  services = made;
  placingBubbles = world.On(Phase::Late, [this] { services->BubbleManager->LateUpdate(); });
}

NpcView& TestScreen::AddPerson(const std::string& name, Vec2 onScreen) {
  Object& person = world.Create(name);
  person.SetPosition(The<Camera>().ScreenToWorld(onScreen));
  person.Add<BubbleTarget>().SetTargetTransform(&person);
  const auto bundle = world.Use<Assets>().OpenBundle(Device::FindShippedFiles() / "AssetBundles" / name);
  auto& portraits = person.Add<NpcDialogSprites>().dialogSprites;
  for (const std::string mood : {"smile", "laugh"})
    portraits.push_back({mood, bundle->Load<Sprite>(name + "/portraits/" + mood)});
  NpcView& view = person.Add<NpcView>();
  view.model.npcName = view.labelName = name;
  view.labelColorLeft = {0.95f, 0.43f, 0.36f, 1};
  view.labelColorRight = {0.72f, 0.57f, 0.84f, 1};
  services->World->RegisterPlayer(view);
  return view;
}

void TestScreen::Play(const std::vector<std::string>& nodes, const std::string& exit) {
  std::string listed, connections, from = "start.Start";
  for (size_t i = 0; i < nodes.size(); ++i) {
    const std::string id = std::to_string(i);
    listed += Compose(R"({{"id": "{0}", {1}}}, )", {id, nodes[i]});
    connections += Compose(R"(["{0}", "{1}.In"], )", {std::exchange(from, id + '.' + exit), id});
  }
  const std::string document = Compose(
      R"({{"class": "Graph", "nodes": [{{"id": "start", "class": "EventStartNode"}}, {0}{{"id": "end", "class": "FinishNode"}}],
           "connections": [{1}["{2}", "end.In"]]}})",
      {listed, connections, from});
  const auto bundle = world.Use<Assets>().OpenBundle(std::to_string(++graphs), WriteZip({{"graph.json", document}}));
  const auto graph = bundle->Load<GraphAsset>("graph");
  if (!graph) throw std::runtime_error(Join(game.errors, "\n"));

  player = world.Create("Player");
  GraphOwner& owner = player->Add<GraphOwner>();
  owner.SetGraph(*graph);
  const auto story = std::make_shared<StoryService>(nullptr, nullptr, services);
  for (GraphNode* node : CanvasUtils::GetAllNodes(&owner.GetGraph())) {
    game.project.Inject(*node);
    if (auto* served = dynamic_cast<IStoryServiceInjectable*>(node)) served->InjectServices(story);
  }
  Wait();
  owner.GetGraph().First<EventStartNode>()->Start();
}

void TestScreen::ResetNodes() {
  for (GraphNode* node : CanvasUtils::GetAllNodes(&player->Get<GraphOwner>()->GetGraph()))
    if (auto* resetable = dynamic_cast<IResetable*>(node)) resetable->ResetNode();
}

bool TestScreen::IsOver() const { return !player->Get<GraphOwner>()->IsRunning(); }

void TestScreen::Wait(double seconds) {
  for (; seconds > 0; seconds -= Frame) world.Step(Frame);
}

double TestScreen::WaitUntil(const std::function<bool()>& holds) {
  double seconds = 0;
  for (; !holds(); seconds += Frame) {
    if (seconds > 10) throw std::runtime_error("Waited in vain. " + Join(game.errors, "\n"));
    Wait();
  }
  return seconds;
}

void TestScreen::Tap(Vec2 at) {
  world.Use<Input>().TouchDown(0, at);
  world.Use<Input>().TouchUp(0, at);
  Wait(2 * Frame);
}

bool TestScreen::Shows(const std::string& words) {
  return std::ranges::any_of(world.All<Text>(), [&](Text* text) { return text->IsWorking() && text->text == words; });
}

}  // namespace lumora
