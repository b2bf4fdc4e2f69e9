// Plays puzzle levels without a screen, for people, bots and tests.
#include <fmt/format.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <iostream>
#include <map>
#include <optional>
#include <set>

#include "base/files.h"
#include "base/text.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/level/document.h"
#include "puzzle/level/logers.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/play/board_text.h"
#include "puzzle/play/game.h"

namespace lumora::puzzle {
namespace {

constexpr const char* Usage =
    "puzzle levels                                  the built-in levels\n"
    "puzzle show LEVEL [--seed N]                   draws the board\n"
    "puzzle play LEVEL [--seed N] [--taps \"3,4 0,7\"] [--timeline]\n"
    "                                               plays these taps, or asks for them one by one\n"
    "puzzle simulate LEVEL|all [--plays N] [--player attentive|greedy|random] [--seed N]\n"
    "                                               plays whole games, tells how they went and what lost ones lacked\n"
    "puzzle check FILE... [--write]                 reads levels of either form, and writes whole documents back\n"
    "\n"
    "LEVEL is the name of a built-in level or a file: content/levels/level_01.json. Cells are column,row; 0,0 is at "
    "the bottom left.\nWithout --seed, a level that has a seed of its own is played with that.\n";

struct BadUse : std::runtime_error {
  using std::runtime_error::runtime_error;
};

struct Arguments {
  std::vector<std::string> names;
  std::map<std::string, std::string> options;

  Arguments(int count, char** texts) {
    static const std::set<std::string> switches = {"timeline", "write"};
    for (int i = 2; i < count; ++i) {
      const std::string text = texts[i];
      if (!text.starts_with("--")) {
        names.push_back(text);
      } else if (switches.contains(text.substr(2))) {
        options[text.substr(2)] = "";
      } else if (i + 1 < count) {
        options[text.substr(2)] = texts[++i];
      } else {
        throw BadUse(text + " needs a value");
      }
    }
  }
  void Allow(std::initializer_list<std::string_view> known) const {
    for (const auto& [name, value] : options)
      if (std::ranges::find(known, name) == known.end()) throw BadUse("there is no option --" + name + " here");
  }
  bool Has(const std::string& name) const { return options.contains(name); }
  int Number(const std::string& name, int otherwise) const {
    const auto found = options.find(name);
    if (found == options.end()) return otherwise;
    const Json number = Json::Parse(found->second);
    return number.Int();
  }
  // Of the first game or of a later one. A level's own seed holds for all of them, unless --seed is given.
  int Seed(const LevelSource& level, int play = 0) const {
    return !Has("seed") && level.OwnSeed() ? *level.OwnSeed() : Number("seed", 0) + play;
  }
  const std::string& Level() const {
    if (names.size() != 1) throw BadUse("expected one level");
    return names[0];
  }
};

void Tell(Game& game) {
  std::cout << BoardText(game.Board(), isatty(STDOUT_FILENO)) << "moves left " << std::max(0, game.MovesLeft()) << ';';
  for (const auto& goal : game.Board().Level.QuestTargets)
    if (const auto* counting = dynamic_cast<const GameBoardCollectableTarget*>(goal.get()))
      std::cout << "  " << NameOf(*goal) << ' ' << counting->CurrentAmount() << '/' << counting->TargetAmount;
  std::cout << '\n';
  if (game.IsOver()) std::cout << "The game is over: " << ToString(game.GetOutcome()) << '\n';
}

int ListLevels(const Arguments& arguments) {
  arguments.Allow({});
  for (const TestLevel& level : TestLevels()) std::cout << level.name << '\n';
  return 0;
}

int Show(const Arguments& arguments) {
  arguments.Allow({"seed"});
  const LevelSource source(arguments.Level());
  const int seed = arguments.Seed(source);
  Game game(source.Make(seed), seed);
  Tell(game);
  return 0;
}

int Play(const Arguments& arguments) {
  arguments.Allow({"seed", "taps", "timeline"});
  const LevelSource source(arguments.Level());
  const int seed = arguments.Seed(source);
  int phase = 0;
  const auto watch = [&](const GameBoardResults& results) {
    ++phase;
    if (!arguments.Has("timeline")) return;
    for (const ViewResult* result : results.GetViewResults())
      std::cout << fmt::format("{:>4}: {:>6} ms {:>5} ms  {}\n", phase, result->StartTimestamp, result->Duration,
                               result->Details());
  };
  Game game(source.Make(seed), seed, watch);
  Tell(game);

  std::vector<std::string> taps;
  const bool asks = !arguments.Has("taps");
  if (!asks)
    for (const std::string& tap : Split(arguments.options.at("taps"), ' '))
      if (!tap.empty()) taps.push_back(tap);
  bool allGood = true;
  for (size_t i = 0; !game.IsOver(); ++i) {
    std::string text;
    if (asks) {
      std::cout << "tap> " << std::flush;
      if (!std::getline(std::cin, text)) break;
      text = Trim(text);
    } else if (i < taps.size()) {
      text = taps[i];
    } else {
      break;
    }
    const std::optional<Vec2Int> cell = ReadCell(game.Board(), text);
    if (!cell) {
      std::cerr << "\"" << text << "\" is no cell of this board; expected column,row\n";
      allGood = false;
      if (asks) continue;
      break;
    }
    phase = 0;
    game.Tap(*cell);
    std::cout << "\n" << text << '\n';
    Tell(game);
  }
  return allGood || asks ? 0 : 1;
}

// What lost games lacked: it tells which goal makes a level hard.
class OpenGoals {
 public:
  void Add(const Game& game) {
    const auto& all = game.Board().Level.QuestTargets;
    goals.resize(all.size());
    for (size_t i = 0; i < all.size(); ++i) {
      const auto* counting = dynamic_cast<const GameBoardCollectableTarget*>(all[i].get());
      if (!counting || counting->CurrentAmount() >= counting->TargetAmount) continue;
      goals[i].name = NameOf(*counting);
      ++goals[i].games;
      goals[i].missing += counting->TargetAmount - counting->CurrentAmount();
    }
  }

