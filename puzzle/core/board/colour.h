#pragma once

#include "puzzle/core/board/board.h"

namespace lumora::puzzle {

// The colour or kind of a piece.
class ColorPieceMatchingComponent final : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.ChipMatching.ColorPieceMatchingComponent");
    is.Key<&ColorPieceMatchingComponent::MatchingType>("MatchingType");
  }
  explicit ColorPieceMatchingComponent(ChipMatching type = ChipMatching::None) : MatchingType(type) {}

  ChipMatching MatchingType;
  bool CanMatch(const ColorPieceMatchingComponent& other) const {
    return MatchingType == other.MatchingType && !IsComponentLocked() && !other.IsComponentLocked();
  }
  std::string ToString() const override { return std::string(puzzle::ToString(MatchingType)); }
};

// Marks a piece that may belong to several matches at once in swap-and-match levels.
class MultimatchingChipComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.ChipMatching.MultimatchingChipComponent"); }
};

}  // namespace lumora::puzzle
