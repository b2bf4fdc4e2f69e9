#pragma once
#include <functional>

#include "base/version.h"
#include "sdk/content/experiments/qv_experiments.h"
#include "sdk/content/experiments/runtime_experiment_instance.h"

namespace lumora {

class FormulaCalculator;
class IndependentClock;

// Decides whether the player takes part in an experiment, and in which variant and segment.
struct ExperimentParticipationEvaluator {
  const IndependentClock& clock;
  DottedVersion applicationVersion;
  const FormulaCalculator& formulaCalculator;
  QVExperiments::AvailabilityCheck customCheck;  // may be empty

  // Writes into the experiment's record. True when this call has decided; otherwise an open one is NotAvailable. The
  // game events may be null for an experiment that targets none.
  bool CalculateParticipation(const SharedExperiment& instance, const LoadedExperiments& experiments,
                              const IGameEventsProvider* gameEvents, const Guid& userId) const;

 private:
  bool Decide(const SharedExperiment& instance, const LoadedExperiments& experiments, const Guid& userId) const;
  bool IsOpen(const backend::pelagon2::analytics::ExperimentGeneral& general) const;
  bool PassesCustomCheck(const SharedExperiment& instance) const;
};

// From 0 to 1. For a deterministic experiment and a known player it is the same on every device and in every version.
float DrawForExperiment(const backend::pelagon2::analytics::Experiment& experiment, const Guid& userId);
// None for a draw that is not exposed, or, with an error in the log, one that the variants leave over.
std::optional<uint16_t> VariantOfDraw(const backend::pelagon2::analytics::Experiment& experiment, float draw);

}  // namespace lumora