  // "left open: Crate 12 times, 3.5 missing; Red once, 14.0 missing"
  std::string Text() const {
    std::vector<std::string> texts;
    for (const Goal& goal : goals)
      if (goal.games > 0)
        texts.push_back(fmt::format("{} {}, {:.1f} missing", goal.name,
                                    goal.games == 1 ? "once" : std::to_string(goal.games) + " times",
                                    double(goal.missing) / goal.games));
    return texts.empty() ? "" : "    left open: " + Join(texts, "; ") + '\n';
  }

 private:
  struct Goal {
    std::string_view name;
    int games = 0;
    int64_t missing = 0;
  };
  std::vector<Goal> goals;  // in the order of the level
};

int Simulate(const Arguments& arguments) {
  arguments.Allow({"plays", "player", "seed"});
  const int plays = arguments.Number("plays", 100);
  const std::string player = arguments.Has("player") ? arguments.options.at("player") : "greedy";
  static const std::map<std::string, Vec2Int (*)(const Game&, Match3Random&)> players = {
      {"attentive", [](const Game& game, Match3Random&) { return AttentivePlayer(game.Board()); }},
      {"greedy", [](const Game& game, Match3Random&) { return GreedyPlayer(game); }},
      {"random", RandomPlayer}};
  const auto choose = players.find(player);
  if (choose == players.end()) throw BadUse("there is no player " + player);
  std::vector<std::string> levels;
  if (arguments.Level() == "all") {
    for (const TestLevel& level : TestLevels()) levels.emplace_back(level.name);
  } else {
    levels.push_back(arguments.Level());
  }

  constexpr int MostTaps = 10'000;  // of one game that never ends
  bool allGood = true;
  std::cout << fmt::format("{:<40} {:>6} {:>6} {:>6} {:>8} {:>17} {:>10}\n", "level", "won %", "moves", "stuck",
                           "shuffles", "hash", "taps/s");
  for (const std::string& name : levels) {
    const LevelSource source(name);
    int won = 0, stuck = 0, shuffles = 0, endless = 0;
    int64_t moves = 0, taps = 0;
    uint64_t hash = 0;
    OpenGoals openGoals;
    std::chrono::nanoseconds spent{0};
    for (int play = 0; play < plays; ++play) {
      const int seed = arguments.Seed(source, play);
      DefaultLoger loger;
      Game game(source.Make(seed), seed, {}, &loger);
      Match3Random choices(arguments.Number("seed", 0) + play);
      const auto start = std::chrono::steady_clock::now();
      while (!game.IsOver() && game.Taps() < MostTaps) {
        const Vec2Int cell = choose->second(game, choices);
        if (cell.X < 0 || !game.Tap(cell)) break;
      }
      spent += std::chrono::steady_clock::now() - start;
      won += game.GetOutcome() == Outcome::Won;
      if (game.GetOutcome() != Outcome::Won) openGoals.Add(game);
      stuck += game.GetOutcome() == Outcome::Stuck;
      endless += !game.IsOver();
      moves += game.MovesTaken();
      taps += game.Taps();
      shuffles += game.Shuffles();
      hash = (hash ^ game.Hash()) * 0x9E3779B97F4A7C15u;
    }
    const double count = std::max(1, plays);
    std::cout << fmt::format("{:<40} {:>6.1f} {:>6.1f} {:>6} {:>8} {:>17x} {:>10.0f}\n", name, 100 * won / count,
                             double(moves) / count, stuck, shuffles, hash,
                             double(taps) / std::max(1e-9, std::chrono::duration<double>(spent).count()))
              << openGoals.Text();
    if (endless > 0) {
      std::cerr << name << ": " << endless << " games did not come to an end\n";
      allGood = false;
    }
  }
  return allGood ? 0 : 1;
}

int Check(const Arguments& arguments) {
  arguments.Allow({"write"});
  if (arguments.names.empty()) throw BadUse("expected at least one file");
  bool allGood = true;
  for (const std::string& name : arguments.names) {
    const auto fail = [&](const std::string& reason) {
      std::cerr << name << ": " << reason << '\n';
      allGood = false;
    };
    const std::optional<std::string> text = ReadFile(name);
    if (!text) {
      fail("cannot be read");
      continue;
    }
    try {
      const Json json = Json::Parse(*text);
      const Json written = WriteLevel(*ReadAnyLevel(json));
      if (IsShortForm(json)) continue;  // it stays as its author wrote it
      const bool pretty = text->find('\n') < text->size() - 1;
      if (arguments.Has("write") && !WriteFile(name, written.Write(pretty) + (text->ends_with('\n') ? "\n" : "")))
        fail("cannot be written");
    } catch (const std::exception& error) {
      fail(error.what());
    }
  }
  return allGood ? 0 : 1;
}

int Main(int count, char** texts) {
  const std::string command = count > 1 ? texts[1] : "";
  const Arguments arguments(count, texts);
  if (command == "levels") return ListLevels(arguments);
  if (command == "show") return Show(arguments);
  if (command == "play") return Play(arguments);
  if (command == "simulate") return Simulate(arguments);
  if (command == "check") return Check(arguments);
  throw BadUse(command.empty() ? "what shall it do?" : "there is no command " + command);
}

}  // namespace
}  // namespace lumora::puzzle

int main(int count, char** texts) {
  try {
    return lumora::puzzle::Main(count, texts);
  } catch (const lumora::puzzle::BadUse& error) {
    std::cerr << "puzzle: " << error.what() << "\n\n" << lumora::puzzle::Usage;
    return 2;
  } catch (const std::exception& error) {
    std::cerr << "puzzle: " << error.what() << '\n';
    return 1;
  }
}
