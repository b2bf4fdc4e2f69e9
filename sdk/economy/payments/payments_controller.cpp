#include "sdk/economy/payments/payments_controller.h"

#include <algorithm>

#include "backend/rpc/client_transport.h"
#include "backend/rpc/transport_exception.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/payments/payment_exceptions.h"
#include "sdk/economy/payments/purchase_requests.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {
namespace {

namespace tallyhold = backend::tallyhold;

// False when it is there already.
bool AddNaked(PaymentMap& payments, const tallyhold::Payment& payment) {
  if (payments.Contains(payment.Id().Id)) return false;
  payments[payment.Id().Id] = {payment.Package(), payment.Amount(), payment.At(), payment.Id(), payment.Currency()};
  return true;
}

// A request that the server cannot even read will never fare better.
OnFail FinalWhenMalformed(OnFail onFail) {
  return [onFail](std::exception_ptr failure) {
    const auto* transport = FailureAs<backend::TransportException>(failure);
    onFail(transport && transport->ResponseCode == 400 ? std::make_exception_ptr(PaymentException(transport->what()))
                                                       : failure);
  };
}

double InWholeUnits(const tallyhold::NakedPayment& payment) { return static_cast<double>(payment.Amount) / 100; }

struct PaymentSum {
  int count = 0;
  float amount = 0;
  void Add(const tallyhold::NakedPayment& payment) {
    ++count;
    amount += static_cast<float>(InWholeUnits(payment));
  }
};

}  // namespace

void PaymentsState::Describe(Fields& fields) {
  fields("VerifiedPayments", VerifiedPayments);
  BaseControllerState::Describe(fields);
}

PaymentsController::PaymentsController(SdkRuntime& sdk, tallyhold::PaymentServiceClient paymentService,
                                       TraitsController& traitsController, const ITallyholdQueue& queue)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.Payments}),
      paymentService(std::move(paymentService)),
      traitsController(traitsController),
      queue(queue) {
  Load();
  for (BasePurchaseRequest* request : PurchasesIn(queue)) request->SetValue(*this);
  UpdateLocalPaymentsList();
  firstServerTime = sdk.clock.ServerTimeUpdated.On([this] {
    firstServerTime.End();
    UpdatePaymentTraits();
  });
}

std::vector<QVPayment> PaymentsController::GetUserPayments() const {
  std::vector<QVPayment> history;
  for (const auto& [id, payment] : localPayments)
    history.push_back({id, payment.Currency, payment.Package.Id, payment.Amount, payment.At});
  return history;
}

void PaymentsController::UpdateLocalPaymentsList() {
  localPayments = State.VerifiedPayments;
  for (const BasePurchaseRequest* request : PurchasesIn(queue))
    if (!request->IsCurrentRequest()) AddNaked(localPayments, request->Payment);
  UpdatePaymentTraits();
}

void PaymentsController::AddPaymentToLocalList(const Payment& payment) {
  if (AddNaked(localPayments, payment)) UpdatePaymentTraits();
}

void PaymentsController::SetVerifiedServerPayments(const std::vector<Payment>& payments) {
  State.VerifiedPayments.Clear();
  for (const Payment& payment : payments) {
    State.VerifiedPayments.Remove(payment.Id().Id);
    AddNaked(State.VerifiedPayments, payment);
  }
  UpdateLocalPaymentsList();
  Save();
}

void PaymentsController::AddVerifiedServerPayments(const std::vector<Payment>& payments) {
  bool hasGrown = false;
  for (const Payment& payment : payments) {
    if (!AddNaked(State.VerifiedPayments, payment)) continue;
    hasGrown |= AddNaked(localPayments, payment);
    Save();
  }
  if (hasGrown) UpdatePaymentTraits();
}

bool PaymentsController::AllVerifiedServerPaymentsPaymentsAreNotExisted(const std::vector<Payment>& payments) const {
  return std::ranges::none_of(payments, [this](auto& one) { return State.VerifiedPayments.Contains(one.Id().Id); });
}

void PaymentsController::RetrieveAllPurchases(std::function<void()> onSuccess, OnFail onFail) {
  using Answer = tallyhold::PaymentService::OutGetPurchases;
  const auto onAnswer = [=, this](const Answer& answer) {
    if (const auto* purchases = answer.As<Answer::UserPurchases>()) {
      SetVerifiedServerPayments(purchases->Value.Payments);
      return onSuccess();
    }
    const auto& failure = answer.As<Answer::CommonFailure>()->Value;
    QVDebug::Store.LogError("PaymentsController:: Retrieving purchases fail. Code: {0}. Error: \"{1}\"",
                            {std::to_string(failure.Code), failure.Message});
    FailWith(onFail, CommonFailureTallyholdException(failure.Message));
  };
  paymentService.GetPurchases(backend::shared::OffsetLimit{.Limit = INT16_MAX, .Offset = 0}, onAnswer, onFail);
}

