/*
 * Settles whether a player enters an experiment and writes the answer into the experiment's
 * record. CalculateParticipation leaves decided records alone and looks at the targeted game
 * event. Decide then runs the conditions in order: dates and version, exclusions, whitelist,
 * target segment, player segment, the game's own check, and last the draw. A failed condition
 * leaves the experiment open for a later call, while the draw is final either way.
 * DrawForExperiment and VariantOfDraw hold the arithmetic and do not touch the record.
 */
#include "sdk/content/experiments/experiment_participation_evaluator.h"

#include <algorithm>

#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/time/independent_clock.h"
#include "sdk/core/util/random_utils.h"

namespace lumora {
namespace {

// An exclusion that names an experiment which is not loaded holds, too: the player may yet enter that one.
bool IsExcluded(const RuntimeExperimentInstance& instance, const LoadedExperiments& experiments) {
  // Exclusion works in both directions: an experiment the player is in can shut this one out, even
  // if this one does not list it.
  for (const auto& [id, other] : experiments)
    if (other->SerializedData->TakesPart() &&
        std::ranges::count(other->Experiment.General.Exclusion, instance.Experiment.Id))
      return true;
  return std::ranges::any_of(instance.Experiment.General.Exclusion, [&](int64_t id) {
    return !experiments.contains(id) || experiments.at(id)->SerializedData->TakesPart();
  });
}

// The first fitting list wins. One that names a variant or segment the experiment lacks is passed
// over, so a later one may still fit. The pointer leads into the instance.
const backend::pelagon2::analytics::ExperimentWhitelist* WhitelistOf(const RuntimeExperimentInstance& instance,
                                                                     const Guid& userId) {
  for (const auto& list : instance.Experiment.Whitelists)
    if (std::ranges::count(list.Users, userId) && instance.HasVariant(list.Variant) &&
        (list.Segment.empty() || instance.HasSegment(list.Segment)))
      return &list;
  return nullptr;
}

}  // namespace

// The result tells whether this call settled the matter, not whether the player takes part: it is
// true for NotParticipate as well, and false for a record that was decided before.
bool ExperimentParticipationEvaluator::CalculateParticipation(const SharedExperiment& instance,
                                                              const LoadedExperiments& experiments,
                                                              const IGameEventsProvider* gameEvents,
                                                              const Guid& userId) const {
  ParticipationEnum& participation = instance->SerializedData->Participation;
  if (IsDecided(participation)) return false;

  const auto eventId = TargetedGameEvent(instance->Experiment);
  // Empty in three cases: no event is targeted, there is no provider, or the provider does not
  // know the id. Only the first lets the experiment go on to Decide.
  const auto event = eventId && gameEvents ? gameEvents->TryGetEventById(*eventId) : std::nullopt;
  if (event && IsDecided(event->Participation)) {  // a running event does not change under the player's hands
    participation = ParticipationEnum::NotParticipate;
    return true;
  }
  if ((event || !eventId) && Decide(instance, experiments, userId)) return true;
  // Decide writes nothing before it returns false, so this is the only change to a record that
  // stays open.
  participation = ParticipationEnum::NotAvailable;
  return false;
}

bool ExperimentParticipationEvaluator::Decide(const SharedExperiment& instance, const LoadedExperiments& experiments,
                                              const Guid& userId) const {
  const auto& general = instance->Experiment.General;
  if (!IsOpen(general) || IsExcluded(*instance, experiments)) return false;
  // Comes after dates, version and exclusions, which bind listed players, too, but before the
  // segments, the custom check and the draw, which they skip.
  if (const auto* list = WhitelistOf(*instance, userId)) {
    instance->Enter(list->Variant, list->Segment ? std::optional<std::string>(list->Segment) : std::nullopt,
                    clock.ReliableLocalTime());
    return true;
  }
  if (!formulaCalculator.IsTrue(general.TargetSegment)) return false;

  std::optional<std::string> segmentId;
  // The first segment whose formula holds is taken, so their order matters. Without segments the
  // player enters with none; with segments of which none fits, the experiment stays open.
  if (!general.Segments.empty()) {
    const auto segment =
        std::ranges::find_if(general.Segments, [&](const auto& one) { return formulaCalculator.IsTrue(one.Segment); });
    if (segment == general.Segments.end()) return false;
    segmentId = segment->Id;
  }
  // Asked last, so the game's code runs only for experiments that meet the other conditions.
  if (!PassesCustomCheck(instance)) return false;

  if (const auto variant = VariantOfDraw(instance->Experiment, DrawForExperiment(instance->Experiment, userId))) {
    instance->Enter(*variant, segmentId, clock.ReliableLocalTime());
  } else {
    // Recorded as final. If it stayed open, each later call could draw anew, and more players
    // would get in than the exposure allows.
    instance->SerializedData->Participation = ParticipationEnum::NotParticipate;
  }
  return true;
}

// Both ends of the period are included. A minimum version that cannot be parsed keeps the
// experiment closed.
bool ExperimentParticipationEvaluator::IsOpen(const backend::pelagon2::analytics::ExperimentGeneral& general) const {
  const DateTime now = clock.ReliableUtcTime();
  const auto least = TryParseVersion(general.MinVersion);
  return general.StartsAt.ToUtc() <= now && now <= general.EndsAt.ToUtc() && least && *least <= applicationVersion;
}

// No check counts as passed. One that throws counts as failed and is logged, so the experiment
// stays open for another try.
bool ExperimentParticipationEvaluator::PassesCustomCheck(const SharedExperiment& instance) const {
  try {
    return !customCheck || customCheck(QVExperiment(instance));
  } catch (const std::exception& error) {
    QVDebug::Bundles.LogError(
        "ExperimentParticipationEvaluator:: ExperimentsAvailabilityCustomChecking for experiment \"{0}\" ({1}) has an "
        "error! Message: \"{2}\"",
        {instance->Experiment.General.Name, std::to_string(instance->Experiment.Id), error.what()});
    return false;
  }
}

// The seed joins the texts of player and experiment, so one player gets separate draws for
// separate experiments. A change to this text would change the draws. The empty Guid stands for an
// unknown player and draws at random.
float DrawForExperiment(const backend::pelagon2::analytics::Experiment& experiment, const Guid& userId) {
  if (!experiment.General.Deterministic || userId == Guid()) return RandomUtils::Float();
  return RandomUtils::FloatWithSeed(SeedTextHash(userId.Text() + std::to_string(experiment.Id)));
}

// Dividing by the exposure stretches the exposed draws over 0 to 1. With exposure 0.5 and two
// variants of 0.5 each, a draw of 0.4 becomes 0.8; the first variant takes off 0.5, and the
// remaining 0.3 falls to the second. A draw of 0.5 is not exposed.
std::optional<uint16_t> VariantOfDraw(const backend::pelagon2::analytics::Experiment& experiment, float draw) {
  const float exposure = experiment.General.Exposure;
  if (draw >= exposure || exposure <= 0) return std::nullopt;
  float rest = draw / exposure;
  for (const auto& variant : experiment.Variants) {
    // An inactive variant's share is not spread over the others. If the first of those two were
    // inactive, 0.8 would exceed the second's 0.5 and end in the error below.
    if (!variant.Active) continue;
    if (rest <= variant.Distribution) return variant.Id;
    rest -= variant.Distribution;
  }
  QVDebug::Bundles.LogError("ExperimentParticipationEvaluator:: Can't set variant for experiment \"{0}\" ({1}).",
                            {experiment.General.Name, std::to_string(experiment.Id)});
  return std::nullopt;
}

}  // namespace lumora
