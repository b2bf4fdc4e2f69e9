#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "story/missions/node_manager.h"
#include "story/ui/progression/camera_keeper.h"
#include "story/ui/progression/game_mission_node.h"

namespace lumora {

class Container;
class SignalBus;
struct IAsyncProcessor;

// Ties chapters to their maps. It holds the flow that enters a chapter, has the chapter's scene loaded, and lets the
// flow go on into the missions once that scene plays and start-up is over. When every chapter is completed, the last
// one is entered again.
class ChapterNodeManager : public INodeManager {
 public:
  void Inject(Injector& needs);
  void ProcessNode(GraphNode& node) override;
  void OnProgressRestored() override;
  void OnServicesInjected(const std::shared_ptr<IStoryService>& service) override;
  void OnReloadCurrentVarovUvazedeScene() override;
  void OnProgressReloaded() override;
  void SetSuspendedState(bool suspended) override;  // meanwhile no chapter begins
  void OnPreloadingCompleted();

  Ref<ChapterNode> CurrentChapter;
  const std::vector<Ref<ChapterNode>>& GetAllChapters() const { return allChapterNodes; }
  // A chapter's missions are those in its graph, and in the macros of that.
  std::vector<MissionNodeBrackwater*> GetMissionsForChapter(const ChapterNode& chapter) const;
  ChapterNode* GetChapterForMission(const MissionNodeBrackwater& mission) const;  // null for an unknown one

 private:
  void OnNodeEnter(ChapterNode& chapter, MissionBaseNode::NodeEnterContext context);
  void OnNodeExit(MissionBaseNode::NodeExitContext context);
  void LeaveCurrentChapter();
  Routine AdvanceSkippedMissionRourine();
  void AdvanceNodeEnter();
  void ExecuteMissionBody();
  void ReportAllChapters();
  const ChapterModel& CurrentModel() const;

  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ISceneManager> sceneManager;
  std::shared_ptr<Container> container, projectContainer;
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
  Ref<CameraKeeper> cameraKeeper;

  std::vector<Ref<ChapterNode>> allChapterNodes;
  std::map<std::string, Ref<ChapterNode>> missionIdToChapter;
  std::vector<Subscription> listening;
  bool isProgressRestored = false, isPreloadingComplete = false, isMapReady = false, isSuspended = false;
  bool nodeEnterIsActive = false;  // the current chapter waits for its scene to be asked for
  bool wasSkipped = false;         // the flow has passed it as completed
  bool isMapStale = false;         // it shows what was played before the story was wound back
  int waitFrames = 0;
};

}  // namespace lumora
