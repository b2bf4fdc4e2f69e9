#pragma once
#include "backend/api/tallyhold.h"
#include "sdk/economy/inventory/qv_user_inventory.h"
#include "sdk/economy/queue/tallyhold_request.h"

namespace lumora {

// A change that the game has asked for. It shows in the local inventory from the moment it is queued; one that cannot
// be made there is not queued.
struct InventoryChangeRequest : TallyholdQueueRequestBase {
  using BucketID = backend::tallyhold::BucketID;
  using Goods = std::vector<backend::tallyhold::ItemUnit>;
  std::string Claim;  // that it belongs to; see QVInventory::Claim

  void Describe(Fields& fields) override;
  bool IsSerializable() const final { return true; }
  bool MustFollowProfile() const final { return !Claim.empty(); }
  bool IsAppliedLocally() const final { return true; }
  bool OnAddedToQueue(SdkRuntime& sdk) final;
  void Replay(LocalInventoryController& local) const final { ApplyTo(local); }
  virtual bool ApplyTo(LocalInventoryController& local) const = 0;
};

struct GrantItemsRequest : InventoryChangeRequest {
  static constexpr NameOf<GrantItemsRequest> FullName =
      "Korvo.QV.Mediator.Tallyhold.Inventory.GrantItemsRequest, QVSDK-Client";
  Goods Items;
  BucketID Bucket;

  void Describe(Fields& fields) override;
  bool ApplyTo(LocalInventoryController& local) const override;
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

struct DisposeItemsRequest : InventoryChangeRequest {
  static constexpr NameOf<DisposeItemsRequest> FullName =
      "Korvo.QV.Mediator.Tallyhold.Inventory.DisposeItemsRequest, QVSDK-Client";
  Goods Items;
  BucketID Bucket;

  void Describe(Fields& fields) override;
  bool ApplyTo(LocalInventoryController& local) const override;
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

struct DropBucketRequest : InventoryChangeRequest {
  static constexpr NameOf<DropBucketRequest> FullName =
      "Korvo.QV.Mediator.Tallyhold.Inventory.DropBucketRequest, QVSDK-Client";
  BucketID BucketId;
  bool FromDetached = false;

  void Describe(Fields& fields) override;
  bool ApplyTo(LocalInventoryController& local) const override;
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

// What is sent into a bucket before its drop is lost with it.
bool DropsBucket(const TallyholdQueueRequestBase& request, std::string_view bucket);

struct TradeRequest : InventoryChangeRequest {
  static constexpr NameOf<TradeRequest> FullName = "Korvo.QV.Mediator.Tallyhold.Inventory.TradeRequest, QVSDK-Client";
  Goods GrantItems, DisposeItems;
  BucketID ToBucket, FromBucket;

  void Describe(Fields& fields) override;
  bool ApplyTo(LocalInventoryController& local) const override;
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

struct RetrieveInventoryRequest : FailFastRequest<QVUserInventory> {
  bool IsForceExecute() const override { return true; }
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

}  // namespace lumora
