#include "story/map/objects/object_classes.h"

#include "framework/module_frame/module.h"
#include "story/map/objects/editing/placement_rules.h"
#include "story/map/objects/editing/template_previews.h"
#include "story/map/objects/map_object.h"
#include "story/map/objects/object_parts.h"
#include "story/map/objects/object_profile.h"
#include "story/map/objects/physics_object.h"
#include "story/map/objects/views/object_views.h"

namespace lumora {

void AddMapObjectClasses(ModuleLibrary& library) {
  library.Add<MapObjectProgressPlayerProfile>();

  AddObjectViewClasses(library);
  library.Add<MapObject>();
  library.Add<MapObject3D>();
  library.Add<DoorObject>();
  library.Add<WindowObject>();
  library.Add<StairsObject>();
  library.Add<WallBlockerObject>();
  library.Add<MapModifier>();
  library.Add<ParticlesActivatorOnUpgrade>();
  library.Add<PhysicsObject>();
  library.Add<PhysicsObjectForTileMap>();

  library.Add<MapObjectGizmoPreviewer>();
  library.Add<MapObjectRules>();
  library.Add<MapSpriteRules>();
  library.Add<RigAnimationRules>();
}

}  // namespace lumora
