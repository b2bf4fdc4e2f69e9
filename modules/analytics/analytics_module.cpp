/*
 * Binds one tracker for each kind of event into the module's container and ties its handlers to
 * signals of the game. The signal that a handler hears follows from its parameter type, so a new
 * handler has to be added to its Track call to be reached. The levels tracker is also offered to
 * the project under its interface, for code that asks about the current attempt.
 */
#include "framework/module_frame/bindings.h"
#include "modules/analytics/bonus_game_tracker.h"
#include "modules/analytics/chest_tracker.h"
#include "modules/analytics/currency_tracker.h"
#include "modules/analytics/levels_tracker.h"
#include "modules/analytics/local_notifications_tracker.h"
#include "modules/analytics/missions_tracker.h"
#include "modules/analytics/player_customization_tracker.h"
#include "modules/analytics/shop_view_tracker.h"
#include "puzzle/view/match3_controller.h"

namespace lumora {
namespace {

// One tracker for the whole run, with all that it listens to.
template <class Tracker, class... Signals>
void Track(Container& module, void (Tracker::*... handlers)(const Signals&)) {
  // Single matters because trackers remember things between signals: the handlers bound below must
  // all reach the same object. The fold then adds one binding per handler, in the order given.
  module.Bind<Tracker>().ToSelf().Single();
  (Handle(module, handlers), ...);
}

struct BrackwaterAnalyticsProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<BrackwaterAnalyticsProjectInstaller> FullName =
      "BrackwaterAnalytics.Installers.AnalyticsProjectInstaller";
  static constexpr int Order = 1000;  // behind all that it reports

  void InstallModuleBindings(Container& module, Container& project) override {
    using Missions = AnalyticsMissionsTracker;
    using Levels = AnalyticsLevelsTracker;
    using Customization = AnalyticsPlayerCustomizationTracker;
    Track(module, &Missions::OnMissionStarted, &Missions::OnMissionCompleted, &Missions::OnChapterUpdate);
    Track(module, &Levels::OnLevelOpened, &Levels::OnLevelFailed, &Levels::OnLevelCompleted, &Levels::OnBonusCreated,
          &Levels::OnLevelRewardGranted, &Levels::OnBonusActivated, &Levels::OnLevelMovesChanged,
          &Levels::OnLevelTargetComplete, &Levels::OnZudaDerLevelInited, &Levels::OnLevelStrengthDecrease,
          &Levels::OnBuyExtraMove, &Levels::OnPreBuyExtraMove);
    Track(module, &AnalyticsCurrencyTracker::OnInventoryUpdate);
    Track(module, &AnalyticsChestTracker::OnUserResponse, &AnalyticsChestTracker::OnGotReward);
    Track(module, &AnalyticsLocalNotificationsTracker::OnLocalNotificationSoftPromptDismissed,
          &AnalyticsLocalNotificationsTracker::OnLocalNotificationLogin);
    Track(module, &AnalyticsBonusGameTracker::OnGameStart, &AnalyticsBonusGameTracker::OnGameFinished);
    Track(module, &Customization::OnPLayerCustomizationStart, &Customization::OnPlayerCustomizationComplete);
    Track(module, &AnalyticsShopViewTracker::OnShopViewed);
    // Passes on the module's own tracker. A second instance would hear no signals through these
    // bindings, and its counts would stay at their initial values.
    project.Bind<IAnalyticsLevelsTracker>().From<AnalyticsLevelsTracker>(module).Single();
  }
};

}  // namespace

// Tells the makers of the game how it is played.
ModuleLibrary BrackwaterAnalyticsModule() {
  return Library<BrackwaterAnalyticsProjectInstaller>("Zembla-Modules-OndrelleAnalytics");
}

}  // namespace lumora
