#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/json.h"
#include "puzzle/core/board/level.h"
#include "puzzle/features/features.h"
#include "puzzle/level/generation.h"

namespace lumora::puzzle {

// The "board", "legend" and "falling" of a level's short form, made into the steps that give its pieces. Mistakes
// throw JsonError.
class BoardSource {
 public:
  // The level has its goals already; colours are names of features.
  BoardSource(Match3Level& level, std::vector<std::string> colours, const Json& source);

  void Fill();
  bool HasPiecesFor(const QuestTargetBase& goal) const;  // among what Fill has placed and what falls in

 private:
  // What a letter stands for.
  struct Cell {
    std::vector<Feature> features;
    std::vector<std::string> colours;         // its piece is one of these, if any
    const FeatureDefinition* body = nullptr;  // among the features: a piece of several cells
  };
  struct Place {
    int row, column;
    auto operator<=>(const Place&) const = default;
  };

  Cell ReadCell(const Json& names) const;
  void Enchant(Cell& cell, const Json& names) const;
  Step Refill();
  Step StepOf(const Cell& cell, Place place, bool isTop);
  void AddBody(Place place, Vec2Int size);  // by its top left cell
  char LetterAt(Place place) const;
  [[noreturn]] void Fail(Place place, const std::string& reason) const;
  void NoteUse(const std::string& feature);

  Match3Level& level;
  const std::vector<std::string> colours;
  const Json& source;
  std::map<char, Cell> letters;
  std::map<Place, Feature> bodies;
  std::set<std::string> used;  // features that are on the board or may come
};

}  // namespace lumora::puzzle
