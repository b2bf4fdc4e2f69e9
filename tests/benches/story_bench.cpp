// What the story's maps cost, each as it stands before its chapter's last mission, and the last one after the ending.
#include <chrono>
#include <map>

#include "engine/assets/assets.h"
#include "engine/graphs/graph_asset.h"
#include "engine/navigation/navigation.h"
#include "engine/services/container.h"
#include "framework/contracts/story.h"
#include "game/game.h"
#include "story/groundwork/story_assets.h"
#include "story/map/map_navigation.h"
#include "story/map/people/character_assets.h"
#include "story/map/people/npc_view.h"
#include "story/map/world_service.h"
#include "story/missions/people_actions/npc_presence.h"
#include "story/missions/script_controller.h"
#include "story/shell/app_services.h"
#include "tests/benches/measured_game.h"
#include "tests/benches/measurement.h"

namespace lumora {
namespace {

// An empty `lastMission` means that play goes on until no mission is offered.
struct Chapter {
  std::string name, lastMission;
  Vec2 from, to;  // cells: a long way, through doors and up the stairs where it has any
};
const Chapter Chapters[] = {{"chapter1", "r01_m11", {3.5f, -8.5f}, {14.4f, 11.4f}},
                            {"chapter2", "r02_m11", {-6.5f, 1.5f}, {5.5f, 14.5f}},
                            {"chapter3", "r03_m11", {4.5f, 1.5f}, {23.5f, 25.5f}},
                            {"ending", "", {4.5f, 1.5f}, {23.5f, 25.5f}}};

// Time on the clock rather than the processor time of one thread, so waiting for the threads that
// unpack pictures counts too.
template <class Work>
double SecondsOf(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double AverageOf(int times, const std::function<void()>& work) {
  return SecondsOf([&] {
           for (int i = 0; i < times; ++i) work();
         }) /
         times;
}

using Figures = std::map<std::string, double>;  // seconds

// Wants a game that has just been quit, as it steps from there until the map has reported its
// assets. The subscription is made before the first step, so the signal can't be missed.
void MeasureStart(GameRun& run, Figures& figures) {
  World& world = run.GetGame().world;
  ShowNothing(world);
  bool isReady = false;
  const Subscription hearing = world.PersistentScene().container->Get<SignalBus>()->On<OnAssetsForMissionLoadedSignal>(
      [&](const auto&) { isReady = true; });
  const auto frame = [&] { return SecondsOf([&] { world.Step(Player::FrameTime); }); };
  Assets& assets = world.Use<Assets>();
  assets.usesThreads = true;  // as for players
  bool isUnpacked = false;
  figures["unpack_pictures"] = SecondsOf([&] {
    // Steps of 0 seconds keep the world going until the callback has come, without moving the
    // game's time on.
    assets.Resources().Prepare("MainStory", [&] { isUnpacked = true; });
    while (!isUnpacked) world.Step(0);
  });
  const double reading = SecondsOf([&] { assets.Load<GraphAsset>("MainStory"); });

  // Whole frames, with whatever else the start does in them. The last asks for the map, and counts for both.
  double restoring = 0, map = 0;
  while (!world.First<VarovUvazedeScriptController>()) restoring = map = frame();
  while (!world.First<VarovUvazedeScriptController>()->ProgressLoaded()) restoring += map = frame();
  // Of the frames before the controller exists only the last counts, the one that brought it. If
  // that took 4 ms and the progress came after two more of 5 and 6, `restoring` is 15 and `map`
  // starts from the last, 6.
  figures["read_and_restore"] = reading + restoring;
  while (!isReady) map += frame();
  // The frame after the signal belongs to the load as well. With 6 ms from above, two frames of 20
  // and 10 until the signal and one of 3 after it, the sum is 39.
  figures["load"] = map + frame();
  assets.usesThreads = false;
}

// Needs the map open and its talk listened to. Threads are off for the searches and on only while
// frames are stepped.
void MeasurePlay(GameRun& run, const Chapter& chapter, Figures& figures) {
  World& world = run.GetGame().world;
  Container& project = *world.PersistentScene().container;
  const auto services = std::dynamic_pointer_cast<AppServices>(project.Get<IServices>());
  StoryService story(nullptr, std::make_shared<BundleCharactersAssetsService>(services->Assets->GetCharacterBundles()),
                     services);
  // Each name is taken off the map before it is put there again, so nobody stands twice and all
  // start from the same cell.
  std::vector<NpcView*> people;
  for (const char* name : {"Wren", "Odile", "Pip", "Maribel", "Barnaby", "Tiddlecombe"}) {
    DespawnNpc(story, name);
    people.push_back(&SpawnNpc(story, project, name, chapter.from, FloorLevel::Main));
  }

  const Vec3 target = services->MapNavigation->CellToWorldInterpolated(chapter.to);
  const auto findPath = [&] {
    if (people[0]->Body().GetHypotheticalPath(target).empty()) throw Disappointment("there is no way");
  };
  // Once outside the clock: it throws if the two cells aren't connected, and keeps the cost of a
  // first search out of the average.
  findPath();
  figures["path"] = AverageOf(1000, findPath);
  NavObstacle& obstacle = *world.First<NavObstacle>();
  float shift = 0.25f;
  // The sign flips before it is added, so the obstacle goes 0.25 to one side and back by turns,
  // and an even number of rounds leaves it where it stood. Each round includes a search, so this
  // figure contains the cost of a path.
  figures["mesh_made_anew"] = AverageOf(20, [&] { obstacle.center.x += shift = -shift, findPath(); });

  // All set off at once, and the first half second is not measured.
  for (NpcView* person : people) person->ExecuteMoveToAction(chapter.to);
  world.Use<Assets>().usesThreads = true;
  run.GetPlayer().Wait(0.5);
  figures["frame"] = AverageOf(240, [&] { world.Step(Player::FrameTime); });
  world.Use<Assets>().usesThreads = false;
}

// One player goes through the chapters in order, so the mission that ended one chapter's loop is
// the first to be played in the next. Quitting before MeasureStart makes it begin from the
// progress reached. The results stand in the order of Chapters.
std::vector<Figures> PlayAndMeasure() {
  std::vector<Figures> all;
  WithNewPlayer([&](GameRun& run) {
    run.GiveStars(60);
    for (const Chapter& chapter : Chapters) {
      run.GetPlayer().Tap("Let's go!");
      for (std::string next; (next = run.OnMap().OfferedMission()) != chapter.lastMission;)
        run.OnMap().PlayMission(next);
      run.Quit();
      MeasureStart(run, all.emplace_back());
      run.GetPlayer().Tap("Let's go!");
      run.OnMap().Listen();
      MeasurePlay(run, chapter, all.back());
      run.Quit();
    }
  });
  return all;
}

// All lines share the one static inside the lambda: the first to be asked plays the whole story
// and the others look up their figure. The names listed here must be the keys that MeasureStart
// and MeasurePlay fill, or `at` throws.
const std::vector<Measurement> chapters = [] {
  std::vector<Measurement> lines;
  for (size_t chapter = 0; chapter < std::size(Chapters); ++chapter)
    for (const std::string figure : {"frame", "path", "mesh_made_anew", "unpack_pictures", "read_and_restore", "load"})
      lines.emplace_back("story/" + Chapters[chapter].name + '/' + figure, [=] {
        static const std::vector<Figures> all = PlayAndMeasure();
        return all[chapter].at(figure);
      });
  return lines;
}();

}  // namespace
}  // namespace lumora
