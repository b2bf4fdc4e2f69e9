#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "puzzle/core/board/level.h"
#include "puzzle/core/events/action.h"
#include "puzzle/core/support/random.h"

// Builds levels in code, for the built-in ones and for tests: boards of coloured pieces, and cells turned into
// something special. Some of these pieces differ a little from those of the catalogue, which all other levels use.
// Columns count from the left, rows from the bottom; boards are gone through column by column.
namespace lumora::puzzle {

class Match3Core;
class ProbabilityStep;

class GameBoardHelper {
 public:
  using Colours = std::vector<ChipMatching>;
  using SlotFactory = std::function<std::unique_ptr<Match3Slot>(int x, int y)>;  // empty for a hole

  // ---- boards ----
  static Colours GetAllPieces();
  static Colours DefaultFlowersOverrideTypes();  // that honey turns yellow
  static ChipMatching GetRandomPiece(const Colours& allPieces, Match3Random& random);
  // Swaps each entry with any one; the core's own RandomizeOrder draws differently. Unused in this game.
  template <class T>
  static void RandomizeOrder(std::span<T> list, Match3Random& random) {
    for (T& entry : list) std::swap(entry, RandomElement(list, random));
  }
  static std::shared_ptr<Match3Level> GetTestLevel(int width, int height, const SlotFactory& createSlot);
  // Fills the board with colours so that none of the level's match patterns is on it; fixed colours stay. Gives up
  // after a hundred tries.
  static void SetRandomChipsNoMatch(const std::map<std::pair<int, int>, ChipMatching>& staticChips, Match3Level& level,
                                    Match3Random& random, const Colours& pieces);
  // A step that gives one feature of the catalogue.
  static std::shared_ptr<ProbabilityStep> CreateProbabilityStep(std::string_view featureName);

  // ---- what ordinary cells and pieces are made of ----
  static void AddGravitySlotComponents(Match3Slot& slot);  // unused in this game
  static void AddCommonSlotComponents(Match3Slot& slot);
  static void AddCollectableComponents(Match3Chip& chip, ChipMatching colour);
  static void AddNonCollectableComponents(Match3Chip& chip, ChipMatching colour);
  static void AddColorChipComponents(Match3Chip& chip, ChipMatching colour, const Match3Level& level);
  static void AddRockComponents(Match3Chip& chip, int strength);  // unused in this game
  static void SetChipToSlot(std::unique_ptr<Match3Slot>& slot, ChipMatching colour, bool createSlotIfNotExist,
                            int chipId);

  // ---- cells turned into something special ----
  static void TurnPieceIntoCrate(Match3Slot& slot, int strength);
  static void TurnPieceIntoChest(Match3Slot& slot);
  static void TurnPieceIntoRocket(Match3Slot& slot, bool vertical);
  static void TurnPieceIntoBomb(Match3Slot& slot);
  static void TurnPieceIntoBarrel(Match3Slot& slot);
  static void TurnPieceIntoMultiplier(Match3Slot& slot, bool leftWall, bool topWall, bool rightWall, bool bottomWall);
  // The head's cell; the body covers the 2 x 2 cells to its right and below. False, and an error in the log: it would
  // leave the board.
  static bool TurnPieceIntoDragon(Match3Level& level, Vec2Int head);
  static void TurnPieceIntoFlower(Match3Slot& slot, bool withBee);
  static void TurnPieceIntoRainbowJar(Match3Slot& slot, int score);
  static void TurnPieceIntoHoneyJar(Match3Slot& slot, int score);
  static void TurnPieceIntoBuriedCrystal(Match3Slot& slot);
  static void TurnSlotIntoWishingWell(Match3Slot& slot);
  static void TurnSlotIntoBeanPlot(Match3Slot& slot);
  static void TurnSlotIntoBeanPlotWithBush(Match3Slot& slot);
  static void TurnSlotIntoMagicCarpet(Match3Slot& slot);
  static void TurnChipIntoRunestone(Match3Chip& chip, bool isOrange, int stage);
  static void TurnChipIntoMagicMirror(Match3Chip& chip, int strength, int order, ChipMatching initialTarget);
  static void TurnPieceIntoCrystalBall(Match3Slot& slot, int stage);
  static void TurnPieceIntoTorch(Match3Slot& slot);
  static void AddNet(Match3Slot& slot);
  static void TurnPieceIntoMobileBlocker(Match3Slot& slot);
  static void TurnPieceIntoRadio(Match3Slot& slot);
  static void TurnPiecesIntoSolidBody(const std::vector<Match3Slot*>& slots);

  // ---- pieces brought in line with the level's goals ----
  static void CheckComponentsWhichDependsOnCollectable(Match3Level& level);
  static void SpecialCheckForSproutTarget(Match3Level& level);
  static void SpecialCheckForTorches(Match3Level& level);

  // ---- boards in play; unused in this game ----
  static DestroyDirectChipsAction ClearBoardAction(const Match3GameBoard& board);  // hits every place
  // Throws std::runtime_error at the first place that does not hold the piece of this id, or one that is not listed.
  static void CheckGameBoard(const Match3GameBoard& board,
                             const std::map<std::pair<int, int>, int32_t>& slotsWithChips);
  // Computes the turn on, unseen, for at most so many phases, and tells how many it took.
  static int EvaluateField(Match3Core& core, int targetIterations);
};

// Boards of coloured pieces with different shapes and generators.
struct GeneratorsHelper {
  using Colours = GameBoardHelper::Colours;
  using Factory = GameBoardHelper::SlotFactory;
  static Factory TopSideGeneratorsLevel(int width, int height, Colours pieces, Match3Random& random);
  static Factory RombFatTopGeneratorLevel(int width, int height, Colours pieces, Match3Random& random);
  static Factory RombFatWithHoleTopGeneratorLevel(int width, int height, Colours pieces, Match3Random& random);
  static Factory RombTopGeneratorLevel(int width, int height, Colours pieces, Match3Random& random);
  static Factory CenterTopGeneratorLevel(int width, int height, Colours pieces, Match3Random& random);
  static Factory TopGeneratorLevel(int width, int height, Colours pieces, Match3Random& random);
  static Factory TopRightGeneratorLevel(int width, int height, Colours pieces, Match3Random& random);
  static Factory NoGeneratorNoGravityLevel(int width, int height, Colours pieces, Match3Random& random);
};

}  // namespace lumora::puzzle
