/*
 * Puts a copy of a template into the world, either under a person or one of its children, or at a
 * place on the main floor's object layer. A missing template, person or floor spawns nothing, and
 * the action still completes. A positive duration adds a component that counts down with the
 * world's clock and then destroys the copy.
 */
#include "story/missions/map_actions/spawn_action.h"

#include "base/text.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "story/groundwork/services.h"
#include "story/map/layers/layer.h"
#include "story/map/map_navigation.h"
#include "story/map/people/npc_view.h"
#include "story/map/world_service.h"

namespace lumora {
namespace {

Object& DeepestAlong(Object& top, const std::string& path) {
  Object* deepest = &top;
  // Stops at the first empty or unknown name: "Body/Hand/Glove" with no Glove gives Hand, and an
  // empty path gives top.
  for (const auto& name : Split(path, '/')) {
    Object* child = name.empty() ? nullptr : deepest->FindChild(name);
    if (!child) break;
    deepest = child;
  }
  return *deepest;
}

}  // namespace

void SpawnObjectEntity::Describe(Fields& fields) {
  fields("template", source);
  fields("spawnDestination", spawnDestination);
  fields("tilePosition", tilePosition);
  fields("npcName", npcName);
  fields("hierarchyPath", hierarchyPath);
  fields("duration", duration);
}

void SpawnObjectExecutor::Execute() {
  const SpawnObjectEntity& entity = actionModel.SpawnObjectEntity;
  Object* spawned = entity.source ? Spawn(entity) : nullptr;
  if (spawned && entity.duration > 0) spawned->Add<DestroyObjectComponent>().DestroyAfter(entity.duration);
  OnComplete();
}

Object* SpawnObjectExecutor::Spawn(const SpawnObjectEntity& entity) const {
  const IServices& services = storyService->GetAppServices();
  const Object& source = entity.source->Top();
  if (entity.spawnDestination == SpawnDestination::Npc) {
    const NpcView* npc = entity.npcName.empty() ? nullptr : services.World->GetNpcByName(entity.npcName);
    return npc ? &npc->GetWorld().Clone(source, &DeepestAlong(npc->Owner(), entity.hierarchyPath)) : nullptr;
  }
  const MapNavigationService& map = *services.MapNavigation;
  // The floor is asked for first, so the layer is not looked up on a map without a main floor.
  const auto* layer =
      map.GetFloor(FloorLevel::Main) ? map.GetLayerController(FloorLevel::Main, LayerType::Object) : nullptr;
  if (!layer) return nullptr;
  Object& spawned = layer->GetWorld().Clone(source);
  // The position may fall between whole cells: (2.5, 0.5) lands in the middle of cell (2, 0).
  spawned.SetPosition(layer->CellToWorldInterpolated(entity.tilePosition));
  return &spawned;
}

void SpawnObjectActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("spawn_object_entity", entity);
}

std::shared_ptr<BaseExecutor> SpawnObjectActionNode::GetConcreteExecutor(float delay) {
  SpawnObjectActionModel model;
  model.SpawnObjectEntity = entity();
  return Make<SpawnObjectExecutor>(std::move(model), delay);
}

void DestroyObjectComponent::DestroyAfter(float seconds) {
  if (seconds > 0) secondsLeft = seconds;
}

void DestroyObjectComponent::Update() {
  // At 0 or less no countdown is running; without this return the object would be destroyed at the
  // next update.
  if (secondsLeft <= 0) return;
  secondsLeft -= static_cast<float>(GetWorld().clock.delta);
  if (secondsLeft <= 0) GetWorld().Destroy(Owner());
}

}  // namespace lumora
