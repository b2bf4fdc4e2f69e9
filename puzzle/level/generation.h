#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "puzzle/core/matching/chip_matching.h"
#include "puzzle/core/support/random.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/level/features_manager.h"

// The rules by which a level gets its pieces. A step answers with features, or with nothing; conditions decide whether
// a step may answer at this moment, and predicates recognise pieces that are to be counted.
namespace lumora::puzzle {

class ChipFactory;
class LevelFields;
struct QuestTargetClass;
struct Match3Level;

// What steps and conditions look at.
struct GenerationContext {
  const Match3Level& level;  // its cells are the board's, before there is a board and afterwards
  Match3Random& random;
  const std::vector<std::shared_ptr<QuestTargetBase>>* goals = nullptr;
  const FeaturesManager& catalogue;
  ChipFactory& factory;
  ILoger& loger;
};

using FeatureList = std::vector<const M3CFeature*>;

// Something that level documents hold as a typed object.
class DocumentObject {
 public:
  virtual ~DocumentObject() = default;
  virtual std::string FullName() const = 0;
  virtual void Describe(LevelFields& fields) = 0;
};

// ---- conditions ----

class AppearanceCondition : public DocumentObject {
 public:
  virtual bool Check(GenerationContext& context) = 0;
};
using Condition = std::shared_ptr<AppearanceCondition>;

class AndCondition : public AppearanceCondition {
 public:
  explicit AndCondition(std::vector<Condition> list = {}) : List(std::move(list)) {}
  std::vector<Condition> List;
  bool Check(GenerationContext& context) override;  // without conditions: true
  std::string FullName() const override { return "Features.AndCondition"; }
  void Describe(LevelFields& fields) override;
};

class OrCondition : public AppearanceCondition {
 public:
  explicit OrCondition(std::vector<Condition> list = {}) : List(std::move(list)) {}
  std::vector<Condition> List;
  bool Check(GenerationContext& context) override;  // without conditions: false
  std::string FullName() const override { return "Features.OrCondition"; }
  void Describe(LevelFields& fields) override;
};

class NotCondition : public AppearanceCondition {
 public:
  explicit NotCondition(Condition inner = nullptr) : inner(std::move(inner)) {}
  Condition inner;
  bool Check(GenerationContext& context) override { return !inner->Check(context); }
  std::string FullName() const override { return "Features.NotCondition"; }
  void Describe(LevelFields& fields) override;
};

Condition And(Condition a, Condition b);  // unused in this game
Condition Or(Condition a, Condition b);   // unused in this game
Condition Not(Condition a);               // unused in this game

// Whether a goal of the level collects pieces of this feature.
class IsTargetCondition : public AppearanceCondition {
 public:
  explicit IsTargetCondition(Feature feature = nullptr) : featureToCheck(std::move(feature)) {}
  Feature featureToCheck;
  bool Check(GenerationContext& context) override;
  std::string FullName() const override { return "Features.IsTargetCondition"; }
  void Describe(LevelFields& fields) override;
};
class IsNotTargetCondition : public IsTargetCondition {
 public:
  using IsTargetCondition::IsTargetCondition;
  bool Check(GenerationContext& context) override { return !IsTargetCondition::Check(context); }
  std::string FullName() const override { return "Features.IsNotTargetCondition"; }
};

// Compares how many cells hold all that the feature is made of.
class CheckGameBoardAmount : public AppearanceCondition {
 public:
  enum class Comparison { more, less, equals, moreOrEuqals, lessOrEquals };
  Comparison condition = Comparison::more;
  Feature feature;
  int32_t value = 0;
  bool Check(GenerationContext& context) override;
  std::string FullName() const override { return "Features.CheckGameBoardAmount"; }
  void Describe(LevelFields& fields) override;
};

// A chance that documents cannot set: it never passes.
class SingleProbability : public AppearanceCondition {
 public:
  float maxProbability = 100, probability = 0;
  bool Check(GenerationContext& context) override;
  std::string FullName() const override { return "Features.SingleProbability"; }
  void Describe(LevelFields&) override {}
};

// Whether the feature itself has this colour; the board does not matter.
class HasPieceOfColor : public AppearanceCondition {
 public:
  explicit HasPieceOfColor(ChipMatching colour, Feature feature = nullptr)
      : colour(colour), featureToCheck(std::move(feature)) {}
  const ChipMatching colour;
  Feature featureToCheck;
  bool Check(GenerationContext& context) override;
  std::string FullName() const override;
  void Describe(LevelFields& fields) override;
};

// Whether the level has a goal of this class or of one derived from it, reached or not.
class DoesTargetOfTypeExistCondition : public AppearanceCondition {
 public:
  explicit DoesTargetOfTypeExistCondition(const QuestTargetClass& target) : target(target) {}
  const QuestTargetClass& target;
  bool Check(GenerationContext& context) override;
  std::string FullName() const override;
  void Describe(LevelFields&) override {}
};

// ---- predicates ----

class ComponentFinderPredicate : public DocumentObject {
 public:
  virtual bool CheckSlot(const Match3Slot* slot) const = 0;           // null for a hole
  virtual bool CheckChipTemplate(const FeatureList& chip) const = 0;  // of a piece that is prepared, but not placed yet
  void Describe(LevelFields&) override {}
};

class DropPieceFinderPredicate : public ComponentFinderPredicate {
 public:
  int32_t targetType = 0;
  bool CheckSlot(const Match3Slot* slot) const override;
  bool CheckChipTemplate(const FeatureList& chip) const override;
  std::string FullName() const override { return "Features.ProbabilityStepWithConditions+DropPieceFinderPredicate"; }
  void Describe(LevelFields& fields) override;
};

class ColorComponentFinderPredicate : public ComponentFinderPredicate {
 public:
  explicit ColorComponentFinderPredicate(ChipMatching colour) : colour(colour) {}
  const ChipMatching colour;
  bool CheckSlot(const Match3Slot* slot) const override;
  bool CheckChipTemplate(const FeatureList& chip) const override;
  std::string FullName() const override;
};

// Looks for a component of a class or of one derived from it: on the piece, or on its cell.
class ComponentClassFinderPredicate : public ComponentFinderPredicate {
 public:
  ComponentClassFinderPredicate(const ComponentClass& wanted, bool onSlot) : wanted(wanted), onSlot(onSlot) {}
  const ComponentClass& wanted;
  const bool onSlot;
  bool CheckSlot(const Match3Slot* slot) const override;
  bool CheckChipTemplate(const FeatureList& chip) const override;
  std::string FullName() const override;
};

// ---- steps ----

class ChipGenerationStep : public DocumentObject {
 public:
  puzzle::Condition Condition;  // only simple steps ask it

