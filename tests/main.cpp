// Plays the whole game as a script tells, without a screen and faster than real time:
//
//   journey SCRIPT.journey
//
// Each line says what the player does, or what must be seen, in one of the words of tests/words.
// artifacts/SCRIPT/ gets a picture of each step, and the player's data.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "base/files.h"
#include "tests/game_run.h"
#include "tests/script.h"

namespace lumora {
namespace {

std::string PictureName(const ScriptLine& line) {
  std::string name = (line.number < 10 ? "0" : "") + std::to_string(line.number) + ' ' + line.text;
  std::ranges::replace_if(
      name, [](unsigned char letter) { return !std::isalnum(letter); }, '_');
  return name;
}

bool Follow(const std::string& file, const Script& lines, GameRun& run) {
  for (const ScriptLine& line : lines) {
    try {
      line.word->act(run, line.blanks);
      run.errors.Check();
      run.Shoot(PictureName(line));
    } catch (const std::exception& error) {
      std::fprintf(stderr, "%s:%d: %s: %s\n", file.c_str(), line.number, line.text.c_str(), error.what());
      run.Shoot(PictureName(line) + "_FAILED");
      return false;
    }
  }
  return true;
}

bool Journey(const std::string& file) {
  const auto script = ReadFile(file);
  if (!script) throw std::runtime_error("it cannot be read");
  const std::vector<Script> runs = ReadRuns(*script);
  const std::filesystem::path folder = "artifacts" / std::filesystem::path(file).stem();
  std::filesystem::remove_all(folder);
  DateTime start(2026, 1, 1);
  for (const Script& lines : runs) {
    const pid_t process = fork();
    if (process == 0) {
      GameRun run(folder, start);
      return Follow(file, lines, run);
    }
    int status = 0;
    if (process < 0 || waitpid(process, &status, 0) < 0) throw std::runtime_error("the game cannot be started");
    if (WIFSIGNALED(status)) throw std::runtime_error("the game crashed");
    if (status != 0) return false;
    start = start + std::chrono::hours(1);
  }
  return true;
}

void TellUsage() {
  std::fprintf(stderr, "usage: journey SCRIPT.journey\n\nThe words of a script:\n");
  for (const Word& word : AllWords())
    std::fprintf(stderr, "  %-21s %s\n", std::string(word.form).c_str(), std::string(word.meaning).c_str());
}

}  // namespace
}  // namespace lumora

int main(int count, char** arguments) {
  if (count != 2) return lumora::TellUsage(), 2;
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  try {
    return lumora::Journey(arguments[1]) ? 0 : 1;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", arguments[1], error.what());
    return 1;
  }
}
