// What each kind of node does while a FlowMachine stands at it.
#include <algorithm>

#include "sdk/content/formulas/expressions_helper.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"
#include "sdk/flows/machine/flow_machine.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {
namespace {

// Lets formulas read the variables of a raised event. It keeps a reference, so it must not outlive
// the call that brought the event; EventWasRaised makes it on the stack.
class FlowEventStorage : public IVariablesStorage {
 public:
  explicit FlowEventStorage(const AnalyticsCustomVariables& variables) : variables(variables) {}
  std::string_view GetGroupName() const override { return AnalyticsCustomVariables::EVENT_VARIABLE_PREFIX; }
  std::optional<GenericVariable> TryGetVariable(std::string_view entry) const override {
    const GenericVariable* found = variables.TryGetVariable(std::string(entry));
    return found ? std::optional(*found) : std::nullopt;
  }

 private:
  const AnalyticsCustomVariables& variables;
};

// The config storage and the event may both be null, and the calculator is to get a list without
// gaps.
std::vector<const IVariablesStorage*> ThoseThatExist(std::vector<const IVariablesStorage*> storages) {
  std::erase(storages, nullptr);
  return storages;
}

// The cast cuts toward zero, so 4.9 seconds count as 4 and a wait of 5 is not over yet.
int64_t WholeSecondsOf(TimeSpan span) { return std::chrono::duration_cast<std::chrono::seconds>(span).count(); }

}  // namespace

// Place asks this before the run stands at a node, which is why Holds can dereference its formula
// unchecked. The formulas of transformations are not looked at here; Transform looks for them
// itself and gives up if one is missing.
bool FlowMachine::CanRun(const liveops::FlowNode& node) const {
  const auto exists = [this](uint16_t formula) { return model->Formulas.Contains(formula); };
  const auto decides = [&](const Decisions& decisions) {
    return std::ranges::all_of(decisions, exists, &liveops::FlowDecisionOutput::Formula);
  };
  if (const auto* filter = node.As<liveops::FlowNode::FilterFormula>())
    return exists(filter->Value.Filter) && decides(filter->Value.Decisions);
  if (const auto* filter = node.As<liveops::FlowNode::FilterEvent>())
    return std::ranges::all_of(filter->Value.Events, exists, &liveops::EventFilter::Filter) &&
           decides(filter->Value.Decisions);
  return node && !node.As<liveops::FlowNode::ActionExecute>();
}

void FlowMachine::Execute() {
  stay.node->Visit([this](const auto& kind) { Execute(kind.Value); });
}

void FlowMachine::EachFrame(std::function<void(float)> step) {
  stay.frames = services.sdk.behaviour.ApplicationUpdate([this, step](float seconds, DateTime) {
    // The step may end the run and make its owner drop the machine, so it is held until the step
    // returns. Capturing a shared pointer instead would keep the machine alive for as long as it
    // is subscribed.
    const auto held = shared_from_this();
    step(seconds);
  });
}

// --- start, end, transform, wait

void FlowMachine::Execute(const liveops::FlowStart& node) { Finish(node.Output); }

void FlowMachine::Execute(const liveops::FlowEnd&) { Deactivate(FlowTerminationReason::EndNodeReached); }

void FlowMachine::Execute(const liveops::FlowActionTransform& node) {
  Transform(node.Transformations);
  // This is reached even if a handler ended the run during Transform; the loop in Run checks the
  // phase and follows no output then.
  Finish(node.Output);
}

void FlowMachine::Execute(const liveops::FlowActionWait& node) {
  const auto now = [this] { return services.sdk.clock.ReliableUtcTime(); };
  // This has to be read before the start is filled in below. A restored wait already has a start
  // and doesn't count as begun by the device's clock here.
  const bool beginsByTheDevicesClock = !stay.startedAt && !services.sdk.clock.HasServerTime;
  if (!stay.startedAt) stay.startedAt = now();
  const auto isOver = [=, this, seconds = node.WaitSeconds] {
    return WholeSecondsOf(now() - *stay.startedAt) >= seconds;
  };
  if (isOver()) return Finish(node.Output);
  stay.corrections = services.sdk.clock.ServerTimeUpdated.On([=, this, isWrong = beginsByTheDevicesClock]() mutable {
    // Suppose the wait began at 10:00 by the device, and at 10:30 the server says 12:00. The clock
    // is 1:30 behind, the start moves to 11:30, and the 30 minutes waited remain. The exchange
    // applies this shift on the first update alone; a second one would move the start again.
    const TimeSpan ahead = std::exchange(isWrong, false) ? now() - services.sdk.device.utcNow() : TimeSpan();
    // One that an earlier run of the game has begun may lie ahead of the right time, too.
    const DateTime startedAt = std::min(*stay.startedAt + ahead, now());
    if (std::exchange(stay.startedAt, startedAt) != startedAt) OnWaitCorrected.Fire();
  });
  EachFrame([=, this, output = node.Output](float) {
    // The wait is left in the frame after the one that found it over.
    if (stay.isDue) return Finish(output);
    stay.isDue = isOver();
  });
}

