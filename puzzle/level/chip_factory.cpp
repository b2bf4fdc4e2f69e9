#include "puzzle/level/chip_factory.h"

#include <algorithm>

#include "puzzle/core/board/level.h"
#include "puzzle/core/turn/generator_component.h"

namespace lumora::puzzle {

ChipFactory::ChipFactory(Match3Level& level, Match3Random& random, ILoger& loger)
    : chipGenerationSteps(level.ChipGenerationSteps),
      context{level, random, &level.QuestTargets, FeaturesManager::Default(), *this, loger} {
  for (const Step& step : chipGenerationSteps) Resolve(*step);
}

size_t ChipFactory::ListHash::operator()(const FeatureList& list) const {
  size_t hash = list.size();
  for (const M3CFeature* feature : list) hash = hash * 1000003 ^ std::hash<const void*>()(feature);
  return hash;
}

// Common steps take their pieces from the group step of their spawn group, if there is one.
void ChipFactory::Resolve(ChipGenerationStep& step) {
  if (auto* common = dynamic_cast<CommonRandomProbabilityStep*>(&step)) {
    common->linked = GroupStep(common->SpawnGroupIndex);
    return;  // a group step is resolved as what it is, a step of the level
  }
  for (ChipGenerationStep* inner : step.GetInnerSteps())
    if (inner) Resolve(*inner);
}

ProbabilityStepWithConditions* ChipFactory::GroupStep(int spawnGroup) const {
  for (const Step& step : chipGenerationSteps) {
    auto* group = dynamic_cast<ProbabilityStepWithConditions*>(step.get());
    if (group && group->SpawnGroupIndex == spawnGroup) return group;
  }
  return nullptr;
}

const ChipFactory::Model& ChipFactory::ModelOf(const FeatureList& features) {
  const auto [found, isNew] = models.try_emplace(features);
  Model& model = found->second;
  if (!isNew) return model;
  model.features = features;
  std::vector<const Component*> ofChip;
  for (const M3CFeature* feature : features)
    for (const auto& component : feature->Components) {
      const bool isChips = dynamic_cast<const ChipComponent*>(component.get());
      (isChips ? ofChip : model.ofSlot).push_back(component.get());
    }
  model.chip = Blueprint(ofChip);
  return model;
}

void ChipFactory::Build(const Model& model, Match3Slot& slot) {
  auto* chip = new Match3Chip(chipID++);
  model.chip.Build(*chip);
  slot.SetChip(chip);
  for (const Component* component : model.ofSlot) slot.AddComponent(component->Clone());
}

Match3Chip* ChipFactory::AddNextChipToSlot(Match3Slot& slot) {
  if (chipGenerationSteps.empty()) return nullptr;
  if (!prepared.empty()) {
    const Model& model = *prepared.back();
    prepared.pop_back();
    Build(model, slot);
    return slot.Chip();
  }
  scratch.clear();
  for (const Step& step : chipGenerationSteps)
    if (step->GetResult(context, scratch)) break;
  Build(ModelOf(scratch), slot);
  return slot.Chip();
}

void ChipFactory::SetComponentsToSlot(Match3Slot& slot, ChipGenerationStep& step) {
  slot.RemoveAllComponents();
  Resolve(step);
  scratch.clear();
  if (!step.GetResult(context, scratch)) return;

  int32_t spawnGroup = 0;
  if (std::ranges::any_of(scratch, [](const M3CFeature* feature) { return feature->Name == "Generator"; })) {
    for (ChipGenerationStep* inner : step.GetInnerSteps())
      if (auto* group = dynamic_cast<ProbabilityStepWithConditions*>(inner)) spawnGroup = group->SpawnGroupIndex;
  }
  Match3Chip* chip = nullptr;
  for (const M3CFeature* feature : scratch)
    for (const auto& component : feature->Components) {
      std::unique_ptr<Component> part = component->Clone();
      if (auto* generator = dynamic_cast<GeneratorComponent*>(part.get())) generator->SpawnGroupIndex = spawnGroup;
      if (!dynamic_cast<ChipComponent*>(part.get())) {
        slot.AddComponent(std::move(part));
        continue;
      }
      if (!chip) slot.SetChip(chip = new Match3Chip(chipID++));
      chip->AddComponent(std::move(part));
    }
}

void ChipFactory::PregenerateAndShuffleChips(const std::vector<std::pair<int, int>>& countsBySpawnGroup) {
  ++currentMoveNumber;
  for (const auto& [spawnGroup, count] : countsBySpawnGroup) {
    ProbabilityStepWithConditions* step = GroupStep(spawnGroup);
    if (!step) continue;
    const int first = int(prepared.size());
    step->StartGame = false;
    for (int i = 0; i < count; ++i) {
      scratch.clear();
      if (!step->GetResult(context, scratch)) continue;
      if (!scratch.empty() && settingCountPiecesPerMove.Contains(scratch[0]->Name))
        ++currentMoveCountPiecesPerMove[scratch[0]->Name];
      prepared.push_back(&ModelOf(scratch));
    }
    RandomizeOrderByRange(std::span(prepared), context.random, first, int(prepared.size()) - 1);
    for (auto& [name, amount] : currentMoveCountPiecesPerMove) amount = 0;
  }
  std::ranges::reverse(prepared);
}

int ChipFactory::CountPrepared(const ComponentFinderPredicate& predicate, int enough) const {
  int count = 0;
  for (const Model* model : prepared) {
    if (count >= enough) break;
    count += predicate.CheckChipTemplate(model->features);
  }
  return count;
}

int32_t ChipFactory::TotalAmount(const std::string& name) const {
  const int32_t* amount = totalAmount.Find(name);
  return amount ? *amount : 0;
}

// What the entry's step gives if it is asked now: a random step draws for it.
std::string ChipFactory::NameOf(GenerationContext& asked, StepInfo& entry) {
  FeatureList features = std::move(scratchOfNames);  // the step may ask for names in turn
  features.clear();
  entry.StepWithConditions.Step->GetResult(asked, features);
  std::string name = features.empty() ? "" : features[0]->Name;
  scratchOfNames = std::move(features);
  return name;
}

// The limits of the first group that has any hold for all groups.
void ChipFactory::ReadLimits(GenerationContext& asked, std::vector<StepInfo>& all, Amounts& limits,
                             int32_t ProbabilityStepWithConditions::StepWithConditions::*limit) {
  if (!limits.Empty()) return;
  for (StepInfo& entry : all)
    if (entry.StepWithConditions.*limit >= 1) limits[NameOf(asked, entry)] = entry.StepWithConditions.*limit;
}

void ChipFactory::FilterPiecesPerMove(GenerationContext& asked, std::vector<StepInfo*>& entries,
                                      std::vector<StepInfo>& all) {
  ReadLimits(asked, all, settingCountPiecesPerMove, &ProbabilityStepWithConditions::StepWithConditions::MaxPerMove);
  std::erase_if(entries, [&](StepInfo* entry) {
    const std::string name = NameOf(asked, *entry);
    const int32_t* most = settingCountPiecesPerMove.Find(name);
    return most && currentMoveCountPiecesPerMove[name] + 1 > *most;
  });
}

void ChipFactory::FilterPiecesPerInterval(GenerationContext& asked, std::vector<StepInfo*>& entries,
                                          std::vector<StepInfo>& all) {
  ReadLimits(asked, all, spawnInterval, &ProbabilityStepWithConditions::StepWithConditions::SpawnInterval);
  std::erase_if(entries, [&](StepInfo* entry) {
    const int32_t* interval = spawnInterval.Find(NameOf(asked, *entry));
    return interval && currentMoveNumber % *interval != 0;
  });
}

}  // namespace lumora::puzzle
