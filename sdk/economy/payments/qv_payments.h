#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "sdk/core/runtime/safe_callback.h"
#include "sdk/economy/payments/qv_payment.h"
#include "sdk/economy/store/qv_store.h"

namespace lumora {

struct AnalyticsCustomVariables;

struct QVUnprocessedPurchaseInfo {
  std::string Bucket;  // empty for none
  QVPackage Package;
};

// What the player buys for money. An empty name of a bucket means the main one.
class QVPayments {
 public:
  using Items = std::vector<QVInventoryItemAmountPair>;
  using OnBought = std::function<void(const StorePurchaseEvent&)>;

  // --- to be set before the SDK is initialised; the key and the certificate are in DER
  static std::string GooglePublicKey();
  static void SetGooglePublicKey(std::string bytes);
  static std::string AppleRootCert();
  static void SetAppleRootCert(std::string bytes);
  static StoreIdentifierPolicyDelegate CustomStoreIdentifierPolicy();
  static void SetCustomStoreIdentifierPolicy(StoreIdentifierPolicyDelegate policy);

  // Asks the device's store for its prices. What was paid for but has not arrived comes after this, so call it at every
  // start, and listen first.
  static void InitStore(std::function<void(QVStore)> onSuccess, OnFail onFail);
  static Event<const QVUnprocessedPurchaseInfo&>& OnUnprocessedPaymentComplete();
  static bool IsStoreInitialized();  // these two throw SdkNotInitedException
  static QVStore Store();

  // On success the goods are in the inventory, whether the server has answered or is away. The store's failures are
  // QVPaymentFailException, the server's PaymentException.
  static void Purchase(const Guid& packageId, const std::string& bucket, OnBought onSuccess, OnFail onFail);
  // A purchase overtakes the queued changes, but for a drop of its bucket. So it can spend only its package and what
  // the server has counted already.
  static void PurchaseAndDispose(const Guid& packageId, const std::string& bucket, bool disposeAll,
                                 const Items& disposeItems, OnBought onSuccess, OnFail onFail);
  static std::vector<QVPayment> LocalPurchaseHistory();  // with those that are still queued

  static QVUserSubsAndDeliveries UserSubsAndDeliveries();
  static void RetrieveUserSubsAndDeliveries(std::function<void(QVUserSubsAndDeliveries)> onSuccess, OnFail onFail);
  static void CollectDeliveries(const Guid& packageId, std::function<void(QVUserInventory)> onSuccess, OnFail onFail);
  static void CollectDeliveries(const Guid& packageId, const std::string& bucket,
                                std::function<void(QVUserInventory)> onSuccess, OnFail onFail);

 private:
  friend class TallyholdController;
  struct Kept {
    Event<const QVUnprocessedPurchaseInfo&> unprocessedPaymentComplete;
    std::string googlePublicKey, appleRootCert;
    StoreIdentifierPolicyDelegate customStoreIdentifierPolicy;
  };
};

// Purchases with variables for their analytics event; these may be null.
struct ApiPaymentsHelper {
  static void Purchase(const Guid& packageId, const std::string& bucket, const AnalyticsCustomVariables* variables,
                       QVPayments::OnBought onSuccess, OnFail onFail);
  static void PurchaseAndDispose(const Guid& packageId, const std::string& bucket, bool disposeAll,
                                 const QVPayments::Items& disposeItems, const AnalyticsCustomVariables* variables,
                                 QVPayments::OnBought onSuccess, OnFail onFail);
};

// Purchases that tell analytics where in the game they were made.
struct QVPaymentsGenerated {
  struct AnalyticsData {
    std::optional<std::string> LevelAttemptId, PrecedingAction, MiscInfo, ShopType, GroupId, SectionId, OfferId;
    std::optional<int> Level, LevelVer, MovesTaken, PathId;
    std::optional<std::string> TransactionId, CurrencyBalance, CurrencySource, CurrencySink, TargetType, TargetGoal,
        TargetCollected, TargetStrengthGoal, TargetStrengthCollected, BonusesCreated, EffectsActivated;
    std::optional<int> ActionType;
  };

  static void Purchase(const Guid& packageId, const std::string& bucket, const AnalyticsData& data,
                       QVPayments::OnBought onSuccess, OnFail onFail);
  static void PurchaseAndDispose(const Guid& packageId, const std::string& bucket, bool disposeAll,
                                 const QVPayments::Items& disposeItems, const AnalyticsData& data,
                                 QVPayments::OnBought onSuccess, OnFail onFail);
};

}  // namespace lumora
