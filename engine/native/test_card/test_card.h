#pragma once
#include <memory>

#include "engine/geometry/math.h"

namespace lumora {

class IDisplay;

// Programs that are linked with the library "test_card" have this in place of OpenGL ES: a graphics card that draws
// nothing, and counts what a real one would have to bear.
struct TestCard {
  // What the game draws with, on a screen of this size. Give it to World::Use<Drawing>().display.
  static std::shared_ptr<IDisplay> Screen(Vec2 pixels);

  static double Megabytes();  // that all its textures and buffers take now

  struct Work {
    double sent = 0;    // megabytes of textures
    int calls = 0;      // to draw
    double layers = 0;  // how many times over the screen was painted
    int programs = 0;   // compiled
    int passes = 0;     // from one target to the next. A phone stores all that it leaves, and loads what it takes up
    int depths = 0;     // of those that it stores, too, as nobody has given them up in time
  };
  static Work LastFrame();
};

}  // namespace lumora
