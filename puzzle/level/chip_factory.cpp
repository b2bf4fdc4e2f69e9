#include "puzzle/level/chip_factory.h"

#include <algorithm>
#include <limits>

#include "puzzle/core/board/level.h"
#include "puzzle/core/turn/generator_component.h"

namespace lumora::puzzle {

ChipFactory::ChipFactory(Match3Level& level, Match3Random& random, ILoger& loger)
    : chipGenerationSteps(level.ChipGenerationSteps),
      context{level, random, &level.QuestTargets, FeaturesManager::Of(level), *this, loger} {
  for (const Step& step : chipGenerationSteps)
    if (auto* group = dynamic_cast<ProbabilityStepWithConditions*>(step.get())) groupSteps.push_back(group);
  for (const Step& step : chipGenerationSteps) step->Resolve(*this);
}

size_t ChipFactory::ListHash::operator()(const FeatureList& list) const {
  size_t hash = list.size();
  for (const M3CFeature* feature : list) hash = (hash ^ std::hash<const void*>()(feature)) * 0x9E3779B97F4A7C15u;
  return hash;
}

ProbabilityStepWithConditions* ChipFactory::GroupStep(int spawnGroup) const {
  for (ProbabilityStepWithConditions* group : groupSteps)
    if (group->SpawnGroupIndex == spawnGroup) return group;
  return nullptr;
}

std::shared_ptr<ProbabilityStep>& ChipFactory::ChoiceAmong(const std::vector<std::string>& pieces, bool inBubbles) {
  for (Choice& choice : choices)
    if (choice.inBubbles == inBubbles && choice.pieces == pieces) return choice.step;
  return choices.emplace_back(Choice{pieces, inBubbles}).step;
}

const ChipFactory::Model& ChipFactory::ModelOf(const FeatureList& features) {
  const Model*& recent = recentModels[ListHash()(features) >> (std::numeric_limits<size_t>::digits - 6)];
  if (recent && recent->features == features) return *recent;
  const auto [found, isNew] = models.try_emplace(features);
  recent = &found->second;
  Model& model = found->second;
  if (!isNew) return model;
  model.features = features;
  std::vector<const Component*> ofChip, ofSlot;
  for (const M3CFeature* feature : features)
    for (const auto& component : feature->Components)
      (component->Class().isOfChip ? ofChip : ofSlot).push_back(component.get());
  model.chip = Blueprint(ofChip);
  model.slot = Blueprint(ofSlot);
  return model;
}

const ChipFactory::Model& ChipFactory::NextModel(int spawnGroup) {
  if (!prepared.empty()) {
    const auto own = std::ranges::find(prepared.rbegin(), prepared.rend(), spawnGroup, &Prepared::spawnGroup);
    const auto next = own == prepared.rend() ? prepared.end() - 1 : own.base() - 1;
    const Model& model = *next->model;
    prepared.erase(next);
    return model;
  }
  scratch.clear();
  for (const Step& step : chipGenerationSteps)
    if (step->GetResult(context, scratch)) break;
  return ModelOf(scratch);
}

Match3Chip* ChipFactory::NewChip(const Model& model) {
  auto* chip = new Match3Chip(chipID++);
  model.chip.Build(*chip);
  return chip;
}

Match3Chip* ChipFactory::AddNextChipToSlot(Match3Slot& slot, int spawnGroup) {
  if (!HasRulesForNewPieces()) return nullptr;
  const Model& model = NextModel(spawnGroup);
  slot.SetChip(NewChip(model));
  if (!model.slot.Empty()) model.slot.Build(slot);
  return slot.Chip();
}

void ChipFactory::SetComponentsToSlot(Match3Slot& slot, ChipGenerationStep& step) {
  slot.RemoveAllComponents();
  step.Resolve(*this);
  scratch.clear();
  if (!step.GetResult(context, scratch)) return;
  const Model& model = ModelOf(scratch);
  if (!model.chip.Empty()) slot.SetChip(NewChip(model));
  model.slot.Build(slot);

  auto* generator = slot.GetComponent<GeneratorComponent>();
  if (!generator) return;
  generator->SpawnGroupIndex = 0;
  if (std::ranges::none_of(scratch, [](const M3CFeature* feature) { return feature->Name == "Generator"; })) return;
  for (ChipGenerationStep* inner : step.GetInnerSteps())
    if (auto* group = dynamic_cast<ProbabilityStepWithConditions*>(inner))
      generator->SpawnGroupIndex = group->SpawnGroupIndex;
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
      prepared.push_back({&ModelOf(scratch), spawnGroup});
    }
    RandomizeOrderByRange(std::span(prepared), context.random, first, int(prepared.size()) - 1);
    for (auto& [name, amount] : currentMoveCountPiecesPerMove) amount = 0;
  }
  std::ranges::reverse(prepared);
}

int ChipFactory::CountPrepared(const ComponentFinderPredicate& predicate, int enough) const {
  int count = 0;
  for (const auto& [model, spawnGroup] : prepared) {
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
