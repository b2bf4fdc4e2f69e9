#include "framework/placeholders/game_module_placeholders.h"

#include "framework/config/list_repository.h"
#include "framework/contracts/rewards.h"
#include "framework/placeholders/placeholders.h"
#include "framework/utilities/notification_entity_factory.h"

namespace lumora {

template <class T>
struct FakePlaceholderRepository : ListRepository<T> {
  using ListRepository<T>::GetAll;
  std::vector<std::shared_ptr<T>> GetAll() override { return {}; }
};

// --- levels and map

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

struct PlaceholderInventoryProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IItemsManager>().To<PlaceholderInventoryManager>();
    project.Bind<IInventoryManager>().To<PlaceholderInventoryManager>();
    project.Bind<IInventoryItemsInfoManager>().To<PlaceholderInventoryManager>();
  }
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
