#include "sdk/economy/payments/receipts/receipt_validator.h"

#include <gtest/gtest.h>

#include "base/text.h"
#include "sdk/core/settings/settings.h"
#include "sdk/economy/payments/receipts/receipt_signer.h"

namespace lumora {
namespace {

const DateTime SoldAt(2026, 3, 5, 14, 7, 9, 0, DateTime::Kind::Utc);

TEST(Receipts, AreReadOnlyWithTheirOwnKeyAppAndStore) {
  const ReceiptSigner signer(ReceiptSigner::Cipher::Rsa), forger;
  for (const auto& [store, other] :
       {std::pair(StoreKind::AppStore, StoreKind::GooglePlay), std::pair(StoreKind::GooglePlay, StoreKind::AppStore)}) {
    const ReceiptSigner::Order order{store, "app", "lamp", "t-1", SoldAt};
    const std::string receipt = signer.Receipt(order), key = signer.Key(store);
    const auto read = ValidateReceipt(receipt, store, key, "app");
    ASSERT_EQ(read.size(), 1);
    EXPECT_EQ(read[0].ProductID, "lamp");
    EXPECT_EQ(read[0].TransactionID, "t-1");
    EXPECT_EQ(read[0].PurchaseDate, SoldAt);

    for (const std::string& wrong :
         {forger.Receipt(order), signer.Receipt({store, "another app", "lamp", "t-1", SoldAt}),
          signer.Receipt({other, "app", "lamp", "t-1", SoldAt}), receipt.substr(0, 80), std::string("[]")})
      EXPECT_THROW(ValidateReceipt(wrong, store, key, "app"), ReceiptSecurityException) << wrong;
    EXPECT_THROW(ValidateReceipt(receipt, store, "", "app"), MissingStoreKeyException);
  }
}

TEST(Receipts, CannotBeChangedOrSignedByAMereDeveloper) {
  const ReceiptSigner signer, developer(ReceiptSigner::Cipher::EllipticCurve, false);
  using enum StoreKind;
  const std::string google = Replace(signer.Receipt({GooglePlay, "app", "lamp", "t-1", SoldAt}), "lamp", "gold");
  EXPECT_THROW(ValidateReceipt(google, GooglePlay, signer.Key(GooglePlay), "app"), ReceiptSecurityException);

  const ReceiptSigner::Order order{AppStore, "app", "a lamp", "t-1", SoldAt};
  Json apple = Json::Parse(signer.Receipt(order));
  std::string container;
  ASSERT_TRUE(FromBase64(apple.At("Payload").Text(), container));
  apple["Payload"] = ToBase64(Replace(container, "a lamp", "a gold"));
  EXPECT_THROW(ValidateReceipt(apple.Write(), AppStore, signer.Key(AppStore), "app"), ReceiptSecurityException);
  EXPECT_THROW(ValidateReceipt(developer.Receipt(order), AppStore, developer.Key(AppStore), "app"),
               ReceiptSecurityException);
}

}  // namespace
}  // namespace lumora
