// Plays the whole game as a script tells, without a screen and faster than real time:
//
//   journey SCRIPT.journey
//
// Each line says what the player does, or what must be seen within the next seconds:
//
//   see TEXT, see no TEXT          anywhere on the screen
//   scene NAME                     the map, a level
//   popup ID, no popup             in front
//   moves NUMBER                   on the counter of the board
//   tap TEXT                       or the name of a button
//   tap cell COLUMN ROW            of the board, from the lower left corner
//   play [NUMBER]                  makes good moves, until a popup opens
//   play badly [NUMBER]            makes poor ones
//   wait SECONDS
//   quit, kill                     ends the program, in order or at once; the lines after it start it again
//
// "#" begins a comment. artifacts/SCRIPT/ gets a picture of each step, and the player's data. Errors in the game's log
// end the journey as well.
#include <sys/wait.h>
#include <unistd.h>

#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "base/files.h"
#include "base/log_recorder.h"
#include "base/text.h"
#include "engine/device/device.h"
#include "engine/draw/draw.h"
#include "engine/native/window.h"
#include "game/game.h"
#include "tests/player.h"

namespace lumora {
namespace {

constexpr Vec2 ScreenSize{540, 1170};

struct Line {
  int number;
  std::string text;
};
struct BadScript : std::runtime_error {
  using std::runtime_error::runtime_error;
};

std::vector<Line> ReadScript(const std::string& file) {
  const auto script = ReadFile(file);
  if (!script) throw BadScript("it cannot be read");
  std::vector<Line> lines;
  int number = 0;
  for (const std::string& line : Split(*script, '\n')) {
    ++number;
    const std::string text(Trim(std::string_view(line).substr(0, line.find('#'))));
    if (!text.empty()) lines.push_back({number, text});
  }
  return lines;
}

// Takes the word off the text if it begins with it.
bool Take(std::string& text, const std::string& word) {
  if (text != word && !text.starts_with(word + ' ')) return false;
  text = Trim(std::string_view(text).substr(word.size()));
  return true;
}

int Number(const std::string& text) {
  char* end = nullptr;
  const long number = std::strtol(text.c_str(), &end, 10);
  if (text.empty() || *end) throw BadScript("expected a number, found \"" + text + '"');
  return int(number);
}

void Do(Player& player, std::string step) {
  if (Take(step, "see no")) return player.SeeNoMore(step);
  if (Take(step, "see")) return player.See(step);
  if (Take(step, "scene")) return player.SeeScene(step);
  if (Take(step, "no popup")) return player.SeeNoPopup();
  if (Take(step, "popup")) return player.SeePopup(step);
  if (Take(step, "moves")) return player.SeeMovesLeft(Number(step));
  if (Take(step, "wait")) return player.Wait(Number(step));
  if (Take(step, "tap cell")) {
    const size_t blank = std::min(step.find(' '), step.size());
    return player.TapCell(Number(step.substr(0, blank)), Number(std::string(Trim(step.substr(blank)))));
  }
  if (Take(step, "tap")) return player.Tap(step);
  if (Take(step, "play")) {
    const auto skill = Take(step, "badly") ? Player::Skill::Hopeless : Player::Skill::Greedy;
    return player.Play(skill, step.empty() ? -1 : Number(step));
  }
  throw BadScript("there is no step like this");
}

// One run of the program, in a process of its own.
class Run {
 public:
  Run(std::string script, const std::filesystem::path& folder, DateTime start)
      : script(std::move(script)), folder(folder) {
    // Whole seconds, for levels are dealt by the fraction: here they are always the same.
    Device::Current().localNow = [=, this] { return start + std::chrono::seconds(int64_t(world.clock.real)); };
    drawing.display = nullptr;  // only for pictures: drawing takes longer than all the rest
  }

  bool Go(const std::vector<Line>& lines) {
    for (const Line& line : lines) {
      std::string failure;
      try {
        if (line.text == "kill") _exit(0);
        if (line.text == "quit") return world.Quit(), true;
        Do(player, line.text);
        failure = Join(errors, "\n");
      } catch (const std::exception& error) {
        failure = error.what();
      }
      Shoot(line, failure.empty());
      if (failure.empty()) continue;
      std::fprintf(stderr, "%s:%d: %s: %s\n", script.c_str(), line.number, line.text.c_str(), failure.c_str());
      return false;
    }
    return true;
  }

 private:
  void Shoot(const Line& line, bool isFine) {
    char number[8];
    std::snprintf(number, sizeof number, "%02d ", line.number);
    std::string name = number + line.text + (isFine ? "" : " FAILED");
    std::ranges::replace_if(
        name, [](unsigned char letter) { return !std::isalnum(letter); }, '_');
    drawing.display = display;
    WriteFile(folder / (name + ".png"), window.Shoot()->EncodePng());
    drawing.display = nullptr;
  }

  const std::string script;
  const std::filesystem::path folder;
  log::Errors errors;
  Game game;
  World& world = game.world;
  Window window{world, {.size = ScreenSize}};
  Drawing& drawing = world.Use<Drawing>();
  const std::shared_ptr<IDisplay> display = drawing.display;
  Player player{game};
};

void PrepareDevice(const std::filesystem::path& folder) {
  Device& device = Device::Current();
  device.KeepDataIn(folder / "data");
  device.shippedFiles = Device::FindShippedFiles();
}

int Journey(const std::string& script) {
  const std::filesystem::path folder = "artifacts" / std::filesystem::path(script).stem();
  std::filesystem::remove_all(folder);
  const std::vector<Line> all = ReadScript(script);
  DateTime start(2026, 1, 1);
  for (auto from = all.begin(); from != all.end(); start = start + std::chrono::hours(1)) {
    auto to =
        std::find_if(from, all.end(), [](const Line& line) { return line.text == "kill" || line.text == "quit"; });
    if (to != all.end()) ++to;
    const pid_t process = fork();
    if (process == 0) {
      PrepareDevice(folder);
      std::exit(Run(script, folder, start).Go({from, to}) ? 0 : 1);
    }
    int status = 0;
    waitpid(process, &status, 0);
    if (status != 0) {
      if (WIFSIGNALED(status)) std::fprintf(stderr, "%s: the game crashed\n", script.c_str());
      return 1;
    }
    from = to;
  }
  return 0;
}

}  // namespace
}  // namespace lumora

int main(int count, char** arguments) {
  if (count != 2) {
    std::fprintf(stderr, "usage: journey SCRIPT.journey\n");
    return 2;
  }
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  try {
    return lumora::Journey(arguments[1]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", arguments[1], error.what());
    return 1;
  }
}
