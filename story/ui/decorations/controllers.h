#pragma once
#include <string>
#include <vector>

#include "engine/objects/object.h"

// Small helpers of decorations, mostly so that a clip can steer what it cannot reach by itself.
namespace lumora {

class Animator;
class Canvas;
struct ModuleLibrary;
class PingPong;

// These two keep the speed of those in their list; without one, of all on their object and below it.
// Unused in this game.
struct AnimatorPlaybackController final : Component {
  float PlaybackSpeed = 1;
  std::vector<Ref<Animator>> animators;

  void Describe(Fields& fields) override;
  void Start() override;
  void Update() override;
};

// Unused in this game.
struct PingPongPlaybackController final : Component {
  float playbackSpeedMultiplier = 1;
  std::vector<Ref<PingPong>> pongs;

  void Describe(Fields& fields) override;
  void Start() override;
  void Update() override;
};

// Writes the whole part of `value` into an animator's integer, a frame after it has stopped changing.
// Unused in this game.
struct AnimatorValueSetter final : Component {
  Ref<Animator> animator;  // none: its object's
  std::string variable;
  float value = 0;

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Update() override;

 private:
  void Write();

  float cachedFloatValue = 0;
  int cachedValue = 0;
};

// Gives a canvas without a camera the main one, at its start and after each load of a scene. Unused in this game.
struct CameraToCanvas final : Component {
  Ref<Canvas> canvas;

  void Describe(Fields& fields) override;
  void Start() override;
};

// These two are unused in this game.
struct SelfDestroy : Component {
  void DestroyMe();  // with its object
  void Describe(Fields& fields) override;
};
struct SelfDestroyTimed final : SelfDestroy {
  float countDownTime = 0;  // seconds of the game; 0: never

  void Describe(Fields& fields) override;
  void Update() override;
};

void AddDecorationClasses(ModuleLibrary& library);  // of this folder

}  // namespace lumora
