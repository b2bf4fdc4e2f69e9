#pragma once
#include <filesystem>
#include <optional>
#include <string>

#include "game/command_line.h"

namespace lumora {

class World;

// A start of the game for one of the level tools. While it lasts the device belongs to a guest, whose files are thrown
// away, so that nothing can change the player's progress. Only the replays are the player's own.
//
//   const ToolRun tool(options);              // once the device is filled; without a tool, it does nothing
//   Game game({.profile = options.profile});
//   tool.Begin(game.world);
class ToolRun {
 public:
  explicit ToolRun(CommandLine options);
  ~ToolRun();
  ToolRun(const ToolRun&) = delete;

  // Before the first frame. Throws a text for the user when the level or the replay cannot be played.
  void Begin(World& world) const;

 private:
  const CommandLine options;
  std::filesystem::path replays, guestFolder;
};

}  // namespace lumora
