#pragma once
#include <optional>

#include "sdk/flows/prediction/problem_states.h"

namespace lumora {

class IFlowsController;
class ITraitsGetter;

// Turns what the device knows into the values of the prediction service, and back. What is missing, has no value or is
// of another kind goes as its input's default; an input that has none then throws std::invalid_argument.
struct AuguryHelper {
  const ITraitsGetter& traits;
  IFlowsController& flows;

  // The default also stands in for a value that its input does not allow.
  augury::PredictInputs CollectInputs(const augury::AuguryInputs& inputs, const CollectedEvents& events) const;
  augury::LearningValues CollectLearningValues(const augury::AuguryCustomLearning& learning) const;

  // Nothing for an empty one.
  static std::optional<GenericVariable> ConvertToGenericVariable(const augury::PredictOutputTraitValue& predicted);
};

}  // namespace lumora
