/*
 * Runs one prediction problem as a state machine tied to its flow. MoveTo is the one way from
 * state to state: it ends the old step, records the new state and enters it, and an Enter may move
 * on again at once. The flow's Boolean variables drive the moves, through handlers that belong to
 * a Step and do nothing once it is no longer the current one. Almost any call to the flow or the
 * traits can end the step, so the code compares it with current after such calls. Participation
 * must be set before InitializeStateMachine.
 */
#include "sdk/flows/prediction/runtime_augury_problem.h"

#include "sdk/core/logging/qv_debug.h"
#include "sdk/flows/flow_interfaces.h"
#include "sdk/flows/prediction/augury_helper.h"
#include "sdk/flows/prediction/augury_problems_tree.h"
#include "sdk/flows/prediction/augury_service.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {
namespace {

constexpr const char *PREDICT_VARIABLE = "predict", *ACTIVE_VARIABLE = "active", *FAILURE_VARIABLE = "failure",
                     *LEARN_VARIABLE = "learn", *SCORE_VARIABLE = "score";

GenericVariable FlowFlag(bool value) { return {BoolVariable(value)}; }
bool IsActiveFlow(const IRuntimeFlow* flow) { return flow && flow->StateEnum() == FlowStateEnum::Active; }

ProblemState FirstProblemState(const IRuntimeFlow* flow) {
  if (!flow) return NonexistentFlowProblemState();
  return IsActiveFlow(flow) ? ProblemState(CollectingInputsProblemState()) : NotActiveFlowProblemState();
}

// Holds the predicted variables of a flow. For a name that it lacks it answers none, which leaves
// the flow's own value standing.
struct PredictedFlowVariables : IFlowVariablesOverrider {
  std::optional<GenericVariable> TryGetVariable(std::string_view name) const override {
    const GenericVariable* found = values.Find(name);
    return found ? std::optional(*found) : std::nullopt;
  }
  FlowVariables GetVariables() const override { return values; }
  FlowVariables values;
};

}  // namespace

// One stay in one state. Steps are compared by address, so entering the same state twice makes two
// different steps, and an answer meant for the first cannot reach the second.
struct RuntimeAuguryProblem::Step {
  const std::shared_ptr<IRuntimeFlow> flow;  // as it was linked at the start; may be null
  std::vector<Subscription> listening{};
  std::shared_ptr<PredictedFlowVariables> overlay{};  // while a prediction is in force
};

RuntimeAuguryProblem::RuntimeAuguryProblem(augury::AuguryClientProblem problem,
                                           std::shared_ptr<LoadedAuguryProblem> record, const AuguryServices& services)
    : Problem(std::move(problem)),
      record(std::move(record)),
      services(services),
      linkedFlow(services.flows.TryGetIRuntimeFlowById(Problem.Flow.Id)) {}

std::string_view RuntimeAuguryProblem::Status() const {
  if (current) return StepName(Saved().State);
  return SerializedData().Participation == ProblemParticipationEnum::NotAvailable ? "Undecided" : "Not taking part";
}

void RuntimeAuguryProblem::SetParticipation(ProblemParticipationEnum participation) {
  record->Data().Participation = participation;
  record->SetAsDirty();
}

void RuntimeAuguryProblem::InitializeStateMachine() {
  auto& saved = record->Data().ParticipateState;
  if (record->Data().Participation != ProblemParticipationEnum::Participate) {
    if (std::exchange(saved, std::nullopt)) record->SetAsDirty();
    return;
  }
  const auto flowVersion = linkedFlow ? std::optional(linkedFlow->Version()) : std::nullopt;
  // The saved state goes on only if the problem, the flow and both versions are the same. If the
  // record says version 1 and the problem is now at 2, an active flow starts again at collecting,
  // with no events.
  if (!saved || saved->AuguryVersion != Problem.Version || !linkedFlow || saved->FlowVersion != flowVersion)
    saved = {Problem.Version, flowVersion, FirstProblemState(linkedFlow.get())};
  MoveTo(saved->State);
}

void RuntimeAuguryProblem::Dispose() {
  // Cleared first, so that whatever the removal below sets off finds no current step, and a second
  // Dispose has nothing to do.
  const StepPtr step = std::exchange(current, nullptr);
  if (!step) return;
  step->listening.clear();
  if (!step->overlay) return;
  step->overlay->values.Clear();  // so that the flow hears of no change
  if (IsActiveFlow(step->flow.get())) step->flow->RemoveVariablesOverrider(*step->overlay);
  services.tree.RemoveProblemTree(Problem.Id.Id);
}

