/*
 * Makes map objects by cloning a sample, and swaps placed ones when their neighbours call for
 * another variant. A new object gets its name first, then its model, and is activated last, with
 * the progress that ProgressFor picks; that step is what the blockers' creator changes. VariantAt
 * turns the surroundings of a cell into the sample that belongs there. Creation by rules and
 * substitution both ask it, so they agree on the answer.
 */
#include "story/map/editing/creators.h"

#include "base/zembla_logger.h"
#include "engine/draw/texture.h"
#include "engine/objects/world.h"
#include "engine/rigs/rig.h"
#include "story/groundwork/config_service.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/placement_rules.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/world_service.h"

namespace lumora {
namespace {

// Neighbours are compared with the type of the fallback object, so IsValid has to pass before the
// fallback is read. Null means that the rules cannot answer.
const UpgradableMapObject* VariantAt(IServices& services, MapObjectRules& rules, Vec3Int cell, FloorLevel floor) {
  if (!rules.IsValid()) return nullptr;
  const ObjectType type = MapObjectRules::ObjectOf(rules.fallback)->model.type;
  return MapObjectRules::ObjectOf(rules.GetVariant(services.MapNavigation->GetNeighboursStatus(cell, type, floor)));
}

}  // namespace

Component* MapObjectCreator::Create(const Component& sample) {
  return sample.GetWorld().Clone(sample.Owner()).Get<UpgradableMapObject>();
}

UpgradableMapObject& MapObjectCreator::CreateNamed(IServices& services, const Component& sample) {
  auto& made = static_cast<UpgradableMapObject&>(*Create(sample));
  made.Owner().name = services.Config->nameConfig->GenerateObjectName(sample.Owner().name);
  return made;
}

Component* MapObjectCreator::Create(IServices& services, const Component& sample, Vec3 cell, FloorLevel floor) {
  UpgradableMapObject& made = CreateNamed(services, sample);
  // The casts cut toward zero: 2.7 gives cell 2, and -0.5 gives cell 0.
  made.model.cellPosition = {static_cast<int>(cell.x), static_cast<int>(cell.y), static_cast<int>(cell.z)};
  made.model.id = WorldService::GenerateGUID();
  made.model.floorLevel = floor;
  made.model.name = made.Owner().name;
  made.Activate(made.model, ProgressFor(made, nullptr), services);
  return &made;
}

Component* MapObjectCreator::Create(IServices& services, MapObjectRules& rules, Vec3Int cell, FloorLevel floor) {
  const UpgradableMapObject* variant = VariantAt(services, rules, cell, floor);
  return variant ? Create(services, *variant, cell.ToVec3(), floor) : nullptr;
}

void MapObjectCreator::SubstituteTemplateSamplesByRules(IServices& services, MapObjectRules& rules,
                                                        const std::vector<Component*>& entities, FloorLevel floor) {
  for (Component* entity : entities)
    if (auto* placed = dynamic_cast<UpgradableMapObject*>(entity);
        placed && placed->model.floorLevel == floor && rules.ContainTarget(*placed))
      Substitute(services, rules, *placed);
}

// Pictures are told apart by themselves, since many lie on one texture.
void MapObjectCreator::Substitute(IServices& services, MapObjectRules& rules, UpgradableMapObject& placed) {
  const UpgradableMapObject* variant = VariantAt(services, rules, placed.model.cellPosition, placed.model.floorLevel);
  // Leaves before anything is torn down, so a piece that already looks right stays the same
  // object, and pointers to it still hold.
  if (!variant || variant->GetStatePreview(0) == placed.GetStatePreview(0)) return;
  // The old object gives up its place before the new one is activated on the same cell. Its model
  // and progress are still read below, so Destroy may not become DestroyNow here.
  placed.DefaultDeactivateByModel(placed.model);
  placed.Destroy();

  UpgradableMapObject& made = CreateNamed(services, *variant);
  made.model = placed.model.MinimalCopy();
  made.model.name = made.Owner().name;
  made.model.shouldGenerateObstacle = variant->model.shouldGenerateObstacle;
  made.Activate(made.model, ProgressFor(made, &placed), services);
}

std::shared_ptr<MapObjectProgressModel> MapObjectCreator::ProgressFor(const UpgradableMapObject& made,
                                                                      const UpgradableMapObject*) const {
  // Only logs: the object is still given new progress and gets activated.
  if (made.upgradeList.empty())
    ZemblaLogger::LogError(
        "You try to create invalid mapObject. Please fill upgrades of the object in template, before creation of "
        "mapObject");
  return made.NewProgress();
}

std::shared_ptr<MapObjectProgressModel> WallBlockerCreator::ProgressFor(const UpgradableMapObject& made,
                                                                        const UpgradableMapObject* replaced) const {
  // Copies the progress, so that the new blocker does not share it with the one being destroyed.
  // Without a predecessor it starts anew, and an empty upgrade list is not logged.
  return replaced && replaced->ProgressModel ? std::make_shared<MapObjectProgressModel>(*replaced->ProgressModel)
                                             : made.NewProgress();
}

std::shared_ptr<Rig> RigDataAssetCreator::DeepCopy(const Rig* target) { return target ? target->Copy() : nullptr; }

}  // namespace lumora
