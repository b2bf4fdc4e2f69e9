#include "story/map/world_service.h"

#include "base/guid.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/map_group.h"

namespace lumora {
namespace {

template <class T>
using Registry = OrderedMap<std::string, Ref<T>>;

template <class T>
T* Registered(const Registry<T>& registry, const std::string& id) {
  const Ref<T>* found = registry.Find(id);
  return found ? found->Get() : nullptr;
}

template <class T>
void EnterOnce(Registry<T>& registry, T& thing) {
  if (!Registered(registry, thing.model.id)) registry[thing.model.id] = thing;
}

// What goes at the end of a frame must not take along what has replaced it.
template <class T>
void Withdraw(Registry<T>& registry, const T& thing) {
  const T* holder = Registered(registry, thing.model.id);
  if (!holder || holder == &thing) registry.Remove(thing.model.id);
}

}  // namespace

void WorldService::RegisterGroup(MapGroup& group) { EnterOnce(groups, group); }
void WorldService::UnregisterGroup(MapGroup& group) { Withdraw(groups, group); }
void WorldService::RegisterModifier(MapModifier& modifier) { EnterOnce(modifiers, modifier); }
void WorldService::UnregisterModifier(MapModifier& modifier) { Withdraw(modifiers, modifier); }
void WorldService::RegisterObject(MapObject& object) { EnterOnce(objects, object); }
void WorldService::UnregisterObject(MapObject& object) { Withdraw(objects, object); }

void WorldService::RegisterPlayer(NpcView& npc) {
  if (npc.model.IsInitialized()) UnregisterPlayer(npc);
  npc.model.id = GenerateGUID();
  EnterOnce(players, npc);
}
void WorldService::UnregisterPlayer(NpcView& npc) { Withdraw(players, npc); }

std::string WorldService::GenerateGUID() { return Guid::New().Text(); }

MapGroup* WorldService::GetGroupById(const std::string& id) const { return Registered(groups, id); }
MapObject* WorldService::GetMapObjectById(const std::string& id) const { return Registered(objects, id); }

UpgradableMapObject* WorldService::GetUpgradableObjectById(const std::string& id) const {
  if (MapObject* object = GetMapObjectById(id)) return object;
  return Registered(modifiers, id);
}

NpcView* WorldService::GetNpcByName(const std::string& name) const {
  NpcView* last = nullptr;
  for (const auto& [id, npc] : players)
    if (npc && npc->model.npcName == name) last = npc.Get();
  return last;
}

std::vector<UpgradableMapObject*> WorldService::GetUpgradableObjectsByTag(const std::string& tag) const {
  std::vector<UpgradableMapObject*> found;
  if (tag == MapObjectModel::NO_TAG) return found;
  for (const auto& [id, object] : objects)
    if (object && object->model.tag == tag) found.push_back(object.Get());
  return found;
}

std::vector<MapObject*> WorldService::GetMapObjectsByType(ObjectType type) const {
  std::vector<MapObject*> found;
  for (const auto& [id, object] : objects)
    if (object && object->model.type == type) found.push_back(object.Get());
  return found;
}

// --- sizes

std::vector<Vec3Int> WorldService::GroupLimits(std::optional<FloorLevel> floor) const {
  std::vector<Vec3Int> corners;
  for (const auto& [id, group] : groups) {
    if (!group || (floor && group->model.floorLevel != floor)) continue;
    for (const Vec3Int size : group->GetSizes())
      corners.insert(corners.end(), {group->GetCellPosition(), group->GetCellPosition() + size});
  }
  return corners;
}

CellLimits WorldService::GetWorldMinMax() const { return SimpleMathUtils::CalculateBoundingMinMax(GroupLimits({})); }
CellLimits WorldService::GetFloorMinMax(FloorLevel floor) const {
  return SimpleMathUtils::CalculateBoundingMinMax(GroupLimits(floor));
}
Vec3Int WorldService::GetWorldSize() const { return SimpleMathUtils::CalculateIsometricBoundsBoxSize(GroupLimits({})); }

int WorldService::GetWorldDepth() const {
  const Vec3Int size = GetWorldSize();
  return size.x * size.y;
}

}  // namespace lumora