void RuntimeAuguryProblem::OnFlowCreated(std::shared_ptr<IRuntimeFlow> flow) {
  // A flow that was still linked is reported, and the new one takes its place all the same.
  if (std::exchange(linkedFlow, flow)) {
    QVDebug::Augury.LogError("AuguryProblemStateMachine:: OnFlowCreated. Problem \"{0}\" already has flow.",
                             {Problem.General.Name});
  }
  if (!current) return;
  Saved().FlowVersion = flow->Version();
  record->SetAsDirty();
  if (!std::holds_alternative<NonexistentFlowProblemState>(Saved().State)) return;
  // Entering the next state may lead straight on to collecting when the flow is already active.
  // The flag tells that state to wait for the flow's start before it looks at predict.
  isFlowBeingAdded = true;
  MoveTo(NotActiveFlowProblemState());
  isFlowBeingAdded = false;
}

void RuntimeAuguryProblem::OnFlowRemoved() {
  // Must come before MoveTo, which gives linkedFlow to the new step. With a flow in it, the
  // nonexistent state would move on at once.
  linkedFlow = nullptr;
  if (!current) return;
  Saved().FlowVersion.reset();
  MoveTo(NonexistentFlowProblemState());
}

void RuntimeAuguryProblem::AnalyticsEventPreRaised(int64_t eventId, const AnalyticsCustomVariables& variables) {
  auto* collecting = current ? std::get_if<CollectingInputsProblemState>(&Saved().State) : nullptr;
  if (!collecting) return;
  // Outside the loop, so that two inputs for the same event add up: if one wants "won" and the
  // other "name", the record ends with both.
  EventFields wanted;
  for (const augury::EventInput& input : Problem.Inputs.Events) {
    if (input.Event != static_cast<uint32_t>(eventId)) continue;
    for (const augury::EventInputField& field : input.Fields)
      if (const AnalyticVariable* told = variables.Variables.Find(field.Name)) wanted[field.Name] = told->Variable;
    // Replaces what an earlier event of this id left. A field that the latest one lacks is then
    // unknown and not taken from the one before.
    collecting->Events[std::to_string(input.Event)] = wanted;
    record->SetAsDirty();
  }
}

// --- from state to state

void RuntimeAuguryProblem::MoveTo(ProblemState next) {
  Dispose();
  // Recorded before the state is entered, since Enter may call MoveTo itself and the innermost
  // move has to be the last to write.
  Saved().State = next;
  record->SetAsDirty();
  // The local pointer keeps this step alive through Enter, even when a nested move has put another
  // into current.
  const StepPtr step = current = std::make_shared<Step>(Step{linkedFlow});
  std::visit([&](auto& state) { Enter(step, std::move(state)); }, next);
}

// A handler that is called only while the step lasts, and that may outlast it.
template <class Handler>
auto RuntimeAuguryProblem::During(const StepPtr& step, Handler handler) {
  // Both pointers are weak, so a flow or a request that still holds the handler keeps neither the
  // problem nor the step alive. While the handler runs, the locked pointers keep both, even if it
  // ends the step.
  return [problem = weak_from_this(), watched = std::weak_ptr(step), handler](const auto&... arguments) {
    const auto self = problem.lock();
    if (const StepPtr step = watched.lock(); self && step && step == self->current) handler(step, arguments...);
  };
}

void RuntimeAuguryProblem::When(const StepPtr& step, const char* variable, bool becomes,
                                std::function<void(const StepPtr&)> react) {
  // Copies the pointer and not the text, so the variable's name must last as long as the handler;
  // the constants above do.
  const auto changed = [=](const StepPtr& step, const std::string& name, const GenericVariable& value) {
    if (name == variable && value == FlowFlag(becomes)) react(step);
  };
  step->listening.push_back(step->flow->OnVariableChanged.On(During(step, changed)));
}

