#include "sdk/economy/payments/qv_payments.h"

#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/sdk_state_checker.h"
#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/session/analytics/analytics_variables.h"

namespace lumora {
namespace {

IStoreMediator& LocalStoreMediator() {
  IStoreMediator* mediator = AfterInit<TallyholdController>("get local store");
  return mediator ? *mediator : throw SdkNotInitedException();
}

AnalyticsCustomVariables PurchaseVariablesOf(const QVPaymentsGenerated::AnalyticsData& data) {
  AnalyticsCustomVariables variables;
  variables.AddStringVariable("levelAttemptId", data.LevelAttemptId, "char6");
  variables.AddStringVariable("precedingAction", data.PrecedingAction, "char4");
  variables.AddStringVariable("miscInfo", data.MiscInfo, "char35");
  variables.AddStringVariable("shopType", data.ShopType, "char36");
  variables.AddStringVariable("groupId", data.GroupId, "char38");
  variables.AddStringVariable("sectionId", data.SectionId, "char39");
  variables.AddStringVariable("offerId", data.OfferId, "char40");
  variables.AddInt64Variable("level", data.Level, "int13");
  variables.AddInt64Variable("levelVer", data.LevelVer, "int14");
  variables.AddInt64Variable("movesTaken", data.MovesTaken, "int20");
  variables.AddInt64Variable("pathId", data.PathId, "int16");
  variables.AddStringVariable("transactionId", data.TransactionId, "char5");
  variables.AddStringVariable("currencyBalance", data.CurrencyBalance, "char15");
  variables.AddStringVariable("currencySource", data.CurrencySource, "char16");
  variables.AddStringVariable("currencySink", data.CurrencySink, "char17");
  variables.AddStringVariable("targetType", data.TargetType, "char20");
  variables.AddStringVariable("targetGoal", data.TargetGoal, "char21");
  variables.AddStringVariable("targetCollected", data.TargetCollected, "char22");
  variables.AddStringVariable("targetStrengthGoal", data.TargetStrengthGoal, "char23");
  variables.AddStringVariable("targetStrengthCollected", data.TargetStrengthCollected, "char24");
  variables.AddStringVariable("bonusesCreated", data.BonusesCreated, "char25");
  variables.AddStringVariable("effectsActivated", data.EffectsActivated, "char26");
  variables.AddInt64Variable("actionType", data.ActionType, "int11");
  return variables;
}

}  // namespace

std::string QVPayments::GooglePublicKey() { return SdkRuntime::Required().Use<Kept>().googlePublicKey; }

void QVPayments::SetGooglePublicKey(std::string bytes) {
  if (SdkRuntime* sdk = SdkStateChecker::CheckNotInit("google public key")) sdk->Use<Kept>().googlePublicKey = bytes;
}

std::string QVPayments::AppleRootCert() { return SdkRuntime::Required().Use<Kept>().appleRootCert; }

void QVPayments::SetAppleRootCert(std::string bytes) {
  if (SdkRuntime* sdk = SdkStateChecker::CheckNotInit("apple root cert")) sdk->Use<Kept>().appleRootCert = bytes;
}

StoreIdentifierPolicyDelegate QVPayments::CustomStoreIdentifierPolicy() {
  return SdkRuntime::Required().Use<Kept>().customStoreIdentifierPolicy;
}

void QVPayments::SetCustomStoreIdentifierPolicy(StoreIdentifierPolicyDelegate policy) {
  if (SdkRuntime* sdk = SdkStateChecker::CheckNotInit("custom store identifier policy"))
    sdk->Use<Kept>().customStoreIdentifierPolicy = std::move(policy);
}

void QVPayments::InitStore(std::function<void(QVStore)> onSuccess, OnFail onFail) {
  if (IStoreMediator* mediator = AfterInit<TallyholdController>("init store", onFail))
    mediator->InitStore(SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail));
}

Event<const QVUnprocessedPurchaseInfo&>& QVPayments::OnUnprocessedPaymentComplete() {
  return SdkRuntime::Required().Use<Kept>().unprocessedPaymentComplete;
}

