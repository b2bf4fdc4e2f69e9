#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/geometry/vec3int.h"
#include "story/map/people/npc_animation.h"
#include "story/map/people/npc_parts.h"
#include "story/map/walking/npc_physics_controller.h"

namespace lumora {

class MapGroup;
class MapNavigationService;
class NpcStateMachine;
struct IBubbleTarget;

// A person on a map: the figure that is seen, and all that the story can ask of it. It is inert until it is activated;
// orders then throw std::logic_error. The art tool makes the templates (content/art/cast.json).
//
// Cells are fractional, and a whole number is a cell's lowest corner.
class NpcView final : public Component, public IActivatableObject {
 public:
  NpcModel model;
  std::string labelName;                  // on the name plate of dialogs,
  Color labelColorLeft, labelColorRight;  // and its colours

  // --- each may be repeated, and gives the person a new id and a new body
  void DefaultActivate(IServices& services) override;
  void Activate(const NpcModel& data, IServices& services);
  void ForceCreate(const NpcModel& data) { model = data; }
  ISerializableModel& GetSerializableModel() override { return model; }
  bool IsOnMap() const { return isInitialized; }  // until it is switched off

  // --- orders, each of which takes the place of the last. With `isInput` a locked room is no goal.
  void ExecuteMoveToAction(Vec2 cell, bool isInput = false, float multiplicator = 1, int movementNumber = 0);
  void ExecuteMoveToObjectAction(MapObject& object, bool isInput = false);  // and use it, or sit until the next order
  void ExecutePlayCustomAnimation(const CustomAnimationOrder& order);
  void ExecuteStopCustomAnimation();
  void Halt();  // ends a walk, a climb or the use of an object on the spot; a gesture goes on

  NpcState State() const;
  Event<NpcState> OnStateChanged;
  bool IsMoving() const;
  bool IsRotating() const;
  bool IsIdle() const;            // neither of the two, nor is a custom animation asked for
  Vec2 GoalCell() const;          // where its walk ends, or where it is
  MapObject* GoalObject() const;  // that it uses, or is on the way to; may be null

  // --- place; before it is activated cells are zero and cannot be set
  void TeleportToPosition(Vec3 cell, FloorLevel floor, bool useCurrentFloor = false);
  void SetCellPosition(Vec2 cell);  // of the figure, without its body
  Vec3Int GetCurrentCellPosition() const;
  Vec3 GetCurrentCellPositonInterpolated() const;
  MapGroup* Room() const;  // may be null

  // --- heading; a turn waits until the person stands
  void LookAt(Vec2 cell, bool instant) { LookAt(cell, NpcTurn::Of(instant)); }
  void LookAt(Vec2 cell, NpcTurn turn);
  Vec2 GetLookAtPosition() const { return lookAtPosition; }
  void SetOrientationAngle(float degrees, bool instant);  // from the cells' y towards their x
  float GetOrientationAngle() const;

  // Tells of steps, turns, arrivals and the person's end:  npc.Body().OnPositionUpdate.On(...)
  NpcPhysicsController& Body() const { return *physicController; }

  // --- look
  template <class T = IBubbleTarget>
  T* BubbleTarget() const {  // these two may be null
    return Owner().Get<T>();
  }
  NpcDialogSprites* DialogSprites() const { return Owner().Get<NpcDialogSprites>(); }
  bool HasBodyParts() const { return !npcBodyParts.parts.empty(); }
  bool Covers(Vec2 world) const { return npcBodyParts.Covers(world); }
  void UpdateBrightness(Color color) { npcBodyParts.SetMaterialColor(color); }
  void OnFloorStatusChanged();  // shows or hides it with its floor; the main character always shows

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Update() override;
  void Disabled() override;
  void Destroyed() override;
  void Quit() override { isApplicationQuitting = true; }

 private:
  NpcStateMachine& Machine() const;
  MapNavigationService* Map() const;
  void Face(float heading);
  void Leave();

  Ref<Animator> animator;
  NpcParts npcBodyParts;
  std::vector<CustomAnimationSource> customAnimations;
  std::vector<MoveAnimationSource> moveAnimations;

  IServices* appServices = nullptr;
  Ref<NpcPhysicsController> physicController;
  std::shared_ptr<NpcStateMachine> stateMachine;
  std::vector<Subscription> listening;
  Vec2 lookAtPosition;
  bool isInitialized = false, isApplicationQuitting = false;
};

}  // namespace lumora
