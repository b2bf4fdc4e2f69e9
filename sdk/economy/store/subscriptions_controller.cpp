#include "sdk/economy/store/subscriptions_controller.h"

#include <algorithm>

#include "sdk/core/logging/qv_debug.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/payments/payment_exceptions.h"

namespace lumora {
namespace {

namespace tallyhold = backend::tallyhold;

void MergeDelivery(tallyhold::PackageDelivery& stored, const tallyhold::PackageDelivery& bought) {
  for (const tallyhold::ItemUnit& good : bought.Goods) {
    const auto same = std::ranges::find(stored.Goods, good.Item.Id, [](const auto& unit) { return unit.Item.Id; });
    if (same == stored.Goods.end())
      stored.Goods.push_back(good);
    else
      same->Amount = std::clamp<int64_t>(int64_t{same->Amount} + good.Amount, INT32_MIN, INT32_MAX);
  }
  stored.Next.insert(stored.Next.end(), bought.Next.begin(), bought.Next.end());
}

}  // namespace

void SubscriptionsState::Describe(Fields& fields) {
  fields("Subs", Subs);
  fields("Deliveries", Deliveries);
  BaseControllerState::Describe(fields);
}

SubscriptionsController::SubscriptionsController(SdkRuntime& sdk, tallyhold::SubscriptionServiceClient service)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.Subscriptions}), service(std::move(service)) {
  Load();
}

QVUserSubsAndDeliveries SubscriptionsController::GetUserSubsAndDeliveries() const {
  QVUserSubsAndDeliveries told;
  for (const auto& [next, goods, package] : State.Deliveries)
    told.UserDeliveries.push_back({package.Id, {goods.begin(), goods.end()}, {next.begin(), next.end()}});
  for (const auto& sub : State.Subs)
    told.Subscriptions.push_back({sub.LastClaimAt, sub.SubscribedAt, sub.Status, sub.Package.Id});
  return told;
}

void SubscriptionsController::SetSubsAndDeliveries(const tallyhold::UserSubsAndDeliveries& served) {
  if (State.Subs.empty() && State.Deliveries.empty() && served.Subs.empty() && served.Deliveries.empty()) return;
  State.Subs = served.Subs;
  State.Deliveries = served.Deliveries;
  Save();
}

tallyhold::PackageDelivery* SubscriptionsController::DeliveryOf(const Guid& package) {
  const auto found = std::ranges::find(State.Deliveries, package, [](const auto& one) { return one.Package.Id; });
  return found == State.Deliveries.end() ? nullptr : &*found;
}

void SubscriptionsController::AddSubsAndDeliveries(const tallyhold::PurchaseSubsAndDeliveries& bought) {
  if (bought.Deliveries.empty()) return;
  tallyhold::PackageDelivery* stored = DeliveryOf(bought.Deliveries.front().Package.Id);
  for (const auto& delivery : bought.Deliveries)
    stored ? MergeDelivery(*stored, delivery) : State.Deliveries.push_back(delivery);
  Save();
}

void SubscriptionsController::MarkDeliveryAsCollected(const Guid& package) {
  if (tallyhold::PackageDelivery* delivery = DeliveryOf(package)) {
    delivery->Goods.clear();
    Save();
  }
}

void SubscriptionsController::ProcessRetrieveSubscriptions(std::function<void()> onSuccess, OnFail onFail) {
  using Answer = tallyhold::SubscriptionService::OutRetrieve;
  const auto onAnswer = [=, this](const Answer& answer) {
    if (const auto* failure = answer.As<Answer::CommonFailure>())
      return FailWith(onFail, CommonFailureTallyholdException(failure->Value.Message));
    SetSubsAndDeliveries(answer.As<Answer::UserSubsAndDeliveries>()->Value);
    onSuccess();
  };
  service.Retrieve({}, {}, onAnswer, onFail);
}

void SubscriptionsController::ProcessCollectRequest(const tallyhold::PackageID& package,
                                                    const tallyhold::BucketID& bucket,
                                                    std::function<void(const tallyhold::UserInventory&)> onSuccess,
                                                    OnFail onFail) {
  using Answer = tallyhold::SubscriptionService::OutCollect;
  const auto onAnswer = [=, this](const Answer& answer) {
    if (const auto* inventory = answer.As<Answer::UserInventory>()) {
      MarkDeliveryAsCollected(package.Id);
      return onSuccess(inventory->Value);
    }
    if (answer.As<Answer::CollectNotAvailableFailure>()) return FailWith(onFail, CollectNotAvailableException());
    if (answer.As<Answer::UnknownItemsFailure>()) return FailWith(onFail, Payments::UnknownItemsException());
    if (const auto* failure = answer.As<Answer::CommonFailure>())
      return FailWith(onFail, CommonFailureTallyholdException(failure->Value.Message));
    QVDebug::Store.LogError(
        "SubscriptionsController:: Collecting package \"{0}\" failed with packageNotFound exception.",
        {package.ToString()});
    FailWith(onFail, PackageNotFoundException());
  };
  service.Collect(package, bucket, {}, {}, onAnswer, onFail);
}

void RetrieveSubsAndDeliveriesRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  auto& subscriptions = sdk.Get<SubscriptionsController>();
  const auto succeed = [this, outcome, &subscriptions] {
    outcome.Succeed();
    if (OnSuccess) OnSuccess(subscriptions.GetUserSubsAndDeliveries());
  };
  subscriptions.ProcessRetrieveSubscriptions(succeed, Failing(outcome));
}

void CollectRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  const auto succeed = [this, outcome, &sdk](const tallyhold::UserInventory& served) {
    auto& inventory = sdk.Get<InventoryController>();
    inventory.SetServerInventory(served, InventoryUpdateEventMode::RaiseAnyway);
    if (OnSuccess) OnSuccess(inventory.GetUserInventory());
    outcome.Succeed();
  };
  BucketId.User = sdk.LocalUserId();
  sdk.Get<SubscriptionsController>().ProcessCollectRequest(PackageId, BucketId, succeed, Failing(outcome));
}

}  // namespace lumora
