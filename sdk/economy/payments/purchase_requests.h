#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "backend/api/tallyhold.h"
#include "sdk/core/runtime/safe_callback.h"
#include "sdk/economy/queue/tallyhold_request.h"

namespace lumora {

class PaymentsController;

// Read from the queue's file; bought just now; or reported by the store unasked.
enum class SessionOfRequestCreation { PreviousSession, CurrentSession, RestoredFromPreviousSession };

// A payment on its way to the server. The player does not wait for a server that is away: then the goods show at once
// and the purchase counts as a success. If it is refused after that, they go again without a word.
class BasePurchaseRequest : public TallyholdQueueRequestBase {
 public:
  backend::tallyhold::Payment Payment;
  std::optional<backend::tallyhold::BucketID> BucketId;
  std::function<void()> OnSuccess;  // one of the two, once
  lumora::OnFail OnFail;
  SessionOfRequestCreation Session = SessionOfRequestCreation::PreviousSession;

  void SetValue(PaymentsController& controller) { payments = &controller; }
  void Describe(Fields& fields) override;

  bool IsSerializable() const final { return true; }
  bool IsForceExecute() const final { return true; }
  bool TellsInventory() const final { return true; }
  // Each run tries a purchase once before other requests, which may fail for ever. So may a purchase: once it has
  // failed, it comes behind them, and of several such ones the one that was tried longest ago is next.
  int Turn() const final { return IsNeverProcessed() ? Urgent : lastTry ? Last + lastTry : Early; }
  bool GoesThrough(std::string_view bucket) const final { return BucketId && BucketId->Bucket == bucket; }
  bool IsWorthRetrying(const std::exception_ptr& failure) const final;
  bool IsAppliedLocally() const final { return !IsNeverProcessed(); }
  bool OnAddedToQueue(SdkRuntime& sdk) final;
  bool OnMustWait(SdkRuntime& sdk) final;
  void Process(SdkRuntime& sdk, RequestOutcome outcome) final;
  void Replay(LocalInventoryController& local) const final;

 protected:
  using Bucket = std::optional<backend::tallyhold::BucketID>;
  using OnPurchased = std::function<void(const backend::tallyhold::PurchaseResponse&)>;
  virtual void Send(const Bucket& bucket, OnPurchased onSuccess, lumora::OnFail onFail) = 0;
  virtual void ApplyTo(LocalInventoryController& local) const = 0;

  PaymentsController* payments = nullptr;

 private:
  bool IsVerified() const;  // the server has it, though the answer was lost
  void SucceedLocally(SdkRuntime& sdk);
  void ReportSuccess(SdkRuntime& sdk);

  int lastTry = 0;  // in seconds of this run, from 1 on; 0: none yet
};

class PurchaseRequest : public BasePurchaseRequest {
 public:
  static constexpr NameOf<PurchaseRequest> FullName =
      "Korvo.QV.Mediator.Tallyhold.Payments.PurchaseRequest, QVSDK-Client";

 private:
  void Send(const Bucket& bucket, OnPurchased onSuccess, lumora::OnFail onFail) override;
  void ApplyTo(LocalInventoryController& local) const override;
};

// Spends something of the bucket in the same step, or all that the package holds.
class PurchaseAndDisposeRequest : public BasePurchaseRequest {
 public:
  static constexpr NameOf<PurchaseAndDisposeRequest> FullName =
      "Korvo.QV.Mediator.Tallyhold.Payments.PurchaseAndDisposeRequest, QVSDK-Client";
  bool DisposeAll = false;
  std::vector<backend::tallyhold::ItemUnit> DisposeItems;

  void Describe(Fields& fields) override;

 private:
  void Send(const Bucket& bucket, OnPurchased onSuccess, lumora::OnFail onFail) override;
  void ApplyTo(LocalInventoryController& local) const override;
};

std::vector<BasePurchaseRequest*> PurchasesIn(const ITallyholdQueue& queue);  // those that have a payment

}  // namespace lumora
