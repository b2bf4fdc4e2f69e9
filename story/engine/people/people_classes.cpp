/*
 * Hands a module library the classes for people on a map: their view and controllers, the action
 * nodes that direct them, and the nodes and installers of their behaviours. AddPeopleClasses is
 * one straight run of Add calls with no condition and no result, and it keeps nothing itself. Each
 * class is named by its type alone, so one of the headers included above has to declare it.
 */
#include "story/engine/people/people_classes.h"

#include "framework/module_frame/module.h"
#include "story/engine/behaviours/behavior_controller.h"
#include "story/engine/behaviours/pastime_node.h"
#include "story/engine/people/npc_actions.h"
#include "story/engine/people/reset_action.h"
#include "story/world/people/npc_view.h"

namespace lumora {

void AddPeopleClasses(ModuleLibrary& library) {
  library.Add<NpcView>();
  library.Add<NpcPhysicsController>();
  library.Add<NpcDialogSprites>();
  library.Add<SpawnSceneObjectComponent>();
  library.Add<CustomAnimationBehaviour>();
  library.Add<MoveAnimationBehaviour>();
  library.Add<AnimationStateSwitcherOnComplete>();
  library.Add<NpcController>();
  library.Add<NpcStateBehaviour>();

  library.Add<MoveNpcActionNode>();
  library.Add<RotateNpcActionNode>();
  library.Add<SetNpcActionNode>();
  library.Add<SpawnNpcActionNode>();
  library.Add<DespawnNpcActionNode>();
  library.Add<PlayAnimationMultiNpcActionNode>();
  library.Add<StopAnimationNpcActionNode>();
  library.Add<ResetActionNode>();

  library.Add<BehaviorStartNode>();
  library.Add<BehaviorEndNode>();
  library.Add<ChoosePastimeNode>();
  library.Add<BehaviorContainerInstaller>();
  library.Add<TapBehaviorContainerInstaller>();
}

}  // namespace lumora
