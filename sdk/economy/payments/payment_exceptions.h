#pragma once
#include "sdk/economy/queue/tallyhold_exceptions.h"

// How the server refuses a purchase or a collection: for good, unless it says otherwise.
namespace lumora {

struct PaymentException : TallyholdException {
  using TallyholdException::TallyholdException;
};

struct InvalidPaymentException : PaymentException {
  InvalidPaymentException() : PaymentException("Can't purchase. Reason: \"Invalid Payment\".") {}
};

struct ActiveSubscriptionException : PaymentException {
  ActiveSubscriptionException() : PaymentException("Can't purchase. Reason: \"Active Subscription Failure\".") {}
};

struct UnknownPackageException : PaymentException {
  UnknownPackageException() : PaymentException("Can't purchase. Reason: \"Unknown Package\".") {}
};

// The store has not told the server yet; the queue tries again.
struct UnknownPaymentException : PaymentException {
  UnknownPaymentException() : PaymentException("Can't purchase. Reason: \"Unknown Payment\".") {}
};

struct CollectNotAvailableException : PaymentException {
  CollectNotAvailableException() : PaymentException("Collect not available") {}
};

struct PackageNotFoundException : PaymentException {
  PackageNotFoundException() : PaymentException("Can't collect package. Reason: \"Unknown Package\".") {}
};

namespace Payments {

struct UnknownItemsException : PaymentException {
  UnknownItemsException() : PaymentException("Unknown items failure.") {}
};

struct NotEnoughItemsException : PaymentException {
  NotEnoughItemsException() : PaymentException("Not enough items.") {}
};

}  // namespace Payments

}  // namespace lumora
