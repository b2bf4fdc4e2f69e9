#pragma once
#include "story/map/objects/states/object_state.h"

// The states in which a map object spends most of its time.
namespace lumora {

struct IdleObjectState : AbstractObjectState {
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
  void ProcessState() override;
};

// A choice alone does not end it: a modifier shows what the player browses only when its state is completed as well.
struct IdleModifierState : AbstractObjectState {
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
  void ProcessState() override;
};

// Neither seen nor tapped, and in nobody's way.
struct HiddenObjectState : AbstractObjectState {
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
  void ProcessState() override;
  void EndState() override;
};

// Drops requests while the room is locked, and keeps the last one while it brightens.
class FadeObjectCommonState : public AbstractObjectState {
 public:
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
  void ProcessState() override;
  void EndState() override;

 private:
  static constexpr float Duration = MapObjectModel::FADE_ANIMATION_DURATION_SEC;
  ObjectState cachedState = ObjectState::Default;
  float fadeDuration = Duration;
};

struct LockObjectState : AbstractObjectState {
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
};

struct WrongSkinState : AbstractObjectState {
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
  void ProcessState() override {}
};

}  // namespace lumora
