#include "base/log.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/story.h"
#include "framework/placeholders/placeholders.h"
#include "framework/placeholders/tasks_placeholder.h"
#include "framework/utilities/notification_entity_factory.h"

namespace lumora {

template <class T>
struct FakePlaceholderRepository : IRepository<T> {
  using Base = IRepository<T>;
  typename Base::Entity GetFromRoot() override { return nullptr; }
  typename Base::Entity Get() override { return nullptr; }
  typename Base::Entity Get(const typename Base::Predicate&) override { return nullptr; }
  std::vector<typename Base::Entity> GetAll() override { return {}; }
  std::vector<typename Base::Entity> GetAll(const typename Base::Predicate&) override { return {}; }
};

// --- levels and map

struct PlaceholderGameLevelManager : ILevelManager, ILevelViewManager {
  void CompleteLevel(const Level&) override {}
  void FailLevel(const Level&) override {}
  bool WasFailedBefore(const Level&) override { return false; }
  bool WasCompletedBefore(const Level&) override { return false; }
  int GetCurrentLevelIndex() override { return -1; }
  Level GetCurrentLevel() override { return nullptr; }
  Level GetNextLevel(const Level&) override { return nullptr; }
  void LoadLevel(const Level&) override {}
};
struct PlaceholderGameFieldProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<ILevelManager>().To<PlaceholderGameLevelManager>();
    project.Bind<ILevelViewManager>().To<PlaceholderGameLevelManager>();
    project.Bind<IRepository<BaseLevelConfigEntity>>().To<FakePlaceholderRepository<BaseLevelConfigEntity>>();
  }
};

struct PlaceholderGameplayTutorialsManager : IGameplayTutorialsManager {
  void TryToShowTutorial(int) override {}
};
struct PlaceholderGameplayTutorialsnstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IGameplayTutorialsManager>().To<PlaceholderGameplayTutorialsManager>();
  }
};

struct PlaceholderMapTutorialsManager : IMapTutorialsManager {
  bool TutorialInPlaying() override { return false; }
  void TryToShowTutorial(const std::string&) override {}
  bool RestartCurrentTutorial() override { return false; }
  bool StopCurrentTutorial() override { return false; }
  void SetTutorialEnable(bool) override {}
  bool IsTutorialCompleted(const std::string&) override { return false; }
  void ClearTutorialProgress(const std::string&) override {}
};
struct PlaceholderMapTutorialsInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IMapTutorialsManager>().To<PlaceholderMapTutorialsManager>();
  }
};

struct PlaceholderMapViewManager : IMapViewManager {
  void OpenMap() override {}
};
struct PlaceholderMapProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IRepository<BaseMapConfigEntity>>().To<FakePlaceholderRepository<BaseMapConfigEntity>>();
    project.Bind<IMapViewManager>().To<PlaceholderMapViewManager>();
  }
};
struct PlaceholderMapLevelsProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IRepository<BaseMapLevelConfigEntity>>()
        .To<FakePlaceholderRepository<BaseMapLevelConfigEntity>>()
        .Single();
  }
};
struct PlaceholderMapRegionsProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IRepository<BaseRegionConfigEntity>>()
        .To<FakePlaceholderRepository<BaseRegionConfigEntity>>()
        .Single();
  }
};

struct PlaceholderMapIconsManager : IMapIconsManager {
  Object* CreateIcon(const std::string&, const std::shared_ptr<Template>&, IconSide, int) override { return nullptr; }
  bool RemoveIcon(const std::string&) override { return false; }
  bool IsIconExists(const std::string&) override { return false; }
};
struct PlaceholderMapIconsProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IMapIconsManager>().To<PlaceholderMapIconsManager>().Single();
  }
};

struct PlaceholderComingSoonViewManager : IComingSoonViewManager {
  void Show() override {}
  void Show(Callback onShow, Callback onHide) override {
    Call(onShow);
    Call(onHide);
  }
};
struct PlaceholderComingSoonProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IComingSoonViewManager>().To<PlaceholderComingSoonViewManager>();
  }
};

// --- economy