// For the states that need an active flow: moves on and answers false, or else watches for the flow's end.
bool RuntimeAuguryProblem::Stays(const StepPtr& step, const char* unlessFalse) {
  const auto holds = [&] {
    // A variable that the flow does not have counts as false. So a saved active state whose flow
    // no longer says active is given up for the first state that fits.
    return step->flow->TryGetVariable(unlessFalse).value_or(FlowFlag(false)) != FlowFlag(false);
  };
  if (!IsActiveFlow(step->flow.get()) || (unlessFalse && !holds())) {
    MoveTo(FirstProblemState(step->flow.get()));
    // The step has been replaced by now, and the caller must return without touching it.
    return false;
  }
  const auto ended = [this](const auto&...) { MoveTo(NotActiveFlowProblemState()); };
  step->listening.push_back(step->flow->OnTerminated.On(During(step, ended)));
  return true;
}

void RuntimeAuguryProblem::Enter(const StepPtr& step, NonexistentFlowProblemState) {
  // A flow may have been linked by the time this state is entered.
  if (step->flow) MoveTo(FirstProblemState(step->flow.get()));
}

void RuntimeAuguryProblem::Enter(const StepPtr& step, NotActiveFlowProblemState) {
  if (!step->flow || IsActiveFlow(step->flow.get())) return MoveTo(FirstProblemState(step->flow.get()));
  const auto starts = [this](const StepPtr&) { MoveTo(CollectingInputsProblemState()); };
  step->listening.push_back(step->flow->OnBeforeStart.On(During(step, starts)));
}

void RuntimeAuguryProblem::Enter(const StepPtr& step, CollectingInputsProblemState) {
  if (!Stays(step)) return;
  When(step, PREDICT_VARIABLE, true, [this](const StepPtr&) { MoveToPredictState(); });
  const auto predictIfAsked = [this](const StepPtr& step) {
    // The listener above hears changes only, so a predict that was already true has to be looked
    // for.
    if (step->flow->TryGetVariable(PREDICT_VARIABLE) == FlowFlag(true)) MoveToPredictState();
  };
  if (!isFlowBeingAdded) return predictIfAsked(step);
  // It may have asked just before the program ended, and still wait for the answer.
  step->listening.push_back(step->flow->OnBeforeStart.On(During(step, predictIfAsked)));
}

void RuntimeAuguryProblem::MoveToPredictState() {
  PredictProblemState next;
  try {
    // A reference into the saved state, good only until MoveTo overwrites it. The state must be
    // the collecting one, or std::get throws.
    const CollectedEvents& events = std::get<CollectingInputsProblemState>(Saved().State).Events;
    next.Inputs = AuguryHelper{services.traits, services.flows}.CollectInputs(Problem.Inputs, events);
  } catch (const std::invalid_argument& error) {
    QVDebug::Augury.LogError("AuguryProblemStateMachine:: Problem \"{0}\" can't predict. {1}",
                             {Problem.General.Name, error.what()});
    // The problem still goes on to the predict state, where the predictor gets a null for the
    // inputs. The flow thus learns of this failure in the same way as of one from the server.
    areInputsWhole = false;
  }
  MoveTo(std::move(next));
}

void RuntimeAuguryProblem::Enter(const StepPtr& step, PredictProblemState state) {
  // Puts the flag back before Stays can return early; otherwise it would spoil the next
  // prediction, whose inputs may be whole.
  const augury::PredictInputs* inputs = std::exchange(areInputsWhole, true) ? &state.Inputs : nullptr;
  if (!Stays(step, PREDICT_VARIABLE)) return;
  const auto answered = [this, state](const StepPtr& step, const std::optional<AuguryProblemsTree::Outputs>& outputs) {
    // An answer that cannot be flattened, such as one that names a path twice, counts as a
    // failure, and none of it is applied.
    if (outputs && AuguryProblemsTree::Flatten(Problem.Id.Id, *outputs))
      return Conclude(step, ACTIVE_VARIABLE, ActiveProblemState{state.Inputs, *outputs});
    Conclude(step, FAILURE_VARIABLE, FailureProblemState());
  };
  services.predictor.Predict(Problem.Id, inputs, During(step, answered));
}

void RuntimeAuguryProblem::Conclude(const StepPtr& step, const char* variable, ProblemState next) {
  // Each of these calls lets the flow run on, and it may end there. If it ends when predict turns
  // false, neither active nor the next state is set. The variable has to be true before the move,
  // because Stays looks at it in the new state.
  step->flow->SetFlowVariable(PREDICT_VARIABLE, FlowFlag(false));
  if (step == current) step->flow->SetFlowVariable(variable, FlowFlag(true));
  if (step == current) MoveTo(std::move(next));
}

