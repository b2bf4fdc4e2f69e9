#pragma once
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/files.h"
#include "engine/device/device.h"
#include "sdk/economy/store/app_store.h"

namespace lumora {

class ReceiptSigner;

// Stands in for the store of a phone, in whose name and forms it answers; no money moves. Every transaction is on its
// disk before it is reported, and is reported again at each start until it is confirmed. It does nothing before it is
// initialised, and makes its key for the first receipt.
class LocalStore : public IAppStore {
 public:
  struct Transaction {
    std::string id, product;
    DateTime at;
    bool isForged = false, isConfirmed = false;
  };

  // Its file lies beside the device's folder of files, so that it survives a reinstall.
  explicit LocalStore(const Device& device);
  ~LocalStore() override;

  void Initialize(const StoreConfiguration& configuration) override;
  void InitiatePurchase(const std::string& productId) override;
  void ConfirmPendingPurchase(const std::string& transactionId) override;
  void Update(float seconds, IStoreListener& listener) override;
  std::string ReceiptKey(StoreKind store) override;

  const std::vector<Transaction>& Transactions();  // oldest first

  // --- for tests
  int OpenTransactions();
  // How a purchase goes. A late one is paid at once, but told only after so much frame time.
  struct Outcome {
    std::optional<PurchaseFailureReason> failure;
    float secondsLate = 0;
    bool isForged = false;

    static Outcome Cancel() { return {PurchaseFailureReason::UserCancelled}; }
    static Outcome Decline() { return {PurchaseFailureReason::PaymentDeclined}; }
    static Outcome Late(float seconds) { return {.secondsLate = seconds}; }
    static Outcome Forge() { return {.isForged = true}; }
  };
  std::deque<Outcome> nextOutcomes;
  std::optional<InitializationFailureReason> initializationFailure;
  std::string currency = "USD";
  std::map<std::string, std::optional<int>> cents;  // by product, in place of the suggested price; none: not for sale
  AroundWrite aroundWrite = JustWrite;
  // Sells without being asked by the game, as when a parent has at last agreed.
  void Sell(const std::string& productId, Outcome outcome);

 private:
  struct Answer {
    float secondsLeft;
    std::function<void(IStoreListener&)> tell;
  };

  StoreProductInfo ProductInfo(const std::string& productId) const;
  void Report(const Transaction& transaction, float secondsLate);
  ReceiptSigner& Signer();
  std::filesystem::path File() const;
  bool Write();

  const Device& device;
  StoreConfiguration configuration;
  std::optional<std::vector<Transaction>> transactions;  // read when first needed
  std::vector<Answer> answers;
  std::unique_ptr<ReceiptSigner> signer;
};

}  // namespace lumora