struct PlaceholderInventoryManager : IInventoryManager, IItemsManager, IInventoryItemsInfoManager {
  using Inventory = std::shared_ptr<BaseUserInventoryEntity>;
  void RetrieveFromServer(OnSuccess<Inventory>, OnFailure) override {}
  Inventory GetInventory() override { return nullptr; }
  TransactionEntity::Amounts GetCurrencyBalance() override {
    log::Warning("Placeholder MODULE");
    return {};
  }
  void DropBucket(const std::string&) override {}
  std::optional<BaseInventoryItemEntity> GetItem(const Guid&) override { return {}; }
  void LockItems(const std::vector<Guid>&) override {}
  void UnlockItem(const Guid&) override {}

  std::vector<Transaction> TransactionEntities() override { return {}; }
  Transaction GrantItem(const BaseInventoryItemEntity&, const std::string&) override { return {}; }
  Transaction GrantItems(const Items&, const std::string&, bool) override { return {}; }
  Transaction PreGrantItems(const Items&, bool, const std::string&) override { return {}; }
  bool ApplyPreGrantToInterface(const Guid&) override { return false; }
  Transaction ConfirmPreGrantedItems(const Guid&) override { return {}; }
  Transaction ConfirmPreGrantedItems(const std::vector<Guid>&) override { return {}; }
  Transaction DisposeItem(const BaseInventoryItemEntity&, const std::string&) override { return {}; }
  Transaction DisposeItems(const Items&, const std::string&, std::optional<Guid>) override { return {}; }
  Transaction PreDisposeItems(const Items&, bool, const std::string&) override { return {}; }
  bool ApplyPreDisposeToInterface(const Guid&) override { return false; }
  Transaction ConfirmPreDisposeItems(const Guid&, std::optional<Guid>) override { return {}; }
  Transaction Trade(const Items&, const Items&, const std::string&, const std::string&) override { return {}; }
  Callback AddPendingPaymentTransaction(const Items&, const Guid&) override { return {}; }

  std::vector<ItemInformation> GetAllAvailableItems() override { return {}; }
  std::optional<ItemInformation> GetItemById(const Guid&) override { return {}; }
  std::optional<ItemInformation> GetItemByName(const std::string&) override { return {}; }
};
struct PlaceholderInventoryProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IItemsManager>().To<PlaceholderInventoryManager>();
    project.Bind<IInventoryManager>().To<PlaceholderInventoryManager>();
    project.Bind<IInventoryItemsInfoManager>().To<PlaceholderInventoryManager>();
  }
};

struct PlaceholderLivesManager : ILivesManager {
  void CheckNewLives() override {}
  bool TryToDecreaseLives() override { return true; }  // a level may always be started
  void IncreaseLives() override {}
};
struct PlaceholderLivesProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<ILivesManager>().To<PlaceholderLivesManager>().Single();
  }
};

struct PlaceholderTimeBonusViewManager : ITimeBonusViewManager {
  void ShowAllAvailablePopups() override {}
};
struct PlaceholderTimeBonusProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<ITimeBonusViewManager>().To<PlaceholderTimeBonusViewManager>();
  }
};

// --- shop

struct PlaceholderShopManager : IShopManager {
  bool InitializationInProgress() override { return false; }
  std::vector<std::shared_ptr<QVPayment>> GetLocalPurchaseHistory() override { return {}; }
  bool IsInitialized() override { return false; }
  void InitializeStore(Callback, OnFailure failure) override {
    Call(failure, std::runtime_error("Placeholder MODULE"));
  }
  void OfferPurchaseRequest(const OfferPurchaseEntity&) override {}
};
struct PlaceholderShopPurchaser : IShopPurchaser {
  void Purchase(const std::string&, const std::string&, Success, OnFailure) override {
    log::Warning("Placeholder MODULE");
  }
  void Purchase(const OfferPurchaseEntity&, const std::string&, Success, OnFailure) override {
    log::Warning("Placeholder MODULE");
  }
  void PurchaseAndDispose(const std::shared_ptr<QVPackage>&, const std::string&, bool,
                          const std::vector<QVInventoryItemAmountPair>&, Success, OnFailure) override {
    log::Warning("Placeholder MODULE");
  }
};
struct PlaceholderShopInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IShopManager>().To<PlaceholderShopManager>().Single();
    project.Bind<IShopPurchaser>().To<PlaceholderShopPurchaser>().Single();
  }
};

