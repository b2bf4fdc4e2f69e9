/*
 * Turns the chapter's missions into bubble data for the active scene and announces each refresh
 * with OnObjectBubblesUpdateSignal. New mission lists and a finished injection go through Rebuild,
 * which chooses the missions and then calls Update; an inventory change needs only Update, which
 * fills in states, windows and amounts. Infos and data outlive a rebuild as long as their mission
 * and map object stay, so whoever holds a BubbleData sees the new values in the same object.
 */
#include "story/ui/mission_bubbles/bubbles_manager.h"

#include <algorithm>

#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "story/groundwork/services.h"
#include "story/missions/progress/story_profile.h"
#include "story/missions/resource_pack.h"

namespace lumora {

void ObjectBubblesManager::Inject(Injector& needs) {
  needs(services);
  needs(missions);
  needs(playerProfileManager);
  needs(inventoryManager);
  needs(itemsInfoManager);
  needs(itemsIconsManager);
  needs(signalBus);
  needs(timeManager);
  needs(world);
}

void ObjectBubblesManager::Initialize() {
  // A second call must not subscribe again.
  if (std::exchange(isInitialized, true)) return;
  mapsAreBuilt = services->OnInjectionComplete.On([this](IServices&) { Rebuild(); });
  returning = world->focusChanged.On([this](bool focused) {
    // The windows depend on the current time, so they are worked out anew by the same path as
    // after an inventory change.
    if (focused) OnInventoryUpdated({});  // the device's clock may have been set
  });
  Rebuild();
}

void ObjectBubblesManager::OnChapterMissionsUpdated(const OnAllMissionForChapterUpdatedSignal& signal) {
  allChapterMissions = signal.MissionModels;
  Rebuild();
}

void ObjectBubblesManager::OnManualMissionsUpdated(const OnManualMissionUpdatedSignal& signal) {
  manualAwailableMissions = signal.MissionModels;
  Rebuild();
}

void ObjectBubblesManager::OnInventoryUpdated(const InventoryUpdatedSignal&) {
  if (!dataList.empty()) Update();
}

void ObjectBubblesManager::Rebuild() {
  // Gathered aside, because InfoFor and DataFor still search the old lists for entries to reuse.
  // Infos are kept for all scenes, data only for the active one.
  std::vector<Info> infos;
  std::vector<BubbleData> here;
  for (const MissionModel& mission : allChapterMissions) {
    const Info info = InfoFor(*mission);
    if (!info) continue;
    infos.push_back(info);
    if (info->SceneName == world->ActiveScene().name) here.push_back(DataFor(info));
  }
  infoList = std::move(infos);
  dataList = std::move(here);
  Update();
}

ObjectBubblesManager::Info ObjectBubblesManager::InfoFor(const IMissionCommonModel& mission) const {
  const auto* const concrete = mission.GetSubModel<MissionConcreteModel>();
  const auto* const object = mission.GetSubModel<MissionMapObjectModel>();
  // Null means that the mission gets no bubble: it is not activated by hand, or has no map object.
  if (!concrete || !object || concrete->MissionType != MissionType::ManualActivation) return nullptr;
  const MapObjectPathEntity& path = object->MapObjectEntity;
  // The same pointer has to come back for a known mission, since DataFor recognises its data by
  // it. The model is not read again then.
  for (const Info& known : infoList)
    if (known->MissionId == mission.UID() && known->SceneName == path.SceneName &&
        known->MapObjectId == path.MapObjectId)
      return known;

  const auto info = std::make_shared<MapObjectBubbleInfoEntity>();
  info->SceneName = path.SceneName;
  info->MapObjectId = path.MapObjectId;
  info->MissionId = mission.UID();
  info->Template = object->BubbleTemplate;
  info->LockedAnimation = object->LockedAnimation;
  info->AvailableUnaffordableAnimation = object->AvailableUnaffordableAnimation;
  info->AvailableAnimation = object->AvailableAnimation;
  info->CompleteAnimation = object->CompleteAnimation;
  if (const auto* repeat = mission.GetSubModel<RepeatableMissionModel>()) {
    // Copies just the part that both types share; Repeatable is then decided by IsRepeatable.
    static_cast<RepeatableMissionModel&>(*info) = *repeat;
    info->Repeatable = repeat->IsRepeatable();
  }
  if (concrete->Resources) info->Cost = concrete->Resources->Entries();
  // What costs nothing must leave no line, for the view takes a bubble without lines as free.
  // Amounts of 0 and 3 leave only the 3.
  std::erase_if(info->Cost, [](const auto& item) { return item.Amount < 1; });
  return info;
}

BubbleData ObjectBubblesManager::DataFor(const Info& info) const {
  for (const BubbleData& known : dataList)
    if (known->InfoEntity == info) return known;
  const auto data = std::make_shared<MapObjectBubbleDataEntity>();
  data->InfoEntity = info;
  // The available amount stays 0 until Update, which Rebuild calls right after.
  for (const auto& item : info->Cost)
    data->ResourceRequirements.push_back({item.Id, itemsIconsManager->GetIconSprite(item.Id), item.Amount});
  return data;
}

void ObjectBubblesManager::Update() {
  using enum MapObjectBubbleState;
  for (const BubbleData& data : dataList) {
    const auto progress = playerProfileManager->GetOrEmpty<StoryProgressPlayerProfile>();
    const std::string& id = data->InfoEntity->MissionId;
    // One running mission hides the bubbles of all.
    data->IsHidden = missions->Running() != nullptr;
    data->State = std::ranges::count(progress->CompletedMissions, id) > 0 ? Completed : Locked;
    // Comes after the check for completion and overrides it: a mission completed before but
    // available again is Unlocked.
    if (std::ranges::count(manualAwailableMissions, id, &IMissionCommonModel::UID) > 0) data->State = Unlocked;
    if (data->InfoEntity->Repeatable) UpdateWindow(*data, *progress);
    for (ResourceRequirementEntity& line : data->ResourceRequirements)
      line.AmountAvailable = AmountToPay(line.Id, *inventoryManager, *itemsInfoManager);
  }
  // Fired once all entries are filled in, so that listeners never meet a half updated list.
  signalBus->Fire(OnObjectBubblesUpdateSignal{});
}

void ObjectBubblesManager::UpdateWindow(MapObjectBubbleDataEntity& data,
                                        const StoryProgressPlayerProfile& progress) const {
  const MapObjectBubbleInfoEntity& info = *data.InfoEntity;
  const DateTime* const first = progress.MissionsFirstAvailableTime.Find(info.MissionId);
  // Without a first available time the window stays at 0 and the view shows no countdown.
  data.AvailableStartTime = data.AvailableCompleteTime = 0;
  if (!first) return;
  const DateTime* const last = progress.MissionsLastCompleteTime.Find(info.MissionId);
  // Moves the window from calendar time to the world's clock, by which the view counts. If the
  // clock is at 500, SinceAvailable gives 20 and the duration is 60, the window runs from 480 to
  // 540.
  data.AvailableStartTime = world->clock.real - info.SinceAvailable(timeManager->GetCurrentTime(), *first, last);
  data.AvailableCompleteTime = data.AvailableStartTime + info.AvailableDuration;
}

}  // namespace lumora
