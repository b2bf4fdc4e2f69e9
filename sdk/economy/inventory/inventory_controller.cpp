#include "sdk/economy/inventory/inventory_controller.h"

#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"
#include "sdk/economy/inventory/inventory_exceptions.h"
#include "sdk/economy/queue/tallyhold_exceptions.h"

namespace lumora {

using backend::tallyhold::InventoryService;

void InventoryState::Describe(Fields& fields) {
  BaseControllerState::Describe(fields);
  fields("ServerInventory", ServerInventory);
  fields("IsOutdated", IsOutdated);
}

InventoryController::InventoryController(SdkRuntime& sdk, backend::tallyhold::InventoryServiceClient service,
                                         const ITallyholdQueue& queue, PackageLookUp goodsOfPackage)
    : ControllerWithSaveRoutine(sdk, {.DataPath = sdk.paths.User.UserInventory}),
      localInventory(queue, std::move(goodsOfPackage)),
      service(std::move(service)) {
  Load();
  ActualizeLocalInventory(InventoryUpdateEventMode::NonRaise);
}

void InventoryController::SetServerInventory(backend::tallyhold::UserInventory inventory,
                                             InventoryUpdateEventMode mode) {
  State.ServerInventory = std::move(inventory);
  if (std::exchange(State.IsOutdated, false)) mode = InventoryUpdateEventMode::RaiseAnyway;
  Save();
  ActualizeLocalInventory(mode);
}

void InventoryController::MarkOutdated() {
  State.IsOutdated = true;
  Save();
}

void InventoryController::ExpectOnServer(const Goods& items, const BucketID& bucket) {
  InventoryExtensions::ApplyGrant(State.ServerInventory, items, bucket);
  Save();
}

void InventoryController::ActualizeLocalInventory(InventoryUpdateEventMode mode) {
  localInventory.ActualizeLocalInventory(State.ServerInventory, mode);
}

auto InventoryController::ConvertToInternalItems(const std::vector<QVInventoryItemAmountPair>& items) const -> Goods {
  Goods goods;
  for (const auto& [amount, item] : items) {
    if (!item) throw std::invalid_argument("An amount names no item.");
    goods.push_back({.Amount = amount, .Item = {.Id = item->Id, .App = sdk.Settings().AppId()}});
  }
  return goods;
}

auto InventoryController::GenerateBucketIdForRequest(const std::string& name) const -> BucketID {
  return {
      .App = sdk.Settings().AppId(), .User = sdk.LocalUserId(), .Bucket = IsMainBucketId(name) ? MainBucketName : name};
}

// What an answer that is no success means. The queue sees to the local inventory when it drops a request.
template <class Answer>
std::exception_ptr InventoryController::Refusal(const Answer& answer, std::string_view logLine,
                                                const BucketID& bucket) {
  using namespace backend::tallyhold;
  return answer.Visit([&](const auto& branch) {
    using Kind = decltype(branch.Value);
    if constexpr (std::same_as<Kind, backend::shared::CommonFailure>) {
      std::vector<std::string> values{std::to_string(branch.Value.Code), branch.Value.Message};
      if (std::same_as<Answer, InventoryService::OutDrop>) values.insert(values.begin(), bucket.Bucket);
      QVDebug::Tallyhold.Write(Logging::Channel::Error, logLine, values);
      ActualizeLocalInventory(InventoryUpdateEventMode::RaiseAnyway);
      return std::make_exception_ptr(CommonFailureTallyholdException());
    }
    if (std::same_as<Kind, UnknownBucketFailure>) return std::make_exception_ptr(UnknownBucketException(bucket.Bucket));
    if (std::same_as<Kind, NotEnoughItemsFailure>) return std::make_exception_ptr(Inventory::NotEnoughItemsException());
    return std::make_exception_ptr(Inventory::UnknownItemsException());
  });
}

void InventoryController::NoteGranted(const Goods& items, const BucketID& bucket, Guid version) {
  localInventory.UpdateBucketVersion(bucket, version);
  InventoryExtensions::ApplyGrant(State.ServerInventory, items, bucket, version);
  Save();
}

void InventoryController::NoteDisposed(const Goods& items, const BucketID& bucket, Guid version) {
  localInventory.UpdateBucketVersion(bucket, version);
  InventoryExtensions::ApplyDispose(State.ServerInventory, items, bucket, true, version);
  Save();
}

void InventoryController::ProcessGrant(const Goods& items, BucketID bucket, RequestOutcome outcome) {
  using Answer = InventoryService::OutGrant;
  bucket.User = sdk.LocalUserId();
  const auto onAnswer = [=, this](const Answer& answer) {
    if (const auto* success = answer.As<Answer::InventoryTransactionSuccess>()) {
      NoteGranted(items, bucket, success->Value.BucketVersion);
      return outcome.Succeed();
    }
    outcome.Fail(Refusal(
        answer, "InventoryController: Grant items failed with CommonFailure. Code: {0}. Error: \"{1}\".", bucket));
  };
  service.Grant(items, bucket, onAnswer, outcome.Fail);
}

void InventoryController::ProcessDispose(const Goods& items, BucketID bucket, RequestOutcome outcome) {
  using Answer = InventoryService::OutDispose;
  bucket.User = sdk.LocalUserId();
  const auto onAnswer = [=, this](const Answer& answer) {
    if (const auto* success = answer.As<Answer::InventoryTransactionSuccess>()) {
      NoteDisposed(items, bucket, success->Value.BucketVersion);
      return outcome.Succeed();
    }
    outcome.Fail(Refusal(
        answer, "InventoryController: Dispose items failed with CommonFailure. Code: {0}. Error: \"{1}\".", bucket));
  };
  service.Dispose(items, bucket, onAnswer, outcome.Fail);
}

void InventoryController::ProcessDropBucket(BucketID bucket, bool fromDetached, RequestOutcome outcome) {
  using Answer = InventoryService::OutDrop;
  bucket.User = sdk.LocalUserId();
  const auto onAnswer = [=, this](const Answer& answer) {
    if (answer.As<Answer::CommonSuccess>()) {
      InventoryExtensions::ApplyDropBucket(State.ServerInventory, bucket, fromDetached);
      Save();
      return outcome.Succeed();
    }
    outcome.Fail(Refusal(
        answer, "InventoryController: Drop bucket \"{0}\" failed with CommonFailure. Code: {1}. Error: \"{2}\".",
        bucket));
  };
  service.Drop(bucket, onAnswer, outcome.Fail);
}

void InventoryController::ProcessTrade(const Goods& grant, const Goods& dispose, BucketID to, BucketID from,
                                       RequestOutcome outcome) {
  using Answer = InventoryService::OutTrade;
  to.User = from.User = sdk.LocalUserId();
  const auto onAnswer = [=, this](const Answer& answer) {
    if (const auto* success = answer.As<Answer::TradeTransactionSuccess>()) {
      NoteGranted(grant, to, success->Value.GrandBucketVersion.BucketVersion);
      NoteDisposed(dispose, from, success->Value.ConsumeBucketVersion.BucketVersion);
      return outcome.Succeed();
    }
    outcome.Fail(
        Refusal(answer, "InventoryController: Trade failed with CommonFailure. Code: {0}. Error: \"{1}\".", from));
  };
  service.Trade(grant, dispose, to, from, onAnswer, outcome.Fail);
}

void InventoryController::ProcessRetrieveInventory(std::function<void()> onSuccess, OnFail onFail) {
  const auto take = [=, this](const backend::tallyhold::UserInventory& inventory) {
    SetServerInventory(inventory, InventoryUpdateEventMode::RaiseIfChanged);
    onSuccess();
  };
  RetrieveInventory(take, onFail);
}

void InventoryController::RetrieveInventory(std::function<void(const backend::tallyhold::UserInventory&)> onSuccess,
                                            OnFail onFail) {
  using Answer = InventoryService::OutRetrieve;
  const auto onAnswer = [=](const Answer& answer) {
    if (const auto* inventory = answer.As<Answer::UserInventory>()) return onSuccess(inventory->Value);
    const auto& failure = answer.As<Answer::CommonFailure>()->Value;
    QVDebug::Tallyhold.LogError(
        "RetrieveInventoryRequest: Can't retrieve inventory with CommonFailure. Code: {0}. Error: \"{1}\"",
        {std::to_string(failure.Code), failure.Message});
    onFail(std::make_exception_ptr(CommonFailureTallyholdException(failure.Message)));
  };
  service.Retrieve(onAnswer, onFail);
}

}  // namespace lumora
