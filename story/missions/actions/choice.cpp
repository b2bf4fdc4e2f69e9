/*
 * Puts a question to the player and keeps the flow waiting until the branch of the right answer
 * reports back. The node gathers the question and answers from its ports into a model, and the
 * executor announces them by a signal. StartChoice then sends the flow into a branch and has the
 * executor note a wrong answer in the player's profile; the branch comes back through "Choice
 * Complete". Only a winning answer completes the executor, and a reset wipes the notes.
 */
#include "story/missions/actions/choice.h"

#include <algorithm>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/draw/texture.h"
#include "engine/graphs/graph.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/story.h"
#include "story/missions/progress/story_profile.h"

namespace lumora {

void ChoiceEntity::Describe(Fields& fields) {
  fields("ChoiceId", ChoiceId);
  fields("Description", Description);
  fields("IsWin", IsWin);
  fields("Sprite", Sprite);
}

void SubmissionExecutor::Inject(Injector& needs) {
  needs(playerProfileManager);
  needs(signalBus);
}

// The reference leads into the profile itself, so whoever changes the list has to call Save
// afterwards.
std::vector<std::string>& SubmissionExecutor::CompletedChoices() const {
  return playerProfileManager->GetOrEmpty<StoryProgressPlayerProfile>()->CompletedChoices;
}

void SubmissionExecutor::Execute() {
  SubmissionExecutorData data{actionModel.Question};
  for (const ChoiceEntity& choice : actionModel.Choices) {
    // The right one must stay open, though an earlier version of the story may have called a wrong one so.
    const bool wasTried = !choice.IsWin && std::ranges::count(CompletedChoices(), choice.ChoiceId) > 0;
    data.SubmissionStates.push_back({choice.ChoiceId, choice.Description, wasTried, choice.IsWin, choice.Sprite});
  }
  signalBus->Fire(OnExecutorExecuteSignal{TypeName<SubmissionExecutor>(), std::move(data)});
}

void SubmissionExecutor::OnChoiceStart(size_t index) {
  if (const ChoiceEntity& choice = actionModel.Choices.at(index); !choice.IsWin) {
    // Keeps an id in the list once, however often the player tries that answer.
    if (!std::ranges::count(CompletedChoices(), choice.ChoiceId)) CompletedChoices().push_back(choice.ChoiceId);
    playerProfileManager->Save();
  }
  ZemblaLogger::Log("On mission choice started");
}

void SubmissionExecutor::OnChoiceComplete(size_t index) {
  if (index >= actionModel.Choices.size()) return;
  ZemblaLogger::Log("On mission choice completed");
  // After a wrong answer the executor stays in progress, so the player can try another.
  if (actionModel.Choices[index].IsWin) OnComplete();
}

void SubmissionExecutor::OnReset() {
  size_t forgotten = 0;
  for (const ChoiceEntity& choice : actionModel.Choices) {
    if (GetActionState() == ActionState::InProgress) ZemblaLogger::Log("On mission choice cancelled");
    forgotten += std::erase(CompletedChoices(), choice.ChoiceId);
  }
  // Saves once, and only if something was erased: two wrong answers tried give 2, none gives 0 and
  // no save.
  if (forgotten > 0) playerProfileManager->Save();
}

void ChoiceActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("question", obsoleteQuestion);
  ports.In("question_text", question);
  ports.In("choice_1", choices[0]);
  ports.In("choice_2", choices[1]);
  ports.In("choice_4", choices[2]);  // as stored graphs have it
  // Ports count from 1 and the arrays from 0, so the answer from "choice_4" is choices[2] and
  // leaves at "Choice Start 3".
  for (size_t i = 0; i < branches.size(); ++i) {
    ports.In("Choice Complete " + std::to_string(i + 1), [this, i] {
      if (submissionExecutor) submissionExecutor->OnChoiceComplete(i);
    });
    ports.Out("Choice Start " + std::to_string(i + 1), branches[i]);
  }
}

void ChoiceActionNode::Check(const Json& place) const {
  // The constructor stores false, so this fails only for a graph that sets it to true.
  if (resolveStuck.stored) place.Fail("a choice waits for the player, so \"tryResolveStuck\" must be off");
}

std::shared_ptr<BaseExecutor> ChoiceActionNode::GetConcreteExecutor(float delay) {
  SubmissionActionModel model;
  // The newer port wins as soon as it has text; the obsolete one serves graphs that lack it.
  model.Question = question().Text.empty() ? obsoleteQuestion() : question().Text;
  for (const auto& input : choices) {
    const std::optional<ChoiceEntity> choice = input();
    // Caught and logged in OnProcessingStarted, after which the node goes on without asking.
    if (!choice) throw std::runtime_error("The choice \"" + Id() + "\" of " + GetGraph().Name() + " lacks an answer");
    model.Choices.push_back(*choice);
  }
  const auto made = Make<SubmissionExecutor>(std::move(model), delay);
  // Does not own the executor; the base node does, once it has been returned.
  submissionExecutor = made.get();
  return made;
}

bool ChoiceActionNode::IsWrong(const std::string& choiceId) const {
  // Reads the ports and not the executor, so it also answers before the choice has begun. The
  // right answer and an unknown id both give false.
  return std::ranges::any_of(choices, [&](const auto& input) {
    const std::optional<ChoiceEntity> choice = input();
    return choice && choice->ChoiceId == choiceId && !choice->IsWin;
  });
}

void ChoiceActionNode::StartChoice(const std::string& choiceId) {
  for (size_t i = 0; i < choices.size(); ++i) {
    // Should two answers share an id, only the first is started, as the loop ends with it.
    if (const auto choice = choices[i](); !choice || choice->ChoiceId != choiceId) continue;
    branches[i].Call();
    if (submissionExecutor) submissionExecutor->OnChoiceStart(i);
    return;
  }
}

}  // namespace lumora
