#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "tests/words/words.h"

namespace lumora {

// One line of a journey.
struct ScriptLine {
  int number = 0;
  std::string text;
  const Word* word = nullptr;
  Blanks blanks;
};
using Script = std::vector<ScriptLine>;

// The lines for each run of the game; each run's last one ends it. "#" begins a comment. Throws std::runtime_error,
// with the line's number in front, for a line that fits no word, and for a script that says nothing. If somebody goes
// on behind its end, its last run has none yet, and may say nothing but the settings.
std::vector<Script> ReadRuns(std::string_view script, bool goesOn = false);
ScriptLine ReadLine(int number, std::string_view text);

}  // namespace lumora
