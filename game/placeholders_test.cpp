#include "framework/contracts/assets.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/story.h"
#include "framework/contracts/views.h"
#include "game/testing.h"

namespace lumora {
namespace {

using testing::UnorderedElementsAre;

// The classes that answer for these contracts, as far as they stand for a module that is not there.
template <class... Contracts>
std::vector<std::string> PlaceholdersFor(Container& project) {
  std::vector<std::string> found;
  for (const auto& classes : {project.ClassesInto<Contracts, void>()...})
    for (const BoundClass& bound : classes)
      if (bound.name.find("Placeholder") != std::string::npos) found.push_back(bound.name);
  return found;
}

std::vector<std::string> PlaceholdersOf(const std::string& profile) {
  Game game({.profile = profile, .modules = GameModules(), .firstScene = ""});
  return PlaceholdersFor<
      // the shell
      IPopupViewManager, ILoadingViewManager, IQVSDKManager, ISceneManager, IScreenManager, IPlayerProfileManager,
      ITimeManager, IRandomManager, IFileSystemManager, IAssetBundlesAssetsManagerAsync, IAudioManager,
      ILocalizationManager, ICameraViewManager, IAvatarManager, IUserInfoManager, IUserNameManager,
      // levels and maps
      ILevelManager, ILevelViewManager, IGameplayTutorialsManager, IMapTutorialsManager, IMapViewManager,
      IMapIconsManager, IComingSoonViewManager,
      // goods and rewards
      IItemsManager, IInventoryManager, IInventoryItemsInfoManager, ILivesManager, ITimeBonusViewManager, IShopManager,
      IShopPurchaser, IShopViewManager, IOfferProviderManager, IOfferProviderViewManager, IRewardIconsViewManager,
      IMissionRewardsFlowManager, IShowableRewardsViewManager,
      // the story
      ITasksManager, ITasksViewManager, IMissions, IHowToPlayViewManager, INarrativesManager, INarrativesViewManager,
      // notifications
      INotificationManager, ILocalNotificationsPermissionsHandler, ILocalNotificationsScheduler,
      ILocalNotificationsAttributionHandler, ILocalNotificationsSoftPromptController, IGlobalNotificationCoordinator,
      IChestsLocalNotificationSoftPromptManager, IChestsLocalNotificationSchedulerManager,
      IReEngagementNotificationsManager>(*game.world.PersistentScene().container);
}

struct PlaceholdersInProfiles : GameTest {};

TEST_F(PlaceholdersInProfiles, AnswerOnlyForModulesThatAreLeftOut) {
  // Nothing coordinates notifications between games.
  EXPECT_THAT(PlaceholdersOf("story"), UnorderedElementsAre("GlobalNotificationCoordinatorPlaceholder"));
  EXPECT_THAT(PlaceholdersOf("panels"), UnorderedElementsAre("GlobalNotificationCoordinatorPlaceholder"));
}

}  // namespace
}  // namespace lumora