bool QVPayments::IsStoreInitialized() { return LocalStoreMediator().IsStoreInitialized(); }

QVStore QVPayments::Store() { return LocalStoreMediator().GetStore(); }

void QVPayments::Purchase(const Guid& packageId, const std::string& bucket, OnBought onSuccess, OnFail onFail) {
  ApiPaymentsHelper::Purchase(packageId, bucket, nullptr, onSuccess, onFail);
}

void QVPayments::PurchaseAndDispose(const Guid& packageId, const std::string& bucket, bool disposeAll,
                                    const Items& disposeItems, OnBought onSuccess, OnFail onFail) {
  ApiPaymentsHelper::PurchaseAndDispose(packageId, bucket, disposeAll, disposeItems, nullptr, onSuccess, onFail);
}

std::vector<QVPayment> QVPayments::LocalPurchaseHistory() {
  const IStoreMediator* mediator = AfterInit<TallyholdController>("get local purchase history");
  return mediator ? mediator->GetUserPayments() : std::vector<QVPayment>();
}

QVUserSubsAndDeliveries QVPayments::UserSubsAndDeliveries() {
  const IStoreMediator* mediator = AfterInit<TallyholdController>("get subs and deliveries");
  return mediator ? mediator->GetUserSubsAndDeliveries() : QVUserSubsAndDeliveries();
}

void QVPayments::RetrieveUserSubsAndDeliveries(std::function<void(QVUserSubsAndDeliveries)> onSuccess, OnFail onFail) {
  if (IStoreMediator* mediator = AfterLogin<TallyholdController>("retrieve subs and deliveries", onFail))
    mediator->RetrieveUserSubsAndDeliveries(SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail));
}

void QVPayments::CollectDeliveries(const Guid& packageId, std::function<void(QVUserInventory)> onSuccess,
                                   OnFail onFail) {
  CollectDeliveries(packageId, "", onSuccess, onFail);
}

void QVPayments::CollectDeliveries(const Guid& packageId, const std::string& bucket,
                                   std::function<void(QVUserInventory)> onSuccess, OnFail onFail) {
  if (IStoreMediator* mediator = AfterLogin<TallyholdController>("collect deliveries", onFail))
    mediator->Collect(packageId, bucket, SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail));
}

void ApiPaymentsHelper::Purchase(const Guid& packageId, const std::string& bucket,
                                 const AnalyticsCustomVariables* variables, QVPayments::OnBought onSuccess,
                                 OnFail onFail) {
  if (IStoreMediator* mediator = AfterLogin<TallyholdController>("make purchase", onFail))
    mediator->PurchasePackage(packageId, bucket, variables, SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail));
}

void ApiPaymentsHelper::PurchaseAndDispose(const Guid& packageId, const std::string& bucket, bool disposeAll,
                                           const QVPayments::Items& disposeItems,
                                           const AnalyticsCustomVariables* variables, QVPayments::OnBought onSuccess,
                                           OnFail onFail) {
  if (IStoreMediator* mediator = AfterLogin<TallyholdController>("make purchase", onFail)) {
    mediator->PurchasePackageAndDisposeItems(packageId, bucket, variables, disposeAll, disposeItems,
                                             SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail));
  }
}

void QVPaymentsGenerated::Purchase(const Guid& packageId, const std::string& bucket, const AnalyticsData& data,
                                   QVPayments::OnBought onSuccess, OnFail onFail) {
  const AnalyticsCustomVariables variables = PurchaseVariablesOf(data);
  ApiPaymentsHelper::Purchase(packageId, bucket, &variables, onSuccess, onFail);
}

void QVPaymentsGenerated::PurchaseAndDispose(const Guid& packageId, const std::string& bucket, bool disposeAll,
                                             const QVPayments::Items& disposeItems, const AnalyticsData& data,
                                             QVPayments::OnBought onSuccess, OnFail onFail) {
  const AnalyticsCustomVariables variables = PurchaseVariablesOf(data);
  ApiPaymentsHelper::PurchaseAndDispose(packageId, bucket, disposeAll, disposeItems, &variables, onSuccess, onFail);
}

}  // namespace lumora
