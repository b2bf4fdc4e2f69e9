#pragma once
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/economy/inventory/local_inventory_controller.h"
#include "sdk/economy/inventory/qv_user_inventory.h"

namespace lumora {

struct InventoryState : BaseControllerState {
  backend::tallyhold::UserInventory ServerInventory;
  bool IsOutdated = false;  // another device's profile has come, and no inventory since
  void Describe(Fields& fields);
};

// Keeps the inventory as the server last told or confirmed it, and the local one that is made from that and the queue.
class InventoryController : public ControllerWithSaveRoutine<InventoryState> {
 public:
  using BucketID = backend::tallyhold::BucketID;
  using Goods = InventoryExtensions::Goods;

  InventoryController(SdkRuntime& sdk, backend::tallyhold::InventoryServiceClient service, const ITallyholdQueue& queue,
                      PackageLookUp goodsOfPackage);

  LocalInventoryController localInventory;
  Event<>& OnInventoryUpdated = localInventory.InventoryUpdated;
  const backend::tallyhold::UserInventory& ServerInventory() const { return State.ServerInventory; }
  bool IsOutdated() const { return State.IsOutdated; }
  void MarkOutdated();
  void ExpectOnServer(const Goods& items, const BucketID& bucket);  // though it has told that it lacks them
  QVUserInventory GetUserInventory() const { return QVUserInventory(localInventory.GetUserInventory()); }

  // Takes the inventory that an answer has brought. A request calls this before it tells the queue of its success.
  void SetServerInventory(backend::tallyhold::UserInventory inventory, InventoryUpdateEventMode mode);
  // Makes the local inventory show every queued request, once: also the way to show a purchase before it is confirmed.
  void ActualizeLocalInventory(InventoryUpdateEventMode mode);

  // --- from the game's words to the service's
  Goods ConvertToInternalItems(const std::vector<QVInventoryItemAmountPair>& items) const;  // throws for a null item
  BucketID GenerateBucketIdForRequest(const std::string& name) const;
  BucketID GenerateMainBucketId() const { return GenerateBucketIdForRequest(MainBucketName); }

  // --- the calls. They go out in the name of the present player, whoever the ids named when they were made.
  void ProcessGrant(const Goods& items, BucketID bucket, RequestOutcome outcome);
  void ProcessDispose(const Goods& items, BucketID bucket, RequestOutcome outcome);
  void ProcessDropBucket(BucketID bucket, bool fromDetached, RequestOutcome outcome);
  void ProcessTrade(const Goods& grant, const Goods& dispose, BucketID to, BucketID from, RequestOutcome outcome);
  void ProcessRetrieveInventory(std::function<void()> onSuccess, OnFail onFail);
  void RetrieveInventory(std::function<void(const backend::tallyhold::UserInventory&)> onSuccess, OnFail onFail);

 private:
  template <class Answer>
  std::exception_ptr Refusal(const Answer& answer, std::string_view logLine, const BucketID& bucket);
  void NoteGranted(const Goods& items, const BucketID& bucket, Guid version);
  void NoteDisposed(const Goods& items, const BucketID& bucket, Guid version);

  const backend::tallyhold::InventoryServiceClient service;
};

}  // namespace lumora
