#include <algorithm>

#include "puzzle/core/board/level.h"
#include "puzzle/features/harvest/bean_plot.h"
#include "puzzle/level/chip_factory.h"
#include "puzzle/level/generation.h"

namespace lumora::puzzle {

void ChipGenerationStep::Resolve(const ChipFactory& factory) {
  for (ChipGenerationStep* inner : GetInnerSteps())
    if (inner) inner->Resolve(factory);
}

bool SimpleStep::GetResult(GenerationContext& context, FeatureList& features) {
  if (Condition && !Condition->Check(context)) return false;
  for (const Feature& feature : Features) features.push_back(feature.get());
  return true;
}

bool ProbabilityStep::GetResult(GenerationContext& context, FeatureList& features) {
  if (maxSharedValue == -1) {
    maxSharedValue = 0;
    for (const StepWithWeight& entry : StepsWithProbability) maxSharedValue += entry.Weight;
  }
  const float drawn = context.random.NextFloat(0, maxSharedValue);
  float sum = 0;
  for (const StepWithWeight& entry : StepsWithProbability) {
    sum += entry.Weight;
    if (drawn < sum) return entry.Step && entry.Step->GetResult(context, features);
  }
  return false;
}

std::vector<ChipGenerationStep*> ProbabilityStep::GetInnerSteps() {
  std::vector<ChipGenerationStep*> steps;
  for (const StepWithWeight& entry : StepsWithProbability) steps.push_back(entry.Step.get());
  return steps;
}

std::vector<ChipGenerationStep*> CompositeStep::GetInnerSteps() {
  std::vector<ChipGenerationStep*> steps;
  steps.reserve(InnerSteps.size());
  for (const Step& step : InnerSteps) steps.push_back(step.get());
  return steps;
}

bool CompositeStepAnd::GetResult(GenerationContext& context, FeatureList& features) {
  const size_t before = features.size();
  for (const Step& step : InnerSteps) {
    if (step->GetResult(context, features)) continue;
    features.resize(before);
    return false;
  }
  return true;
}

bool CompositeStepOr::GetResult(GenerationContext& context, FeatureList& features) {
  bool any = false;
  for (const Step& step : InnerSteps) any |= step->GetResult(context, features);
  return any;
}

// ---- group steps ----

std::vector<ChipGenerationStep*> ProbabilityStepWithConditions::GetInnerSteps() {
  std::vector<ChipGenerationStep*> steps;
  for (const StepInfo& info : StepInfos) steps.push_back(info.StepWithConditions.Step.get());
  return steps;
}

// Pieces that are prepared and pieces on the board, up to the number that is asked about.
int ProbabilityStepWithConditions::Count(GenerationContext& context, const ComponentFinderPredicate& predicate,
                                         int enough) {
  int count = context.factory.CountPrepared(predicate, enough);
  for (const auto& slot : context.level.Slots) {
    if (count >= enough) break;
    count += predicate.CheckSlot(slot.get());
  }
  return count;
}

// An entry may lead back here, through a common step of this spawn group: it gives nothing.
bool ProbabilityStepWithConditions::GetResult(GenerationContext& context, FeatureList& features) {
  if (isChoosing) return false;
  isChoosing = true;
  const bool found = Choose(context, features);
  isChoosing = false;
  return found;
}

bool ProbabilityStepWithConditions::Choose(GenerationContext& context, FeatureList& features) {
  ChipFactory& factory = context.factory;
  candidates.clear();
  for (StepInfo& info : StepInfos) {
    const int32_t most = info.StepWithConditions.TotalSpawned;
    if (most < 1 || factory.TotalAmount(info.ChipName) < most) candidates.push_back(&info);
  }
  if (!StartGame) {
    factory.FilterPiecesPerMove(context, candidates, StepInfos);
    factory.FilterPiecesPerInterval(context, candidates, StepInfos);
  }
  std::erase_if(candidates, [&](const StepInfo* info) {
    const StepWithConditions& entry = info->StepWithConditions;
    return entry.MaximumOnBoard != 0 && entry.FinderPredicate &&
           Count(context, *entry.FinderPredicate, entry.MaximumOnBoard) >= entry.MaximumOnBoard;
  });
  const auto scarce = std::ranges::find_if(candidates, [&](const StepInfo* info) {
    const StepWithConditions& entry = info->StepWithConditions;
    return entry.MinimumOnBoard != 0 && entry.FinderPredicate &&
           Count(context, *entry.FinderPredicate, entry.MinimumOnBoard) < entry.MinimumOnBoard;
  });
  if (scarce != candidates.end()) candidates = {*scarce};

  int64_t total = 0;
  for (const StepInfo* info : candidates) total += info->StepWithConditions.Weight;
  const float drawn = context.random.NextFloat(0, float(total));
  float sum = 0;
  for (StepInfo* info : candidates) {
    sum += float(info->StepWithConditions.Weight);
    if (drawn >= sum) continue;
    const size_t first = features.size();
    if (!info->StepWithConditions.Step->GetResult(context, features)) return false;
    if (features.size() > first) {
      info->ChipName = features[first]->Name;
      factory.CountChosen(info->ChipName);
    }
    return true;
  }
  return false;
}

// ---- common steps ----

std::vector<ChipGenerationStep*> CommonRandomProbabilityStep::GetInnerSteps() {
  return {linked ? static_cast<ChipGenerationStep*>(linked) : own.get()};
}

// The group step itself is resolved as what it is, a step of the level.
void CommonRandomProbabilityStep::Resolve(const ChipFactory& factory) { linked = factory.GroupStep(SpawnGroupIndex); }

bool CommonRandomProbabilityStep::GetResult(GenerationContext& context, FeatureList& features) {
  if (linked) return linked->GetResult(context, features);
  if (!own) {
    std::shared_ptr<ProbabilityStep>& shared = context.factory.ChoiceAmong(allChipFeatures, Bubble);
    if (!shared) shared = Initialize(context);
    own = shared;
  }
  return own->GetResult(context, features);
}

// A level's goals stay as they are, so what each piece needs for them is settled here, not at every draw.
std::shared_ptr<ProbabilityStep> CommonRandomProbabilityStep::Initialize(GenerationContext& context) const {
  auto choice = std::make_shared<ProbabilityStep>();
  for (const std::string& name : allChipFeatures) {
    const Feature feature = context.catalogue.Find(name);
    if (!feature) continue;
    auto piece = std::make_shared<SimpleStep>(std::vector{feature});
    const auto add = [&](std::initializer_list<std::string_view> names) {
      for (std::string_view other : names)
        if (Feature found = context.catalogue.Find(other)) piece->Features.push_back(std::move(found));
    };
    if (Bubble) add({"Bubble"});
    if (IsTargetCondition(feature).Check(context)) {
      add({"Score", "EnchancedChipOff", "CollectableFlagComponent"});
    } else if (name == "ChipGreen" &&
               DoesTargetOfTypeExistCondition(QuestTargetClass::Of<SproutCollectedTarget>()).Check(context)) {
      add({"EnchancedChipOff", "ScoreVisualOff"});
    }
    choice->StepsWithProbability.push_back({piece});
  }
  return choice;
}

}  // namespace lumora::puzzle
