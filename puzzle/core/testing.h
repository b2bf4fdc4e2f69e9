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
inline void MakeColourPiece(Match3Chip& chip, ChipMatching colour) {
  chip.AddComponent<ColorPieceMatchingComponent>(colour);
  chip.AddComponent<MovesAccumulator>();
  chip.AddComponent<GravityApplierZudaDer>();
  chip.AddComponent<CollectableViewResultComponent>();
  chip.AddComponent<DestructibleChipComponent>();
  chip.AddComponent<DestructChipFinalizerComponent>();
  chip.AddComponent<DestructViewResultsComponent>();
  chip.AddComponent<DestructImmediatelyChipComponent>();
  chip.AddComponent<ScoreComponent>();
  chip.AddComponent<ScoreTotalCounterComponent>();
  chip.AddComponent<CollectableFlagComponent>();
}
inline void MakeTappableCell(Match3Slot& slot) {
  slot.AddComponent<MatchingGroupComponent>();
  slot.AddComponent<GravityNotifierZudaDer>();
  slot.AddComponent<GravityTestFlagComponent>();
  slot.AddComponent<ChipSetter>();
  slot.AddComponent<GravityHitDetectorComponent>();
}

// Drops pieces of random colours.
class RandomColours : public IChipFactory {
 public:
  explicit RandomColours(Match3Random& random) : random(random) {
    for (ChipMatching colour :
         {ChipMatching::Red, ChipMatching::Green, ChipMatching::Blue, ChipMatching::Yellow, ChipMatching::Purple}) {
      models.push_back(std::make_unique<Match3Chip>(0));
      MakeColourPiece(*models.back(), colour);
      std::vector<const Component*> parts(models.back()->Components().begin(), models.back()->Components().end());
      blueprints.emplace_back(parts);
    }
  }
  Match3Chip* AddNextChipToSlot(Match3Slot& slot) override {
    auto* chip = new Match3Chip(nextId++);
    blueprints[random.NextInt(int(blueprints.size()))].Build(*chip);
    slot.SetChip(chip);
    return chip;
  }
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
  };
  struct Result {
    std::string name;
    std::string text;  // name, fields, start and duration
    int phase;         // 0 for what the action itself set off
    int start;
    int duration;
  };

  explicit TestGame(const std::vector<std::string>& rows) : TestGame(rows, Options()) {}
  TestGame(const std::vector<std::string>& rows, Options options) : level(std::make_shared<Match3Level>()) {
    level->LimitationSetting.LimitValue = options.moves;
    level->QuestTargets = options.targets;
    level->Slots = Grid<std::unique_ptr<Match3Slot>>(int(rows[0].size()), int(rows.size()));
    for (int x = 0; x < level->Width(); ++x) {
      for (int y = 0; y < level->Height(); ++y) {
        char letter = rows[size_t(level->Height() - 1 - y)][size_t(x)];
        if (letter == '#') continue;
        auto& slot = level->Slots(x, y);
        slot = std::make_unique<Match3Slot>();
        MakeTappableCell(*slot);
        if (options.refill && y == level->Height() - 1) slot->AddComponent<GeneratorComponent>();
        if (letter == '.') continue;
        auto chip = std::make_unique<Match3Chip>(x * level->Height() + y);
        MakeColourPiece(*chip, ColourOf(letter));
        slot->SetChip(std::move(chip));
      }
    }
    if (options.refill) core.Services().Add<IChipFactory>().To<RandomColours>();
    RegisterTileTapManagers(core);
    if (options.prepare) options.prepare(core);
    core.SetLoger(*this);
    seed = options.seed;
  }

  Match3Core core;
  std::vector<Result> results;      // of the last action, all its phases
  std::vector<std::string> errors;  // from the core's loger

  Match3Slot& Slot(int x, int y) { return *level->Slots(x, y); }
  Match3Chip& Chip(int x, int y) { return *Slot(x, y).Chip(); }

  // Each plays until the core waits for input again. The first one starts the level.
  void Start() {
    if (core.State() != CoreState::NotInited) return;
    core.InitCore(level, seed);
    Play(core.Start());
  }
  void Tap(int x, int y) {
    ChipClickAction tap({x, y});
    Do(tap);
  }
  void Do(IAction& action) {
    Start();
    Play(core.ProcessAction(action));
  }

  std::vector<Result> Shown(std::string_view name) const {
    std::vector<Result> found;
    for (const Result& result : results) {
      if (result.name == name) found.push_back(result);
    }
    return found;
  }
  // The colours on the board, as in the constructor; pieces without colour are ?.
  std::vector<std::string> Rows() {
    std::vector<std::string> rows;
    for (int y = level->Height(); y-- > 0;) {
      std::string& row = rows.emplace_back();
      for (int x = 0; x < level->Width(); ++x) {
        const Match3Slot* slot = level->Slots(x, y).get();
        const auto* colour = OnPiece<ColorPieceMatchingComponent>(slot);
        row += !slot ? '#' : !slot->Chip() ? '.' : colour ? ToString(colour->MatchingType)[0] : '?';
      }
    }
    return rows;
  }
  int MovesLeft() { return core.Manager<MovesCounterManager>().MovesAmount; }

  void Log(std::string_view) override {}
  void LogWarning(std::string_view) override {}
  void LogError(std::string_view text) override { errors.emplace_back(text); }

 private:
  static ChipMatching ColourOf(char letter) {
    for (ChipMatching colour : {ChipMatching::Red, ChipMatching::Green, ChipMatching::Blue, ChipMatching::Yellow,
                                ChipMatching::Purple, ChipMatching::White, ChipMatching::Orange}) {
      if (ToString(colour)[0] == letter) return colour;
    }
    throw std::invalid_argument(std::string("No such piece: ") + letter);
  }
  void Play(const GameBoardResults* phase) {
    results.clear();
    for (int number = 0; phase; ++number) {
      for (const ViewResult* result : phase->GetViewResults()) {
        results.push_back(
            {std::string(result->Name()), result->Details(), number, result->StartTimestamp, result->Duration});
      }
      phase = core.State() == CoreState::ComputingNotComplete ? core.ContinueCompute() : nullptr;
    }
  }

  std::shared_ptr<Match3Level> level;
  int seed;
};

}  // namespace lumora::puzzle
