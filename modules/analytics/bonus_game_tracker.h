/*
 * Declares the two handlers for a mini-game's start and end, which share no state between the
 * calls.
 */
#pragma once
#include "framework/contracts/customization.h"
#include "modules/analytics/analytics_tracker.h"

namespace lumora {

// Reports the mini-games.
struct AnalyticsBonusGameTracker : AnalyticsTracker {
  void OnGameStart(const LoadMiniGameSceneSignal& signal);
  void OnGameFinished(const ExitMiniGameSceneSignal& signal);
};

}  // namespace lumora
