// Plays a level as a player sees it, and puts pictures of one move side by side.
#include <cstdio>
#include <filesystem>
#include <map>
#include <optional>
#include <sstream>

#include "base/files.h"
#include "base/read_number.h"
#include "engine/native/window.h"
#include "engine/widgets/controls.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/play/game.h"
#include "tools/showcases/showcase.h"

using namespace lumora;

namespace {

constexpr const char* Usage = R"(usage: film LEVEL OUT.png [--taps "3,4 0,7"] [--moves N] [--seed N] [--press BUTTON]
       film --showcase NAME OUT.png
       film --showcases FOLDER
each with [--from SECONDS] [--every SECONDS] [--pictures N] [--size WIDTHxHEIGHT]

LEVEL is the name of a built-in level or a file: content/levels/level_01.json. The greedy player makes the first N moves,
then the button of this name is pressed, then come the taps; without either, one more move of the greedy player. The
pictures follow the last of them. Those of a showcase (tools/showcases) spread over its whole length, unless --every is
given.
)";

struct Options {
  std::string taps, press;
  Vec2 size{360, 640};
  std::optional<int> seed;  // without one, that of the level
  int moves = 0, pictures = 16;
  std::optional<double> every;
  double from = 0;
};

// Rows of pictures, from the upper left.
std::shared_ptr<Texture> Arrange(const std::vector<std::shared_ptr<const Texture>>& pictures) {
  constexpr int Columns = 8, Gap = 4;
  const int width = pictures[0]->Width() + Gap, height = pictures[0]->Height() + Gap;
  const int count = static_cast<int>(pictures.size()), columns = std::min(Columns, count);
  const int rows = (count + columns - 1) / columns;
  auto sheet = std::make_shared<Texture>(columns * width, rows * height, Pixel{255, 255, 255, 255});
  const std::span<Pixel> to = sheet->Change();
  for (int i = 0; i < count; ++i) {
    const Texture& from = *pictures[static_cast<size_t>(i)];
    const int left = i % columns * width, bottom = (rows - 1 - i / columns) * height;
    for (int y = 0; y < from.Height(); ++y)
      for (int x = 0; x < from.Width(); ++x)
        to[static_cast<size_t>((bottom + y) * sheet->Width() + left + x)] = from.Get(x, y);
  }
  return sheet;
}

// Boards follow each other in it, and what the graphics card has of one serves the next.
struct Studio {
  explicit Studio(const Options& options)
      : window(*world, {.title = "Film", .size = options.size, .isWatched = false}) {}

  const std::shared_ptr<World> world = TestBoard::WorldWithContent();
  Window window;
};

// Takes pictures at even intervals.
class Strip {
 public:
  Strip(Window& window, const Options& options, double every) : window(window), options(options), every(every) {}

  bool IsFull() const { return std::ssize(pictures) >= options.pictures; }
  void AfterFrame() {
    time += TestBoard::Frame;
    const double next = options.from + every * static_cast<double>(pictures.size());
    if (!IsFull() && time + TestBoard::Frame / 2 >= next) pictures.push_back(window.Shoot());
  }
  void Finish(TestBoard& board, const std::filesystem::path& file) {
    for (; !IsFull(); AfterFrame()) board.Step();
    if (!WriteFile(file, Arrange(pictures)->EncodePng()))
      throw std::runtime_error(file.string() + " cannot be written");
  }

 private:
  Window& window;
  const Options& options;
  const double every;
  double time = 0;
  std::vector<std::shared_ptr<const Texture>> pictures;
};

void Press(TestBoard& board, const std::string& name) {
  for (Button* button : board.world.All<Button>())
    if (button->Owner().name == name) return button->Click();
  throw std::runtime_error("There is no button \"" + name + '"');
}

