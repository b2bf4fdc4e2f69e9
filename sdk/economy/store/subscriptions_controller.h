#pragma once
#include <functional>
#include <vector>

#include "backend/api/tallyhold.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/economy/queue/tallyhold_request.h"
#include "sdk/economy/store/qv_store.h"

namespace lumora {

struct SubscriptionsState : BaseControllerState {
  std::vector<backend::tallyhold::Subscription> Subs;
  std::vector<backend::tallyhold::PackageDelivery> Deliveries;
  void Describe(Fields& fields);
};

// The player's subscriptions and what they deliver, as the server last told them.
class SubscriptionsController : public ControllerWithSaveRoutine<SubscriptionsState> {
 public:
  SubscriptionsController(SdkRuntime& sdk, backend::tallyhold::SubscriptionServiceClient service);

  QVUserSubsAndDeliveries GetUserSubsAndDeliveries() const;
  void SetSubsAndDeliveries(const backend::tallyhold::UserSubsAndDeliveries& served);
  // Takes only the deliveries of a purchase; its subscription comes with the next retrieval.
  void AddSubsAndDeliveries(const backend::tallyhold::PurchaseSubsAndDeliveries& bought);

  void ProcessRetrieveSubscriptions(std::function<void()> onSuccess, OnFail onFail);
  void ProcessCollectRequest(const backend::tallyhold::PackageID& package, const backend::tallyhold::BucketID& bucket,
                             std::function<void(const backend::tallyhold::UserInventory&)> onSuccess, OnFail onFail);

 private:
  backend::tallyhold::PackageDelivery* DeliveryOf(const Guid& package);
  void MarkDeliveryAsCollected(const Guid& package);

  const backend::tallyhold::SubscriptionServiceClient service;
};

struct RetrieveSubsAndDeliveriesRequest : FailFastRequest<QVUserSubsAndDeliveries> {
  bool IsForceExecute() const override { return true; }
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

struct CollectRequest : FailFastRequest<QVUserInventory> {
  bool TellsInventory() const override { return true; }
  backend::tallyhold::PackageID PackageId;
  backend::tallyhold::BucketID BucketId;

  bool IsForceExecute() const override { return true; }
  bool GoesThrough(std::string_view bucket) const override { return BucketId.Bucket == bucket; }
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

}  // namespace lumora
