#pragma once
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"

namespace lumora {

class SignalBus;

// Completes the signal's level, tells everybody so in the same frame, and answers what the player has won with it.
Items CompleteLevel(ILevelManager& levels, SignalBus& signals, const OnLevelCompletedSignal& completed);

}  // namespace lumora