void FilmLevel(const std::string& name, const std::string& file, const Options& options) {
  const puzzle::LevelSource source(name);
  const int seed = options.seed.value_or(source.OwnSeed().value_or(1));
  const auto level = source.Make(seed);
  level->UseCustomSeed = true;
  level->CustomSeed = seed;
  Studio studio(options);
  TestBoard board = TestBoard::WithContent(level, TestBoard::GameAnimations, studio.world);
  Strip strip(studio.window, options, options.every.value_or(0.05));

  const auto tap = [&](std::optional<Vec2Int> cell) {
    board.Rest();
    board.controller->ApplyAction(
        std::make_shared<puzzle::ChipClickAction>(cell ? *cell : puzzle::GreedyPlayer(board.Board())));
  };
  for (int move = 0; move < options.moves; ++move) tap({});
  if (!options.press.empty() && board.Rest()) Press(board, options.press);
  std::istringstream taps(options.taps);
  for (std::string text; taps >> text;) {
    board.Rest();  // before its first frames there is none
    const auto cell = puzzle::ReadCell(board.Board(), text);
    if (!cell) throw std::runtime_error('"' + text + "\" is no cell of this board; expected column,row");
    tap(cell);
  }
  if (options.taps.empty() && options.press.empty()) tap({});
  strip.Finish(board, file);
}

double LengthOf(const Showcase& showcase, const Studio& studio) {
  double seconds = 0;
  Show show(showcase, TestBoard::GameAnimations, studio.world);
  show.Play([&] { seconds += TestBoard::Frame; });
  show.board.Leave();
  return seconds;
}

void FilmShowcase(const Showcase& showcase, const std::filesystem::path& file, const Options& options, Studio& studio) {
  const double every = options.every ? *options.every : (LengthOf(showcase, studio) - options.from) / options.pictures;
  Show show(showcase, TestBoard::GameAnimations, studio.world);
  Strip strip(studio.window, options, every);
  show.Play([&] { strip.AfterFrame(); });
  strip.Finish(show.board, file);
  show.board.Leave();
}

void Film(const std::vector<std::string>& words, const Options& options) {
  if (!words[0].starts_with("--showcase")) return FilmLevel(words[0], words[1], options);
  Studio studio(options);
  if (words[0] == "--showcase") return FilmShowcase(FindShowcase(words[1]), words[2], options, studio);
  const std::filesystem::path folder = words[1];
  std::filesystem::create_directories(folder);
  for (const Showcase& showcase : Showcases())
    FilmShowcase(showcase, folder / (showcase.name + ".png"), options, studio);
}

}  // namespace

int main(int count, char** arguments) {
  Options options;
  constexpr double Longest = 3600;  // seconds
  const std::map<std::string, std::function<bool(const char*)>> settings = {
      {"--taps", [&](const char* value) { return options.taps = value, true; }},
      {"--press", [&](const char* value) { return options.press = value, true; }},
      {"--moves", [&](const char* value) { return Take(ReadNumber(value, 0), options.moves); }},
      {"--seed", [&](const char* value) { return Take(ReadNumber<int>(value), options.seed); }},
      {"--every", [&](const char* value) { return Take(ReadNumber(value, 0.0, Longest), options.every); }},
      {"--pictures", [&](const char* value) { return Take(ReadNumber(value, 1), options.pictures); }},
      {"--from", [&](const char* value) { return Take(ReadNumber(value, 0.0, Longest), options.from); }},
      {"--size", [&](const char* value) { return Take(ReadWindowSize(value), options.size); }}};
  const std::vector<std::string> words(arguments + 1, arguments + count);
  const size_t first = !words.empty() && words[0] == "--showcase" ? 3 : 2;  // of the settings
  bool isRight = words.size() >= first && (words.size() - first) % 2 == 0;
  for (size_t i = first; isRight && i < words.size(); i += 2) {
    const auto setting = settings.find(words[i]);
    isRight = setting != settings.end() && setting->second(words[i + 1].c_str());
  }
  if (!isRight) {
    std::fputs(Usage, stderr);
    return 2;
  }
  try {
    Film(words, options);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
