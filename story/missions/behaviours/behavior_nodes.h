#pragma once
#include <string>
#include <vector>

#include "base/event.h"
#include "story/missions/nodes/story_node.h"

// The two nodes that frame a behaviour: a macro in which people act by themselves while no mission runs.
namespace lumora {

struct IRandomManager;

struct BehaviorModel {
  std::string UID, Name;
  std::vector<std::string> InvolvedNPC;
  std::string ToString() const { return " UID: " + UID + " Name: " + Name; }
};

struct NpcNameEntity {
  std::string NpcName;
  void Describe(Fields& fields) { fields("NpcName", NpcName); }
};

// Waits, and goes on at "Start", or at "Skip If Completed" when its "condition" is false by then.
class BehaviorStartNode final : public BaseVarovUvazedeNode {
 public:
  void Inject(Injector& needs) override;

  void SetTimeout(float seconds, float randomExtra);
  void StartNode();
  void StopNode();  // unless it still waits, all actions of its macro are reset
  BehaviorModel Model() const;

 private:
  void RegisterPorts(Ports& ports) override;
  void Update() override;

  std::shared_ptr<IRandomManager> random;
  ValueInput<std::string> behaviorId, behaviorName;
  ValueInput<std::vector<NpcNameEntity>> npcNames;
  ValueInput<bool> condition = true;
  FlowOutput start, skip;
  float inputTimeout = 0, timeoutRandom = 0;
  double dueTime = 0;
  bool isNodeStarted = false, isInDelayState = false;
};

class BehaviorEndNode final : public BaseVarovUvazedeNode {
 public:
  Event<const BehaviorModel&> OnBehaviorCompleted;

 private:
  void RegisterPorts(Ports& ports) override;

  ValueInput<BehaviorModel> model;
  FlowOutput exit;
};

}  // namespace lumora
