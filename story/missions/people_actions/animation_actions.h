#pragma once
#include <string>
#include <vector>

#include "story/map/people/npc_animation.h"
#include "story/missions/actions/action_node.h"

// The actions that let people gesture.
namespace lumora {

class Graph;

struct PlayCustomAnimationParameters : CustomAnimationOrder {
  std::string NPCName;
};

struct PlayAnimationNpcActionModel : ActionModel<PlayAnimationNpcActionModel, ActionType::PlayAnimationNPC> {
  bool ShouldBeEnableAfterRestart = false;  // each person's last gesture is saved
  bool IsAccompaniment = false;             // to another action, which is not to fail for somebody who is not there
  std::vector<PlayCustomAnimationParameters> Parameters;
  const Graph* currentGraph = nullptr;  // for the log

  void Add(std::string npcName, int animation, std::string enterTransition, float speed, float duration, bool looped,
           bool startInstantly, bool wait);
};

// All people at the same time, each one gesture after the other. One without a duration may only be the last; it is
// held, and does not hold up the action.
class PlayAnimationNpcExecutor final : public ExecutorOf<PlayAnimationNpcActionModel> {
 public:
  using ExecutorOf::ExecutorOf;
  void Proccess(float timeline) override;

 private:
  struct PlayAnimationQueue {
    std::string name;
    Ref<NpcView> npc;
    std::vector<CustomAnimationOrder> Animations{};
    size_t started = 0;
    float completeTime = 0;  // of the one that plays
    bool isComplete = false;
  };

  void Execute() override;
  void CheckOnComplete() override;
  void DropEndless(PlayAnimationQueue& queue) const;
  void Advance(PlayAnimationQueue& queue) const;

  std::vector<PlayAnimationQueue> playAnimationQueues;
  float now = 0;
};

struct NpcAnimationEntity {
  std::string NpcName;  // that of its queue
  int Animation = 0;
  bool AnimationLooped = false;
  float Duration = 0;
  bool StartInstantly = false;
  std::string EnterTransition;
  float Speed = 1;
  void Describe(Fields& fields);
};

struct NpcAnimationMultiEntity {
  std::string NpcName;
  std::vector<NpcAnimationEntity> AnimationsQueue;
  void Describe(Fields& fields);
};

// A gesture is held until the next one begins, also when that is in a node that follows directly.
class PlayAnimationMultiNpcActionNode final : public BaseActionNode {
 public:
  PlayAnimationMultiNpcActionNode() { resolveStuck.stored = false; }

  ValueInput<std::vector<NpcAnimationMultiEntity>> NpcList;
  std::vector<NpcAnimationEntity> GetAllAnimations() const;

 private:
  void RegisterPorts(Ports& ports) override;
  bool IsInstantSupported() const override { return false; }
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  bool HasNextAnimation(const std::vector<NpcAnimationEntity>& all, size_t index) const;

  ValueInput<bool> shouldBeEnableAfterRestart;
};

struct StopAnimationNpcActionModel : ActionModel<StopAnimationNpcActionModel, ActionType::StopAnimationNPC> {
  std::string NPCName;
};

struct StopAnimationNpcExecutor final : ExecutorOf<StopAnimationNpcActionModel> {
  using ExecutorOf::ExecutorOf;
  void Execute() override;
  void CheckOnComplete() override { OnComplete(); }
};

class StopAnimationNpcActionNode final : public BaseActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;

  ValueInput<std::string> npcName;
};

}  // namespace lumora
