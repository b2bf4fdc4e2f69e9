#include "tests/runs/script.h"

#include <algorithm>
#include <cctype>
#include <optional>
#include <stdexcept>

#include "base/text.h"

namespace lumora {
namespace {

bool IsBlank(std::string_view part) { return std::isupper(static_cast<unsigned char>(part.front())); }

std::string_view TakePart(std::string_view& text) {
  const std::string_view part = text.substr(0, text.find(' '));
  text = Trim(text.substr(part.size()));
  return part;
}

// With how many of its fixed parts the text begins; 0 unless with all.
int FixedParts(std::string_view form, std::string_view text) {
  int count = 0;
  for (; !form.empty() && !IsBlank(form); ++count)
    if (TakePart(form) != TakePart(text)) return 0;
  return count;
}

std::optional<Blanks> FillBlanks(std::string_view form, std::string_view text) {
  Blanks blanks;
  while (!form.empty()) {
    if (text.empty()) return std::nullopt;
    const std::string_view part = TakePart(form);
    if (part == "TEXT" || part == "NAME" || part == "ID") {
      blanks.texts.emplace_back(text);
      return blanks;
    }
    const std::string_view given = TakePart(text);
    if (!IsBlank(part)) {
      if (given != part) return std::nullopt;
      continue;
    }
    const bool isNumber = given.size() <= 9 && given.find_first_not_of("0123456789") == given.npos;
    if (!isNumber && part != "FILE" && part != "WORD") return std::nullopt;
    blanks.texts.emplace_back(given);
  }
  return text.empty() ? std::optional(blanks) : std::nullopt;
}

}  // namespace

// Only the words that fit furthest are tried: "tap cell 1" is a slip, and no tap on "cell 1".
ScriptLine ReadLine(int number, std::string_view text) {
  int most = 0;
  for (const Word& word : AllWords()) most = std::max(most, FixedParts(word.form, text));
  std::vector<std::string> forms;
  ScriptLine line{number, std::string(text)};
  const auto refuse = [&](const std::string& why) {
    throw std::runtime_error("line " + std::to_string(number) + ": " + line.text + ": " + why);
  };
  for (const Word& word : AllWords()) {
    if (most == 0 || FixedParts(word.form, text) != most) continue;
    forms.emplace_back(word.form);
    const auto blanks = FillBlanks(word.form, text);
    if (!blanks) continue;
    if (line.word) refuse("this is both " + std::string(line.word->form) + " and " + forms.back());
    line.word = &word;
    line.blanks = *blanks;
  }
  if (!line.word) refuse(forms.empty() ? "there is no such word" : "expected " + Join(forms, " or "));
  return line;
}

std::vector<Script> ReadRuns(std::string_view script, bool goesOn) {
  std::vector<Script> runs;
  Script settings;
  const auto hasEnded = [&] { return runs.empty() || runs.back().back().word->kind == Word::End; };
  int number = 0;
  for (const std::string& written : Split(script, '\n')) {
    ++number;
    const std::string_view text = Trim(std::string_view(written).substr(0, written.find('#')));
    if (text.empty()) continue;
    const ScriptLine line = ReadLine(number, text);
    if (hasEnded()) runs.push_back(settings);
    runs.back().push_back(line);
    if (line.word->kind == Word::Setting) settings.push_back(line);
  }
  if (goesOn) {
    if (hasEnded()) runs.push_back(settings);
    return runs;
  }
  if (runs.empty()) throw std::runtime_error("the script says nothing");
  if (!hasEnded()) runs.back().push_back(ReadLine(number, "quit"));
  return runs;
}

}  // namespace lumora
