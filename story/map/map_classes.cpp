/*
 * Fills a module library with the component classes of a map: the world, floors and their layers,
 * objects, rooms, camera, input and people. One function does it in a single pass, naming each
 * class as a template argument and leaving a further set to AddObjectViewClasses. Nothing here
 * finds classes by itself, so a new one needs a line of its own.
 */
#include "story/map/map_classes.h"

#include "framework/module_frame/module.h"
#include "story/map/camera/camera_controller.h"
#include "story/map/editing/template_previews.h"
#include "story/map/isometric_world.h"
#include "story/map/layers/content_layers.h"
#include "story/map/layers/floor.h"
#include "story/map/layers/sprite_layers.h"
#include "story/map/objects/editor_input.h"
#include "story/map/objects/map_object.h"
#include "story/map/objects/object_parts.h"
#include "story/map/objects/object_profile.h"
#include "story/map/objects/placement_rules.h"
#include "story/map/objects/views/object_views.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/group_profile.h"
#include "story/map/rooms/map_group.h"
#include "story/map/rooms/placeholders.h"
#include "story/map/walking/physics_layer.h"
#include "story/map/walking/physics_object.h"

namespace lumora {

void AddMapClasses(ModuleLibrary& library) {
  library.Add<IsometricWorld>();
  library.Add<LockedRooms>();

  // Floors come together with their layers because the two work as one: MapNavigationService
  // reaches a layer through the FloorController of its level.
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

  AddObjectViewClasses(library);
  library.Add<MapObject>();
  library.Add<MapObject3D>();
  library.Add<DoorObject>();
  library.Add<WindowObject>();
  // Stairs need their own class beside MapObject: FindClosestStairs casts to StairsObject and
  // passes over an object of the type Stairs that is not one.
  library.Add<StairsObject>();
  library.Add<WallBlockerObject>();
  library.Add<MapModifier>();
  library.Add<ParticlesActivatorOnUpgrade>();
  library.Add<PhysicsObject>();
  library.Add<PhysicsObjectForTileMap>();
  library.Add<MapObjectProgressPlayerProfile>();

  library.Add<MapGroup>();
  library.Add<GroupPlaceholder>();
  library.Add<MapModifierPlaceholder>();
  library.Add<GroupProgressPlayerProfile>();

  library.Add<CameraController>();
  library.Add<CameraShake>();

  library.Add<BaseInputController>();
  library.Add<ModifierInputController>();
  library.Add<LayerInputController>();
  library.Add<MapObjectGizmoPreviewer>();
  library.Add<MapObjectRules>();
  library.Add<MapSpriteRules>();
  library.Add<RigAnimationRules>();

  // A person has two sides: the physics layer is given the NpcView and answers with an
  // NpcPhysicsController.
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
