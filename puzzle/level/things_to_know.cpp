#include "puzzle/level/things_to_know.h"

#include "base/type_name.h"
#include "puzzle/level/generation.h"

namespace lumora::puzzle {
namespace {

class Things {
 public:
  void AddLevel(const Match3Level& level) {
    catalogue = &FeaturesManager::Of(level);
    for (const auto& goal : level.QuestTargets) names.emplace(ShortName(goal->FullName()));
    for (const Step& step : level.ChipGenerationSteps) AddStep(step.get());
    for (const Step& step : level.SlotsGenerationSteps) AddStep(step.get());
    for (const auto& slot : level.Slots) {
      if (slot) AddMakeup(*slot);
      if (slot && slot->Chip()) AddMakeup(*slot->Chip());
    }
  }
  std::set<std::string> names;

 private:
  void AddMakeup(const Container& container) {
    for (const ComponentClass* type : container.GetMakeup().Classes()) names.emplace(ShortName(type->fullName));
  }
  void AddFeature(const Feature& feature) {
    if (!feature || !NoteNew(feature.get())) return;
    for (const auto& component : feature->Components) names.emplace(ShortName(component->Class().fullName));
  }
  void AddStep(ChipGenerationStep* step) {
    if (!step || !NoteNew(step)) return;
    if (const auto* given = dynamic_cast<const SimpleStep*>(step))
      for (const Feature& feature : given->Features) AddFeature(feature);
    if (const auto* drawn = dynamic_cast<const CommonRandomProbabilityStep*>(step))
      for (const std::string& name : drawn->allChipFeatures) AddFeature(catalogue->Find(name));
    for (ChipGenerationStep* inner : step->GetInnerSteps()) AddStep(inner);
  }

  // False for what is noted already: most cells begin alike.
  bool NoteNew(const void* part) { return seen.insert(part).second; }

  const FeaturesManager* catalogue = nullptr;
  std::set<const void*> seen;
};

}  // namespace

std::set<std::string> ThingsToKnow(const Match3Level& level) {
  Things things;
  things.AddLevel(level);
  return std::move(things.names);
}

}  // namespace lumora::puzzle
