/*
 * Describes an action as plain data, apart from the code that carries it out. Each kind is an
 * enumerator, and ActionModel binds a derived struct to one of them at compile time, so the struct
 * can be told apart and copied through a reference to its base. The enumerators and the list of
 * their names run in parallel and have to be changed together. A model is filled first and then
 * handed over to an executor, which works from its own copy of the timing and the data.
 */
#pragma once
#include <memory>
#include <string>
#include <typeinfo>

#include "engine/objects/describe.h"

namespace lumora {

// The values are implicit and count from 0, and they serve as indices into the names below. One
// that is inserted in the middle shifts all those after it, so its name has to go in at the same
// place.
enum class ActionType {
  MoveNPC,
  SpawnNPC,
  DespawnNPC,
  SetCameraPosition,
  MoveCamera,
  ZoomCamera,
  ShowNotification,
  MapObjectInteractivity,
  MapObjectInteract,
  ScreenFade,
  UnfadeGroup,
  UpgradeObject,
  LetterBox,
  TextBubbleNPC,
  SpriteBubbleNPC,
  PlayAnimationNPC,
  StopAnimationNPC,
  ShowDialog,
  BehaviorActivity,
  Text,
  FocusCamera,
  ObjectsActivity,
  BlockerActivity,
  Wait,
  PlayObjectAnimation,
  Submission,
  Vignette,
  RotateNPC,
  BubbleNPC,
  SetNPC,
  ShakeCamera,
  SceneResources,
  Reset,
  SpawnObject
};
// Matched by position alone: MoveNPC is 0 and takes the first entry, SpawnObject is 33 and takes
// the 34th and last.
template <>
inline constexpr std::string_view EnumNames<ActionType>[] = {"MoveNPC",
                                                             "SpawnNPC",
                                                             "DespawnNPC",
                                                             "SetCameraPosition",
                                                             "MoveCamera",
                                                             "ZoomCamera",
                                                             "ShowNotification",
                                                             "MapObjectInteractivity",
                                                             "MapObjectInteract",
                                                             "ScreenFade",
                                                             "UnfadeGroup",
                                                             "UpgradeObject",
                                                             "LetterBox",
                                                             "TextBubbleNPC",
                                                             "SpriteBubbleNPC",
                                                             "PlayAnimationNPC",
                                                             "StopAnimationNPC",
                                                             "ShowDialog",
                                                             "BehaviorActivity",
                                                             "Text",
                                                             "FocusCamera",
                                                             "ObjectsActivity",
                                                             "BlockerActivity",
                                                             "Wait",
                                                             "PlayObjectAnimation",
                                                             "Submission",
                                                             "Vignette",
                                                             "RotateNPC",
                                                             "BubbleNPC",
                                                             "SetNPC",
                                                             "ShakeCamera",
                                                             "SceneResources",
                                                             "Reset",
                                                             "SpawnObject"};

// Who has started an action.
enum class TriggeredBy { Mission, InputBehavior, DefaultBehavior, DefaultScenario, InputScenario };

// What one run of one action is to do.
struct BaseActionModel {
  // Clone hands out copies as pointers to this base, so deleting one must reach the destructor of
  // the derived model.
  virtual ~BaseActionModel() = default;
  virtual std::unique_ptr<BaseActionModel> Clone() const = 0;  // assets are shared, all else is copied

  // The member hides its type's name inside the struct, hence the qualified type here and in
  // ActionModel.
  lumora::ActionType ActionType{};
  float Timeline = 0;  // seconds from the start of its node until it is executed
  float TryResolveStuck = 0, DelayCheckStuck = 0;
};

//   struct WaveActionModel : ActionModel<WaveActionModel, ActionType::Wave> { std::string NpcName; };
template <class Self, ActionType Type>
struct ActionModel : BaseActionModel {
  // Compares an index with a length: with 34 names, a 35th enumerator has the value 34 and is
  // refused. Two names in the wrong order would still pass.
  static_assert(size_t(Type) < std::size(EnumNames<lumora::ActionType>), "the kind lacks its name in the list above");
  static constexpr lumora::ActionType Kind = Type;

  ActionModel() { ActionType = Type; }
  std::unique_ptr<BaseActionModel> Clone() const override {
    // The cast holds only if Self is the very class that derives from this template. A class
    // derived further from Self would be cut down to its Self part unless it overrides Clone.
    return std::make_unique<Self>(static_cast<const Self&>(*this));
  }
};

// One kind of action, for lists that authors choose from.
struct ActionInstanceData {
  // An object that typeid yields lives until the program ends, so a reference to it can be kept.
  const std::type_info& ActionType;  // of its model
  std::string Name;
};

}  // namespace lumora
