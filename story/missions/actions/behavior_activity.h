/*
 * Switches the listed behaviours of one person on or off through the lock manager's record of
 * them. Execute does all of it in one go, so CheckOnComplete has nothing to wait for and
 * completes.
 */
#pragma once
#include <string>
#include <vector>

#include "story/missions/actions/executor.h"
#include "story/missions/locks.h"

// The action that switches a person's behaviours on and off.
namespace lumora {

struct BehaviorActivityData {
  std::string BehaviorName;
  bool Activity = false;
};

struct BehaviorActivityModel : ActionModel<BehaviorActivityModel, ActionType::BehaviorActivity> {
  std::string NpcName;
  std::vector<lumora::BehaviorActivityData> BehaviorActivityData;
};

struct BehaviorActivityExecutor : ExecutorOf<BehaviorActivityModel> {
  using ExecutorOf::ExecutorOf;

  // Entries are applied in their order, so the last one for a behaviour stands.
  void Execute() override {
    for (const auto& [behavior, isActive] : actionModel.BehaviorActivityData)
      storyService->GetLockManager().GetLockBehaviorHandler().AddInteractedBehavior(
          {behavior, isActive, actionModel.NpcName});
  }
  void CheckOnComplete() override { OnComplete(); }
};

}  // namespace lumora
