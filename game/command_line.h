#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/geometry/math.h"

namespace lumora {

enum class Audience { Players, Testers };  // each has a program of its own

// What the program is asked to do.
struct CommandLine {
  static constexpr const char* Usage =
      "usage: lumora [--profile NAME] [--headless] [--size WIDTHxHEIGHT] [--frames COUNT] [--shot PICTURE.png] [--data "
      "FOLDER]\n"
      "              [--backend ADDRESS | --backend none] [--pick | --level FILE [--debug] | --replay NUMBER]";
  static constexpr const char* TesterUsage =
      "the testers' program also takes:\n"
      "              [--console DIGEST] [--save-snapshot NAME] [--load-snapshot NAME] [--notifications | --tap NUMBER]";
  static constexpr const char* ToolsProfile = "tools";

  std::string profile;    // which modules run: see game/profiles.h
  bool headless = false;  // without a screen; every frame lasts a sixtieth of a second, however long it takes to draw
  Vec2 size;              // of the window, in pixels; none: as the screen allows
  int frames = -1;        // ends after so many; -1: never
  std::string shot;       // gets what the last frame shows
  std::string data;       // keeps the player's data instead of the usual place
  std::string backend;    // "http://127.0.0.1:8080/" or "none"; empty: the local one, inside the program

  // At most one of the level tools (game/tool_run.h). Each chooses their profile, which by itself opens the picker.
  std::string level;   // a file to play
  bool debug = false;  // step by step
  int replay = -1;     // a stored one to play; 0 is the oldest

  // --- only for testers
  std::optional<std::string> console;      // opens with the password that has this SHA-256 digest, in hexadecimal
  std::string saveSnapshot, loadSnapshot;  // names: the game's state is saved or brought back before it starts
  bool listsNotifications = false;         // prints those that are shown, and plays no game
  int tapped = -1;                         // starts as if this notification was tapped

  // Nothing when an option is unknown, or its value is missing or makes no sense.
  static std::optional<CommandLine> Read(const std::vector<std::string_view>& arguments,
                                         Audience audience = Audience::Players);
};

}  // namespace lumora
