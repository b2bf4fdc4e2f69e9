#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace lumora {

class GameRun;

// What stands in a line in the places of a word's capitals.
struct Blanks {
  std::vector<std::string> texts;

  const std::string& Text(size_t index = 0) const { return texts.at(index); }
  int Number(size_t index = 0) const { return std::stoi(Text(index)); }
};

// One thing that a journey can say. Each file beside this one lists those of a subject. They wait for up to 20 seconds
// of the game's time until what they say can be seen or done. `journey` alone prints them all.
struct Word {
  enum Kind {
    Step,
    Setting,  // said again to each later run of the game
    End,      // of this run: the next line belongs to a new one
  };
  // "tap cell COLUMN ROW". TEXT, NAME and ID take the rest of the line, FILE and WORD one word, any other capitals
  // one whole number.
  std::string_view form;
  std::string_view meaning;
  void (*act)(GameRun& run, const Blanks& blanks);  // throws when the journey fails
  Kind kind = Step;
};
const std::vector<Word>& AllWords();

std::span<const Word> LevelWords();    // what is seen and done on any screen, and on the board
std::span<const Word> FingerWords();   // at any place of the screen
std::span<const Word> StoryWords();    // on the story's map
std::span<const Word> MapWords();      // on a map of regions and levels
std::span<const Word> ShopWords();     // in the shop, and what the device's store says
std::span<const Word> LiveWords();     // content that is published while the game runs
std::span<const Word> ConsoleWords();  // in the testers' console
std::span<const Word> ProgramWords();  // its start, its end, its server
std::span<const Word> TesterWords();   // the panel of the testers' program

}  // namespace lumora
