#include "story/map/objects/editor_input.h"

#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"

namespace lumora {

void BaseInputController::Initialize(IServices& services, Callback onPositionUpdate, Callback onPositionChanged) {
  appServices = &services;
  OnPositionUpdate = std::move(onPositionUpdate);
  OnPositionChanged = std::move(onPositionChanged);
}

void BaseInputController::OnMousePressInEditor(Vec3 pointer) {
  mouseToObjectDisplacement = (pointer - Owner().Position()).XY();
}

void BaseInputController::OnMouseDragInEditor(Vec3 pointer) {
  if (!appServices) return;
  const Vec3Int cell = appServices->MapNavigation->WorldToCell(pointer - mouseToObjectDisplacement);
  Owner().SetPosition(appServices->MapNavigation->CellToWorld(cell));
  if (const Callback tell = OnPositionUpdate) tell(cell);
}

void BaseInputController::OnMouseUpInEditor(Vec3 pointer) {
  mouseToObjectDisplacement = {};
  if (const Callback tell = OnPositionChanged) tell(appServices->MapNavigation->WorldToCell(pointer));
}

}  // namespace lumora
