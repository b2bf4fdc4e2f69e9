#pragma once
#include "base/event.h"

namespace lumora {

class Game;

// Sees to it that the screen belongs to one thing at a time. Logs an error when two of these are open together: a
// dialog, a choice, and a popup or a tutorial of the map, which may explain one.
class SeamWatch {
 public:
  explicit SeamWatch(Game& game);

 private:
  void Look();

  Game& game;
  int frames = 0;
  int looks = 0;  // in a row that saw more than one
  Subscription watching;
};

}  // namespace lumora
