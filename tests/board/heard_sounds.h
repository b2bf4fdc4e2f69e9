#pragma once
#include <set>
#include <string>
#include <vector>

#include "framework/silent_audio.h"

namespace lumora {

// Plays nothing, but notes what all boards ask for. A sound that no container has costs an error line, as in the game.
struct HeardSounds final : SilentAudio {
  void PlaySound(const std::string& key) override;
  void PlaySound(const std::string& key, const Play&) override { PlaySound(key); }

  static std::vector<std::string> Heard();    // by all boards of this program
  static void Add(const std::string& key);    // by those of another
  static std::set<std::string> NeverHeard();  // of the board's containers
};

}  // namespace lumora
