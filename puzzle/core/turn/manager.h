#pragma once

#include "puzzle/core/events/container.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/events/results.h"

namespace lumora::puzzle {

// The manager events that wait. They all take effect at once: one manager pass runs the whole chain they set off.
class ManagersContainerResults {
 public:
  template <class E, class... Fields>
  void AddEvent(Fields&&... fields) {
    E* event = arena.New<E>(ManagerBaseEvent(), std::forward<Fields>(fields)...);
    event->type = uint16_t(EventTypeId<E>());
    (first ? last->next : first) = event;
    last = event;
  }

  // ---- for the executor ----
  Match3BaseEvent* Take() { return std::exchange(first, nullptr); }
  bool Empty() const { return !first; }
  void ClearProcessed() { arena.Clear(); }

 private:
  Arena arena;
  Match3BaseEvent* first = nullptr;
  Match3BaseEvent* last = nullptr;
};

// All managers of a core, in component order.
class ManagerComponentsContainer : public Container {
 public:
  ManagerComponentsContainer(GameBoardResults& gameBoardResults, ManagersContainerResults& managersResults)
      : gameBoardResults(gameBoardResults), managersResults(managersResults) {}
  ~ManagerComponentsContainer() { LetGo(); }  // the core's services own the managers
  void Initialize(Match3GameBoard& onBoard) { board = &onBoard; }

  GameBoardResults& gameBoardResults;
  ManagersContainerResults& managersResults;
};

// One phase of the turn, or a count kept over the whole level. Managers hear manager events, and after each step of the
// timeline the board events of that step; they talk to each other through manager events only.
//
//   class GroupsManager : public ManagerComponent {
//    public:
//     explicit GroupsManager(GroupsCreator& creator);      // gets what it names, see IOCContainer
//     static void Describe(ComponentClass& is) {
//       is.Named("M3C.Managers.Groups.GroupsManager");
//       is.Priority(4000);
//       is.Handles<&GroupsManager::ProcessStartGroupsManager>();
//     }
//     void ProcessStartGroupsManager(const StartGroupsManager& event);
class ManagerComponent : public Component {
 public:
  // Runs once, when the level starts.
  virtual void InitializeInternal() {}

 protected:
  Match3GameBoard& GameBoard() const { return *home->Board(); }
  GameBoardResults& Results() const { return Managers().gameBoardResults; }
  template <class E, class... Fields>
  void Queue(Fields&&... fields) const {
    Managers().managersResults.AddEvent<E>(std::forward<Fields>(fields)...);
  }

 private:
  ManagerComponentsContainer& Managers() const { return static_cast<ManagerComponentsContainer&>(*home); }
};

}  // namespace lumora::puzzle
