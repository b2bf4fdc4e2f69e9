// Plays the whole game as a script tells, without a screen and faster than real time:
//
//   journey SCRIPT.journey
//
// Each line says what the player does, or what must be seen, in one of the words of tests/words.
// artifacts/SCRIPT/ gets a picture of each step, and the player's data.
//
//   journey SCRIPT.journey --end
//
// Takes a picture only of where the script ends, or fails: drawing the others takes longer than all the rest.
//
//   journey SCRIPT.journey SEED
//
// Somebody plays on at random where the script ends. artifacts/SCRIPT_SEED.journey repeats all that he did. If the
// script keeps an account, he travels with two devices, and in the end all his goods must be there: see traveller.h.
//
//   PACE=slow journey SCRIPT.journey      or PACE=uneven
//
// Each run begins with "frames are slow", as on an old phone. What expects something at an exact moment may fail.
//
//   PACE=real journey SCRIPT.journey
//
// All is as players have it: in real time, in a window if there is a screen, with sound, with threads, and with files
// that the disk really has. "--end" spares it the waits for pictures of each step.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <optional>

#include "base/files.h"
#include "base/read_number.h"
#include "tests/players/traveller.h"
#include "tests/runs/game_run.h"
#include "tests/runs/script.h"

namespace lumora {
namespace {

enum class Pictures { OfSteps, OfEnd, OfFailure };

class Journey {
 public:
  Journey(std::string file, std::optional<uint32_t> seed, Pictures pictures)
      : file(std::move(file)),
        seed(seed),
        pictures(pictures),
        folder("artifacts" / std::filesystem::path(this->file).stem().concat(seed ? '_' + std::to_string(*seed) : "")) {
  }

  bool Play() {
    const auto script = ReadFile(file);
    if (!script) throw std::runtime_error("it cannot be read");
    std::filesystem::remove_all(folder);
    std::vector<Script> runs = ReadRuns(*script, seed.has_value());
    if (!seed) {
      lastLine = runs.back().back().number;
      return std::ranges::all_of(runs, [this](const Script& lines) { return PlayRun(lines, false); });
    }

    WriteFile(Record(), *script + '\n');
    Script settings = runs.back();
    std::erase_if(settings, [](const ScriptLine& line) { return line.word->kind != Word::Setting; });
    travels = std::ranges::any_of(settings, [](const ScriptLine& line) { return line.text == "keep an account"; });
    runs.resize(runs.size() + RandomRuns() - 1, settings);
    runsLeft = static_cast<int>(runs.size());
    return std::ranges::all_of(runs, [this](const Script& lines) { return PlayRun(lines, --runsLeft < RandomRuns()); });
  }

  std::filesystem::path Record() const { return folder.string() + ".journey"; }
  const std::filesystem::path& Folder() const { return folder; }

 private:
  int RandomRuns() const { return travels ? Traveller::Runs : 3; }

  bool PlayRun(const Script& lines, bool goesOnAtRandom) {
    const pid_t process = fork();
    if (process == 0) std::exit(PlayHere(lines, goesOnAtRandom) ? 0 : 1);
    int status = 0;
    if (process < 0 || waitpid(process, &status, 0) < 0) throw std::runtime_error("the game cannot be started");
    if (WIFSIGNALED(status)) throw std::runtime_error("the game crashed");
    start = start + std::chrono::hours(1);
    ++runsPlayed;
    return status == 0;
  }

  bool PlayHere(const Script& lines, bool goesOnAtRandom) const {
    GameRun run(folder, start);
    const std::string pace = std::getenv("PACE") ? std::getenv("PACE") : "";
    if (pace == "real")
      run.BeReal();
    else if (!pace.empty() && !Say(ReadLine(0, "frames are " + pace), run))
      return false;
    return std::ranges::all_of(lines, [&](const ScriptLine& line) { return Say(line, run); }) &&
           (!goesOnAtRandom || GoOnAtRandom(run));
  }

  bool Say(const ScriptLine& line, GameRun& run) const {
    try {
      if (pictures == Pictures::OfEnd && line.number == lastLine && line.word->kind == Word::End)
        run.Shoot(PictureName(line));
      Act(line, run);
      run.Check();
      if (pictures == Pictures::OfSteps) run.Shoot(PictureName(line));
      return true;
    } catch (const std::exception& error) {
      std::fprintf(stderr, "%s:%d: %s: %s\n", file.c_str(), line.number, line.text.c_str(), error.what());
      run.Shoot(PictureName(line) + "_FAILED");
      return false;
    }
  }

  // When the game starts anew meanwhile, the player begins this line again.
  static void Act(const ScriptLine& line, GameRun& run) {
    try {
      line.word->act(run, line.blanks);
    } catch (const StartsAnew&) {
      run.StartAnew();
      Act(line, run);
    }
  }

  bool GoOnAtRandom(GameRun& run) const {
    const uint32_t dice = *seed * RandomRuns() + runsPlayed;
    const auto player =
        std::unique_ptr<RandomPlayer>(travels ? new Traveller(run, dice, runsLeft) : new RandomPlayer(run, dice));
    std::ofstream record(Record(), std::ios::app);
    for (int number = 1;; ++number) {
      const std::string text = player->NextLine();
      record << text << std::endl;  // a crash must find it there
      const ScriptLine line = ReadLine(number, text);
      if (!Say(line, run)) return false;
      if (line.word->kind == Word::End) return true;
    }
  }

  static std::string PictureName(const ScriptLine& line) {
    std::string name = (line.number < 10 ? "0" : "") + std::to_string(line.number) + ' ' + line.text;
    std::ranges::replace_if(
        name, [](unsigned char letter) { return !std::isalnum(letter); }, '_');
    return name;
  }

  const std::string file;
  const std::optional<uint32_t> seed;
  const Pictures pictures;
  const std::filesystem::path folder;
  DateTime start{2026, 1, 1};
  uint32_t runsPlayed = 0;
  int lastLine = 0;
  int runsLeft = 0;
  bool travels = false;  // who plays at random, with an account of his goods
};

void TellUsage() {
  std::fprintf(stderr,
               "usage: [PACE=slow | uneven | real] journey SCRIPT.journey [--end | SEED]\n\nThe words of a script:\n");
  for (const Word& word : AllWords())
    std::fprintf(stderr, "  %-21s %s\n", std::string(word.form).c_str(), std::string(word.meaning).c_str());
}

// Tells also how to see again what a random player did.
bool Play(const std::string& file, std::optional<uint32_t> seed, Pictures pictures) {
  Journey journey(file, seed, pictures);
  bool isWell = false;
  try {
    isWell = journey.Play();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", file.c_str(), error.what());
  }
  if (isWell && pictures == Pictures::OfSteps)
    std::fprintf(stderr, "All went well; %s shows each step\n", journey.Folder().c_str());
  if (!isWell && seed) std::fprintf(stderr, "seed %u: journey %s repeats it\n", *seed, journey.Record().c_str());
  return isWell;
}

}  // namespace
}  // namespace lumora

int main(int count, char** arguments) {
  auto pictures = lumora::Pictures::OfSteps;
  std::optional<uint32_t> seed;
  if (count == 3 && arguments[2] == std::string_view("--end")) {
    pictures = lumora::Pictures::OfEnd;
  } else if (count == 3) {
    pictures = lumora::Pictures::OfFailure;
    seed = lumora::ReadNumber<uint32_t>(arguments[2]);
    if (!seed) count = 0;
  }
  if (count != 2 && count != 3) return lumora::TellUsage(), 2;
  return lumora::Play(arguments[1], seed, pictures) ? 0 : 1;
}
