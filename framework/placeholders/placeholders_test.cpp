/*
 * Checks what the placeholders promise once their installers have filled a container: which
 * neutral values they return, which callbacks they run and what they log. The fixture builds a
 * fresh container for each test, and the tests then resolve contracts from it and call them.
 * Callback order is recorded as letters in a string, while callbacks that must stay silent are
 * replaced by a lambda that fails the test. The last two tests add bindings of their own, to show
 * that a real module can take over and to cover placeholders that the installers leave unbound.
 */
#include "framework/placeholders/placeholders.h"

#include <gmock/gmock.h>

#include "base/log.h"
#include "base/log_recorder.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/services.h"
#include "framework/contracts/views.h"
#include "framework/placeholders/asset_placeholders.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "framework/placeholders/unbound_placeholders.h"
#include "framework/utilities/notification_entity_factory.h"
#include "sdk/economy/inventory/qv_user_inventory.h"

namespace lumora {
namespace {

// GoogleTest constructs the fixture anew for each test, so a binding changed in one test can't be
// seen in another.
class Placeholders : public testing::Test {
 protected:
  // The container already exists when this body runs, because default member initializers are
  // evaluated before it. Printing is switched off first, so that the installers run with it off
  // too.
  Placeholders() {
    log::SetPrinting(false);
    for (const ModuleInstaller& installer : PlaceholderInstallers()) {
      // The order value is -1000 for each installer but one, FPSCounterPlaceholders, which has
      // -100. The full name is added to the message, since a failure inside a loop wouldn't
      // otherwise tell which installer it was.
      EXPECT_EQ(installer.order, installer.fullName == "FPSCounterPlaceholders" ? -100 : -1000) << installer.fullName;
      // Runs the installers in the sequence of the list and doesn't sort them by their order
      // value.
      installer.install(*project);
    }
  }
  // The print switch isn't part of the fixture and outlives it, so it has to be set back here for
  // tests that run later in the same program.
  ~Placeholders() override { log::SetPrinting(true); }
  // Only the pointer is const. The container behind it can still be changed, which the tests that
  // bind or rebind contracts rely on.
  const std::shared_ptr<Container> project = Container::New();
};

// Samples the answers that let callers carry on: a life can be spent, a translation is the term
// itself, and an index or id that doesn't exist is -1.
TEST_F(Placeholders, LetTheGameRunWithoutItsModules) {
  EXPECT_TRUE(project->Get<ILivesManager>()->TryToDecreaseLives());
  EXPECT_EQ(project->Get<ILevelManager>()->GetCurrentLevelIndex(), -1);
  EXPECT_EQ(project->Get<ILocalizationManager>()->GetTranslation("play"), "play");
  EXPECT_EQ(project->Get<ILocalNotificationsScheduler>()->GetClickedNotification(), -1);
  EXPECT_TRUE(project->Get<IGlobalNotificationCoordinator>()->CanScheduleNotification());
  // Three outcomes can be told apart: the string stays empty if no callback runs, becomes "none"
  // if the success callback runs, and holds the error text if the failure callback runs. Only the
  // last passes.
  std::string failure;
  project->Get<IShopManager>()->InitializeStore([&] { failure = "none"; },
                                                [&](const std::exception& error) { failure = error.what(); });
  EXPECT_EQ(failure, "Placeholder MODULE");
}

// Turning the SDK's notifications into entities has to work with placeholders alone, so the
// factory bound here must really copy the id, title and recipients instead of returning an empty
// entity.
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
  // Both recipients must arrive, in the order given. A single notification gives a list of one, a
  // global one here a list of two.
  EXPECT_EQ(entities->Create(QVGlobalPushNotification{content, Guid::New(), {first, second}}).RecipientUserIds,
            (std::vector{first, second}));
  // Converted to the plain push type, the notification no longer carries its recipient, so the
  // list is empty although the same notification gave one recipient above.
  EXPECT_TRUE(entities->Create(QVPushNotification(single)).RecipientUserIds.empty());
}

// Screens report back during the call itself, so code that continues in such a callback isn't held
// up.
TEST_F(Placeholders, ScreensThatAreNotThereOpenAndCloseAtOnce) {
  std::string calls;
  project->Get<IComingSoonViewManager>()->Show([&] { calls += 's'; }, [&] { calls += 'h'; });
  // The loading screen passes a null popup to its callback, which gives 'o'; a real pointer would
  // give '?'. With 's' and 'h' from the first call, the result "sho" also fixes the order: shown,
  // hidden, then opened.
  project->Get<ILoadingViewManager>()->Show({}, [&](BasePopup* popup) { calls += popup ? '?' : 'o'; });
  EXPECT_EQ(calls, "sho");
}

// Covers the placeholders that announce their use in the log. Each call must write one line with
// the expected text, return an empty or -1 result where it returns something, and run no callback.
TEST_F(Placeholders, ThoseThatTellOfThemselvesDoNothingElse) {
  // The generic parameter pack lets this one lambda stand for callbacks of any signature, with or
  // without arguments.
  const auto never = [](const auto&...) { ADD_FAILURE() << "called back"; };
  const auto purchaser = project->Get<IShopPurchaser>();
  const auto reminders = project->Get<ILocalNotificationsScheduler>();
  const auto chests = project->Get<IChestsLocalNotificationSoftPromptManager>();
  const auto player = project->Get<IUserInfoManager>();
  const ILocalNotificationsScheduler::Details details;
  // Pairs each log text with the calls that must produce it. The lambdas capture the local
  // variables by reference, which works because they run further down in this same test. To cover
  // another method, add a lambda to the group with its text.
  const std::pair<const char*, std::vector<std::function<void()>>> told[] = {
      {"Placeholder MODULE",
       {[&] { EXPECT_TRUE(project->Get<IInventoryManager>()->GetCurrencyBalance().Empty()); },
        [&] { purchaser->Purchase("package", "", never, never); },
        [&] { purchaser->Purchase(OfferPurchaseEntity(), "", never, never); },
        [&] { purchaser->PurchaseAndDispose(nullptr, "", true, {}, never, never); },
        [&] { EXPECT_EQ(project->Get<IUserNameManager>()->GetName(), ""); },
        [&] { project->Get<IUserNameManager>()->ChangeName("Ada"); },
        [&] { EXPECT_TRUE(player->GetPrimaryIds().empty()); }, [&] { EXPECT_TRUE(player->GetFacebook().empty()); },
        [&] { EXPECT_TRUE(player->GetIos().empty()); }, [&] { EXPECT_TRUE(player->GetAndroid().empty()); }}},
      {"Placeholder method called",
       {[&] { EXPECT_EQ(reminders->ScheduleNotification(nullptr), -1); },
        [&] { EXPECT_EQ(reminders->ScheduleNotification("", "", int64_t(5), details), -1); },
        [&] { EXPECT_EQ(reminders->ScheduleNotification("", "", std::chrono::hours(1), details), -1); },
        [&] { EXPECT_EQ(reminders->ScheduleNotification("", "", DateTime(), details), -1); },
        [&] { reminders->CancelScheduledNotification(1); }, [&] { reminders->CancelAllScheduledNotifications(); },
        [&] { reminders->RemoveDeliveredNotification(1); }, [&] { reminders->RemoveAllDeliveredNotifications(); },
        [&] { EXPECT_TRUE(reminders->GetPendingNotifications().Empty()); }, [&] { reminders->Initialize(); },
        [&] { project->Get<IReEngagementNotificationsManager>()->Initialize(); }}},
      {"Placeholder method has been called",
       {[&] { chests->OnChestUnlockWaitStarted({}); }, [&] { chests->OnChestUnlockedByCurrency(); },
        [&] { chests->OnChestViewPopupAnimationClosed(); },
        [&] { project->Get<IChestsLocalNotificationSchedulerManager>()->Initialize(); }}},
      {"Placeholder implementation of IOfferProvider",
       {[&] { EXPECT_TRUE(project->Get<IOfferProviderManager>()->GetSectionData().empty()); },
        [&] { EXPECT_TRUE(project->Get<IOfferProviderViewManager>()->GetSectionDataEntities("").empty()); }}}};
  for (const auto& [line, calls] : told) {
    for (const auto& call : calls) {
      // A new recorder for each call keeps the lines of earlier calls out of the text, which the
      // count of one line below depends on.
      const log::Recorder log;
      call();
      // Subtracting the start of the vector from the address of the element gives its index, so a
      // failure in the third call of a group prints 2. This is why the loop variable has to be a
      // reference and not a copy.
      EXPECT_THAT(log.Text(), testing::HasSubstr(line)) << &call - calls.data();
      // The text search alone would also pass if the call logged twice or added other lines;
      // counting line ends rules that out.
      EXPECT_EQ(std::ranges::count(log.Text(), '\n'), 1);
    }
  }
}

// Covers the placeholders that stay quiet. The error collector is created before the first call
// and checked after the last, so an error logged anywhere between them fails the test.
TEST_F(Placeholders, WithoutItsModuleNothingIsOwnedOpenOrWaitedFor) {
  const log::Errors errors;
  const auto never = [](const auto&...) { ADD_FAILURE() << "called back"; };
  const auto goods = project->Get<IItemsManager>();
  goods->TransactionEntities();
  // Collects the results of nine different changes, so that one loop can check that each of them
  // tests false, meaning that no transaction took place.
  const Transaction changes[] = {
      goods->GrantItem({}, ""),     goods->GrantItems({}, "", false),      goods->PreGrantItems({}, true, ""),
      goods->DisposeItem({}, ""),   goods->DisposeItems({}, ""),           goods->PreDisposeItems({}, true, ""),
      goods->Trade({}, {}, "", ""), goods->ConfirmPreGrantedItems(Guid()), goods->ConfirmPreDisposeItems(Guid())};
  for (const Transaction& change : changes) EXPECT_FALSE(change);
  EXPECT_FALSE(goods->ApplyPreGrantToInterface({}) || goods->ApplyPreDisposeToInterface({}));
  EXPECT_FALSE(goods->AddPendingPaymentTransaction({}, {}));
  project->Get<IInventoryManager>()->RetrieveFromServer(never, never);
  EXPECT_FALSE(project->Get<IInventoryManager>()->GetInventory());
  EXPECT_TRUE(project->Get<IInventoryItemsInfoManager>()->GetAllAvailableItems().empty());

  const auto levels = project->Get<ILevelManager>();
  levels->CompleteLevel(nullptr);
  levels->FailLevel(nullptr);
  EXPECT_FALSE(levels->WasFailedBefore(nullptr) || levels->WasCompletedBefore(nullptr) ||
               levels->GetNextLevel(nullptr));

  const auto tasks = project->Get<ITasksManager>();
  // Starts with a definite value so that the check below can show that the failed query didn't
  // write to it.
  TaskStatus status = TaskStatus::Available;
  EXPECT_FALSE(tasks->GetStatusOfTask("chapter", "task", status));
  EXPECT_EQ(status, TaskStatus::Available);
  EXPECT_FALSE(tasks->HasEnoughResources(nullptr) || tasks->HasAnyAvailableTask() || tasks->AllTasksCompleted());
  EXPECT_TRUE(tasks->GetAllTasks().empty());

  // This placeholder does keep some state: IsInitialized turns from false to true with Initialize.
  // Opening a narrative still unlocks nothing and doesn't make it findable by its id.
  const auto narratives = project->Get<INarrativesManager>();
  EXPECT_FALSE(narratives->IsInitialized());
  narratives->Initialize();
  narratives->OpenNarrative("note", "chapter");
  EXPECT_TRUE(narratives->IsInitialized());
  EXPECT_FALSE(narratives->HasJustUnlockedNarratives() || narratives->GetNarrativeEntityById("note"));

  const auto messages = project->Get<INotificationManager>();
  messages->CreateNotification({}, never, never);
  messages->UpdateNotification({}, never, never);
  messages->CancelNotification("", never, never);
  messages->RetrieveFromServer(never, never);
  EXPECT_TRUE(messages->GetNotifications().empty());

  // The player's setting is remembered, but it doesn't grant permission: after switching
  // notifications on, both scheduling queries still answer false.
  const auto permissions = project->Get<ILocalNotificationsPermissionsHandler>();
  permissions->SetLocalNotificationsEnabled(true);
  EXPECT_TRUE(permissions->LocalNotificationsEnabled());
  EXPECT_FALSE(permissions->CanScheduleNotifications() || permissions->CanScheduleNotificationForChannel(""));

  // The scene callback must not run, since no scene was loaded, and the root stays null to match.
  project->Get<ISceneManager>()->LoadAsync("scene", LoadMode{}, never);
  EXPECT_EQ(project->Get<ISceneManager>()->GetRoot(), nullptr);
  project->Get<IPopupViewManager>()->OpenPopup(nullptr, never);
  EXPECT_FALSE(project->Get<IPopupViewManager>()->IsPopups());
  // The result is -1 although the range asked for is 3 to 5, so callers can't rely on the bounds
  // while this placeholder is bound.
  EXPECT_EQ(project->Get<IRandomManager>()->NextInt(3, 5), -1);
  EXPECT_FALSE(project->Get<IMapTutorialsManager>()->TutorialInPlaying());
  EXPECT_FALSE(project->Get<IMapIconsManager>()->CreateIcon("icon", nullptr, {}, 0));
  EXPECT_FALSE(project->Get<IAvatarManager>()->ChangeAvatar("a1"));
  EXPECT_TRUE(errors.empty());
}

// With no rewards to show, each step runs its continuation during the call, so the mission flow
// doesn't stop at an animation that will not play.
TEST_F(Placeholders, AMissionWithoutRewardsGoesOnAtOnce) {
  std::string calls;
  const auto rewards = project->Get<IMissionRewardsFlowManager>();
  rewards->GrantRewardAndStartCanvasFlow({}, [&] { calls += 'g'; });
  rewards->PlayFountain({}, [&] { calls += 'f'; });
  // Of the two callbacks only the second may run. If the first did, a '?' would appear in the
  // string and the comparison with "gfc" would fail.
  rewards->CollectItems(
      {}, [&] { calls += '?'; }, [&] { calls += 'c'; });
  EXPECT_EQ(calls, "gfc");
  EXPECT_EQ(rewards->SelectRewardKind({"chest"}), "");
  EXPECT_FALSE(rewards->CreateVignetteViewDataForRewardKind("chest") || rewards->ApplyPendingRewards());
}

// Follows the path of a real module: the installers bind first, then the contract is rebound, and
// the new implementation answers with false where the placeholder gave true.
TEST_F(Placeholders, ARealModuleTakesTheirPlace) {
  struct Lives : PlaceholderLivesManager {
    bool TryToDecreaseLives() override { return false; }
  };
  project->Rebind<ILivesManager>().To<Lives>().Single();
  EXPECT_FALSE(project->Get<ILivesManager>()->TryToDecreaseLives());
  // A size of one shows that Rebind replaced the earlier binding. Had it added a second one beside
  // it, code that asks for all implementations would still get the placeholder.
  EXPECT_EQ(project->All<ILivesManager>().size(), 1u);
}

// The installers don't bind these three, so the test does so itself before it resolves them.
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
  // Comparing the whole text also proves that claiming a coupon and loading an asset log nothing:
  // the two lines come from ShowShop and IsShopEnabled, in that order.
  EXPECT_EQ(log.Text(),
            "ShowShop() invoked. Placeholder implementation of IShopViewDisplayHandler\n"
            "Placeholder implementation of IShopViewDisplayHandler\n");
}

}  // namespace
}  // namespace lumora
