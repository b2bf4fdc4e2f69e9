#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/ordered_map.h"
#include "puzzle/core/board/board.h"

namespace lumora::puzzle {

// A named set of components from which pieces and cells are made: "ChipRed" is everything a red piece needs,
// "Generator" the component of a cell that drops new pieces. Never changes once made, and is shared by all levels and
// threads.
struct M3CFeature {
  M3CFeature(std::string name, std::vector<std::unique_ptr<Component>> components);

  const std::string Name;
  const std::vector<std::unique_ptr<Component>> Components;  // of pieces and of cells, mixed
  const Match3Chip Sample;                                   // a piece that is made of this feature alone
  const Match3Chip SampleWithCell;                           // the same, with what lies on its cell
};
using Feature = std::shared_ptr<const M3CFeature>;

// All features that levels and generation steps may name.
class FeaturesManager {
 public:
  // The catalogue that the game comes with: the default features, then all others that the pieces define.
  static const FeaturesManager& Default();
  static const FeaturesManager& Of(const Match3Level& level);

  // Throws std::invalid_argument when there is a feature of this name.
  void AddFeature(std::string name, std::vector<std::unique_ptr<Component>> components);
  void AddDefaultFeatures();
  void AddMagicMirrorFeature(ChipMatching initialTarget);  // "MagicMirror_s1_o1_itRed"; unused in this game
  void ClearFeatures() { features.Clear(); }               // unused in this game

  Feature Find(std::string_view name) const;           // null when there is none
  const M3CFeature& Get(std::string_view name) const;  // throws std::out_of_range
  const OrderedMap<std::string, Feature>& AllFeatures() const { return features; }

 private:
  OrderedMap<std::string, Feature> features;
};

}  // namespace lumora::puzzle
