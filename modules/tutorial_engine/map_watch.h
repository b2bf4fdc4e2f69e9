#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/geometry/math.h"
#include "engine/objects/object.h"
#include "engine/services/signals.h"

namespace lumora {

class BasePopup;
class Container;
class Injector;
struct IMissions;
struct IPopupViewManager;
struct IPreloaderViewManager;
struct MapTutorialStep;

// Whether the player can do now what a step asks for.
enum class StepState {
  Open,
  Covered,  // not now: something lies over the map or a target, or its button is out of sight
  Missing   // not at all, unless the camera turns: its button is switched off, or something it points at is not seen
};

// Knows what goes on around the map, and sees to it that the player sees what a step is about.
class MapWatch {
 public:
  void Inject(Injector& needs);

  bool IsMapOpen() const;  // it is on the screen, no mission runs, and the player chooses no look
  bool IsAtRest() const;   // and no popup lies over it
  // Taps that the canvas of the tutorial catches count as free.
  StepState StateOf(const MapTutorialStep& step, const Object& tutorialCanvas) const;
  // Has the camera go to what the step points at on the map, once nobody else moves it. False: it need not, or cannot.
  bool TurnsTo(const MapTutorialStep& step);

 private:
  BasePopup* Popup() const;
  bool IsChoosing() const;
  StepState StateOfButton(const Object& button, const Object& tutorialCanvas) const;
  StepState StateOfAnchor(const Object* anchor) const;
  std::optional<Rect> PlaceOnMap(const MapTutorialStep& step) const;
  template <class Signal, class F>
  void On(F handler) {
    listening.push_back(signalBus->On<Signal>(std::move(handler)));
  }

  std::shared_ptr<Container> container;
  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IMissions> missions;
  std::shared_ptr<IPopupViewManager> popups;
  std::weak_ptr<IPreloaderViewManager> preloader;  // its steps own managers that ask for the tutorials
  std::vector<Subscription> listening;
  bool isPaying = false, isCollecting = false, isElsewhere = false;
  Vec2 lastView;  // where the camera was
  double movedAt = 0;
};

}  // namespace lumora
