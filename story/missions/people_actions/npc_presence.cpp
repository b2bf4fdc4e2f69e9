#include "story/missions/people_actions/npc_presence.h"

#include <stdexcept>

#include "base/log.h"
#include "engine/services/container.h"
#include "story/groundwork/event_dispatcher.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/factory_service.h"
#include "story/map/people/character_assets.h"
#include "story/map/people/npc_view.h"
#include "story/map/world_service.h"
#include "story/missions/progress/story_progress.h"
#include "story/missions/story_service.h"

namespace lumora {

NpcView& SpawnNpc(IStoryService& story, Container& container, const std::string& name, Vec2 cell, FloorLevel floor) {
  IServices& services = story.GetAppServices();
  ICharacterAssetsService* characters = story.GetStoryAssetsService();
  const NpcView* sample = characters ? characters->GetNpcView(name) : nullptr;
  if (!sample) throw std::invalid_argument("There is no person \"" + name + '"');
  if (!services.MapNavigation->GetFloor(floor))
    throw std::invalid_argument("The map has no floor " + NameOfKind(floor) + " for " + name);
  NpcView& npc = *services.Factory->Create(services, *sample, cell, floor);
  for (Component* component : npc.Owner().All<Component>()) container.Inject(*component);
  return npc;
}

bool DespawnNpc(IStoryService& story, const std::string& name) {
  const auto& world = story.GetAppServices().World;
  NpcView* npc = world ? world->GetNpcByName(name) : nullptr;
  if (!npc) return false;
  npc->Owner().SetActive(false);
  FactoryService::Destroy(npc);
  return true;
}

bool IsPresent(const Ref<NpcView>& npc) { return npc && npc->IsOnMap(); }

void SaveNpcPlace(IStoryService& story, const std::string& scene, const NpcView& npc, Vec2 cell, SavedGesture gesture) {
  story.GetStoryProgress().UpdateNpcPosition(scene, npc.model.npcName, cell, npc.model.floorLevel,
                                             npc.GetOrientationAngle(), gesture == SavedGesture::Clear);
}

void EnterNpc(IStoryService& story, const std::string& scene, const NpcView& npc, Vec2 cell, int gesture) {
  StoryProgress& progress = story.GetStoryProgress();
  if (progress.HasNpc(scene, npc.model.npcName)) return SaveNpcPlace(story, scene, npc, cell, SavedGesture::Keep);
  progress.AddNpc({scene, npc.model.npcName, cell, npc.GetOrientationAngle(), gesture, npc.model.floorLevel});
}

void LoadNpc(IStoryService& story, Container& container, const std::string& scene) {
  bool isPlayerThere = false;
  for (const NpcModelEntity& saved : story.GetStoryProgress().GetAllNpcModelsPerScene(scene))
    log::Guarded([&] {
      NpcView& npc = SpawnNpc(story, container, saved.NpcID, saved.SpawnPosition.XY(), saved.FlorLevel);
      isPlayerThere |= npc.model.outdoorTrigger;
      if (npc.model.useSavedRotation) npc.SetOrientationAngle(saved.SpawnRotation, true);
      if (saved.CustomAnimation > 0) npc.ExecutePlayCustomAnimation(CustomAnimationOrder::Held(saved.CustomAnimation));
    });
  // Who is still on the way sees the houses from outside.
  if (!isPlayerThere)
    story.GetAppServices().Dispatcher->DispatchEvent(GameEventType::PlayerChangeGroup, OutsideStatus::Outside);
}

}  // namespace lumora
