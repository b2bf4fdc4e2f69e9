#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/testing.h"
#include "story/groundwork/services.h"
#include "story/ui/views/base_view.h"

namespace lumora {

class NpcView;

// For tests: the story's user interface with the game's own templates, on a screen of 1080 x 1920 and without a map.
class TestScreen {
 public:
  static constexpr double Frame = 1.0 / 64;

  explicit TestScreen(ModuleLibrary own = {"Tests"});
  ~TestScreen() { world.isPlaying = false; }  // or its people complain that they were never activated

  // One who only stands there, with the portraits "smile" and "laugh". The anchor of its bubbles is its own place.
  NpcView& AddPerson(const std::string& name, Vec2 onScreen = {540, 960});
  // Runs the nodes one after the other, each given as in a graph's document but for its id.
  void Play(const std::vector<std::string>& nodes, const std::string& exit = "Completed");
  void ResetNodes();
  bool IsOver() const;  // the flow has left the last of them

  void Wait(double seconds = Frame);
  double WaitUntil(const std::function<bool()>& holds);  // answers the seconds; throws after ten
  void Tap(Vec2 at = {540, 960});                        // takes two frames
  bool Shows(const std::string& words);                  // some Text that is at work has them

  template <class T>
  T& The() {
    return *Ref<T>(world.First<T>());
  }
  UINavigationService& Ui() const { return *services->UINavigation; }

  TestProject game;
  World& world = game.world;
  std::shared_ptr<IServices> services;
  int journalsOpened = 0;

 private:
  Ref<Object> player;
  Subscription placingBubbles;
  int graphs = 0;
};

}  // namespace lumora
