/*
 * Sends lines of light from the cells of a big match to the edges of the board.
 * EnchantedAfterMatchComponent looks at one cell only: from the shape's name and the matched
 * neighbours of its own cell it picks directions, and SendEnchantedLine enchants what lies there.
 * The whole pattern of lines arises from the cells acting one by one.
 */
#include "puzzle/features/magic/enchant_lines.h"

#include <algorithm>
#include <string_view>

#include "puzzle/core/matching/match_pattern.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

void SendEnchantedLine(GameBoardResults& results, Match3Slot& from, EnchantedLine::Direction to) {
  const Match3GameBoard& board = *from.Board();
  auto [x, y] = from.Pos;
  // Both ends start at the sender, so the axis that the switch leaves alone stays one cell wide.
  // At the edge first passes last, as with Top from the highest row, and the loops do nothing.
  Vec2Int first = from.Pos, last = from.Pos;
  switch (to) {
    case EnchantedLine::Direction::Top:
      first.Y = y + 1, last.Y = board.Height() - 1;
      break;
    case EnchantedLine::Direction::Bottom:
      first.Y = 0, last.Y = y - 1;
      break;
    case EnchantedLine::Direction::Left:
      first.X = 0, last.X = x - 1;
      break;
    case EnchantedLine::Direction::Right:
      first.X = x + 1, last.X = board.Width() - 1;
      break;
  }
  bool isEmpty = true;
  for (int column = first.X; column <= last.X; ++column) {
    for (int row = first.Y; row <= last.Y; ++row) {
      Match3Slot* slot = board(column, row);
      // A hole in the board does not stop the light.
      if (!slot) continue;
      // Sent without delay for the whole line; the sender goes along so that a receiver such as
      // the crystal ball can work out its own delay from the distance.
      results.AddEvent<EnchantedEvent>(slot, 0, &from);
      isEmpty = false;
    }
  }
  // A line without a single cell to cross is not shown.
  if (!isEmpty) results.AddViewResult(EnchantedLine{from.Pos, to}, 0, EnchantedLine::kDuration);
}

// A line of five sends its lines across, from each cell between its ends. Every other shape lengthens each of its arms
// at both ends.
void EnchantedAfterMatchComponent::ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchEvent& event) {
  using enum EnchantedLine::Direction;
  constexpr std::string_view kShapes[] = {
      "4LineHorizontal", "4LineVertical", "AngleLeftTop", "AngleRightTop", "AngleLeftBot",
      "AngleRightBot",   "T-1",           "T-2",          "T-3",           "T-4"};
  auto isMatched = [&](Vec2Int step) {
    Vec2Int position = Slot()->Pos + step;
    return std::ranges::any_of(event.AffectedSlots, [&](const Match3Slot* slot) { return slot->Pos == position; });
  };
  auto send = [&](EnchantedLine::Direction to) { SendEnchantedLine(results, *Slot(), to); };
  bool left = isMatched(Vec2Int::Left), right = isMatched(Vec2Int::Right);
  bool top = isMatched(Vec2Int::Up), bottom = isMatched(Vec2Int::Down);

  // A match without a pattern gets an empty name, which fits no branch, so it sends nothing.
  std::string_view shape = event.Pattern ? std::string_view(event.Pattern->Name) : "";
  if (shape == "5LineHorizontal") {
    // Only the three inner cells have both neighbours, which makes six lines for the match.
    if (left && right) send(Top), send(Bottom);
  } else if (shape == "5LineVertical") {
    if (top && bottom) send(Left), send(Right);
  } else if (std::ranges::find(kShapes, shape) != std::end(kShapes)) {
    // In a row of four at x 1 to 4, cell 1 sends left, cell 4 sends right and the two between send
    // nothing. The corner of an angle lacks a neighbour on two sides and sends two lines.
    if (right && !left) send(Left);
    if (left && !right) send(Right);
    if (bottom && !top) send(Top);
    if (top && !bottom) send(Bottom);
  }
}

void DefineEnchantLines(PieceDefinitions& pieces) {
  pieces.Components<EnchantedAfterMatchComponent>();
  // ProcessSuccessMatch does not check the kind of level, so the restriction to swaps rests on
  // this flag.
  pieces.Feature("EnchanceAfterMatch").With<EnchantedAfterMatchComponent>().NeedsSwaps = true;
}

}  // namespace lumora::puzzle
