#pragma once
#include "backend/rpc/transport_exception.h"
#include "sdk/economy/inventory/testing.h"
#include "sdk/economy/payments/qv_payments.h"

namespace lumora {

// For tests: a phone with a store. How each call has ended stands in `heard`: "done", or the failure's message.
struct PurchaseTest : GoodsTest {
  using Outcome = LocalStore::Outcome;
  using Texts = std::vector<std::string>;
  static inline const Guid SmallCrystals = *Guid::Parse("11a9a637-5b0c-40e8-94d4-a1ca1fb30bd3"),  // 50 for 1.99
      LargeCrystals = *Guid::Parse("ff84045f-153d-4938-8580-6742d2dc3dd4"),                       // 500 for 9.99
      DailyCrystals = *Guid::Parse("5751e8a2-3ba8-4a30-b7de-36ce8e757eb7");                       // 30, then 10 a day

  auto Done() {
    return [this](const auto&) { heard.push_back("done"); };
  }
  OnFail Failed() {
    return [this](std::exception_ptr failure) { heard.push_back(backend::MessageOf(failure)); };
  }

  // Starts the program anew, logs in, and starts the store.
  void OpenShop() {
    phone.Kill();
    phone.Launch();
    listening = QVPayments::OnUnprocessedPaymentComplete().On(
        [this](const QVUnprocessedPurchaseInfo& late) { restored.push_back(late.Package.Name + '/' + late.Bucket); });
    QVPayments::InitStore({}, Failed());
    Pass();
  }
  void Buy(const Guid& package, const std::string& bucket = "") {
    QVPayments::Purchase(package, bucket, Done(), Failed());
    Pass();
  }
  void BuyOnAnotherDevice(const Guid& package) {
    TestDevice tablet(server.Address());
    tablet.device.store = phone.device.store;  // the same id, and so the same player
    tablet.Launch();
    QVPayments::InitStore({}, {});
    tablet.Wait();
    QVPayments::Purchase(package, "", {}, {});
    tablet.Wait(1);
    phone.Use();
  }
  void Pass(double seconds = 0) {
    phone.Wait(seconds);
    phone.Wait();
  }

  LocalStore& store = *phone.appStore;
  Texts heard, restored;
  Subscription listening;
};

}  // namespace lumora
