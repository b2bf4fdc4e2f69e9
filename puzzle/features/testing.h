#pragma once

#include <cstdio>
#include <string>
#include <vector>

#include "puzzle/core/testing.h"
#include "puzzle/features/bonuses/bonus_generators.h"
#include "puzzle/features/bonuses/bonus_rules.h"

namespace lumora::puzzle {

inline constexpr int __ = -1;  // in a picture of waves: the piece stayed

// A TestGame with bonus pieces:
//
//   BonusGame game({"RGB",  //
//                   "GBR"});
//   game.Put<BombBonusComponent>(1, 0, 2);
//   game.Tap(1, 0);
//   EXPECT_EQ(game.Waves(), ...);
struct BonusGame : TestGame {
  explicit BonusGame(const std::vector<std::string>& rows) : BonusGame(rows, Options()) {}
  BonusGame(const std::vector<std::string>& rows, Options options) : TestGame(rows, WithBonuses(std::move(options))) {}

  // Replaces a piece by a bonus piece.
  template <class Bonus, class... Args>
  Bonus& Put(int x, int y, Args&&... args) {
    auto chip = std::make_unique<Match3Chip>(100 + 10 * x + y);
    Bonus& bonus = chip->AddComponent<Bonus>(std::forward<Args>(args)...);
    MakeBonusPiece(*chip);
    Slot(x, y).SetChip(std::move(chip));
    return bonus;
  }

  // When the piece of each cell was destroyed by the last action, in ms; top row first, -1 for those that stayed.
  std::vector<std::vector<int>> Waves() const {
    const Match3GameBoard& board = core.GameBoard();
    std::vector<std::vector<int>> rows(board.Height(), std::vector<int>(board.Width(), -1));
    for (const Result& result : Shown("DestroyChipResult")) {
      int x = 0, y = 0;
      std::sscanf(result.text.c_str(), "DestroyChipResult (x:%d, y:%d)", &x, &y);
      if (result.phase == 0) rows[board.Height() - 1 - y][x] = result.start;
    }
    return rows;
  }
  // The start times of these view results.
  std::vector<int> Times(std::string_view name) const {
    std::vector<int> times;
    for (const Result& result : Shown(name)) times.push_back(result.start);
    return times;
  }

 private:
  static Options WithBonuses(Options options) {
    options.prepare = [more = std::move(options.prepare)](Match3Core& core) {
      core.Services().Add<IBonusRules>().To<BonusRules>();
      if (more) more(core);
    };
    return options;
  }
};

}  // namespace lumora::puzzle
