#include "puzzle/core/matching/groups_manager.h"

namespace lumora::puzzle {

void GroupsManager::ProcessStartGroupsManager(const StartGroupsManager& event) {
  groupsCreator.MakeGroups(event.GroupDestroyed);
  groupsCreator.AddViewResults(Results());
  Queue<GroupManagerCompleted>();
}

}  // namespace lumora::puzzle