  // Adds the features for one piece; false when there is nothing for it.
  virtual bool GetResult(GenerationContext& context, FeatureList& features) = 0;
  virtual std::vector<ChipGenerationStep*> GetInnerSteps() { return {}; }
  virtual void Resolve(const ChipFactory& factory);  // links it, and its inner steps, to the factory's group steps
  void Describe(LevelFields& fields) override;
};
using Step = std::shared_ptr<ChipGenerationStep>;

class SimpleStep : public ChipGenerationStep {
 public:
  explicit SimpleStep(std::vector<Feature> features = {}, puzzle::Condition condition = nullptr)
      : Features(std::move(features)) {
    Condition = std::move(condition);
  }
  std::vector<Feature> Features;
  bool GetResult(GenerationContext& context, FeatureList& features) override;
  std::string FullName() const override { return "Features.SimpleStep"; }
  void Describe(LevelFields& fields) override;
};

// One of several steps, drawn by weight.
class ProbabilityStep : public ChipGenerationStep {
 public:
  struct StepWithWeight {
    puzzle::Step Step;
    float Weight = 10;
  };
  std::vector<StepWithWeight> StepsWithProbability;
  bool GetResult(GenerationContext& context, FeatureList& features) override;
  std::vector<ChipGenerationStep*> GetInnerSteps() override;
  std::string FullName() const override { return "Features.ProbabilityStep"; }
  void Describe(LevelFields& fields) override;

 private:
  float maxSharedValue = -1;  // total of the weights, from the first draw on
};

class CompositeStep : public ChipGenerationStep {
 public:
  std::vector<Step> InnerSteps;
  std::vector<ChipGenerationStep*> GetInnerSteps() override;
  void Describe(LevelFields& fields) override;
};
// Everything that the inner steps give, if each gives something.
class CompositeStepAnd : public CompositeStep {
 public:
  bool GetResult(GenerationContext& context, FeatureList& features) override;
  std::string FullName() const override { return "Features.CompositeStepAnd"; }
};
// Everything that the inner steps give, if one gives something.
class CompositeStepOr : public CompositeStep {
 public:
  bool GetResult(GenerationContext& context, FeatureList& features) override;
  std::string FullName() const override { return "Features.CompositeStepOr"; }
};

// The piece of a spawn group, chosen among entries with weights, limits on the board, in a refill and in the level.
class ProbabilityStepWithConditions : public ChipGenerationStep {
 public:
  struct StepWithConditions {
    puzzle::Step Step;
    std::shared_ptr<ComponentFinderPredicate> FinderPredicate;  // recognises its pieces
    int32_t MaxPerMove = 0;                                     // below 1: no limit, as for the next two
    int32_t SpawnInterval = 0;                                  // in refills
    int32_t MaximumOnBoard = 0;                                 // 0: no limit
    int32_t MinimumOnBoard = 0;
    int32_t TotalSpawned = 0;
    int32_t Weight = 0;
  };
  struct StepInfo {
    puzzle::ProbabilityStepWithConditions::StepWithConditions StepWithConditions;
    std::string ChipName;  // of the first feature that it last gave
  };

  std::vector<StepInfo> StepInfos;
  int32_t SpawnGroupIndex = 0;
  OrderedMap<std::string, int32_t> TotalChipsAmount;  // as in the document; the factory counts for all groups together
  bool StartGame = true;                              // until the first refill

  bool GetResult(GenerationContext& context, FeatureList& features) override;
  std::vector<ChipGenerationStep*> GetInnerSteps() override;
  std::string FullName() const override { return "Features.ProbabilityStepWithConditions"; }
  void Describe(LevelFields& fields) override;

 private:
  bool Choose(GenerationContext& context, FeatureList& features);
  static int Count(GenerationContext& context, const ComponentFinderPredicate& predicate, int enough);
  bool isChoosing = false;
  std::vector<StepInfo*> candidates, kept;
};

// Any of the named pieces; with a group step of its spawn group in the level, what that gives instead.
class CommonRandomProbabilityStep : public ChipGenerationStep {
 public:
  std::vector<std::string> allChipFeatures;
  bool Bubble = false;
  int32_t SpawnGroupIndex = 0;
  bool GetResult(GenerationContext& context, FeatureList& features) override;
  std::vector<ChipGenerationStep*> GetInnerSteps() override;
  void Resolve(const ChipFactory& factory) override;
  std::string FullName() const override { return "Features.CommonRandomProbabilityStep"; }
  void Describe(LevelFields& fields) override;

 private:
  std::shared_ptr<ProbabilityStep> Initialize(GenerationContext& context) const;
  std::shared_ptr<ProbabilityStep> own;  // shared with the equal steps of its level
  ProbabilityStepWithConditions* linked = nullptr;
};

}  // namespace lumora::puzzle
