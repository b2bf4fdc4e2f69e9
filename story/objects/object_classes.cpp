#include "story/objects/object_classes.h"

#include "framework/module_frame/module.h"
#include "story/objects/actions/object_actions.h"
#include "story/objects/actions/spawn_action.h"
#include "story/objects/actions/upgrade_action.h"
#include "story/objects/editing/placement_rules.h"
#include "story/objects/editing/template_previews.h"
#include "story/objects/map_object.h"
#include "story/objects/object_parts.h"
#include "story/objects/object_profile.h"
#include "story/objects/physics_object.h"
#include "story/objects/views/object_views.h"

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

  library.Add<MapObjectInteractActionNode>();
  library.Add<MapObjectInteractivityActionNode>();
  library.Add<PlayObjectAnimationActionNode>();
  library.Add<SetSceneObjectActiveNode>();
  library.Add<BlockersActivityActionNode>();
  library.Add<UnfadeGroupActionNode>();
  library.Add<UpgradeMapObjectActionNode>();
  library.Add<SpawnObjectActionNode>();

  library.Add<MapObjectGizmoPreviewer>();
  library.Add<MapObjectRules>();
  library.Add<MapSpriteRules>();
  library.Add<RigAnimationRules>();
}

}  // namespace lumora
