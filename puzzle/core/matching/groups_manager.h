#pragma once

#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/matching/groups_creator.h"
#include "puzzle/core/turn/manager.h"

namespace lumora::puzzle {

// Makes the tap groups anew once the board is stable, and tells the view about each.
class GroupsManager : public ManagerComponent {
 public:
  explicit GroupsManager(GroupsCreator& creator) : groupsCreator(creator) {}
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Groups.GroupsManager");
    is.Priority(4000);
    is.Handles<&GroupsManager::ProcessStartGroupsManager>();
  }

 private:
  void ProcessStartGroupsManager(const StartGroupsManager& event);
  GroupsCreator& groupsCreator;
};

}  // namespace lumora::puzzle
