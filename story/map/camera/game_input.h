#pragma once
#include <optional>

#include "base/event.h"
#include "engine/geometry/math.h"
#include "engine/objects/alive.h"

namespace lumora {

class Input;
class UpgradableMapObject;
class World;
struct IServices;
struct Touch;

enum class InputStates { Default, Locked };

// Whether the map listens to the player.
struct InputService {
  InputStates inputControllerActive = InputStates::Default;
  Ref<UpgradableMapObject> selectedObject;

  bool IsInputActive() const { return inputControllerActive == InputStates::Default; }
  void InputSetState(InputStates state) { inputControllerActive = state; }
  void InputEnable() { InputSetState(InputStates::Default); }
  void InputDisable() { InputSetState(InputStates::Locked); }
};

// Makes drags, flings, zooms, taps and long presses of what fingers and mouse do on the map. A press that begins while
// input is locked or over user interface is none of them, and no tap ends below what has come up meanwhile. Where an
// InteractionSettingsComponent lets it through, as on a bubble, it can drag and zoom, but taps belong to the widget.
//
// An object is hit at a collider of the layer "HitAreaCollider" on a direct child of its own, or else at its cells.
class GameInputController {
 public:
  void Initialize(IServices& services);  // which have their camera
  void Destroy() { appService = nullptr; }
  void ProcessInput();  // once a frame

  Event<UpgradableMapObject&> OnObjectClick;  // of one that shows and may be used
  Event<Vec3> OnWorldClick;                   // anywhere else

  UpgradableMapObject* ObjectAt(Vec3 world) const;  // of several the one that is drawn in front

 private:
  // Points are of the screen.
  struct Press {
    Vec2 began, last;
    long beganSecond;
    Vec2 flingOrigin, flingLast;  // the last straight stretch
    double flingOriginTime;
    bool onWidget;
  };

  World& GetWorld() const;
  Vec2 ToViewport(Vec2 screen) const;
  void Zoom(const Input& input);
  void Follow(const Touch& touch);
  void BeginPress(Vec2 at);
  void Drag(Vec2 to);
  void Fling(const Press& ended);
  void Click(const Press& ended, Vec2 at);

  IServices* appService = nullptr;
  std::optional<Press> press;
  std::optional<float> zoomStartDistance;  // while two fingers pinch
  bool inputIsBlocked = false, multiTouchIsActive = false;
};

}  // namespace lumora
