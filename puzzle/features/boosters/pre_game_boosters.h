#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/action.h"

namespace lumora::puzzle {

// The boosters that the player picks before a level. All of them are applied together, before the first move.

// The wand sweeps over the board and enchants these cells.
struct MagicWandResult {
  std::span<const Vec2Int> Slots;
};

struct PreGamePlus3MovesActivateAction : IAction {
  static constexpr int animationDuration = 900;
  static constexpr int scaleDuration = 200;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

// Turns some random coloured pieces into bonus pieces.
class PreGameReplacePieceWithBonus : public IAction {
 public:
  explicit PreGameReplacePieceWithBonus(int32_t amount) : Amount(amount) {}
  int32_t Amount;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;

 protected:
  // Gives the new piece its bonus.
  virtual void DecorateChip(const Match3Chip& replaced, Match3Chip& chip, Match3GameBoard& board) = 0;

 private:
  void PutBonus(Match3GameBoard& board, GameBoardResults& results);
};

class PreGameReplacePieceWithRocket : public PreGameReplacePieceWithBonus {
 public:
  using PreGameReplacePieceWithBonus::PreGameReplacePieceWithBonus;

 protected:
  void DecorateChip(const Match3Chip& replaced, Match3Chip& chip, Match3GameBoard& board) override;
};

class PreGameReplacePieceWithBomb : public PreGameReplacePieceWithBonus {
 public:
  using PreGameReplacePieceWithBonus::PreGameReplacePieceWithBonus;

 protected:
  void DecorateChip(const Match3Chip& replaced, Match3Chip& chip, Match3GameBoard& board) override;
};

// The light bulb destroys the colour of the piece that it replaces.
class PreGameReplacePieceWithLightBulb : public PreGameReplacePieceWithBonus {
 public:
  using PreGameReplacePieceWithBonus::PreGameReplacePieceWithBonus;

 protected:
  void DecorateChip(const Match3Chip& replaced, Match3Chip& chip, Match3GameBoard& board) override;
};

// Enchants every piece that can be.
struct PreGameWandActivateAction : IAction {
  static constexpr int fieldWidth = 7;       // columns of the sweep
  static constexpr double wandSpeed = 0.22;  // seconds for each
  static constexpr int chipEnhancementTimeout = 460;
  static constexpr int chipEnhancementTime = 2000;
  static constexpr int fadeTime = 500;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

// Shoots at three pieces, those that help most first.
struct PreGameArrowVolleyActivateAction : IAction {
  static constexpr int shotsInVolley = 3;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

}  // namespace lumora::puzzle
