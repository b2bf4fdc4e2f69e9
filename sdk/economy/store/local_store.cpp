/*
 * Plays a device store inside the process. Requests do not call the listener themselves: they
 * queue answers with a delay, and Update counts the delays down and delivers what is due. Sales
 * are kept in a list that is read from a JSON file on first use and written back whole after each
 * change. Initialising queues the unconfirmed sales again, so a purchase that the listener left
 * pending comes back at the next start.
 */
#include "sdk/economy/store/local_store.h"

#include <algorithm>
#include <utility>

#include "base/guid.h"
#include "base/saved_json.h"
#include "sdk/economy/payments/receipts/receipt_signer.h"

namespace lumora {
namespace {

// "StarterPack" as "Starter Pack". A title in words stays as it is.
std::string InWords(const std::string& name) {
  std::string words;
  for (const char letter : name) {
    // Each ASCII capital starts a word unless a space precedes it, so "IAPPack" becomes "I A P
    // Pack".
    if (!words.empty() && words.back() != ' ' && letter >= 'A' && letter <= 'Z') words += ' ';
    words += letter;
  }
  return words;
}

}  // namespace

LocalStore::LocalStore(const Device& device) : device(device) {}
// Defined here because the header only declares ReceiptSigner, and unique_ptr needs the whole type
// to delete it.
LocalStore::~LocalStore() = default;

void LocalStore::Initialize(const StoreConfiguration& given) {
  configuration = given;
  answers.clear();  // they were for a run that has ended
  // With a file, the list is dropped and read again from disk. Without one, memory holds the only
  // copy, so it has to stay.
  if (!File().empty()) transactions.reset();
  if (const auto reason = initializationFailure)
    return answers.push_back({0, [=](IStoreListener& listener) { listener.OnInitializeFailed(*reason); }});

  std::vector<StoreProductInfo> products;
  for (const auto& product : configuration.Products) products.push_back(ProductInfo(product.Id));
  // Queued ahead of the open transactions, so that the listener knows the products before
  // purchases of them arrive.
  answers.push_back({0, [=](IStoreListener& listener) { listener.OnInitialized(products); }});
  for (const Transaction& transaction : Transactions())
    if (!transaction.isConfirmed) Report(transaction, 0);
}

StoreProductInfo LocalStore::ProductInfo(const std::string& productId) const {
  StoreProductInfo info{.Id = productId, .StoreSpecificId = productId, .IsoCurrencyCode = currency};
  const auto listed = std::ranges::find(configuration.Products, productId, &StoreConfiguration::Product::Id);
  if (listed == configuration.Products.end()) return info;
  // An entry in cents wins even when it holds no price, which takes the product off sale despite
  // its suggested price.
  const std::optional<int> price = cents.contains(productId) ? cents.at(productId) : listed->SuggestedCents;
  if (!price) return info;
  info.AvailableToPurchase = true;
  info.LocalizedTitle = InWords(listed->SuggestedTitle);
  info.LocalizedDescription = "A trial purchase: no money moves.";
  const char point = device.language == "en" ? '.' : ',';  // as most others have it
  // Adding 100 and cutting the first digit keeps the leading zero of the cents: 1205 gives "12"
  // and 105, cut to "05", so "12.05 USD".
  info.LocalizedPriceString =
      std::to_string(*price / 100) + point + std::to_string(100 + *price % 100).substr(1) + ' ' + currency;
  // One cent is 10'000 micros, so 499 becomes 4'990'000. The 64-bit factor matters from 214'749
  // cents on, where a 32-bit int would overflow.
  info.PriceMicros = *price * int64_t{10'000};
  return info;
}

void LocalStore::InitiatePurchase(const std::string& productId) {
  Outcome outcome;
  if (!nextOutcomes.empty()) {
    outcome = nextOutcomes.front();
    nextOutcomes.pop_front();
  }
  const auto isPending = [&](const Transaction& sold) { return sold.product == productId && !sold.isConfirmed; };
  // These checks overwrite the failure of a prepared outcome, which is used up either way. The
  // later one wins, so an open sale of a product no longer on offer fails as ProductUnavailable.
  if (std::ranges::any_of(Transactions(), isPending)) outcome.failure = PurchaseFailureReason::DuplicateTransaction;
  if (!ProductInfo(productId).AvailableToPurchase) outcome.failure = PurchaseFailureReason::ProductUnavailable;
  Sell(productId, outcome);
}

void LocalStore::Sell(const std::string& productId, Outcome outcome) {
  if (!outcome.failure) {
    Transactions();
    transactions->push_back({Guid::New().Text(), productId, device.utcNow(), outcome.isForged});
    // The sale is reported only once it is written. If writing fails, it is taken off the list
    // again and answered below as a failure with reason Unknown.
    if (Write()) return Report(transactions->back(), outcome.secondsLate);
    transactions->pop_back();
  }
  const PurchaseFailureReason reason = outcome.failure.value_or(PurchaseFailureReason::Unknown);
  answers.push_back({outcome.secondsLate, [=](auto& listener) { listener.OnPurchaseFailed(productId, reason); }});
}

void LocalStore::Report(const Transaction& sold, float secondsLate) {
  // The sale is captured by value, since the list may grow or be read anew before the answer is
  // due.
  const auto tell = [this, sold](IStoreListener& listener) {
    const ReceiptSigner::Order order{configuration.Store, configuration.AppBundleId, sold.product, sold.id, sold.at};
    StorePurchaseEvent purchase{ProductInfo(sold.product)};
    purchase.PurchasedProduct.TransactionId = sold.id;
    // A forged receipt is signed by a throwaway signer instead of the one that ReceiptKey asks.
    purchase.PurchasedProduct.Receipt = sold.isForged ? ReceiptSigner().Receipt(order) : Signer().Receipt(order);
    if (listener.ProcessPurchase(purchase) == PurchaseProcessingResult::Complete) ConfirmPendingPurchase(sold.id);
  };
  answers.push_back({secondsLate, tell});
}

void LocalStore::ConfirmPendingPurchase(const std::string& transactionId) {
  Transactions();
  const auto found = std::ranges::find(*transactions, transactionId, &Transaction::id);
  // An unknown or already confirmed id changes nothing. The mark is set before writing because
  // Write saves the list as it stands; if that fails, the mark is taken back and the sale is
  // reported again at the next start.
  if (found == transactions->end() || std::exchange(found->isConfirmed, true)) return;
  found->isConfirmed = Write();
}

void LocalStore::Update(float seconds, IStoreListener& listener) {
  // The queue is swapped out first, because a listener may cause new answers while the loop runs;
  // those wait for the next Update. An answer 2.5 seconds late, with updates of 1 second, goes to
  // 1.5, 0.5 and -0.5, and is told on the third.
  for (Answer& answer : std::exchange(answers, {})) {
    if ((answer.secondsLeft -= seconds) > 0)
      answers.push_back(std::move(answer));
    else
      answer.tell(listener);
  }
}

// A receipt is signed anew each time that it is reported, so no key has to outlast the run.
ReceiptSigner& LocalStore::Signer() {
  if (!signer) signer = std::make_unique<ReceiptSigner>();
  return *signer;
}

std::string LocalStore::ReceiptKey(StoreKind store) { return Signer().Key(store); }

// Without a folder for persistent data the path is empty, which keeps the transactions in memory
// only.
std::filesystem::path LocalStore::File() const {
  return device.persistentData.empty() ? "" : device.persistentData.parent_path() / "store_transactions.json";
}

const std::vector<LocalStore::Transaction>& LocalStore::Transactions() {
  if (transactions) return *transactions;
  transactions.emplace();
  if (File().empty()) return *transactions;
  ReadSavedJson(File(), File().string() + ".unreadable." + Guid::New().Text(), [this](const Json& saved) {
    for (const Json& entry : saved.Items()) {
      transactions->push_back({entry.At("id").Text(), entry.At("product").Text(),
                               DateTime::ParseIso(entry.At("at").Text()).value(), entry.At("isForged").Bool(),
                               entry.At("isConfirmed").Bool()});
    }
  });
  return *transactions;
}

int LocalStore::OpenTransactions() { return std::ranges::count(Transactions(), false, &Transaction::isConfirmed); }

// The list must have been loaded by Transactions() before this call. Without a file there is
// nothing to write, and that counts as success.
bool LocalStore::Write() {
  Json saved = Json::List();
  for (const Transaction& sold : *transactions) {
    saved.Add(Json::Object({{"id", sold.id},
                            {"product", sold.product},
                            {"at", sold.at.IsoText()},
                            {"isForged", sold.isForged},
                            {"isConfirmed", sold.isConfirmed}}));
  }
  return File().empty() || aroundWrite(File(), [&] { return WriteSyncedFile(File(), saved.Write(true)); });
}

}  // namespace lumora
