#include <fmt/format.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <set>
#include <sstream>

#include "base/files.h"
#include "base/text.h"
#include "puzzle/core/support/checksum.h"
#include "puzzle/level/document.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/play/game.h"

namespace lumora::puzzle {
namespace {

struct Plays {
  int won = 0;
  Checksum ends;  // of the last boards
};

using Tapper = Vec2Int (*)(const Game&, Match3Random&);
Vec2Int Attentive(const Game& game, Match3Random&) { return AttentivePlayer(game.Board()); }

Plays Play(const Json& source, int count, Tapper choose = Attentive) {
  const Json level = WriteLevel(*ReadLevelOfGame(source));
  Plays plays;
  for (int seed = 0; seed < count; ++seed) {
    Game game(ReadLevel(level), seed);
    Match3Random random(seed);
    while (!game.IsOver() && game.Tap(choose(game, random))) continue;
    EXPECT_TRUE(game.IsOver()) << source.At("name").Text() << " refuses a tap with seed " << seed;
    plays.won += game.GetOutcome() == Outcome::Won;
    plays.ends.Add(game.Core().Fingerprint());
  }
  return plays;
}

// How many of a hundred games are to be won: nearly all at first, then in waves. Each fifth level is a hard one, and
// behind it comes a rest. content/README.md has the same table.
struct Wave {
  double fewest, most;
  double mostByChance = 100;  // with random taps
};
Wave WaveOf(int level) {
  if (level <= 10) return {95, 100};
  if (level % 5 == 0) return {35, 50, 3};
  if (level % 5 == 1 && level > 11) return {80, 95, 8};
  return {60, 85, 5};
}

// The table tells how many of a hundred games the attentive player wins, and how many somebody who taps at random,
// measured over a thousand. That takes too long for every check, so the figures are sealed with their level and the
// ends of its first games: whoever changes one of them has to measure again.
TEST(Levels, ComeInWavesAndAreAsHardAsTheTableSays) {
  constexpr const char* Table = "content/levels/difficulty.txt";
  constexpr int MeasuredPlays = 1000, SealedPlays = 10;
  const bool measures = std::getenv("RECORD_DIFFICULTY");
  std::istringstream lines(ReadFile(Table).value_or(""));

  std::string table;
  std::vector<std::string> unmeasured;
  int level = 0;
  for (const std::filesystem::path& file : LevelsOfGame()) {
    const Json source = Json::Parse(*ReadFile(file));
    std::string line, name;
    double percent = 0, byChance = 0;
    std::getline(lines, line);
    std::istringstream(line) >> name >> percent >> byChance;
    const Checksum ends = Play(source, SealedPlays).ends;
    const auto sealed = [&] {
      const std::string figures = fmt::format("{}  {:5.1f}  {:4.1f}", file.stem().string(), percent, byChance);
      Checksum seal = ends;
      seal.Add(source.Write());
      seal.Add(figures);
      return fmt::format("{}  {:08x}  {}", figures, uint32_t(seal.Value()), source.At("name").Text());
    };
    if (measures && sealed() != line) {
      percent = 100.0 * Play(source, MeasuredPlays).won / MeasuredPlays;
      byChance = 100.0 * Play(source, MeasuredPlays, RandomPlayer).won / MeasuredPlays;
      line = sealed();
    }
    const Wave wave = WaveOf(++level);
    const bool isNew = !measures && line.empty();
    EXPECT_TRUE(isNew || (percent >= wave.fewest && percent <= wave.most))
        << fmt::format("{} is won {:.1f} times of 100, not {} to {}", file.string(), percent, wave.fewest, wave.most);
    EXPECT_LE(byChance, wave.mostByChance) << file << " is won by random taps";

    if (sealed() != line) unmeasured.push_back(file.stem());
    table += line + '\n';
  }
  if (measures) return void(WriteFile(Table, table));
  for (std::string line; std::getline(lines, line);) unmeasured.push_back(line);  // of a level that is gone
  EXPECT_TRUE(unmeasured.empty()) << "not measured yet as it is now: " << Join(unmeasured, ", ")
                                  << "\nRECORD_DIFFICULTY=1 build/release/bin/levels_test measures them";
}

// The pieces on the board that count for a goal, by their ids.
std::set<int32_t> PiecesFor(const QuestTargetBase& goal, const Match3GameBoard& board) {
  std::set<int32_t> ids;
  for (const Match3Slot* slot : board.AllSlots())
    if (goal.IsCollectable(slot->Chip())) ids.insert(slot->Chip()->ChipId);
  return ids;
}

TEST(Levels, CountEveryPieceForItsGoalHoweverItGoes) {
  constexpr int Plays = 4;
  for (const std::filesystem::path& file : LevelsOfGame()) {
    const Json source = Json::Parse(*ReadFile(file));
    for (int seed = 0; seed < Plays; ++seed) {
      Game game(ReadLevelOfGame(source), seed);
      const auto& goals = game.Board().Level.QuestTargets;
      const auto amountOf = [](const auto& goal) {
        return static_cast<const GameBoardCollectableTarget&>(*goal).CurrentAmount();
      };
      while (!game.IsOver()) {
        std::vector<std::set<int32_t>> before;
        std::vector<int32_t> amounts;
        for (const auto& goal : goals) {
          before.push_back(PiecesFor(*goal, game.Board()));
          amounts.push_back(amountOf(goal));
        }
        game.Tap(GreedyPlayer(game));
        for (size_t i = 0; i < goals.size(); ++i) {
          const std::set<int32_t> left = PiecesFor(*goals[i], game.Board());
          const auto gone = std::ranges::count_if(before[i], [&](int32_t id) { return !left.contains(id); });
          ASSERT_GE(amountOf(goals[i]) - amounts[i], gone)
              << file << " with seed " << seed << " after " << game.Taps() << " taps";
        }
      }
    }
  }
}

TEST(Levels, ThatArePublishedAreAsEasyAsThoseTheyReplaceOrAsAnyOther) {
  for (const auto& entry : std::filesystem::directory_iterator("content/live/levels")) {
    const auto won = [](const std::filesystem::path& file) { return Play(Json::Parse(*ReadFile(file)), 300).won; };
    const std::filesystem::path shipped = "content/levels" / entry.path().filename();
    const int wins = won(entry.path());
    if (std::filesystem::exists(shipped)) {
      EXPECT_NEAR(wins, won(shipped), 24) << shipped;
    } else {
      const bool isForNewcomers = entry.path().stem().string().starts_with("picnic");
      EXPECT_GE(wins, (isForNewcomers ? 0.7 : 0.5) * 300) << entry.path();
    }
  }
}

TEST(Levels, AreNumberedWithoutGapsAndDifferInNameAndBoard) {
  std::set<std::string> names, boards;
  for (const std::filesystem::path& file : LevelsOfGame()) {
    const Json source = Json::Parse(*ReadFile(file));
    EXPECT_TRUE(names.insert(source.At("name").Text()).second) << file;
    EXPECT_TRUE(boards.insert(source.At("board").Write()).second) << file;
    EXPECT_EQ(file.stem().string(), fmt::format("level_{:02}", names.size()));
  }
}

}  // namespace
}  // namespace lumora::puzzle