// --- the filter on a formula

void FlowMachine::Execute(const liveops::FlowFilterFormula& node) {
  if (Holds(node.Filter)) return Finish(Decide(node.Decisions, node.Default));
  const Formula& formula = *model->Formulas.Find(node.Filter);
  // Such a formula can change its result just by its members, so it is enough to watch those. One
  // that depends on something else, such as the time, is checked by interval instead.
  if (ExpressionsHelper::CachingResultIsPossible(formula))
    return ExpressionsHelper::GetExpressionTraits(formula, stay.watched);

  const float interval = services.sdk.Settings().Flows.WaitIntervalForDynamicFormula;
  EachFrame([this, interval](float seconds) {
    if ((stay.secondsSinceCheck += seconds) < interval) return;
    // The rest is kept: at an interval of 3, a check after 4 seconds leaves 1, and the next comes
    // 2 seconds later.
    stay.secondsSinceCheck -= interval;
    CheckFilter();
  });
}

void FlowMachine::TraitWasChanged(const std::string& path) {
  // The list is filled at a formula filter alone and emptied when the run moves on or ends. A
  // match therefore also tells that CheckFilter will find the kind of node it dereferences.
  if (std::ranges::find(stay.watched, path) != stay.watched.end()) CheckFilter();
}

void FlowMachine::VariableWasChanged(const std::string& name) {
  TraitWasChanged(std::string(FlowMachineState::FLOW_VARIABLE_PREFIX) + '.' + name);
}

void FlowMachine::CheckFilter() {
  const liveops::FlowFilterFormula& node = stay.node->As<liveops::FlowNode::FilterFormula>()->Value;
  if (Holds(node.Filter)) Finish(Decide(node.Decisions, node.Default));
}

// --- the filter on events

void FlowMachine::EventWasRaised(int64_t eventId, const AnalyticsCustomVariables& variables) {
  if (!IsRunning() || stay.isFinishing) return;
  const auto* node = stay.node->As<liveops::FlowNode::FilterEvent>();
  if (!node) return;
  const FlowEventStorage event(variables);
  for (const liveops::EventFilter& filter : node->Value.Events) {
    if (filter.EventID != eventId || !Holds(filter.Filter, &event)) continue;
    // Set before the transformations, because their writes fire handlers that may raise another
    // event while the run still stands here.
    stay.isFinishing = true;
    Transform(filter.Transformations, &event);
    // The decisions see the variables as just transformed, but not the event.
    return Finish(Decide(node->Value.Decisions, node->Value.Default));
  }
}

// --- formulas

bool FlowMachine::Holds(uint16_t formula, const IVariablesStorage* event) const {
  return services.formulaCalculator.IsTrue(*model->Formulas.Find(formula),
                                           ThoseThatExist({&state, services.configStorage, event}));
}

uint16_t FlowMachine::Decide(const Decisions& decisions, uint16_t otherwise) const {
  for (const liveops::FlowDecisionOutput& decision : decisions)
    if (IsRunning() && Holds(decision.Formula)) return decision.Output;
  return otherwise;
}

void FlowMachine::Transform(const Transformations& transformations, const IVariablesStorage* event) {
  for (const liveops::FlowVariableAction& action : transformations) {
    // The write before may have fired a handler that ended the run, and the remaining actions must
    // not take effect then.
    if (!IsRunning()) return;
    const Formula* formula = model->Formulas.Find(action.Formula);
    if (!formula) return GiveUp("Formula " + std::to_string(action.Formula) + " is missing.");
    const auto result = services.formulaCalculator.EvaluateExpression(
        *formula, ThoseThatExist({&state, services.configStorage, event}));
    // An action without a result is skipped and the next ones still run, with the values that
    // earlier ones wrote.
    if (result) {
      Write(action.Variable, *result);
    } else {
      QVDebug::Flows.LogError("FlowMachineState:: Can't execute flow formula with id: \"{0}\"",
                              {std::to_string(action.Formula)});
    }
  }
}

void FlowMachine::Write(const std::string& variable, const GenericVariable& value) {
  if (const auto* text = value.As<StringVariable>(); text && *text && (*text)->size() > LongestText)
    return GiveUp("The text for \"" + variable + "\" is too long.");
  // Both "$flow.n" and "$flow.deep.n" write n. Whether the flow declares it is not asked, so an
  // undeclared name is passed over.
  if (variable.starts_with(FlowMachineState::FLOW_VARIABLE_PREFIX))
    return void(state.SetFlowVariable(variable.substr(variable.rfind('.') + 1), value));

  const auto refused = [](const std::exception& error) {
    QVDebug::Flows.LogError("FlowMachine:: Can't set a trait: {0}", {error.what()});
  };
  // A trait that doesn't exist or has another type costs this one write, and the flow goes on.
  // Other exceptions pass through to the caller.
  try {
    services.traits.SetTrait(variable, value, UpdateTraitType::OverrideIfExists);
  } catch (const TraitDoesNotExist& error) {
    refused(error);
  } catch (const SetInconsistentTraitType& error) {
    refused(error);
  }
}

}  // namespace lumora
