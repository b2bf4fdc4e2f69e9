#include "puzzle/core/matching/groups_manager.h"

#include "puzzle/core/matching/matching_group.h"

namespace lumora::puzzle {

void GroupsManager::ProcessStartGroupsManager(const StartGroupsManager& event) {
  groupsCreator.MakeGroups(event.GroupDestroyed);
  GameBoardResults& results = Results();
  for (const Match3Slot* slot : GameBoard().AllSlots()) {
    const Group* group = slot->CurrentGroup;
    if (!group) continue;
    bool isHorizontal = slot->Chip()->GetComponent<ChipStorageComponent>()->RocketIsHorizontal;
    results.AddViewResult(GroupUpdatedViewResult{group->ID, int32_t(group->Slots.size()), isHorizontal, slot->Pos});
  }
  Queue<GroupManagerCompleted>();
}

}  // namespace lumora::puzzle
