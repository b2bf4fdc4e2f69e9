#include "sdk/economy/payments/payments_validator.h"

#include "base/text.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

template <class StorePayment>
StorePayment NewPayment(const PaymentsConverter& from, DateTime at) {
  StorePayment payment;
  payment.Id = {.Id = from.product.TransactionId, .App = from.appId};
  payment.Package = {.Id = from.packageId, .App = from.appId};
  payment.Amount = from.priceInCents;
  payment.Currency = from.product.IsoCurrencyCode;
  payment.At = at.ToLocal();
  return payment;
}

bool IsTrue(const Json& value) {
  if (value.IsBool()) return value.Bool();
  const std::string text = ToLower(Trim(value.Text()));
  if (text != "true" && text != "false") value.Fail("expected true or false");
  return text == "true";
}

void LogUnfitReceipt(StoreKind store, const std::string& message) {
  const std::string start = "PaymentsValidator:: Exception during creating model of ";
  if (store == StoreKind::GooglePlay) return QVDebug::Store.LogError(start + "GooglePlay payment: \"{0}\".", {message});
  QVDebug::Store.LogError(start + (store == StoreKind::AppStore ? "AppStore" : "Amazon") + " payment: " + message);
}

}  // namespace

backend::tallyhold::AmazonPayment PaymentsConverter::ToAmazonPayment(DateTime now) const {
  const Json receipt = Json::Parse(product.Receipt);
  const Json *store = receipt.Find("Store"), *payloadText = receipt.Find("Payload");
  if (!store || store->Text().find("Amazon") == std::string::npos || !payloadText)
    throw std::runtime_error("Wrong Amazon receipt data.");
  const Json payload = payloadText->IsNull() ? Json() : Json::Parse(payloadText->Text());
  if (payload.IsNull()) throw std::runtime_error("Amazon receipt payload is null.");

  auto payment = NewPayment<backend::tallyhold::AmazonPayment>(*this, now);
  payment.UserID = payload.At("userId").Text();
  payment.Sandbox = IsTrue(payload.At("isSandbox"));
  payment.TransactionID = payment.ReceiptID = payload.At("receiptId").Text();
  payment.ProductID = product.Id;
  return payment;
}

backend::tallyhold::GooglePayment PaymentsConverter::ToGooglePayment(
    const std::vector<PurchaseReceipt>& receipts) const {
  if (receipts.size() != 1)
    throw std::runtime_error("PurchasedProductReceipt list is empty or has more than 1 receipt");
  const PurchaseReceipt& receipt = receipts.front();
  if (receipt.Store != StoreKind::GooglePlay) throw std::runtime_error("Recipe is null");

  auto payment = NewPayment<backend::tallyhold::GooglePayment>(*this, receipt.PurchaseDate);
  payment.PackageName = receipt.PackageName;
  payment.PurchaseState = receipt.PurchaseState;
  payment.TransactionID = receipt.TransactionID;
  payment.PurchaseToken = receipt.PurchaseToken;
  payment.ProductID = receipt.ProductID;
  return payment;
}

backend::tallyhold::ApplePayment PaymentsConverter::ToApplePayment(const std::vector<PurchaseReceipt>& receipts) const {
  if (receipts.empty()) throw std::runtime_error("PurchasedProductReceipt list is empty");
  const PurchaseReceipt& receipt = receipts.front();
  if (receipt.Store != StoreKind::AppStore) throw std::runtime_error("Recipe is null");

  auto payment = NewPayment<backend::tallyhold::ApplePayment>(*this, receipt.PurchaseDate);
  payment.CancellationDate = receipt.CancellationDate;
  payment.OriginalPurchaseDate = receipt.OriginalPurchaseDate;
  payment.OriginalTransactionIdentifier = receipt.OriginalTransactionIdentifier;
  payment.Quantity = receipt.Quantity;
  payment.SubscriptionExpirationDate = receipt.SubscriptionExpirationDate;
  payment.TransactionID = receipt.TransactionID;
  payment.ProductID = receipt.ProductID;
  const Json envelope = Json::Parse(product.Receipt);
  if (const Json* payload = envelope.Find("Payload")) payment.Payload = payload->Text();
  return payment;
}

PaymentsValidator::PaymentsValidator(SdkRuntime& sdk, StoreKind currentStore, std::string googlePublicKey,
                                     std::string appleRootCert, std::string appBundleId)
    : BaseController(sdk),
      currentStore(currentStore),
      key(std::move(currentStore == StoreKind::GooglePlay ? googlePublicKey : appleRootCert)),
      appBundleId(std::move(appBundleId)) {
  if (currentStore < StoreKind::AppStore || currentStore > StoreKind::AmazonMarketplace)
    throw std::out_of_range("currentStore");
}

std::vector<PurchaseReceipt> PaymentsValidator::Validate(const StoreProductInfo& product) const {
  IAppStore* store = sdk.setup.appStore.get();
  return ValidateReceipt(product.Receipt, currentStore, key.empty() && store ? store->ReceiptKey(currentStore) : key,
                         appBundleId);
}

PaymentValidationResult PaymentsValidator::VerifyPurchase(const StorePurchaseEvent& purchase, const Guid& packageId,
                                                          int priceInCents) const {
  using Reason = QVPaymentFailException::ReasonEnum;
  const StoreProductInfo& product = purchase.PurchasedProduct;
  const PaymentsConverter converter{product, sdk.Settings().AppId(), priceInCents, packageId};
  try {
    if (currentStore == StoreKind::AppStore) return {.Payment = converter.ToApplePayment(Validate(product))};
    if (currentStore == StoreKind::GooglePlay) return {.Payment = converter.ToGooglePayment(Validate(product))};
    return {.Payment = converter.ToAmazonPayment(sdk.clock.ReliableLocalTime())};
  } catch (const MissingStoreKeyException& error) {
    QVDebug::Store.LogError("PaymentsValidator:: {0}.", {error.what()});
    return {.Exception = QVPaymentFailException(Reason::InvalidReceipt, product.Id), .IsUnchecked = true};
  } catch (const ReceiptSecurityException&) {
    return {QVPaymentFailException(Reason::InvalidReceipt, product.Id)};
  } catch (const std::exception& error) {
    LogUnfitReceipt(currentStore, error.what());
    return {QVPaymentFailException(Reason::Unknown, product.Id)};
  }
}

}  // namespace lumora
