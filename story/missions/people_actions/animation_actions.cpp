#include "story/missions/people_actions/animation_actions.h"

#include <algorithm>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "story/map/people/npc_view.h"
#include "story/missions/graph_queries.h"
#include "story/missions/nodes/mission_nodes.h"
#include "story/missions/people_actions/npc_presence.h"

namespace lumora {

void PlayAnimationNpcActionModel::Add(std::string npcName, int animation, std::string enterTransition, float speed,
                                      float duration, bool looped, bool startInstantly, bool wait) {
  Parameters.push_back({{animation, looped ? 0 : duration, wait, startInstantly, std::move(enterTransition), speed},
                        std::move(npcName)});
}

void PlayAnimationNpcExecutor::Proccess(float timeline) {
  now = timeline;
  ExecutorOf::Proccess(timeline);
}

void PlayAnimationNpcExecutor::Execute() {
  playAnimationQueues.clear();
  for (const PlayCustomAnimationParameters& entry : actionModel.Parameters) {
    auto queue = std::ranges::find(playAnimationQueues, entry.NPCName, &PlayAnimationQueue::name);
    if (queue == playAnimationQueues.end())
      queue = playAnimationQueues.insert(queue, {entry.NPCName, GetNpcByName(entry.NPCName)});
    queue->Animations.push_back(entry);
  }
  for (PlayAnimationQueue& queue : playAnimationQueues) DropEndless(queue);
  for (PlayAnimationQueue& queue : playAnimationQueues) Advance(queue);
}

void PlayAnimationNpcExecutor::DropEndless(PlayAnimationQueue& queue) const {
  auto& all = queue.Animations;
  const auto last = all.end() - 1;
  const auto dropped = std::remove_if(all.begin(), last, [](const auto& order) { return order.Duration <= 0; });
  const Graph* graph = actionModel.currentGraph;
  for (auto count = last - dropped; count > 0; --count) {
    const MissionBaseNode* mission = graph ? VarovUvazedeNavigationUtil::GetCurrentMission(*graph) : nullptr;
    ZemblaLogger::LogError(
        "Custom animation duration was set to 0 for an animation inside the animation queue. To prevent animation "
        "blocking the animation was removed from the queue. Graph: " +
        (graph ? graph->Name() : "") + " - " + (mission ? mission->Title() : ""));
  }
  all.erase(dropped, last);
}

void PlayAnimationNpcExecutor::Advance(PlayAnimationQueue& queue) const {
  if (queue.isComplete || queue.completeTime > now) return;
  if (queue.started == queue.Animations.size()) {
    queue.isComplete = true;
    if (actionModel.ShouldBeEnableAfterRestart)
      SaveNpcGesture(*storyService, queue.name, queue.Animations.back().Animation);
    return;
  }
  if (!queue.npc) {
    if (actionModel.IsAccompaniment) return void(queue.isComplete = true);
    ZemblaLogger::CrashlyticsLogRequired().Fire("The target npc is null. Failed to play animation");
    throw std::runtime_error(queue.name + " is not there to play an animation");
  }
  const CustomAnimationOrder& order = queue.Animations[queue.started++];
  queue.completeTime = now + order.Duration;
  queue.npc->ExecutePlayCustomAnimation(order);
}

void PlayAnimationNpcExecutor::CheckOnComplete() {
  for (PlayAnimationQueue& queue : playAnimationQueues) Advance(queue);
  if (std::ranges::all_of(playAnimationQueues, &PlayAnimationQueue::isComplete)) OnComplete();
}

void NpcAnimationEntity::Describe(Fields& fields) {
  fields("Animation", Animation);
  fields("AnimationLooped", AnimationLooped);
  fields("Duration", Duration);
  fields("NpcName", NpcName);
  fields("StartInstantly", StartInstantly);
  fields("EnterTransition", EnterTransition);
  fields("Speed", Speed);
}

void NpcAnimationMultiEntity::Describe(Fields& fields) {
  fields("NpcName", NpcName);
  fields("AnimationsQueue", AnimationsQueue);
}

void PlayAnimationMultiNpcActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("shouldBeEnableAfterRestart", shouldBeEnableAfterRestart);
  ports.In("npc_animations", NpcList);
}

std::vector<NpcAnimationEntity> PlayAnimationMultiNpcActionNode::GetAllAnimations() const {
  std::vector<NpcAnimationEntity> all;
  for (const NpcAnimationMultiEntity& group : NpcList())
    for (const NpcAnimationEntity& entity : group.AnimationsQueue) all.emplace_back(entity).NpcName = group.NpcName;
  return all;
}

bool PlayAnimationMultiNpcActionNode::HasNextAnimation(const std::vector<NpcAnimationEntity>& all, size_t index) const {
  const auto isOfPerson = [&](const NpcAnimationEntity& other) { return other.NpcName == all[index].NpcName; };
  return std::ranges::any_of(std::span(all).subspan(index + 1), isOfPerson) ||
         std::ranges::any_of(Outgoing(), [&](const PortConnection& connection) {
           const auto* next = dynamic_cast<const PlayAnimationMultiNpcActionNode*>(connection.target);
           return next && std::ranges::any_of(next->GetAllAnimations(), isOfPerson);
         });
}

std::shared_ptr<BaseExecutor> PlayAnimationMultiNpcActionNode::GetConcreteExecutor(float delay) {
  PlayAnimationNpcActionModel model;
  model.ShouldBeEnableAfterRestart = shouldBeEnableAfterRestart();
  model.currentGraph = &GetGraph();
  const std::vector<NpcAnimationEntity> all = GetAllAnimations();
  for (size_t i = 0; i < all.size(); ++i) {
    const NpcAnimationEntity& entity = all[i];
    model.Add(entity.NpcName, entity.Animation, entity.EnterTransition, entity.Speed, entity.Duration,
              entity.AnimationLooped, entity.StartInstantly,
              entity.AnimationLooped || entity.Duration <= 0 || HasNextAnimation(all, i));
  }
  return Make<PlayAnimationNpcExecutor>(std::move(model), delay);
}

void StopAnimationNpcActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("npc_name", npcName);
}

std::shared_ptr<BaseExecutor> StopAnimationNpcActionNode::GetConcreteExecutor(float delay) {
  StopAnimationNpcActionModel model;
  model.NPCName = npcName();
  return Make<StopAnimationNpcExecutor>(model, delay);
}

void StopAnimationNpcExecutor::Execute() {
  if (NpcView* npc = GetNpcByName(actionModel.NPCName)) return npc->ExecuteStopCustomAnimation();
  ZemblaLogger::LogError("StopAnimationNpcExecutor:: Can't find NPC with name \"" + actionModel.NPCName + '"');
}

}  // namespace lumora
