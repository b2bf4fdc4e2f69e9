/*
 * Answers the contracts for levels, map tutorials, inventory, lives, shop, tasks and notifications
 * without holding any state: commands return without effect and queries give a fixed value such as
 * false, null, -1 or an empty container. Since no struct here has a data member, no call changes
 * what a later one returns, and the order of calls doesn't matter. Callbacks passed in are
 * dropped, except that starting the store reports failure at once. The balance query and the
 * purchases also log a warning, so that their use shows up in the log.
 */
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/log.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/story.h"

// What answers for a module that the game runs without. A test's stand-in derives from it and overrides only what the
// test is about, so that a new method of the contract is written here once.
namespace lumora {

// One object serves both level contracts. It gives null for a level, so callers have to treat a
// null Level as no level at all, and completing or failing a level leaves both history queries at
// false.
struct PlaceholderGameLevelManager : ILevelManager, ILevelViewManager {
  void CompleteLevel(const Level&) override {}
  void FailLevel(const Level&) override {}
  bool WasFailedBefore(const Level&) override { return false; }
  bool WasCompletedBefore(const Level&) override { return false; }
  // -1 lies outside a zero-based list, so it can't be taken for the first level, but a caller has
  // to check it before using it as an index.
  int GetCurrentLevelIndex() override { return -1; }
  Level GetCurrentLevel() override { return nullptr; }
  Level GetNextLevel(const Level&) override { return nullptr; }
  void LoadLevel(const Level&) override {}
};

// A tutorial that was asked for is not remembered: after TryToShowTutorial, TutorialInPlaying and
// IsTutorialCompleted still return false. Code that holds something back until a tutorial is
// completed would therefore hold it back for good.
struct PlaceholderMapTutorialsManager : IMapTutorialsManager {
  bool TutorialInPlaying() override { return false; }
  void TryToShowTutorial(const std::string&) override {}
  bool RestartCurrentTutorial() override { return false; }
  bool StopCurrentTutorial() override { return false; }
  void SetTutorialEnable(bool) override {}
  bool IsTutorialCompleted(const std::string&) override { return false; }
  void ClearTutorialProgress(const std::string&) override {}
};

// Implements the three inventory contracts in one type, so that the stored items, the changes to
// them and the item descriptions agree that there is nothing.
struct PlaceholderInventoryManager : IInventoryManager, IItemsManager, IInventoryItemsInfoManager {
  using Inventory = std::shared_ptr<BaseUserInventoryEntity>;
  // Neither callback runs, so a caller must not wait for one of them before it goes on.
  // GetInventory stays null afterwards too.
  void RetrieveFromServer(OnSuccess<Inventory>, OnFailure) override {}
  Inventory GetInventory() override { return nullptr; }
  // The one inventory method that logs. The test expects exactly one line per call together with
  // empty amounts.
  TransactionEntity::Amounts GetCurrencyBalance() override {
    log::Warning("Placeholder MODULE");
    return {};
  }
  void DropBucket(const std::string&) override {}
  // For an optional, the empty braces mean no value, not a default-constructed item, so
  // has_value() is false for every id.
  std::optional<BaseInventoryItemEntity> GetItem(const Guid&) override { return {}; }
  void LockItems(const std::vector<Guid>&) override {}
  void UnlockItem(const Guid&) override {}

  std::vector<Transaction> TransactionEntities() override { return {}; }
  // A default Transaction tests false, and that is how callers of the grant, dispose, confirm and
  // trade methods see that nothing was changed. The items passed in are ignored, whether the list
  // is empty or not.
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
  // The returned Callback is empty and tests false, so it needs a check before it is called.
  Callback AddPendingPaymentTransaction(const Items&, const Guid&) override { return {}; }

  std::vector<ItemInformation> GetAllAvailableItems() override { return {}; }
  std::optional<ItemInformation> GetItemById(const Guid&) override { return {}; }
  std::optional<ItemInformation> GetItemByName(const std::string&) override { return {}; }
};

// No count of lives is kept. Three calls of TryToDecreaseLives in a row give true three times,
// with or without IncreaseLives between them.
struct PlaceholderLivesManager : ILivesManager {
  void CheckNewLives() override {}
  bool TryToDecreaseLives() override { return true; }  // a level may always be started
  void IncreaseLives() override {}
};

// IsInitialized stays false even after InitializeStore, which matches the failure reported there.
// InitializationInProgress is false as well, because that failure arrives before the call returns.
struct PlaceholderShopManager : IShopManager {
  bool InitializationInProgress() override { return false; }
  std::vector<std::shared_ptr<QVPayment>> GetLocalPurchaseHistory() override { return {}; }
  bool IsInitialized() override { return false; }
  // The success callback has no name here because it is not used. The failure callback runs inside
  // this call, so whatever it captures must be ready before the store is started.
  void InitializeStore(Callback, OnFailure failure) override {
    Call(failure, std::runtime_error("Placeholder MODULE"));
  }
  void OfferPurchaseRequest(const OfferPurchaseEntity&) override {}
};
// Neither Success nor OnFailure is called by the three methods, so the warning is the only sign of
// a purchase request. A caller that blocks its screen until an answer comes would stay blocked.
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

// Nothing is available and yet nothing counts as completed: HasAnyAvailableTask and
// AllTasksCompleted are both false. A loop that runs until all tasks are completed would not end
// with this object.
struct PlaceholderTasksManager : ITasksManager {
  int CompletedChaptersAmount() override { return 0; }
  void StartTask(const Task&, const std::shared_ptr<TransactionEntity>&) override {}
  void ConfirmAvailableTask(const std::string&) override {}
  void ConfirmCompleteTask(const std::string&) override {}
  bool HasEnoughResources(const Task&) override { return false; }
  // Null goes with HasEnoughResources being false: no resources are taken, so there is no
  // transaction to hand to StartTask.
  std::shared_ptr<TransactionEntity> ExtractResources(const Task&) override { return nullptr; }
  std::vector<Task> GetTasksAvailableForNotification() override { return {}; }
  void OnTaskNotificationComplete(const std::string&) override {}
  bool HasAvailableTasksWithPlayedNotifications() override { return false; }
  bool HasTasksReadyForActivation() override { return false; }
  bool HasAnyAvailableTask() override { return false; }
  int GetVisibleInUICompletedTasksCount() override { return 0; }
  bool AllTasksCompleted() override { return false; }
  bool AllChaptersCompleted() override { return false; }
  // The status parameter is left as the caller set it, so it means nothing when the result is
  // false. A variable that starts as Available is still Available after the call.
  bool GetStatusOfTask(const std::string&, const std::string&, TaskStatus&) override { return false; }
  std::vector<Task> GetAllTasks() override { return {}; }
};

// Created notifications are not stored, so GetNotifications is empty even right after
// CreateNotification. The create, update, cancel and retrieve calls run neither of their
// callbacks.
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

}  // namespace lumora