struct PlaceholderShopViewManager : IShopViewManager {
  std::vector<Object*> GetGroups() override { return {}; }
};
struct PlaceholderShopViewInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IShopViewManager>().To<PlaceholderShopViewManager>();
  }
};

struct PlaceholderOfferProviderManager : IOfferProviderManager {
  std::vector<SectionDataEntity> GetSectionData() override {
    log::Warning("Placeholder implementation of IOfferProviderManager");
    return {};
  }
};
struct PlaceholderOfferProviderProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IOfferProviderManager>().To<PlaceholderOfferProviderManager>().Single();
  }
};

struct PlaceholderOfferProviderViewManager : IOfferProviderViewManager {
  std::vector<InstantiatedSectionEntity> GetSectionDataEntities(const std::string&) override {
    log::Warning("Placeholder implementation of IOfferProviderViewManager");
    return {};
  }
};
struct PlaceholderOfferProviderViewProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IOfferProviderViewManager>().To<PlaceholderOfferProviderViewManager>().Single();
  }
};

// --- rewards

struct PlaceholderIRewardIconsViewManager : IRewardIconsViewManager {
  std::vector<Object*> GetReward(const std::string&) override { return {}; }
  std::vector<Object*> GetItems(const Items&) override { return {}; }
};
// No mission has a reward, so whatever would show one is over at once.
struct PlaceholderMissionRewardsFlowManager : IMissionRewardsFlowManager {
  MissionRewardFlowState State() override { return MissionRewardFlowState::NotInitialized; }
  void InitializeFlowBoard() override {}
  void GrantRewardAndStartCanvasFlow(const Grant&, Callback onEnd) override { Call(onEnd); }
  void PlayFountain(const Fountain&, Callback onSuccess) override { Call(onSuccess); }
  void Reset() override {}
  void CollectItems(const Collection&, Callback, Callback onNothingToCollect) override { Call(onNothingToCollect); }
  std::string SelectRewardKind(const std::vector<std::string>&) override { return {}; }
  void ShowRewardHud() override {}
  void HideRewardHud() override {}
  std::shared_ptr<VignetteViewData> CreateVignetteViewDataForRewardKind(const std::string&) override { return {}; }
  Transaction ApplyPendingRewards() override { return nullptr; }
};
struct PlaceholderRewardsProjectIntaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IRewardIconsViewManager>().To<PlaceholderIRewardIconsViewManager>();
    project.Bind<IMissionRewardsFlowManager>().To<PlaceholderMissionRewardsFlowManager>();
  }
};

struct PlaceholderShowableRewardsViewManager : IShowableRewardsViewManager {
  void ShowReward(const std::string&, const std::string&) override {}
  void ShowAllAvailableRewards() override {}
};
struct PlaceholerShowableRewardsProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IShowableRewardsViewManager>().To<PlaceholderShowableRewardsViewManager>();
  }
};

// --- story

struct PlaceholderTasksViewManager : ITasksViewManager {
  void Open() override {}
};
struct PlaceholderHowToPlayViewManager : IHowToPlayViewManager {
  void Open() override {}
};
struct PlaceholderMissions : IMissions {
  MissionModel Running() override { return nullptr; }
};
struct PlaceholderTasksProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<ITasksManager>().To<PlaceholderTasksManager>();
    project.Bind<ITasksViewManager>().To<PlaceholderTasksViewManager>();
    project.Bind<IMissions>().To<PlaceholderMissions>();
    project.Bind<IHowToPlayViewManager>().To<PlaceholderHowToPlayViewManager>();
  }
};

