#pragma once
#include <filesystem>
#include <memory>
#include <string>

#include "base/date_time.h"
#include "tests/error_watch.h"
#include "tests/player.h"

namespace lumora {

// One run of the game within a journey, in a process of its own: what the words act on. The game starts when it is
// first asked for.
class GameRun {
 public:
  // The player's data lies below the folder. The device's clock shows `start` and goes with the game's own time.
  GameRun(std::filesystem::path folder, DateTime start);
  ~GameRun();

  ErrorWatch errors;

  void ChooseProfile(std::string name);  // throws once the game runs
  Game& GetGame();
  Player& GetPlayer();

  void Shoot(const std::string& name);  // a picture into the folder, if the game runs

  // Both throw when the log was not as announced.
  void Quit();
  [[noreturn]] void Kill();  // ends the process

 private:
  struct Running;
  Running& Start();

  const std::filesystem::path folder;
  const DateTime start;
  std::string profile;
  std::unique_ptr<Running> running;
};

}  // namespace lumora
