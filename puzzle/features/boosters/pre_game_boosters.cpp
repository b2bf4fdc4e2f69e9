/*
 * Carries out the boosters that take effect before the first move: extra moves, bonus pieces, the
 * wand and the arrows. Each action changes the board or queues events for it, and adds the results
 * that the view plays. The moves, wand and arrow actions first ask every cell and return false
 * without a change if one refuses; the bonus pieces do not ask.
 */
#include "puzzle/features/boosters/pre_game_boosters.h"

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/immovable.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/turn/generator_component.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/features/bonuses/bonus_generators.h"
#include "puzzle/features/boosters/booster.h"
#include "puzzle/features/enchanted.h"

namespace lumora::puzzle {

bool PreGamePlus3MovesActivateAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  if (!IsValidToApply(board, *this)) return false;
  results.AddViewResult(Plus3MovesResult());
  // The counter changes at 900 + 200 = 1100, when both animations are over.
  results.AddEvent<MovesAmountChangedEvent>(board.FirstComponentContainer(), animationDuration + scaleDuration, 3);
  return true;
}

// ---- bonus pieces ----

bool PreGameReplacePieceWithBonus::Do(Match3GameBoard& board, GameBoardResults& results) {
  // Every round looks at the board as the round before left it. A round that finds no piece
  // changes nothing, and the action still succeeds.
  for (int i = 0; i < Amount; ++i) PutBonus(board, results);
  return true;
}

void PreGameReplacePieceWithBonus::PutBonus(Match3GameBoard& board, GameBoardResults& results) {
  int width = board.Width(), height = board.Height();
  for (int i = 0; i < width * height; ++i) {
    int x = (i / height + board.Random.NextInt(width)) % width;
    int y = (i % height + board.Random.NextInt(height)) % height;
    Match3Slot* slot = board(x, y);
    const auto* colour = OnPiece<ColorPieceMatchingComponent>(slot);
    if (!colour || colour->MatchingType == ChipMatching::Barrel) continue;  // the level needs its fruit
    const Match3Chip* replaced = slot->Chip();
    // Keeps one booster from replacing the bonus that another has just made.
    if (replaced->HasComponent<BonusActivatorComponent>()) continue;

    // The new piece takes over the id of the old one. DecorateChip still reads the old piece, so
    // it has to run before SetChip puts the new one in the cell.
    auto* chip = new Match3Chip(replaced->ChipId);
    chip->Initialize(board);
    MakeBonusPiece(*chip);
    DecorateChip(*replaced, *chip, board);
    slot->SetChip(chip);
    results.AddEvent<InitEvent>(slot, 0);
    results.AddViewResult(DestroyChipResult{slot->Pos, {}});
    results.AddViewResult(GenerationResult{chip, slot->Pos, slot->Pos}, 1);
    return;
  }
}

void PreGameReplacePieceWithRocket::DecorateChip(const Match3Chip&, Match3Chip& chip, Match3GameBoard& board) {
  using enum RocketBonusComponent::Orientation;
  chip.AddComponent<RocketBonusComponent>(board.Random.NextBool() ? Horizontal : Vertical);
}

void PreGameReplacePieceWithBomb::DecorateChip(const Match3Chip&, Match3Chip& chip, Match3GameBoard& board) {
  chip.AddComponent<BombBonusComponent>(board.Constants.BombExplosionSize);
}

void PreGameReplacePieceWithLightBulb::DecorateChip(const Match3Chip& replaced, Match3Chip& chip, Match3GameBoard&) {
  // PutBonus passes only pieces that have a colour, so the component is there to be read.
  chip.AddComponent<BulbBonusComponent>(replaced.GetComponent<ColorPieceMatchingComponent>()->MatchingType);
}

// ---- wand and arrows ----

bool PreGameWandActivateAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  if (!IsValidToApply(board, *this)) return false;
  std::vector<Vec2Int> pieces, enchantable;
  for (const Match3Slot* slot : board.AllSlots()) {
    if (!slot->Chip()) continue;
    // Two lists are kept: every cell with a piece stays lit, while the wand result names just
    // those that can be enchanted.
    pieces.push_back(slot->Pos);
    auto* enchanted = slot->Chip()->GetComponent<EnchantedComponent>();
    if (!enchanted) continue;
    enchantable.push_back(slot->Pos);
    enchanted->SetEnchanted();
  }
  results.AddViewResult(SlotsOverlayResult{.Slots = results.Keep(pieces)});
  results.AddViewResult(MagicWandResult{results.Keep(enchantable)});
  // An overlay without cells ends the dimming, at 460 + 2000 + 500 = 2960.
  results.AddViewResult(SlotsOverlayResult{.Delay = chipEnhancementTimeout + chipEnhancementTime + fadeTime});
  return true;
}

bool PreGameArrowVolleyActivateAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  if (!IsValidToApply(board, *this)) return false;
  const auto targets = RandomTargets(
      board, shotsInVolley,
      [](const Match3Chip& chip) {
        // A coloured piece is preferred if it can be enchanted, whether or not it already is. A
        // piece without colour must be both immovable and destructible.
        if (chip.HasComponent<ColorPieceMatchingComponent>()) return chip.HasComponent<EnchantedComponent>();
        return chip.HasComponent<ImmovableChipComponent>() && chip.HasComponent<DestructibleChipComponent>();
      },
      [](const Match3Chip& chip) {
        // Takes the coloured pieces that the first test turned down, so no cell is drawn twice.
        // Other pieces without colour are not shot at, even if fewer than three targets are found.
        return chip.HasComponent<ColorPieceMatchingComponent>() && !chip.HasComponent<EnchantedComponent>();
      });
  ShootVolley(results, targets, /*isPreGame=*/true);
  return true;
}

}  // namespace lumora::puzzle