void RuntimeAuguryProblem::Enter(const StepPtr& step, FailureProblemState) {
  if (Stays(step, FAILURE_VARIABLE))
    When(step, FAILURE_VARIABLE, false, [this](const StepPtr&) { MoveTo(CollectingInputsProblemState()); });
}

// --- a prediction in force

void RuntimeAuguryProblem::Enter(const StepPtr& step, ActiveProblemState state) {
  // Also guards a state restored from the record: its outputs are applied again only if the flow
  // is active and still says so.
  if (!Stays(step, ACTIVE_VARIABLE)) return;
  // The listeners come before the outputs, since applying those can already make the flow clear
  // active or ask to learn.
  When(step, ACTIVE_VARIABLE, false, [this](const StepPtr&) { MoveTo(CollectingInputsProblemState()); });
  When(step, LEARN_VARIABLE, true, [this, state](const StepPtr& step) { Learn(*step->flow, state); });
  step->overlay = std::make_shared<PredictedFlowVariables>();
  // Attached while still empty; Apply fills in the values through the shared pointer.
  step->flow->AddVariablesOverrider(step->overlay);
  services.tree.AddOrUpdateTree(Problem.Id.Id, Problem.UpdatedAt, state.Outputs);
  for (const augury::PredictOutput& output : state.Outputs)
    if (step == current) Apply(*step, output);
}

void RuntimeAuguryProblem::Apply(Step& step, const augury::PredictOutput& output) {
  if (const auto* flow = output.As<augury::PredictOutput::flow>()) {
    // A value that cannot be converted is left out, and the flow keeps its own.
    if (auto value = AuguryHelper::ConvertToGenericVariable(flow->Value.Value))
      step.overlay->values[flow->Value.Name] = *value;
  }
  const auto* trait = output.As<augury::PredictOutput::trait>();
  const auto value = trait ? AuguryHelper::ConvertToGenericVariable(trait->Value.Value) : std::nullopt;
  try {
    // Written for good: nothing takes the trait back when the prediction ends, unlike the flow's
    // values. A trait that is refused is logged and skipped, so that the outputs after it still
    // count.
    if (value) services.traits.SetTrait(trait->Value.Name, *value, UpdateTraitType::OverrideIfExists);
  } catch (const std::exception& refusal) {
    QVDebug::Augury.LogError("ActiveProblemStateNode:: A predicted trait is skipped. {0}", {refusal.what()});
  }
}

void RuntimeAuguryProblem::Learn(IRuntimeFlow& flow, const ActiveProblemState& prediction) {
  // Cleared first, so that the flow can ask again whatever happens below. The listener reacts to
  // true only and is not called back by this.
  flow.SetFlowVariable(LEARN_VARIABLE, FlowFlag(false));
  try {
    if (auto value = LearnValue(flow))
      services.learner.Learn({Problem.Id, prediction.Inputs, {prediction.Outputs}, std::move(*value)});
  } catch (const std::invalid_argument& error) {
    QVDebug::Augury.LogError("ActiveProblemStateNode:: Problem \"{0}\" can't learn. {1}",
                             {Problem.General.Name, error.what()});
  }
}

std::optional<augury::PredictLearn> RuntimeAuguryProblem::LearnValue(IRuntimeFlow& flow) const {
  using augury::AuguryLearn, augury::PredictLearn;
  if (const auto* custom = Problem.Learn.As<AuguryLearn::AuguryCustomLearning>())
    return PredictLearn::custom{{AuguryHelper{services.traits, services.flows}.CollectLearningValues(custom->Value)}};
  if (!Problem.Learn.As<AuguryLearn::AuguryReinforced>()) return std::nullopt;

  const auto variable = flow.TryGetVariable(SCORE_VARIABLE);
  if (!variable) {
    QVDebug::Augury.LogError(
        "ActiveProblemStateNode:: ReactOnChangingLearnVariable. Can't find \"$flow.score\" variable in flow \"{0}\"",
        {std::to_string(flow.Id())});
  }
  const Float64Variable* score = variable ? variable->As<Float64Variable>() : nullptr;
  // A score of another type, such as an integer, or one without a value gives no lesson. Only a
  // missing variable is logged.
  if (!score || !*score) return std::nullopt;
  return PredictLearn::reward{{**score}};
}

}  // namespace lumora
