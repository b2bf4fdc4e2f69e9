/*
 * Builds the one catalogue of special pieces and looks features up in it. The first call of All
 * runs the Define function of each piece, which registers component classes and appends features
 * and goals; later calls return the same constant object. Feature starts an entry, and the With
 * overloads fill it and return it for chaining.
 */
#include "puzzle/features/features.h"

#include <algorithm>

namespace lumora::puzzle {

// Declares a piece's function and calls it, so that this file needs none of their headers.
#define PIECE(Define)             \
  void Define(PieceDefinitions&); \
  Define(pieces)

const PieceDefinitions& PieceDefinitions::All() {
  // Built once, on the first call, and never changed afterwards, so pointers that Find returns
  // stay valid. The order of the lines below is the order of Features and Goals.
  static const PieceDefinitions all = [] {
    PieceDefinitions pieces;
    PIECE(DefinePlainPieces);
    PIECE(DefineBonuses);
    PIECE(DefineBoosters);
    PIECE(DefineTriggers);
    PIECE(DefineBarrel);
    PIECE(DefineBeanPlot);
    PIECE(DefineBubble);
    PIECE(DefineBuriedCrystal);
    PIECE(DefineBush);
    PIECE(DefineCrystalBall);
    PIECE(DefineDragon);
    PIECE(DefineDropPiece);
    PIECE(DefineEnchantLines);
    PIECE(DefineEnchantment);
    PIECE(DefineFlowerBed);
    PIECE(DefineJars);
    PIECE(DefineMagicCarpet);
    PIECE(DefineMagicMirror);
    PIECE(DefineMultiplier);
    PIECE(DefineNet);
    PIECE(DefinePieceGenerators);
    PIECE(DefineRadio);
    PIECE(DefineRunestone);
    PIECE(DefineStrengthObstacles);
    PIECE(DefineTicket);
    PIECE(DefineTorch);
    PIECE(DefineWishingWell);
    return pieces;
  }();
  return all;
}

#undef PIECE

const FeatureDefinition* PieceDefinitions::Find(std::string_view feature) const {
  // A linear search: of two features with one name, the earlier is found.
  const auto found = std::ranges::find(Features, feature, &FeatureDefinition::Name);
  return found == Features.end() ? nullptr : &*found;
}

FeatureDefinition& PieceDefinitions::Feature(std::string name) {
  return Features.emplace_back(FeatureDefinition{.Name = std::move(name)});
}

FeatureDefinition& FeatureDefinition::With(std::unique_ptr<Component> component) {
  Components.push_back(std::move(component));
  return *this;
}

FeatureDefinition& FeatureDefinition::With(ComponentList components) {
  // The list is held by value and its components are moved out, so the feature becomes their only
  // owner.
  for (auto& component : components) With(std::move(component));
  return *this;
}

}  // namespace lumora::puzzle
