#pragma once
#include <string>

#include "tests/runs/game_run.h"

namespace lumora {

// Somebody who tests the game, and changes it with the panel of the testers' program.
class Tester {
 public:
  explicit Tester(GameRun& run);

  void OpenOptions(const std::string& category);  // unfolds this one, and folds the others
  void CloseOptions();
  void Press(const std::string& option);
  void Enter(const std::string& option, const std::string& value);   // types it into its field
  void Choose(const std::string& option, const std::string& value);  // steps on until it shows
  void See(const std::string& option, const std::string& value);
  void FindNoOptions();  // where they would open

 private:
  void HoldCorner();
  const Object* Window() const;  // null while it is closed
  const Object* Find(const std::string& option) const;
  const Object& BringIntoSight(const std::string& option);

  Player& player;
  StoryPlayer& map;
  World& world;
};

}  // namespace lumora