template <class Answer>
std::function<void(const Answer&)> PaymentsController::Answered(const Payment& payment, OnPurchased onSuccess,
                                                                OnFail onFail) {
  return [=, this](const Answer& answer) {
    if (const auto* response = answer.template As<typename Answer::PurchaseResponse>()) {
      AddVerifiedServerPayments({payment});
      onSuccess(response->Value);
    } else if (const auto* failure = answer.template As<typename Answer::CommonFailure>()) {
      QVDebug::Tallyhold.LogError(
          "PaymentsController:: Purchase \"{0}\" for package \"{1}\" failed with CommonFailure. Code: {2}. Error: "
          "\"{3}\".",
          {payment.Id().Id, payment.Package().Id.Text(), std::to_string(failure->Value.Code), failure->Value.Message});
      FailWith(onFail, CommonFailureTallyholdException());
    } else if (const auto* refusal = answer.template As<typename Answer::PurchaseFailure>()) {
      onFail(Refused(payment, refusal->Value));
    } else if (answer.template As<typename Answer::UnknownItemsFailure>()) {
      FailWith(onFail, Payments::UnknownItemsException());
    } else {
      FailWith(onFail, Payments::NotEnoughItemsException());
    }
  };
}

std::exception_ptr PaymentsController::Refused(const Payment& payment, const tallyhold::PurchaseFailure& failure) {
  using Failure = tallyhold::PurchaseFailure;
  if (localPayments.Remove(payment.Id().Id)) UpdatePaymentTraits();
  if (failure.As<Failure::ActiveSubscriptionFailure>()) return std::make_exception_ptr(ActiveSubscriptionException());
  if (failure.As<Failure::InvalidPaymentFailure>()) return std::make_exception_ptr(InvalidPaymentException());
  if (failure.As<Failure::UnknownPackageFailure>()) return std::make_exception_ptr(UnknownPackageException());
  return std::make_exception_ptr(UnknownPaymentException());
}

void PaymentsController::ProcessPurchaseRequest(const Payment& payment, const Bucket& bucket, OnPurchased onSuccess,
                                                OnFail onFail) {
  paymentService.Purchase(payment, bucket, sdk.timeUtils.UtcOffsetSeconds(),
                          Answered<tallyhold::PaymentService::OutPurchase>(payment, onSuccess, onFail),
                          FinalWhenMalformed(onFail), {}, &TransportFactory::TransportContextJwtFailOnAuth);
}

void PaymentsController::ProcessPurchaseAndDisposeRequest(const Payment& payment, const Bucket& bucket, bool disposeAll,
                                                          const std::vector<tallyhold::ItemUnit>& disposeItems,
                                                          OnPurchased onSuccess, OnFail onFail) {
  paymentService.PurchaseAndDispose(
      payment, disposeAll, disposeItems, bucket, sdk.timeUtils.UtcOffsetSeconds(),
      Answered<tallyhold::PaymentService::OutPurchaseAndDispose>(payment, onSuccess, onFail),
      FinalWhenMalformed(onFail), {}, &TransportFactory::TransportContextJwtFailOnAuth);
}

void PaymentsController::UpdatePaymentTraits() {
  constexpr std::chrono::days Day(1);
  const DateTime now = sdk.clock.ReliableUtcTime();
  const tallyhold::NakedPayment *first = nullptr, *last = nullptr;
  PaymentSum total, last30Days, last7Days, today;
  float largest = 0;
  for (const auto& [id, payment] : localPayments) {
    const auto amount = static_cast<float>(InWholeUnits(payment));
    largest = total.count == 0 ? amount : std::max(largest, amount);
    total.Add(payment);
    if (payment.At == DateTime()) continue;
    const DateTime at = payment.At.ToUtc();
    if (!first || at < first->At.ToUtc()) first = &payment;
    if (!last || at > last->At.ToUtc()) last = &payment;
    const int64_t daysAgo = (now.Date() - at.Date()) / Day;
    if (daysAgo <= 30) last30Days.Add(payment);
    if (daysAgo <= 7) last7Days.Add(payment);
    if (daysAgo == 0) today.Add(payment);
  }

  const auto set = [this](const std::string& name, auto variable) {
    traitsController.SetTrait("$Payments." + name, {std::move(variable)}, UpdateTraitType::OverrideIfExists);
  };
  set("PaymentCount", Int64Variable(total.count));
  if (first) {
    set("FirstPaymentDate", DateTimeVariable(first->At.ToUtc()));
    set("FirstPaymentAmount", Float64Variable(InWholeUnits(*first)));
    set("LastPaymentDate", DateTimeVariable(last->At.ToUtc()));
    set("LastPaymentAmount", Float64Variable(InWholeUnits(*last)));
    set("LastPaymentCurrency", StringVariable(std::string(last->Currency)));
    set("DeviceDaysSinceLastPayment", Int64Variable((now - last->At.ToUtc()) / Day));
  }
  set("PaymentCountLast30Days", Int64Variable(last30Days.count));
  set("PaymentCountLast7Days", Int64Variable(last7Days.count));
  set("PaymentCountToday", Int64Variable(today.count));
  set("LargestPurchaseAmount", Float64Variable(largest));
  set("TotalAmountPaid", Float64Variable(total.amount));
  set("PaymentAmountToday", Float64Variable(today.amount));
  set("PaymentAmountLast7Days", Float64Variable(last7Days.amount));
  set("PaymentAmountLast30Days", Float64Variable(last30Days.amount));
}

}  // namespace lumora
