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

static std::string MapOf(IStoryService& story) { return story.GetAppServices().GetCurrentSceneName(); }

void SaveNpcPlace(IStoryService& story, const NpcView& npc, Vec2 cell, SavedGesture gesture) {
  story.GetStoryProgress().UpdateNpcPosition(MapOf(story), npc.model.npcName, cell, npc.model.floorLevel,
                                             npc.GetOrientationAngle(), gesture == SavedGesture::Clear);
}

void EnterNpc(IStoryService& story, const NpcView& npc, Vec2 cell, int gesture) {
  StoryProgress& progress = story.GetStoryProgress();
  if (progress.HasNpc(MapOf(story), npc.model.npcName)) return SaveNpcPlace(story, npc, cell, SavedGesture::Keep);
  progress.AddNpc({MapOf(story), npc.model.npcName, cell, npc.GetOrientationAngle(), gesture, npc.model.floorLevel});
}

void SaveNpcGesture(IStoryService& story, const std::string& name, int gesture) {
  story.GetStoryProgress().UpdateNpcCustomAnimation(MapOf(story), name, gesture);
}

void RemoveNpc(IStoryService& story, const std::string& name) {
  if (DespawnNpc(story, name)) story.GetStoryProgress().RemoveNpc(MapOf(story), name);
}

void LoadNpc(IStoryService& story, Container& container) {
  bool isPlayerThere = false;
  for (const NpcModelEntity& saved : story.GetStoryProgress().GetAllNpcModelsPerScene(MapOf(story)))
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