struct PlaceholderNarrativesManager : INarrativesManager {
  bool IsInitialized() override { return initialized; }
  void Initialize() override { initialized = true; }
  void OpenNarrative(const std::string&, const std::string&) override {}
  void CompleteJustUnlockedNarrative(const std::string&) override {}
  Narrative GetNarrativeEntityById(const std::string&) override { return nullptr; }
  std::vector<Narrative> GetStartedNarrativeEntitiesForChapter(const std::string&) override { return {}; }
  bool HasJustUnlockedNarratives() override { return false; }
  bool HasJustUnlockedNarratives(const std::string&) override { return false; }
  bool initialized = false;
};
struct PlaceholderNarrativesViewManager : INarrativesViewManager {
  void Open() override {}
};
struct PlaceholderNarrativesProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<INarrativesManager>().To<PlaceholderNarrativesManager>();
    project.Bind<INarrativesViewManager>().To<PlaceholderNarrativesViewManager>();
  }
};

// --- notifications

struct PlaceholderNotificationManager : INotificationManager {
  using List = std::vector<NotificationEntity>;
  bool IsSubscriptionEnabled() override { return false; }
  void CreateNotification(const NotificationEntity&, OnSuccess<NotificationEntity>, OnFailure) override {}
  void CancelNotification(const std::string&, Callback, OnFailure) override {}
  void CancelNotification(const NotificationEntity&, Callback, OnFailure) override {}
  List GetNotifications() override { return {}; }
  void RetrieveFromServer(OnSuccess<List>, OnFailure) override {}
  void RetrieveFromServer(const Guid&, OnSuccess<List>, OnFailure) override {}
  void UpdateNotification(const NotificationEntity&, OnSuccess<NotificationEntity>, OnFailure) override {}
};
// The one that does its work: nothing in it needs the module.
struct PlaceholderNotificationEntityFactory : NotificationEntityFactory {};
struct PlaceholderNotificationsProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<INotificationManager>().To<PlaceholderNotificationManager>().Single();
    project.Bind<INotificationEntityFactory>().To<PlaceholderNotificationEntityFactory>().Single();
  }
};

struct PlaceholderLocalNotificationsPermissionsHandler : ILocalNotificationsPermissionsHandler {
  bool LocalNotificationsAllowed() override { return false; }
  bool LocalNotificationsEnabled() override { return enabled; }
  void SetLocalNotificationsEnabled(bool on) override { enabled = on; }
  void Initialize() override {}
  bool CanScheduleNotifications() override { return false; }
  bool CanScheduleNotificationForChannel(const std::string&) override { return false; }
  LocalNotificationsSoftPromptDisplayStatus CanShowSoftPrompt() override { return {}; }
  void AskOSForLocalNotificationsPermissions(Callback) override {}
  bool enabled = false;
};
struct PlaceholderLocalNotificationsScheduler : ILocalNotificationsScheduler {
  static int Nothing() {
    log::Error("Placeholder method called");
    return -1;
  }
  int ScheduleNotification(const Notification&) override { return Nothing(); }
  int ScheduleNotification(const std::string&, const std::string&, int64_t, const Details&) override {
    return Nothing();
  }
  int ScheduleNotification(const std::string&, const std::string&, TimeSpan, const Details&) override {
    return Nothing();
  }
  int ScheduleNotification(const std::string&, const std::string&, DateTime, const Details&) override {
    return Nothing();
  }
  void CancelScheduledNotification(int) override { Nothing(); }
  void CancelAllScheduledNotifications() override { Nothing(); }
  void RemoveDeliveredNotification(int) override { Nothing(); }
  void RemoveAllDeliveredNotifications() override { Nothing(); }
  OrderedMap<int, std::shared_ptr<PendingNotification>> GetPendingNotifications() override {
    Nothing();
    return {};
  }
  int GetClickedNotification() override { return Nothing(); }
  void Initialize() override { Nothing(); }
};
struct PlaceholderLocalNotificationsAttributionHandler : ILocalNotificationsAttributionHandler {};
struct PlaceholderLocalNotificationsSoftPromptController : ILocalNotificationsSoftPromptController {
  void TryDisplaySoftPrompt(const std::string&, LocalNotificationsRequestPromptSource,
                            std::function<void(LocalNotificationsSoftPromptDisplayStatus)>) override {}
};
struct GlobalNotificationCoordinatorPlaceholder : IGlobalNotificationCoordinator {
  bool CanScheduleNotification() override {
    log::Warning("GlobalNotificationCoordinatorPlaceholder Placeholder version called");
    return true;
  }
};
struct PlaceholderLocalNotificationsModuleInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<ILocalNotificationsPermissionsHandler>()
        .To<PlaceholderLocalNotificationsPermissionsHandler>()
        .Single();
    project.Bind<ILocalNotificationsScheduler>().To<PlaceholderLocalNotificationsScheduler>().Single();
    project.Bind<ILocalNotificationsAttributionHandler>()
        .To<PlaceholderLocalNotificationsAttributionHandler>()
        .Single();
    project.Bind<ILocalNotificationsSoftPromptController>()
        .To<PlaceholderLocalNotificationsSoftPromptController>()
        .Single();
    project.Bind<IGlobalNotificationCoordinator>().To<GlobalNotificationCoordinatorPlaceholder>().Single();
  }
};

