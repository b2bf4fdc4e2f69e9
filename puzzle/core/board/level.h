#pragma once

#include <memory>
#include <string>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/board/grid.h"
#include "puzzle/core/matching/chip_matching.h"
#include "puzzle/core/matching/match_pattern.h"
#include "puzzle/core/turn/quest_target.h"

namespace lumora::puzzle {

class ChipGenerationStep;  // puzzle/level
class FeaturesManager;
struct M3CFeature;

enum class LimitationType { Moves, Time };  // nothing counts the time

struct LimitationSettings {
  LimitationType LimitType = LimitationType::Moves;
  int32_t LimitValue = 0;
};

// The score that would earn each star: documents hold it, and no rule asks for it.
struct ScoreSettings {
  int32_t FirstStar = 0;
  int32_t SecondStar = 0;
  int32_t ThirdStar = 0;
};

enum class PreGameBoosterType { PlusThreeMoves, MagicWand, ArrowValley, Rocket, Bomb, Lightbulb };

// Everything that makes a level: its cells and pieces, its goals and limits, and the rules for new pieces. One core
// plays on the level's own cells, so a level is used up by playing it.
struct Match3Level {
  std::vector<PreGameBoosterType> AvailablePreGameBoosts;
  std::vector<ChipMatching> AvailableRandomPieces = {ChipMatching::Blue,   ChipMatching::Green, ChipMatching::Orange,
                                                     ChipMatching::Purple, ChipMatching::Red,   ChipMatching::White,
                                                     ChipMatching::Yellow};
  int32_t BackgroundId = 0;
  std::shared_ptr<const FeaturesManager> Catalogue;  // where its names of features lead; null: the default one
  std::vector<std::shared_ptr<ChipGenerationStep>> ChipGenerationSteps;  // for pieces that come during play
  int32_t CustomSeed = 0;
  int32_t LevelNumber = 0;
  LimitationSettings LimitationSetting;
  std::vector<MatchPattern> MatchPatterns;
  std::vector<std::shared_ptr<const M3CFeature>> AdditionalFeatures;
  bool HasAdditionalFeatures = false;  // an empty list is not the same as none
  std::string Name;
  bool HasName = true;
  std::vector<std::shared_ptr<QuestTargetBase>> QuestTargets;
  puzzle::ScoreSettings ScoreSettings;
  Grid<std::unique_ptr<Match3Slot>> Slots;                         // an empty place is a hole
  Grid<std::shared_ptr<ChipGenerationStep>> SlotsGenerationSteps;  // what each cell starts with; empty: as given
  bool UseCustomSeed = false;
  int32_t Version = 0;

  int Width() const { return Slots.Width(); }
  int Height() const { return Slots.Height(); }
};

}  // namespace lumora::puzzle
