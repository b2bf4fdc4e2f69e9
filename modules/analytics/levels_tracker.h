#pragma once
#include <memory>
#include <optional>
#include <string>

#include "base/ordered_map.h"
#include "engine/services/container.h"
#include "framework/contracts/level_analytics.h"
#include "framework/contracts/levels.h"
#include "modules/analytics/analytics_tracker.h"

namespace lumora {

class World;
struct OnZudaDerLevelInitedSignal;
namespace puzzle {
struct Match3Level;
}

// Follows one attempt at a level of the puzzle: reports its start, its end and the moves that were bought for it.
class AnalyticsLevelsTracker : public AnalyticsTracker, public IAnalyticsLevelsTracker {
 public:
  void Inject(Injector& needs);

  void OnLevelOpened(const OnZudaDerLevelOpenedSignal& signal);
  void OnZudaDerLevelInited(const OnZudaDerLevelInitedSignal& signal);
  void OnLevelFailed(const OnLevelFailedSignal& signal) { ReportEnd(signal, false); }
  void OnLevelCompleted(const OnLevelCompletedSignal& signal) { ReportEnd(signal, true); }
  void OnLevelRewardGranted(const OnLevelRewardGrantedSignal& signal) { levelRewardTransaction = signal.Transaction; }

  void OnLevelMovesChanged(const OnLevelMovesChangedSignal& signal);
  void OnPreBuyExtraMove(const OnLevelContinueAfterOOMSignal&) { availableMovesBeforeOOM = availableMoves; }
  void OnBuyExtraMove(const OnLevelBuyExtraMovesSignal& signal);

  void OnBonusCreated(const OnBonusCreatedSignal& signal);
  void OnBonusActivated(const OnBonusActivatedSignal& signal);
  void OnLevelTargetComplete(const OnLevelTargetCompleteSignal& signal);
  void OnLevelStrengthDecrease(const OnLevelStrengthDecreaseSignal& signal);

  QVPaymentsGenerated::AnalyticsData GetCurrentLevelPaymentsAnalyticsData() override;

 private:
  struct TargetData {
    int Required = 0, Collected = 0;
    int GoalStrength = 0;     // of all crates that count for it, when the level begins
    int StrengthCollect = 0;  // hits
  };

  void ParseTargets(const puzzle::Match3Level& level);
  void ParseCrates(const puzzle::Match3Level& level);

  template <class Signal>
  void ReportEnd(const Signal& signal, bool passed);
  // Both name the goals by their places, which count from 1.
  template <class Event>
  void DescribeGoals(Event& event) const;  // and which attempt it is
  template <class Event>
  void DescribeProgress(Event& event) const;

  std::shared_ptr<World> world;

  std::optional<std::string> attemptId;
  int levelNum = 0, levelVer = 0;
  double timeLevelStarted = 0;  // on the world's real clock
  int availableMoves = 0, availableMovesBeforeOOM = 0, takenMoves = 0;
  int purchaseCount = 0;  // of moves
  OrderedMap<std::string, int> createdBonusNameToAmount, activatedBonusNameToAmount;
  OrderedMap<std::string, TargetData> targetTypesToData;  // in the order of the level's goals
  Transaction levelRewardTransaction;
};

}  // namespace lumora
