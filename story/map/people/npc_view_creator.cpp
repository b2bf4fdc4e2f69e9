/*
 * Clones a template's object within its own world and returns the copy's NpcView, either still
 * inert on the main floor or placed, given a floor and activated.
 */
#include "story/map/people/npc_view_creator.h"

#include "engine/objects/world.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/people/npc_view.h"

namespace lumora {

Component* NpcViewCreator::Create(const Component& sample) {
  Object& copy = sample.GetWorld().Clone(sample.Owner());
  copy.name = sample.Owner().name;
  NpcView* npc = copy.Get<NpcView>();
  npc->model.SetNewFloorLevel(FloorLevel::Main);
  return npc;
}

Component* NpcViewCreator::Create(IServices& services, const Component& sample, Vec3 cell, FloorLevel floor) {
  auto* npc = static_cast<NpcView*>(Create(sample));
  // The object is moved directly, because cells cannot be set before activation.
  npc->Owner().SetPosition(services.MapNavigation->CellToWorldInterpolated(cell.XY()));
  npc->model.SetNewFloorLevel(floor);
  npc->DefaultActivate(services);
  return npc;
}

}  // namespace lumora
