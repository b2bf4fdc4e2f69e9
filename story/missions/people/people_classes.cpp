#include "story/missions/people/people_classes.h"

#include "framework/module_frame/module.h"
#include "story/missions/behaviours/behavior_controller.h"
#include "story/missions/behaviours/pastime_node.h"
#include "story/missions/people/npc_actions.h"
#include "story/missions/people/reset_action.h"

namespace lumora {

void AddPeopleClasses(ModuleLibrary& library) {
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
