/*
 * Hands a module library the classes of the story engine: the saved profiles and tag configuration
 * first, then the nodes for flow, missions, queries and customization, then sounds and choices.
 * AddStoryEngineClasses runs straight through without conditions and stores nothing of its own.
 */
#include "story/engine/story_classes.h"

#include "framework/module_frame/module.h"
#include "story/engine/actions/choice.h"
#include "story/engine/map_object_tags.h"
#include "story/engine/nodes/customization_nodes.h"
#include "story/engine/nodes/flow_nodes.h"
#include "story/engine/nodes/mission_nodes.h"
#include "story/engine/nodes/query_nodes.h"
#include "story/engine/nodes/resource_pack_node.h"
#include "story/engine/nodes/sound_nodes.h"
#include "story/engine/progress/mission_payments.h"
#include "story/engine/progress/story_profile.h"

namespace lumora {

void AddStoryEngineClasses(ModuleLibrary& library) {
  library.Add<StoryProgressPlayerProfile>();
  library.Add<MissionPaymentsPlayerProfile>();
  library.Add<ResourceMapObjectsTagsConfigModel>();

  library.Add<EventStartNode>();
  library.Add<WaitAllNode>();
  library.Add<MissionCompleteNode>();
  library.Add<StoryEndNode>();
  library.Add<ChapterNode>();
  library.Add<MissionNodeOndrelle>();
  library.Add<ResourcePackModelNode>();

  library.Add<GetMissionStateNode>();
  library.Add<SwitchMissionStateNode>();
  library.Add<IsCurrentSceneNode>();
  library.Add<SceneObjectDataNode>();
  library.Add<SelectNpcNode>();

  library.Add<StartCharacterCustomization>();
  library.Add<PlayerHasCompletedCustomization>();

  // Sound nodes are not listed one by one here; AddSoundNodes receives the same library and adds
  // them itself.
  AddSoundNodes(library);
  library.Add<ChoiceActionNode>();
}

}  // namespace lumora
