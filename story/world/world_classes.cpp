/*
 * Registers the classes of a map with the library it is given: the world, its floors and layers,
 * its rooms, the camera with its input, and the camera's story actions. It creates none of them.
 */
#include "story/world/world_classes.h"

#include "framework/module_frame/module.h"
#include "story/world/camera/camera_actions.h"
#include "story/world/camera/camera_controller.h"
#include "story/world/camera/editor_input.h"
#include "story/world/isometric_world.h"
#include "story/world/layers/content_layers.h"
#include "story/world/layers/floor.h"
#include "story/world/layers/physics_layer.h"
#include "story/world/layers/sprite_layers.h"
#include "story/world/rooms/group_profile.h"
#include "story/world/rooms/map_group.h"
#include "story/world/rooms/placeholders.h"

namespace lumora {

// No call passes a name, so a class is known by that of its type, and renaming a type changes what
// documents must write.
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
  // Fires OnPlaceholderRemoved when its object is destroyed, whatever the cause.
  library.Add<GroupPlaceholder>();
  library.Add<MapModifierPlaceholder>();
  library.Add<GroupProgressPlayerProfile>();

  library.Add<CameraController>();
  library.Add<CameraShake>();
  library.Add<BaseInputController>();
  library.Add<ModifierInputController>();
  library.Add<LayerInputController>();

  // Story nodes, which a story's JSON picks by their class, as it does with VignetteActionNode.
  library.Add<SetCameraNode>();
  library.Add<MoveCameraActionNode>();
  library.Add<ZoomCameraNode>();
  library.Add<FocusCameraActionNode>();
  library.Add<ShakeCameraActionNode>();
}

}  // namespace lumora
