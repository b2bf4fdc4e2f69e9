#pragma once
#include "story/groundwork/map_kinds.h"

namespace lumora {

class MapGroup;
struct IServices;

// Keeps the sprite and colour of a room's model: none while it is open, darkness that comes and goes with its lock, and
// its design colour in an editor.
class MapGroupStateMachine {
 public:
  MapGroupStateMachine(IServices& services, MapGroup& group) : appServices(services), group(group) {}

  GroupState State() const { return currentStateType; }
  void Process();  // once a frame; tells of a change through the room, after the new state has started

 private:
  bool Step();  // true: ready to leave
  bool StepFade();
  bool IsReadyForActivation(GroupState state) const;
  void Start();
  void ShowFade();

  IServices& appServices;
  MapGroup& group;
  GroupState currentStateType = GroupState::Default;
  float currentFadeDuration = 0;
};

}  // namespace lumora
