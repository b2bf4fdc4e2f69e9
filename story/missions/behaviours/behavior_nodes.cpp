/*
 * Implements the waiting start and the reporting end of a behaviour. StartNode fixes a due time,
 * and Update lets the flow go on once the world clock reaches it. Whichever way the flow reaches
 * the end node, that node fires its event with the model and then follows its exit.
 */
#include "story/missions/behaviours/behavior_nodes.h"

#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/contracts/services.h"
#include "story/missions/graph_queries.h"

namespace lumora {

void BehaviorStartNode::Inject(Injector& needs) { needs(random); }

void BehaviorStartNode::RegisterPorts(Ports& ports) {
  ports.In("behavior_id", behaviorId);
  ports.In("behavior_name", behaviorName);
  ports.In("npc_names", npcNames);
  ports.In("condition", condition);
  ports.Out("Start", start);
  ports.Out("Skip If Completed", skip);
  ports.Out("behavior_model", [this] { return Model(); });
  ports.In("In", [this] { StartNode(); });
}

BehaviorModel BehaviorStartNode::Model() const {
  // Reads the ports anew at each call, so the result follows their present values.
  BehaviorModel made{behaviorId(), behaviorName(), {}};
  for (const NpcNameEntity& entity : npcNames()) made.InvolvedNPC.push_back(entity.NpcName);
  return made;
}

void BehaviorStartNode::SetTimeout(float seconds, float randomExtra) {
  inputTimeout = seconds;
  timeoutRandom = randomExtra;
}

void BehaviorStartNode::StartNode() {
  // At time 10 with a timeout of 1 and an extra of 2, the due time lies between 11 and 13.
  dueTime = GetWorld().clock.now + inputTimeout + (timeoutRandom > 0 ? random->Next(0, timeoutRandom) : 0);
  isNodeStarted = isInDelayState = true;
}

void BehaviorStartNode::Update() {
  if (!isNodeStarted || GetWorld().clock.now < dueTime) return;
  // Cleared before the call, because the flow may reach the end node within it and so come back to
  // StopNode, which would skip the reset if the node still seemed to wait.
  isNodeStarted = isInDelayState = false;
  (condition() ? start : skip).Call();
}

void BehaviorStartNode::StopNode() {
  isNodeStarted = false;
  // The timeout has to be set again before the next start, or there is no wait beyond the random
  // extra.
  inputTimeout = 0;
  if (isInDelayState) return;
  for (IResetable* node : CanvasUtils::GetAllNodesOfType<IResetable>(&GetGraph())) node->ResetNode();
}

void BehaviorEndNode::RegisterPorts(Ports& ports) {
  ports.LinkedIn("behavior_model", model);
  ports.Out("On Exit Behavior", exit);
  for (const char* input : {"In On Complete", "In On Skipped"})
    ports.In(input, [this] {
      // Listeners come first, so a holder has stopped the behaviour and reset its nodes before the
      // exit flow goes on.
      OnBehaviorCompleted.Fire(model());
      exit.Call();
    });
}

}  // namespace lumora
