#include "puzzle/level/features_manager.h"

#include <stdexcept>

#include "base/text.h"
#include "puzzle/core/board/level.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {
namespace {

// What every catalogue begins with. The list is closed: a new piece comes into the game's catalogue by itself.
constexpr const char* DefaultFeatureNames =
    "ChipBlue ChipGreen ChipOrange ChipPurple ChipRed ChipWhite ChipYellow ChipFruit MobileBlocker EnchancedChipOn "
    "EnchancedChipOff Chest Crate_1 Crate_2 Crate_3 Crate_4 Crate_5 GoldenOre_1 GoldenOre_2 GoldenOre_3 GoldenOre_4 "
    "GoldenOre_5 Net Generator GravityZudaDer ZudaDerSlot EnchanceAfterMatch Multiplayer_0000 Multiplayer_1000 "
    "Multiplayer_0100 Multiplayer_0010 Multiplayer_0001 Multiplayer_1100 Multiplayer_0110 Multiplayer_0011 "
    "Multiplayer_1001 Multiplayer_0101 Multiplayer_1010 Multiplayer_1110 Multiplayer_0111 Multiplayer_1011 "
    "Multiplayer_1101 Score ScoreVisualOff CollectableFlagComponent BubbleGenerator TicketGenerator Bubble Radio "
    "Rocket_Horizontal Rocket_Vertical Bomb DropPiece_1x1 DropPiece_2x1 DropPiece_2x2 DropPieceReceiver MovableChip "
    "Bulb_Green Bulb_Orange Bulb_White Bulb_Blue Bulb_Yellow Bulb_Red Bulb_Purple";

void AddDefined(FeaturesManager& catalogue, const FeatureDefinition& feature) {
  ComponentList components;
  for (const auto& component : feature.Components) components.push_back(component->Clone());
  catalogue.AddFeature(feature.Name, std::move(components));
}

}  // namespace

M3CFeature::M3CFeature(std::string name, std::vector<std::unique_ptr<Component>> components)
    : Name(std::move(name)), Components(std::move(components)), Sample(0), SampleWithCell(0) {
  for (const auto& component : Components) {
    const_cast<Match3Chip&>(SampleWithCell).AddComponent(component->Clone());
    if (component->Class().isOfChip) const_cast<Match3Chip&>(Sample).AddComponent(component->Clone());
  }
}

const FeaturesManager& FeaturesManager::Default() {
  static const FeaturesManager manager = [] {
    FeaturesManager made;
    made.AddDefaultFeatures();
    for (const FeatureDefinition& feature : PieceDefinitions::All().Features)
      if (!made.Find(feature.Name)) AddDefined(made, feature);
    return made;
  }();
  return manager;
}

const FeaturesManager& FeaturesManager::Of(const Match3Level& level) {
  return level.Catalogue ? *level.Catalogue : Default();
}

void FeaturesManager::AddFeature(std::string name, std::vector<std::unique_ptr<Component>> components) {
  if (features.Contains(name)) throw std::invalid_argument("Feature with name " + name + " is already set");
  features[name] = std::make_shared<M3CFeature>(name, std::move(components));
}

void FeaturesManager::AddDefaultFeatures() {
  for (const std::string& name : Split(DefaultFeatureNames, ' '))
    AddDefined(*this, *PieceDefinitions::All().Find(name));
}

void FeaturesManager::AddMagicMirrorFeature(ChipMatching initialTarget) {
  const std::string name = std::string("MagicMirror_s1_o1_it").append(ToString(initialTarget));
  const FeatureDefinition* mirror = PieceDefinitions::All().Find(name);
  if (!mirror) throw std::invalid_argument("There is no feature " + name);
  AddDefined(*this, *mirror);
}

Feature FeaturesManager::Find(std::string_view name) const {
  const Feature* found = features.Find(name);
  return found ? *found : nullptr;
}

const M3CFeature& FeaturesManager::Get(std::string_view name) const {
  if (const Feature* found = features.Find(name)) return **found;
  throw std::out_of_range("There is no feature " + std::string(name));
}

}  // namespace lumora::puzzle
