#pragma once

#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "puzzle/core/board/chip_factory.h"
#include "puzzle/level/generation.h"

namespace lumora::puzzle {

// Makes the pieces of one game by the steps of its level.
//
//   core.Services().Add<IChipFactory>().To<ChipFactory>();
class ChipFactory : public IChipFactory {
 public:
  ChipFactory(Match3Level& level, Match3Random& random, ILoger& loger);

  bool HasRulesForNewPieces() const override { return !chipGenerationSteps.empty(); }
  Match3Chip* AddNextChipToSlot(Match3Slot& slot, int spawnGroup) override;
  void SetComponentsToSlot(Match3Slot& slot, ChipGenerationStep& step) override;
  bool HasSpawnGroups() const override { return !groupSteps.empty(); }
  void PregenerateAndShuffleChips(const std::vector<std::pair<int, int>>& countsBySpawnGroup) override;

  // ---- for the steps ----
  using StepInfo = ProbabilityStepWithConditions::StepInfo;
  ProbabilityStepWithConditions* GroupStep(int spawnGroup) const;  // null when the level has none
  // Where common steps of the same pieces, as most cells have them, keep their one choice; empty at first.
  std::shared_ptr<ProbabilityStep>& ChoiceAmong(const std::vector<std::string>& pieces, bool inBubbles);
  // Drop the entries whose piece was prepared often enough in this refill, or is not due in it.
  void FilterPiecesPerMove(GenerationContext& context, std::vector<StepInfo*>& entries, std::vector<StepInfo>& all);
  void FilterPiecesPerInterval(GenerationContext& context, std::vector<StepInfo*>& entries, std::vector<StepInfo>& all);
  int CountPrepared(const ComponentFinderPredicate& predicate, int enough) const;
  int32_t TotalAmount(const std::string& name) const;  // pieces of that name chosen in the whole level
  void CountChosen(const std::string& name) { ++totalAmount[name]; }

 private:
  // What pieces of one list of features are made of, worked out once.
  struct Model {
    FeatureList features;
    Blueprint chip, slot;
  };
  struct Choice {
    std::vector<std::string> pieces;
    bool inBubbles;
    std::shared_ptr<ProbabilityStep> step;
  };
  struct ListHash {
    size_t operator()(const FeatureList& list) const;
  };
  using Amounts = OrderedMap<std::string, int32_t>;

  const Model& ModelOf(const FeatureList& features);
  std::string NameOf(GenerationContext& context, StepInfo& entry);
  void ReadLimits(GenerationContext& context, std::vector<StepInfo>& all, Amounts& limits,
                  int32_t ProbabilityStepWithConditions::StepWithConditions::*limit);
  Match3Chip* NewChip(const Model& model);
  const Model& NextModel(int spawnGroup);

  std::vector<std::shared_ptr<ChipGenerationStep>>& chipGenerationSteps;
  std::vector<ProbabilityStepWithConditions*> groupSteps;  // those among them
  std::vector<Choice> choices;
  GenerationContext context;
  std::unordered_map<FeatureList, Model, ListHash> models;
  const Model* recentModels[64] = {};  // a short cut to them, by the top six bits of the hash
  struct Prepared {
    const Model* model;
    int spawnGroup;
  };
  std::vector<Prepared> prepared;  // for the refill under way; the last is the next
  int32_t chipID = 1000;
  Amounts settingCountPiecesPerMove, currentMoveCountPiecesPerMove, spawnInterval, totalAmount;
  int32_t currentMoveNumber = 0;  // counts refills
  FeatureList scratch, scratchOfNames;
};

}  // namespace lumora::puzzle
