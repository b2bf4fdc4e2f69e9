#include "tests/runs/script.h"

#include <gtest/gtest.h>

#include <cctype>

#include "base/text.h"

namespace lumora {
namespace {

// "form(blank,blank)" for each line, and "|" behind each run.
std::string Understood(std::string_view script) try {
  std::string told;
  for (const Script& run : ReadRuns(script)) {
    for (const ScriptLine& line : run) told += std::string(line.word->form) + '(' + Join(line.blanks.texts, ",") + ')';
    told += '|';
  }
  return told;
} catch (const std::runtime_error& error) {
  return error.what();
}

TEST(Script, TakesTheWordThatFitsBest) {
  const std::pair<const char*, const char*> cases[] = {
      {"see no more  # a comment", "see no TEXT(more)quit()|"},
      {"see nothing at all\nquit", "see TEXT(nothing at all)quit()|"},
      {"tap cell 1  2\nkill\nplay badly 3", "tap cell COLUMN ROW(1,2)kill()|play badly COUNT(3)quit()|"},
      {"play\n\ntap cell 1", "line 3: tap cell 1: expected tap cell COLUMN ROW"},
      {"profile a\nkill\nplay", "profile NAME(a)kill()|profile NAME(a)play()quit()|"},
      {"play -1", "line 1: play -1: expected play or play COUNT"},
      {"see", "line 1: see: expected see TEXT"},
      {"no popup please", "line 1: no popup please: expected no popup"},
      {"# only this", "the script says nothing"},
  };
  for (const auto& [script, understood] : cases) EXPECT_EQ(Understood(script), understood);
}

TEST(Script, NoWordHidesAnother) {
  for (const Word& word : AllWords()) {
    std::string line;
    for (const std::string& part : Split(word.form, ' ')) line += (std::isupper(part[0]) ? "1" : part) + ' ';
    EXPECT_EQ(Understood(line).substr(0, word.form.size()), word.form);
  }
}

}  // namespace
}  // namespace lumora
