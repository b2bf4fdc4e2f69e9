#include "puzzle/level/features_manager.h"

#include <stdexcept>

#include "puzzle/core/board/level.h"

namespace lumora::puzzle {

M3CFeature::M3CFeature(std::string name, std::vector<std::unique_ptr<Component>> components)
    : Name(std::move(name)), Components(std::move(components)), Sample(0) {
  auto& sample = const_cast<Match3Chip&>(Sample);
  for (const auto& component : Components)
    if (component->Class().isOfChip) sample.AddComponent(component->Clone());
}

const FeaturesManager& FeaturesManager::Of(const Match3Level& level) {
  return level.Catalogue ? *level.Catalogue : Default();
}

void FeaturesManager::AddFeature(std::string name, std::vector<std::unique_ptr<Component>> components) {
  if (features.Contains(name)) throw std::invalid_argument("Feature with name " + name + " is already set");
  features[name] = std::make_shared<M3CFeature>(name, std::move(components));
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
