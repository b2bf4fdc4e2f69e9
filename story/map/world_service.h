#pragma once
#include <string>
#include <vector>

#include "base/ordered_map.h"
#include "engine/objects/alive.h"
#include "story/groundwork/map_kinds.h"
#include "story/groundwork/math_utils.h"

namespace lumora {

class MapGroup;
class MapModifier;
class MapObject;
class NpcView;
class UpgradableMapObject;

// All that lives on a map, by id and in the order in which it came. Whatever is not found is null.
class WorldService {
 public:
  std::string WorldName;
  void SetWorld(std::string name) { WorldName = std::move(name); }

  // To be read only. What was destroyed without leaving reads as empty.
  OrderedMap<std::string, Ref<MapGroup>> groups;
  OrderedMap<std::string, Ref<MapObject>> objects;
  OrderedMap<std::string, Ref<MapModifier>> modifiers;
  OrderedMap<std::string, Ref<NpcView>> players;

  // --- of two with one id the first stays
  void RegisterGroup(MapGroup& group);
  void UnregisterGroup(MapGroup& group);
  void RegisterObject(MapObject& object);
  void UnregisterObject(MapObject& object);
  void RegisterModifier(MapModifier& modifier);
  void UnregisterModifier(MapModifier& modifier);
  void RegisterPlayer(NpcView& npc);  // gives the person a new id each time
  void UnregisterPlayer(NpcView& npc);

  MapGroup* GetGroupById(const std::string& id) const;
  NpcView* GetNpcByName(const std::string& name) const;  // of several the last
  MapObject* GetMapObjectById(const std::string& id) const;
  UpgradableMapObject* GetUpgradableObjectById(const std::string& id) const;                  // modifiers too
  std::vector<UpgradableMapObject*> GetUpgradableObjectsByTag(const std::string& tag) const;  // none for "Default"
  std::vector<MapObject*> GetMapObjectsByType(ObjectType type) const;

  static std::string GenerateGUID();

  // --- in cells, around the rooms; unused in this game
  CellLimits GetWorldMinMax() const;
  CellLimits GetFloorMinMax(FloorLevel floor) const;
  Vec3Int GetWorldSize() const;  // of a box that holds the origin, too
  int GetWorldDepth() const;

 private:
  std::vector<Vec3Int> GroupLimits(std::optional<FloorLevel> floor) const;
};

}  // namespace lumora
