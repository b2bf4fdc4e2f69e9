#pragma once
#include <functional>
#include <memory>

#include "story/map/people/npc_states.h"

namespace lumora {

// Decides what one person does next. NpcView tells what its orders mean.
class NpcStateMachine {
 public:
  explicit NpcStateMachine(NpcContext person);

  void ExecuteMoveToAction(Vec2 cell, bool isInput, float multiplicator, int movementNumber);
  void ExecuteMoveToObjectAction(MapObject& object, bool isInput);
  void ExecutePlayCustomAnimation(const CustomAnimationOrder& order);
  void ExecuteStopCustomAnimation() { SetGesture({}); }
  void Halt();

  void Process();  // lets the state work, and hands over when it is done
  void PositionUpdateHandler(Vec3 world) { state->PositionUpdateHandler(world); }
  void Destroy() { state->Release(); }

  const NpcContext& Person() const { return npc; }
  NpcState State() const { return currentStateType; }
  bool IsMoving() const;  // also while an open door or stairs lie ahead

 private:
  void SetGesture(const CustomAnimationOrder& order);
  bool IsReadyForActivation(NpcState next) const;
  bool IsInPassage() const;
  void EndState();
  void StartState(NpcState next);

  NpcContext npc;
  NpcState currentStateType = NpcState::Default;
  std::unique_ptr<NpcBaseState> state;
  std::function<void()> heldBack;  // the walk that was asked for in a door or on the stairs
};

}  // namespace lumora
