#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "puzzle/core/board/chip_factory.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/core/core.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/turn/generator_component.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/core/turn/turn_cycle.h"

namespace lumora::puzzle {

// Gives a piece what every ordinary coloured piece has, or a cell what every tappable cell has.
void MakeColourPiece(Match3Chip& chip, ChipMatching colour);
void MakeTappableCell(Match3Slot& slot);

// Drops pieces of random colours.
class RandomColours : public IChipFactory {
 public:
  explicit RandomColours(Match3Random& random);
  Match3Chip* AddNextChipToSlot(Match3Slot& slot, int spawnGroup) override;
  void SetComponentsToSlot(Match3Slot&, ChipGenerationStep&) override {}
  void PregenerateAndShuffleChips(const std::vector<std::pair<int, int>>&) override {}

 private:
  Match3Random& random;
  int32_t nextId = 1000;
  std::vector<std::unique_ptr<Match3Chip>> models;
  std::vector<Blueprint> blueprints;
};

// A whole game on a board that is drawn as text, top row first: R G B Y P are colours, . an empty cell, # a hole.
//
//   TestGame game({"RRG",
//                  "BRG"});
//   game.Slot(2, 0).Chip()->AddComponent<CrateComponent>(3);   // anything special, before the first tap
//   game.Tap(0, 1);
//   EXPECT_EQ(game.Rows(), ...);
//   EXPECT_EQ(game.Shown("MoveResult").size(), 2u);
class TestGame : public ILoger {
 public:
  struct Options {
    int moves = 20;
    int seed = 1;
    bool refill = false;  // new pieces drop in from the top row
    std::vector<std::shared_ptr<QuestTargetBase>> targets = {std::make_shared<ColorPieceCollectedTarget>(1000)};
    std::function<void(Match3Core&)> prepare = nullptr;  // adds services and managers
    std::function<void(Match3Core&)> managers = RegisterTileTapManagers;
    std::function<void(Match3Slot&)> cell = MakeTappableCell;
    std::vector<MatchPattern> patterns = {};  // of swap-and-match levels
  };
  struct Result {
    std::string name;
    std::string text;  // name, fields, start and duration
    int phase;         // 0 for what the action itself set off
    int start;
    int duration;
  };

  explicit TestGame(const std::vector<std::string>& rows);
  TestGame(const std::vector<std::string>& rows, Options options);
  ~TestGame();

  Match3Core core;
  std::vector<Result> results;                // of the last action, all its phases
  std::vector<std::string> warnings, errors;  // from the core's loger

  Match3Slot& Slot(int x, int y) { return *level->Slots(x, y); }
  Match3Chip& Chip(int x, int y) { return *Slot(x, y).Chip(); }

  // Each plays until the core waits for input again. The first one starts the level.
  void Start();
  void Tap(int x, int y);
  void Do(IAction& action);

  std::vector<Result> Shown(std::string_view name) const;
  // The colours on the board, as in the constructor; pieces without colour are ?.
  std::vector<std::string> Rows();
  int MovesLeft() { return core.Manager<MovesCounterManager>().MovesAmount; }

  void Log(std::string_view) override {}
  void LogWarning(std::string_view text) override { warnings.emplace_back(text); }
  void LogError(std::string_view text) override { errors.emplace_back(text); }

 private:
  static ChipMatching ColourOf(char letter);
  void Play(const GameBoardResults* phase);

  std::shared_ptr<Match3Level> level;
  int seed;
};

}  // namespace lumora::puzzle
