#include <algorithm>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/level.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/features/harvest/drop_piece.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/level/generation.h"
#include "puzzle/level/type_names.h"

namespace lumora::puzzle {

bool AndCondition::Check(GenerationContext& context) {
  return std::ranges::all_of(List, [&](const auto& condition) { return condition->Check(context); });
}
bool OrCondition::Check(GenerationContext& context) {
  return std::ranges::any_of(List, [&](const auto& condition) { return condition->Check(context); });
}

Condition And(Condition a, Condition b) {
  return std::make_shared<AndCondition>(std::vector{std::move(a), std::move(b)});
}
Condition Or(Condition a, Condition b) {
  return std::make_shared<OrCondition>(std::vector{std::move(a), std::move(b)});
}
Condition Not(Condition a) { return std::make_shared<NotCondition>(std::move(a)); }

bool IsTargetCondition::Check(GenerationContext& context) {
  if (!context.goals) {
    context.loger.LogError("questManager  field is not initialized through ioc resolver");
    return false;
  }
  return std::ranges::any_of(*context.goals,
                             [&](const auto& goal) { return goal->IsCollectable(&featureToCheck->SampleWithCell); });
}

namespace {
bool Has(const Container* container, const ComponentClass& wanted) {
  return container && std::ranges::any_of(container->Components(),
                                          [&](const Component* component) { return wanted.includes(*component); });
}
// Of the components that a prepared piece will get.
template <class Fits>
bool AnyOf(const FeatureList& chip, Fits fits) {
  return std::ranges::any_of(chip, [&](const M3CFeature* feature) {
    return std::ranges::any_of(feature->Components, [&](const auto& component) { return fits(*component); });
  });
}
}  // namespace

// Holes count nothing, and a cell without a piece only what lies on the cell itself.
bool CheckGameBoardAmount::Check(GenerationContext& context) {
  int32_t count = 0;
  for (const auto& slot : context.level.Slots) {
    count += slot && std::ranges::all_of(feature->Components, [&](const auto& component) {
               return Has(slot->Chip(), component->Class()) || Has(slot.get(), component->Class());
             });
  }
  switch (condition) {
    case Comparison::more:
      return count > value;
    case Comparison::less:
      return count < value;
    case Comparison::equals:
      return count == value;
    case Comparison::moreOrEuqals:
      return count >= value;
    case Comparison::lessOrEquals:
      return count <= value;
  }
  return false;
}

bool SingleProbability::Check(GenerationContext& context) {
  return context.random.NextFloat(0, maxProbability) < probability;
}

namespace {
bool IsColour(const Component& component, ChipMatching colour) {
  const auto* piece = dynamic_cast<const ColorPieceMatchingComponent*>(&component);
  return piece && piece->MatchingType == colour;
}
}  // namespace

bool HasPieceOfColor::Check(GenerationContext&) {
  return std::ranges::any_of(featureToCheck->Components,
                             [&](const auto& component) { return IsColour(*component, colour); });
}
std::string HasPieceOfColor::FullName() const {
  return GenericName("Features.HasPieceOfColor", {TypedName(ColourName(colour))});
}

bool DoesTargetOfTypeExistCondition::Check(GenerationContext& context) {
  if (!context.goals) {
    context.loger.LogError("Variable 'questManager' is not initialed by IOC");
    return false;
  }
  return std::ranges::any_of(*context.goals, [&](const auto& goal) { return target.includes(*goal); });
}
std::string DoesTargetOfTypeExistCondition::FullName() const {
  return GenericName("Features.DoesTargetOfTypeExistCondition", {TypedName(target.fullName)});
}

// ---- predicates ----

bool DropPieceFinderPredicate::CheckSlot(const Match3Slot* slot) const {
  const auto* piece = OnPiece<DropPieceComponent>(slot);
  return piece && int32_t(piece->Type) == targetType;
}
bool DropPieceFinderPredicate::CheckChipTemplate(const FeatureList& chip) const {
  return AnyOf(chip, [&](const Component& component) {
    const auto* piece = dynamic_cast<const DropPieceComponent*>(&component);
    return piece && int32_t(piece->Type) == targetType;
  });
}

bool ColorComponentFinderPredicate::CheckSlot(const Match3Slot* slot) const {
  const auto* piece = OnPiece<ColorPieceMatchingComponent>(slot);
  return piece && piece->MatchingType == colour;
}
bool ColorComponentFinderPredicate::CheckChipTemplate(const FeatureList& chip) const {
  return AnyOf(chip, [&](const Component& component) { return IsColour(component, colour); });
}
std::string ColorComponentFinderPredicate::FullName() const {
  return GenericName("Features.ProbabilityStepWithConditions+ColorComponentFinderPredicate",
                     {TypedName(ColourName(colour))});
}

bool ComponentClassFinderPredicate::CheckSlot(const Match3Slot* slot) const {
  return slot && Has(onSlot ? static_cast<const Container*>(slot) : slot->Chip(), wanted);
}
bool ComponentClassFinderPredicate::CheckChipTemplate(const FeatureList& chip) const {
  return AnyOf(chip, [&](const Component& component) { return wanted.includes(component); });
}
std::string ComponentClassFinderPredicate::FullName() const {
  return GenericName(onSlot ? "Features.ProbabilityStepWithConditions+SlotComponentFinderPredicate"
                            : "Features.ProbabilityStepWithConditions+ChipComponentFinderPredicate",
                     {TypedName(wanted.fullName)});
}

}  // namespace lumora::puzzle
