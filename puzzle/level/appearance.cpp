#include "puzzle/level/appearance.h"

#include "puzzle/features/harvest/bean_plot.h"

namespace lumora::puzzle {
namespace {

Step Simple(std::initializer_list<std::string_view> names, Condition condition = nullptr) {
  const FeaturesManager& catalogue = FeaturesManager::Default();
  std::vector<Feature> features;
  for (std::string_view name : names) {
    catalogue.Get(name);  // throws
    features.push_back(catalogue.Find(name));
  }
  return std::make_shared<SimpleStep>(std::move(features), std::move(condition));
}

Step ColourStep(ChipMatching colour) {
  const std::string name = std::string("Chip").append(ToString(colour));
  const Feature piece = FeaturesManager::Default().Find(name);
  auto step = std::make_shared<CompositeStepOr>();
  step->InnerSteps = {Simple({name}), Simple({"EnchancedChipOff", "CollectableFlagComponent", "Score"},
                                             std::make_shared<IsTargetCondition>(piece))};
  if (colour == ChipMatching::Green) {
    // Green pieces grow sprouts, which count without being collected themselves.
    const Condition growsSprouts = std::make_shared<AndCondition>(std::vector<Condition>{
        std::make_shared<HasPieceOfColor>(ChipMatching::Green, piece),
        std::make_shared<DoesTargetOfTypeExistCondition>(QuestTargetClass::Of<SproutCollectedTarget>()),
        std::make_shared<IsNotTargetCondition>(piece)});
    step->InnerSteps.push_back(Simple({"EnchancedChipOff", "ScoreVisualOff"}, growsSprouts));
  }
  return step;
}

}  // namespace

std::shared_ptr<ProbabilityStep> DefaultChipGenerationStep() {
  using enum ChipMatching;
  auto step = std::make_shared<ProbabilityStep>();
  for (ChipMatching colour : {Blue, Green, Orange, Purple, White, Yellow, Red})
    step->StepsWithProbability.push_back({ColourStep(colour)});
  return step;
}

}  // namespace lumora::puzzle
