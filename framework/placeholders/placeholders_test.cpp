#include "framework/placeholders/placeholders.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "base/log_recorder.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/services.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/views.h"
#include "framework/placeholders/asset_placeholders.h"
#include "framework/placeholders/unbound_placeholders.h"
#include "framework/utilities/notification_entity_factory.h"

namespace lumora {
namespace {

class Placeholders : public testing::Test {
 protected:
  Placeholders() {
    log::SetPrinting(false);
    for (const ModuleInstaller& installer : PlaceholderInstallers()) {
      EXPECT_EQ(installer.order, installer.fullName == "FPSCounterPlaceholders" ? -100 : -1000) << installer.fullName;
      installer.install(*project);
    }
  }
  ~Placeholders() override { log::SetPrinting(true); }
  const std::shared_ptr<Container> project = Container::New();
};

TEST_F(Placeholders, LetTheGameRunWithoutItsModules) {
  EXPECT_TRUE(project->Get<ILivesManager>()->TryToDecreaseLives());
  EXPECT_EQ(project->Get<ILevelManager>()->GetCurrentLevelIndex(), -1);
  EXPECT_EQ(project->Get<ILocalizationManager>()->GetTranslation("play"), "play");
  EXPECT_EQ(project->Get<ILocalNotificationsScheduler>()->GetClickedNotification(), -1);
  EXPECT_TRUE(project->Get<IGlobalNotificationCoordinator>()->CanScheduleNotification());
  std::string failure;
  project->Get<IShopManager>()->InitializeStore([&] { failure = "none"; },
                                                [&](const std::exception& error) { failure = error.what(); });
  EXPECT_EQ(failure, "Placeholder MODULE");
}

TEST_F(Placeholders, NotificationsOfTheSdkAreUnderstoodWithoutTheirModule) {
  const auto entities = project->Get<INotificationEntityFactory>();
  const Guid first = Guid::New(), second = Guid::New();
  QVNotificationToSend content;
  content.SetTitle("Gift");
  const QVSinglePushNotification single{content, Guid::New(), first};
  const NotificationEntity made = entities->Create(single);
  EXPECT_EQ(made.Id, single.Id.Text());
  EXPECT_EQ(made.Title, content.Title);
  EXPECT_EQ(made.Url, "");
  EXPECT_EQ(made.RecipientUserIds, std::vector{first});
  EXPECT_EQ(entities->Create(QVGlobalPushNotification{content, Guid::New(), {first, second}}).RecipientUserIds,
            (std::vector{first, second}));
  EXPECT_TRUE(entities->Create(QVPushNotification(single)).RecipientUserIds.empty());
}

TEST_F(Placeholders, ScreensThatAreNotThereOpenAndCloseAtOnce) {
  std::string calls;
  project->Get<IComingSoonViewManager>()->Show([&] { calls += 's'; }, [&] { calls += 'h'; });
  project->Get<ILoadingViewManager>()->Show({}, [&](BasePopup* popup) { calls += popup ? '?' : 'o'; });
  EXPECT_EQ(calls, "sho");
}

TEST_F(Placeholders, ARealModuleTakesTheirPlace) {
  struct Lives : ILivesManager {
    void CheckNewLives() override {}
    bool TryToDecreaseLives() override { return false; }
    void IncreaseLives() override {}
  };
  project->Rebind<ILivesManager>().To<Lives>().Single();
  EXPECT_FALSE(project->Get<ILivesManager>()->TryToDecreaseLives());
  EXPECT_EQ(project->All<ILivesManager>().size(), 1u);
}

TEST_F(Placeholders, ThoseThatNobodyBindsFulfilTheirContracts) {
  const log::Recorder log;
  project->Bind<IShopViewDisplayHandler>().To<PlaceholderShopViewDisplayHandler>();
  project->Bind<ICouponManager>().To<PlaceholderMassCouponManager>();
  project->Bind<IAssetsManagerAsync>().To<PlaceholderRemoteAssetBundleAssetsManager>();
  const auto never = [](const auto&) { ADD_FAILURE() << "called back"; };
  project->Get<ICouponManager>()->Claim("code", never, never);
  project->Get<IAssetsManagerAsync>()->LoadAsync<Asset>("heart", never, never);
  project->Get<IShopViewDisplayHandler>()->ShowShop({});
  EXPECT_FALSE(project->Get<IShopViewDisplayHandler>()->IsShopEnabled());
  EXPECT_EQ(log.Text(),
            "ShowShop() invoked. Placeholder implementation of IShopViewDisplayHandler\n"
            "Placeholder implementation of IShopViewDisplayHandler\n");
}

}  // namespace
}  // namespace lumora
