#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"
#include "framework/contracts/story.h"
#include "story/ui/mission_bubbles/bubble_data.h"

namespace lumora {

class Injector;
class SignalBus;
class World;
struct IServices;
struct StoryProgressPlayerProfile;

// Knows which missions are offered by an object of the present map, and how each stands. It tells every change with
// OnObjectBubblesUpdateSignal; an entity stays the same object as long as its mission, scene and map object do.
class ObjectBubblesManager final : public IObjectBubblesManager {
 public:
  void Inject(Injector& needs);
  void Initialize() override;  // from now on it follows the maps
  const std::vector<BubbleData>& DataList() const { return dataList; }

  void OnChapterMissionsUpdated(const OnAllMissionForChapterUpdatedSignal& signal);
  void OnManualMissionsUpdated(const OnManualMissionUpdatedSignal& signal);
  void OnInventoryUpdated(const InventoryUpdatedSignal&);
  void OnMissionStarted(const OnMissionStartedSignal&) { Update(); }
  void OnMissionCompleted(const OnMissionCompletedSignal&) { Update(); }
  void OnMissionCanceled(const OnMissionCanceledSignal&) { Update(); }

 private:
  using Info = std::shared_ptr<const MapObjectBubbleInfoEntity>;
  void Rebuild();
  Info InfoFor(const IMissionCommonModel& mission) const;  // null: it has no bubble
  BubbleData DataFor(const Info& info) const;
  void Update();
  void UpdateWindow(MapObjectBubbleDataEntity& data, const StoryProgressPlayerProfile& progress) const;

  std::shared_ptr<IServices> services;
  std::shared_ptr<IMissions> missions;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IInventoryItemsInfoManager> itemsInfoManager;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ITimeManager> timeManager;
  std::shared_ptr<World> world;

  MissionModels allChapterMissions, manualAwailableMissions;
  std::vector<Info> infoList;
  std::vector<BubbleData> dataList;
  Subscription mapsAreBuilt, returning;
  bool isInitialized = false;
};

}  // namespace lumora
