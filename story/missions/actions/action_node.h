#pragma once
#include <memory>

#include "story/missions/actions/executor.h"
#include "story/missions/nodes/story_node.h"

namespace lumora {

class Container;

// One thing that a mission does. When the flow comes to "In" it makes an executor of what its ports give, lets that
// work every frame, and goes on at "Completed" when it has ended in whatever way: an action that fails, is cancelled or
// is stuck never holds up the story. With "is_instant" it goes on in its first frame, and the executor works on.
//
//   class WaveActionNode : public BaseActionNode {
//     void RegisterPorts(Ports& ports) override {
//       BaseActionNode::RegisterPorts(ports);
//       ports.In("npc", npc);
//     }
//     std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override {
//       WaveActionModel model;
//       model.NpcName = npc();
//       return Make<WaveExecutor>(model, delay);
//     }
//     ValueInput<std::string> npc;
//   };
class BaseActionNode : public StoryServiceNode, public IResetable, public IValidable {
 public:
  void Inject(Injector& needs) override;

  bool IsProcessing() const { return isProcessing; }  // meanwhile "In" is ignored
  void ResetNode() override;
  void ValidateNode() override { validationIsNeeded = true; }

 protected:
  void RegisterPorts(Ports& ports) override;
  void Update() override;

  virtual std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) = 0;
  virtual bool IsInstantSupported() const { return true; }
  virtual void OnProcessingStarted();
  virtual void OnNodeComplete() {}  // after the flow has gone on
  virtual void OnResetNode();
  std::shared_ptr<BaseExecutor> MakeExecutor(float delay);  // null when it could not be made

  template <class Executor>
  std::shared_ptr<Executor> Make(typename Executor::Model model, float delay) const {
    model.Timeline = delay;
    return std::make_shared<Executor>(std::move(model), storyService, TriggeredBy::Mission);
  }

  ValueInput<bool> resolveStuck = true, isInstant;
  std::shared_ptr<Container> container;
  std::shared_ptr<BaseExecutor> executor;  // of the last run; null when it could not be made

 private:
  ValueInput<float> inputDelay, stuckTimeout = 30;
  FlowOutput completed;
  float actionTime = 0;
  bool isProcessing = false, onCompleteWasCalled = false, validationIsNeeded = false;
};

// One that changes the map for good. When testers skip its mission, it does so at once and without the flow.
class LastingActionNode : public BaseActionNode {
 public:
  virtual void CatchUp();  // in the first frame of an executor, unless a derived class knows better
};

}  // namespace lumora
