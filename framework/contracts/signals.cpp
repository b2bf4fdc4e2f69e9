/*
 * Registers the signal types of the contract headers with a SignalBus through a single call to
 * DeclareContractSignals. That function passes each themed list of types to a small template,
 * which makes one SignalBus::Declare call per type; nothing is fired or subscribed here. The lists
 * are kept by hand, so a new signal struct in a contract header stays undeclared by this function
 * until its name is added to one of them. The split into lists is for reading only.
 */
#include "framework/contracts/signals.h"

#include "engine/services/signals.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/services.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/story.h"
#include "framework/contracts/views.h"

namespace lumora {
namespace {

// The types have to be given explicitly, since nothing in the parameter list could tell them. The
// fold over the comma runs from left to right: the settings list below becomes a Declare of
// OpenSettingsButtonClickedSignal followed by one of LanguageChangedSignal.
template <class... Signals>
void Declare(SignalBus& signals) {
  (signals.Declare<Signals>(), ...);
}

}  // namespace

void DeclareContractSignals(SignalBus& signals) {
  Declare<OnBeforeActivatePopup, OnPopupFocusOut, OnPopupFocusIn, OnPopupOpenedSignal, OnPopupClosedSignal,
          OnAllPopupsClosedSignal>(signals);
  // GameStatesFlowManager handles two of these: PreloaderExitFlowParametrizedSignal makes it open
  // the map, and OnLoadingCompleteSignal releases the tutorials it has queued.
  Declare<OnPreloaderStartedSignal, OnBeforeQVSDKInitSignal, OnQVSDKInitCompletedSignal,
          PreloaderExitFlowParametrizedSignal, OnPreloaderCompletePopupClosedSignal, OnLoadingProgressBarCompleted,
          OnLoadingStartedSignal, OnLoadingCompleteSignal, OnSceneStartedLoadingSignal, OnSceneLoadedSignal,
          OnScreenOpenedSignal, OpenScreenSignal, ShowHudSignal, OnHubCanvasBuyPerlsClick>(signals);
  // LanguageChangedSignalEntity has no entry of its own, because it is the payload inside
  // LanguageChangedSignal and not a signal.
  Declare<OpenSettingsButtonClickedSignal, LanguageChangedSignal>(signals);
  // Eight of these drive GameStatesFlowManager, which fires OnLevelStartRefusedSignal itself when
  // it turns down a start or a restart. MapRequestSignal and SeparatedMapRequestSignal are
  // separate types, and only the second makes it open the map.
  Declare<LevelStartRequestSignal, LevelRestartRequestSignal, OnLevelStartRefusedSignal,
          GameFieldExitFlowParametrizedSignal, MapRequestSignal, SeparatedMapRequestSignal, OnMapEnteredSignal,
          OnRegionsEnteredSignal, OnLevelsEnteredSignal, OnZudaDerLevelOpenedSignal, OnLevelStartedSignal,
          OnLevelCompletedSignal, OnLevelFailedSignal, OnLevelRewardGrantedSignal, OnLevelBuyExtraMovesSignal,
          OnLevelContinueAfterOOMSignal, OnLevelMovesChangedSignal, OnLevelTargetCompleteSignal,
          OnLevelStrengthDecreaseSignal, OnBonusCreatedSignal, OnBonusActivatedSignal,
          OnZudaDerAnimationViewResultSignal>(signals);
  Declare<InventoryUpdatedSignal, LockInventoryItemsSignal, UnlockInventoryItemSignal, OpenInventoryButtonClickedSignal,
          OnLivesUpdatedSignal, OnTimeBonusCollectedSignal, OnRelicTrailsVisibleSignal, OnRelicTrailsDataUpdateSignal>(
      signals);
  Declare<OnStoreInitializedSignal, OpenShopSignal, OnShopViewOpenedSignal, OnShopViewClosedSignal,
          OnPurchaseStartedSignal, OnHardCurrencyPurchaseInitiatedSignal, OnHardCurrencyPurchaseSuccessSignal,
          OnSoftCurrencyPurchaseSuccessSignal, OnPurchaseFailSignal>(signals);
  // The suffix is a habit and not a rule, as OnChestUnlockedByCurrency shows: a search for names
  // ending in Signal does not find every declared type.
  Declare<StartCollectingRewardsSignal, EndCollectingRewardsSignal, MoveParticlesSignal, SetAnimatedAmountModeSignal,
          StartSpecificRewardsSignal, StartChestOpeningFlowSignal, ChestResponseSignal,
          OpenChestOutsideSlotAttemptSignal, NotEnoughCurrencySignal, OnChestUnlockWaitStarted,
          OnChestUnlockedByCurrency, OnChestOpeningFlowFinished>(signals);
  Declare<CustomizationStartedSignal, CustomizationFinishedSignal, LoadMiniGameSceneSignal, MiniGameInitializedSignal,
          MiniGameStartedSignal, ExitMiniGameSceneSignal, SetMissionsSuspendedStateSignal>(signals);
  // These are the 23 signals of story.h in the order in which they stand there, so the two can be
  // compared side by side.
  Declare<OnAllChaptersUpdatedSignal, OnAllMissionForChapterUpdatedSignal, OnManualMissionUpdatedSignal,
          OnMissionsWithChoicesUpdatedSignal, OnMissionsWithUpgradeUpdatedSignal, OnMissionStartedSignal,
          OnMissionCompletedSignal, OnMissionCanceledSignal, OnMissionNodeCompletedSignal, StartMissionSignal,
          StartChoiceSignal, RestartLastMissionSignal, SetDefaultMusicSignal, OnLoadSceneForMissionSignal,
          OnAssetsForMissionLoadedSignal, OnExecutorExecuteSignal, OnExecutorCancelSignal, OnTasksManagerUpdateSignal,
          StartTaskAnimationStarted, StartTaskAnimationFinished, OnObjectBubblesUpdateSignal, OnNarrativesUpdatedSignal,
          CheckAchievementSignal>(signals);
  Declare<LocalNotificationLoginSignal, LocalNotificationSoftPromptDismissedSignal,
          LocalNotificationsEnabledSettingChange, LocalNotificationsPermissionsChangedSignal,
          LocalNotificationsUpdateTraitsSignal, ShowLocalNotificationSoftPromptSignal, OnSocialIdentityLoaded,
          OnSocialLoginSuccess, OnSocialLoginFail, OnSocialLogout, OnSocialFriendsRetrieved,
          OnSocialFriendCoffersRetrieved, OnSocialMessagesRetrieved, OnSocialMessagesSent, OnSocialMessagesRemoved,
          OnSocialProfilePhotoLoaded>(signals);
}

}  // namespace lumora
