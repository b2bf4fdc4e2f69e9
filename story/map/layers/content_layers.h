#pragma once
#include <map>
#include <vector>

#include "story/map/layers/layer.h"

// The layers that know which objects, rooms and modifiers cover which cells.
namespace lumora {

class MapGroup;
class MapModifier;
class MapObject;

// Things of a scene on top of each other, each once. Those that were destroyed do not count.
template <class T>
class Pile {
 public:
  void Add(T& thing) {
    if (std::ranges::find(things, &thing, &Ref<T>::Get) == things.end()) things.emplace_back(thing);
  }
  void Remove(const T& thing) {
    std::erase_if(things, [&](const Ref<T>& held) { return !held || held.Get() == &thing; });
  }
  T* Top() const {
    for (size_t i = things.size(); i-- > 0;)
      if (things[i]) return things[i].Get();
    return nullptr;
  }
  std::vector<T*> All() const {  // from the bottom
    std::vector<T*> all;
    for (const Ref<T>& thing : things)
      if (thing) all.push_back(thing.Get());
    return all;
  }

 private:
  std::vector<Ref<T>> things;
};

MapObject* FirstOfType(const Pile<MapObject>& objects, ObjectType type);

template <class T>
class TileContentMap {
 public:
  void AddTileContent(Vec3Int cell, T& thing) { piles[cell].Add(thing); }
  void RemoveTileContent(Vec3Int cell, const T& thing) {
    if (const auto found = piles.find(cell); found != piles.end()) found->second.Remove(thing);
  }
  const Pile<T>& GetTileContentList(Vec3Int cell) const {
    static const Pile<T> none;
    const auto found = piles.find(cell);
    return found == piles.end() ? none : found->second;
  }

 private:
  std::map<Vec3Int, Pile<T>> piles;
};

// A cell is available, and a neighbour marked, where there is no object of the type.
class ObjectLayerController : public BaseLayerController {
 public:
  void AddMapObject(MapObject& object);                    // and gives it the layer's sorting
  void RemoveMapObject(MapObject& object);                 // from where its model says
  void ReplaceMapObject(MapObject& object, Vec3Int cell);  // before its model is changed

  MapObject* GetObjectByPosition(Vec3Int cell) const;  // the last that came
  std::vector<MapObject*> GetObjectsByPosition(Vec3Int cell) const;
  MapObject* GetObject(Vec3Int cell, ObjectType type) const;  // the first
  std::vector<MapObject*> GetNeighbours(Vec3Int cell, ObjectType type) const;

  bool IsPositionAvailable(Vec3Int cell, ObjectType type) const override { return !GetObject(cell, type); }
  void UpdateSortingOrder(FloorLevel level) override { SortAs(level, "OBJECT"); }

 private:
  std::optional<bool> NeighbourRule(Vec3Int cell, ObjectType type) const override { return !GetObject(cell, type); }
  void AddMapObjectInPosition(MapObject& object, Vec3Int cell);

  TileContentMap<MapObject> objectContentMap;
};

class CarpetLayerController final : public ObjectLayerController {};

// A cell is available where there is no room; a neighbour is marked where there is one.
class GroupLayerController final : public BaseLayerController {
 public:
  void AddMapGroup(MapGroup& group);  // again after it has changed
  void RemoveMapGroup(MapGroup& group);
  void RefreshMapGroup(MapGroup&) {}  // rooms are not drawn

  MapGroup* GetGroupByPosition(Vec3Int cell) const;  // the last that came
  std::vector<MapGroup*> GetNeighbours(Vec3Int cell) const;
  std::vector<MapGroup*> Groups() const;

  bool IsPositionAvailable(Vec3Int cell, ObjectType = {}) const override { return !GetGroupByPosition(cell); }
  void UpdateSortingOrder(FloorLevel level) override;

 private:
  std::optional<bool> NeighbourRule(Vec3Int cell, ObjectType) const override { return !IsPositionAvailable(cell); }

  TileContentMap<MapGroup> mapGroupContentMap;
  Pile<MapGroup> groups;
  std::map<int, std::vector<Vec3Int>> groupMap;  // where each was added, by the id of its object
};

// The same for modifiers, which it keeps in its tiles.
class MapModifierLayerController final : public BaseLayerController {
 public:
  void FindPlaceInHierarchy(MapModifier& modifier);  // and gives it the layer's sorting
  void RemoveModifier(MapModifier& modifier);        // before its shape or place is changed

  MapModifier* GetMapModifier(Vec3Int cell) const;
  std::vector<BackgroundTile*> GetNeighbours(Vec3Int cell) const { return MarkedTilesAround(cell); }

  bool IsPositionAvailable(Vec3Int cell, ObjectType = {}) const override { return !GetMapModifier(cell); }
  void UpdateSortingOrder(FloorLevel level) override { SortAs(level, "MODIFIER"); }

 private:
  std::optional<bool> NeighbourRule(Vec3Int cell, ObjectType) const override { return !IsPositionAvailable(cell); }
};

}  // namespace lumora