struct PlaceholderChestsLocalNotificationSoftPromptManager : IChestsLocalNotificationSoftPromptManager {
  static void Nothing() { log::Error("Placeholder method has been called"); }
  void OnChestUnlockWaitStarted(const Guid&) override { Nothing(); }
  void OnChestUnlockedByCurrency() override { Nothing(); }
  void OnChestViewPopupAnimationClosed() override { Nothing(); }
};
struct PlaceholderChestsLocalNotificationSchedulerManager : IChestsLocalNotificationSchedulerManager {
  void Initialize() override { PlaceholderChestsLocalNotificationSoftPromptManager::Nothing(); }
};
struct PlaceholderChestLocalNotificationProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IChestsLocalNotificationSoftPromptManager>()
        .To<PlaceholderChestsLocalNotificationSoftPromptManager>()
        .Single();
    project.Bind<IChestsLocalNotificationSchedulerManager>()
        .To<PlaceholderChestsLocalNotificationSchedulerManager>()
        .Single();
  }
};

struct PlaceholderReEngagementNotificationsManager : IReEngagementNotificationsManager {
  void Initialize() override { log::Error("Placeholder method called!"); }
};
struct PlaceholderReEngagementNotificationsModuleInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IReEngagementNotificationsManager>().To<PlaceholderReEngagementNotificationsManager>().Single();
  }
};

// --- modules that others ask nothing of

struct PlaceholderCouponsProjectInstaller : PlaceholderInstaller {};
struct PlaceholderAchievementsProjectInstaller : PlaceholderInstaller {};
struct FPSCounterPlaceholders : BaseProjectInstaller {
  static constexpr int Order = -100;
};

std::vector<ModuleInstaller> GameModulePlaceholders() {
  return Installers<
      PlaceholderGameFieldProjectInstaller, PlaceholderGameplayTutorialsnstaller, PlaceholderMapTutorialsInstaller,
      PlaceholderMapProjectInstaller, PlaceholderMapLevelsProjectInstaller, PlaceholderMapRegionsProjectInstaller,
      PlaceholderMapIconsProjectInstaller, PlaceholderComingSoonProjectInstaller, PlaceholderInventoryProjectInstaller,
      PlaceholderLivesProjectInstaller, PlaceholderTimeBonusProjectInstaller, PlaceholderShopInstaller,
      PlaceholderShopViewInstaller, PlaceholderOfferProviderProjectInstaller,
      PlaceholderOfferProviderViewProjectInstaller, PlaceholderRewardsProjectIntaller,
      PlaceholerShowableRewardsProjectInstaller, PlaceholderTasksProjectInstaller,
      PlaceholderNarrativesProjectInstaller, PlaceholderNotificationsProjectInstaller,
      PlaceholderLocalNotificationsModuleInstaller, PlaceholderChestLocalNotificationProjectInstaller,
      PlaceholderReEngagementNotificationsModuleInstaller, PlaceholderCouponsProjectInstaller,
      PlaceholderAchievementsProjectInstaller, FPSCounterPlaceholders>();
}

}  // namespace lumora
