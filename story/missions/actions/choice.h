#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/guid.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/entities.h"

// A question with three answers, each of which starts a branch of the graph. The player may try the wrong ones, which
// are remembered; the branch of the right one ends the choice.
namespace lumora {

class IPlayerProfileManager;
class SignalBus;
class Sprite;

struct ChoiceEntity {
  std::string ChoiceId = Guid::New().Text();  // the HUD takes it for the id of the branch's mission
  std::string Description;
  bool IsWin = false;
  std::shared_ptr<lumora::Sprite> Sprite;
  void Describe(Fields& fields);
};

struct SubmissionActionModel : ActionModel<SubmissionActionModel, ActionType::Submission> {
  std::string Question;
  std::vector<ChoiceEntity> Choices;
};

// No executor takes it.
struct WaitActionModel : ActionModel<WaitActionModel, ActionType::Wait> {
  std::vector<std::string> ActionsIds;
};

// Announces the choice with OnExecutorExecuteSignal, and waits.
class SubmissionExecutor : public ExecutorOf<SubmissionActionModel> {
 public:
  using ExecutorOf::ExecutorOf;
  void Inject(Injector& needs) override;

  void OnChoiceStart(size_t index);
  void OnChoiceComplete(size_t index);

 private:
  void Execute() override;
  void OnReset() override;  // forgets the tries
  std::vector<std::string>& CompletedChoices() const;

  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<SignalBus> signalBus;
};

// The branch of answer k leaves at "Choice Start k", and reports back at "Choice Complete k".
class ChoiceActionNode : public BaseActionNode {
 public:
  ChoiceActionNode() { resolveStuck.stored = false; }

  void StartChoice(const std::string& choiceId);  // an unknown one does nothing
  bool IsWrong(const std::string& choiceId) const;

 private:
  void RegisterPorts(Ports& ports) override;
  void Check(const Json& place) const override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;

  ValueInput<std::string> obsoleteQuestion;
  ValueInput<MultilineTextEntity> question;
  std::array<ValueInput<std::optional<ChoiceEntity>>, 3> choices;
  std::array<FlowOutput, 3> branches;
  Ref<SubmissionExecutor> submissionExecutor;
};

}  // namespace lumora
