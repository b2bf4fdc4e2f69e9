/*
 * Fills a module library with the classes of the mission system: saved profiles, the tag
 * configuration and the node types, grouped by what they work on. It creates none of them and
 * keeps no state; it only adds types to the library it is given.
 */
#include "story/missions/mission_classes.h"

#include "framework/module_frame/module.h"
#include "story/missions/actions/choice.h"
#include "story/missions/behaviours/behavior_controller.h"
#include "story/missions/behaviours/pastime_node.h"
#include "story/missions/map_actions/camera_actions.h"
#include "story/missions/map_actions/object_actions.h"
#include "story/missions/map_actions/spawn_action.h"
#include "story/missions/map_actions/upgrade_action.h"
#include "story/missions/map_object_tags.h"
#include "story/missions/nodes/customization_nodes.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/missions/nodes/mission_nodes.h"
#include "story/missions/nodes/query_nodes.h"
#include "story/missions/nodes/resource_pack_node.h"
#include "story/missions/nodes/sound_nodes.h"
#include "story/missions/people_actions/npc_actions.h"
#include "story/missions/people_actions/reset_action.h"
#include "story/missions/progress/mission_payments.h"
#include "story/missions/progress/story_profile.h"

namespace lumora {

void AddMissionClasses(ModuleLibrary& library) {
  library.Add<StoryProgressPlayerProfile>();
  library.Add<MissionPaymentsPlayerProfile>();
  // Neither a profile nor a node but an asset, which its own Instance and LoadAsync load from a
  // fixed path.
  library.Add<ResourceMapObjectsTagsConfigModel>();

  library.Add<EventStartNode>();
  library.Add<WaitAllNode>();
  library.Add<MissionCompleteNode>();
  library.Add<StoryEndNode>();
  // The common base, MissionBaseNode, leaves SetupSubModels pure virtual and cannot be created, so
  // the concrete kinds of mission are added one by one.
  library.Add<ChapterNode>();
  library.Add<MissionNodeOndrelle>();
  library.Add<ResourcePackModelNode>();

  library.Add<GetMissionStateNode>();
  library.Add<SwitchMissionStateNode>();
  library.Add<IsCurrentSceneNode>();
  library.Add<SceneObjectDataNode>();
  library.Add<SelectNpcNode>();

  // These two share the base CustomizationNode, which only fetches the flow manager for them and
  // is not added itself.
  library.Add<StartCharacterCustomization>();
  library.Add<PlayerHasCompletedCustomization>();

  library.Add<SetCameraNode>();
  library.Add<MoveCameraActionNode>();
  library.Add<ZoomCameraNode>();
  library.Add<FocusCameraActionNode>();
  library.Add<ShakeCameraActionNode>();

  library.Add<MapObjectInteractActionNode>();
  library.Add<MapObjectInteractivityActionNode>();
  library.Add<PlayObjectAnimationActionNode>();
  library.Add<SetSceneObjectActiveNode>();
  library.Add<BlockersActivityActionNode>();
  library.Add<UnfadeGroupActionNode>();
  // Only the node is added for an action. Its executor and model need no entry, since the node
  // builds both in GetConcreteExecutor.
  library.Add<UpgradeMapObjectActionNode>();
  library.Add<SpawnObjectActionNode>();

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

  // The sound nodes are added by a function of their own, so their class names do not appear in
  // this list.
  AddSoundNodes(library);
  library.Add<ChoiceActionNode>();
}

}  // namespace lumora
