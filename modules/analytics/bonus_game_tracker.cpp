/*
 * Sends an event of action type 1 when a mini-game's scene is loaded, and one of type 2 with
 * result and goods when the player leaves it.
 */
#include "modules/analytics/bonus_game_tracker.h"

#include "base/zembla_logger.h"
#include "sdk/session/analytics/qv_analytics_generated.h"

namespace lumora {

void AnalyticsBonusGameTracker::OnGameStart(const LoadMiniGameSceneSignal& signal) {
  // Without info there is no scene name to report, so the start is skipped silently.
  if (!signal.MiniGameInfo) return;
  QVAnalyticsGenerated::SubmitBonusGame(
      {.BonusGameId = signal.MiniGameInfo->MiniGameType()->MiniGameSceneName(), .ActionType = 1});
}

void AnalyticsBonusGameTracker::OnGameFinished(const ExitMiniGameSceneSignal& signal) {
  const MiniGameInfo& info = signal.MinigameInfo;
  // Both are dereferenced below; without them the exit is logged as an error and not sent.
  if (!info || !info->GameResult) return ZemblaLogger::LogError("AnalyticsBonusGameTracker -> info.GameResult == null");
  QVAnalyticsGenerated::BonusGameData event{.BonusGameId = info->MiniGameType()->MiniGameSceneName(),
                                            .BonusGamePassed = info->GameResult->Win,
                                            .ActionType = 2};
  Describe(info->GameResult->Transaction, event);
  QVAnalyticsGenerated::SubmitBonusGame(event);
}

}  // namespace lumora
