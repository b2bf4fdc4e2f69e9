/*
 * Gives journeys their phrases for the testers' program and its panel of options. The entries that
 * work the panel build a Tester around the run for one phrase, while becoming a tester, reading a
 * report and looking for files go to the run itself. A category has to be opened before its
 * options can be pressed, filled or read.
 */
#include "tests/players/tester.h"
#include "tests/words/words.h"

namespace lumora {

std::span<const Word> TesterWords() {
  using Run = GameRun&;
  using With = const Blanks&;
  // Where a form has two blanks, the option comes first and is one word, and the rest of the line
  // is its text: "enter title Good morning" gives "title" and "Good morning".
  static constexpr Word All[] = {
      {"testers' program", "runs from now on; stands where profile may", [](Run run, With) { run.BecomeTester(); },
       Word::Setting},
      {"options of NAME", "the upper left corner, held, opens them, with only this category unfolded",
       [](Run run, With with) { Tester(run).OpenOptions(with.Text()); }},
      {"press option NAME", "of that category, or switch it",
       [](Run run, With with) { Tester(run).Press(with.Text()); }},
      {"enter WORD TEXT", "the text into this option's field",
       [](Run run, With with) { Tester(run).Enter(with.Text(0), with.Text(1)); }},
      {"choose WORD TEXT", "with this option's arrows",
       [](Run run, With with) { Tester(run).Choose(with.Text(0), with.Text(1)); }},
      {"option WORD is TEXT", "so its row says; a switch is on or off",
       [](Run run, With with) { Tester(run).See(with.Text(0), with.Text(1)); }},
      {"close options", "by their button", [](Run run, With) { Tester(run).CloseOptions(); }},
      {"no options", "open where the testers' program has them", [](Run run, With) { Tester(run).FindNoOptions(); }},
      {"a report tells TEXT", "of an error, to the game's makers",
       [](Run run, With with) { run.SeeReport(with.Text()); }},
      {"see no files", "of the game's are on the device; stands where profile may",
       [](Run run, With) { run.SeeNoFiles(); }},
  };
  return All;
}

}  // namespace lumora
