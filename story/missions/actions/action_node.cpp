/*
 * Runs an action as a node of the story graph. A call of "In" makes the executor, Update feeds it
 * the time since that call, and the flow leaves once, when the executor ends or at once if the
 * node is instant. Failures are logged, and count as an end.
 */
#include "story/missions/actions/action_node.h"

#include "base/log.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"

namespace lumora {

void BaseActionNode::Inject(Injector& needs) { needs(container); }

void BaseActionNode::RegisterPorts(Ports& ports) {
  ports.In("delay", inputDelay);
  ports.In("delayCheckStuck", stuckTimeout);
  ports.In("tryResolveStuck", resolveStuck);
  if (IsInstantSupported()) ports.In("is_instant", isInstant);
  ports.Out("Completed", completed);
  ports.In("In", [this] { OnProcessingStarted(); });
}

void BaseActionNode::OnProcessingStarted() {
  if (isProcessing) return;
  isProcessing = true;
  onCompleteWasCalled = false;
  actionTime = 0;
  // Dropped first, so that a failure below leaves null, which Update takes for an action that has
  // ended.
  executor = nullptr;
  log::Guarded([this] {
    const std::shared_ptr<BaseExecutor> made = MakeExecutor(inputDelay());
    if (!made) return;
    made->SetStuckResolveData(resolveStuck(), stuckTimeout());
    // The request is used up by one executor; if none could be made, it waits for the next run.
    if (std::exchange(validationIsNeeded, false)) made->Validate();
    executor = made;
  });
}

std::shared_ptr<BaseExecutor> BaseActionNode::MakeExecutor(float delay) {
  const std::shared_ptr<BaseExecutor> made = GetConcreteExecutor(delay);
  if (made && container) container->Inject(*made);
  return made;
}

void BaseActionNode::Update() {
  if (!isProcessing) return;
  actionTime += static_cast<float>(GetWorld().clock.delta);
  // This copy keeps the executor alive while it works, even if its own doings reset the node.
  const std::shared_ptr<BaseExecutor> working = executor;
  bool goesOn = false;
  log::Guarded([&] {
    if (!working) return;
    working->Proccess(actionTime);
    goesOn = working->GetActionState() == ActionState::InProgress;
  });
  if (executor != working) return;  // what it did has reset this node

  isProcessing = goesOn;
  if (onCompleteWasCalled || (isProcessing && !isInstant())) return;
  // Set before the call, because the flow may lead straight back to "In" and begin a new run with
  // its own flags.
  onCompleteWasCalled = true;
  completed.Call();
  OnNodeComplete();
}

void BaseActionNode::ResetNode() {
  if (!isProcessing && !onCompleteWasCalled) return;
  OnResetNode();
  isProcessing = onCompleteWasCalled = false;
}

void BaseActionNode::OnResetNode() {
  if (const auto last = std::exchange(executor, nullptr); last && last->ActionRunning()) last->Reset();
}

void LastingActionNode::CatchUp() {
  constexpr float AfterItsDelay = 1;
  // With no delay, one second is late enough for the first call to execute it.
  if (const auto made = MakeExecutor(0)) made->Proccess(AfterItsDelay);
}

}  // namespace lumora
