#pragma once
#include "story/map/objects/factory_service.h"

// What an editor adds to the factory:  factory.SetCreator<DoorObject>(std::make_shared<MapObjectCreator>());
namespace lumora {

class Rig;
class UpgradableMapObject;
struct MapObjectProgressModel;

// Each new object gets a numbered name, a new id and its first look. Unused in this game.
class MapObjectCreator : public IFactoryCreator {
 public:
  Component* Create(const Component& sample) override;
  Component* Create(IServices& services, const Component& sample, Vec3 cell, FloorLevel floor) override;
  Component* Create(IServices& services, MapObjectRules& rules, Vec3Int cell, FloorLevel floor) override;
  void SubstituteTemplateSamplesByRules(IServices& services, MapObjectRules& rules,
                                        const std::vector<Component*>& entities, FloorLevel floor) override;

 protected:
  // `replaced` is null for one that takes nobody's place.
  virtual std::shared_ptr<MapObjectProgressModel> ProgressFor(const UpgradableMapObject& made,
                                                              const UpgradableMapObject* replaced) const;

 private:
  UpgradableMapObject& CreateNamed(IServices& services, const Component& sample);
  void Substitute(IServices& services, MapObjectRules& rules, UpgradableMapObject& placed);
};

// A blocker keeps the progress of the one that it replaces, and needs no looks.
class WallBlockerCreator final : public MapObjectCreator {
  std::shared_ptr<MapObjectProgressModel> ProgressFor(const UpgradableMapObject& made,
                                                      const UpgradableMapObject* replaced) const override;
};

// Unused in this game.
struct RigDataAssetCreator {
  static std::shared_ptr<Rig> DeepCopy(const Rig* target);  // null of null
};

}  // namespace lumora
