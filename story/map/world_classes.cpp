#include "story/map/world_classes.h"

#include "framework/module_frame/module.h"
#include "story/map/camera/camera_controller.h"
#include "story/map/camera/editor_input.h"
#include "story/map/isometric_world.h"
#include "story/map/layers/content_layers.h"
#include "story/map/layers/floor.h"
#include "story/map/layers/physics_layer.h"
#include "story/map/layers/sprite_layers.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/group_profile.h"
#include "story/map/rooms/map_group.h"
#include "story/map/rooms/placeholders.h"

namespace lumora {

void AddWorldClasses(ModuleLibrary& library) {
  library.Add<IsometricWorld>();
  library.Add<LockedRooms>();

  library.Add<FloorController>();
  library.Add<FloorContainer>();
  library.Add<BaseLayerController>();
  library.Add<FloorLayerController>();
  library.Add<FloorUpgradeLayerController>();
  library.Add<TemporaryModifyTemplateLayerController>();
  library.Add<ObjectLayerController>();
  library.Add<CarpetLayerController>();
  library.Add<GroupLayerController>();
  library.Add<MapModifierLayerController>();
  library.Add<PhysicsLayerController>();
  library.Add<TileMapPhysicsConnector>();

  library.Add<MapGroup>();
  library.Add<GroupPlaceholder>();
  library.Add<MapModifierPlaceholder>();
  library.Add<GroupProgressPlayerProfile>();

  library.Add<CameraController>();
  library.Add<CameraShake>();
  library.Add<BaseInputController>();
  library.Add<ModifierInputController>();
  library.Add<LayerInputController>();

  library.Add<NpcView>();
  library.Add<NpcPhysicsController>();
  library.Add<NpcDialogSprites>();
  library.Add<SpawnSceneObjectComponent>();
  library.Add<CustomAnimationBehaviour>();
  library.Add<MoveAnimationBehaviour>();
  library.Add<AnimationStateSwitcherOnComplete>();
  library.Add<NpcController>();
  library.Add<NpcStateBehaviour>();
}

}  // namespace lumora
