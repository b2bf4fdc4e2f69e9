#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "sdk/flows/prediction/problem_states.h"

namespace lumora {

struct AnalyticsCustomVariables;
class AuguryLearnQueueController;
class AuguryPredictor;
class AuguryProblemsTree;
class IFlowsController;
class IRuntimeFlow;
class TraitsController;

// What all problems work with.
struct AuguryServices {
  IFlowsController& flows;
  TraitsController& traits;
  AuguryProblemsTree& tree;
  AuguryLearnQueueController& learner;
  AuguryPredictor& predictor;
};

// One listed problem. While the player takes part, its flow leads it from state to state by flow variables:
//
//   collecting --"predict"--> predict --answer--> active   until "active" is false; "learn" reports "score"
//                                     --------->  failure  until "failure" is false
//
// Without a flow that is active, it waits. Make it with std::make_shared.
class RuntimeAuguryProblem : public std::enable_shared_from_this<RuntimeAuguryProblem> {
 public:
  RuntimeAuguryProblem(augury::AuguryClientProblem problem, std::shared_ptr<LoadedAuguryProblem> record,
                       const AuguryServices& services);

  const augury::AuguryClientProblem Problem;
  const AuguryProblemSerializedData& SerializedData() const { return record->Data(); }
  std::string_view Status() const;  // the name of its step, "Undecided" or "Not taking part"
  void SetParticipation(ProblemParticipationEnum participation);

  void InitializeStateMachine();  // after the making, and when the participation has changed
  void Dispose();                 // leaves its state; of a prediction, only the traits stay

  void OnFlowCreated(std::shared_ptr<IRuntimeFlow> flow);
  void OnFlowRemoved();
  void AnalyticsEventPreRaised(int64_t eventId, const AnalyticsCustomVariables& variables);

 private:
  // The stay in one state. Whatever touches the flow or a trait may end it before it returns.
  struct Step;
  using StepPtr = std::shared_ptr<Step>;

  ParticipateProblemSerializedState& Saved() const { return *record->Data().ParticipateState; }
  void MoveTo(ProblemState next);
  void Enter(const StepPtr& step, CollectingInputsProblemState state);
  void Enter(const StepPtr& step, PredictProblemState state);
  void Enter(const StepPtr& step, ActiveProblemState state);
  void Enter(const StepPtr& step, FailureProblemState state);
  void Enter(const StepPtr& step, NotActiveFlowProblemState state);
  void Enter(const StepPtr& step, NonexistentFlowProblemState state);

  bool Stays(const StepPtr& step, const char* unlessFalse = nullptr);
  template <class Handler>
  auto During(const StepPtr& step, Handler handler);
  void When(const StepPtr& step, const char* variable, bool becomes, std::function<void(const StepPtr&)> react);

  void MoveToPredictState();
  void Conclude(const StepPtr& step, const char* variable, ProblemState next);
  void Apply(Step& step, const augury::PredictOutput& output);
  void Learn(IRuntimeFlow& flow, const ActiveProblemState& prediction);
  std::optional<augury::PredictLearn> LearnValue(IRuntimeFlow& flow) const;

  const std::shared_ptr<LoadedAuguryProblem> record;
  const AuguryServices services;
  std::shared_ptr<IRuntimeFlow> linkedFlow;  // may be null
  StepPtr current;                           // null unless the player takes part
  bool isFlowBeingAdded = false;             // it has no variables yet
  bool areInputsWhole = true;
};

}  // namespace lumora
