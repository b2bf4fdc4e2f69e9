#pragma once
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/services.h"

namespace lumora {

class SignalBus;

// Completes the signal's level, tells everybody so in the same frame, and answers what the player has won with it.
Items CompleteLevel(ILevelManager& levels, SignalBus& signals, const OnLevelCompletedSignal& completed);

// Gives what the level's first win pays, and tells everybody so. For who counts the level as won, under his claim.
void PayForLevel(const BaseLevelConfigEntity& level, IRewardManager& rewards, ISeedManager& seeds, SignalBus& signals);

}  // namespace lumora
