#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "base/ordered_map.h"
#include "sdk/economy/inventory/qv_user_inventory.h"

namespace lumora::backend::tallyhold {
enum class DeliverySchedule : int32_t;
enum class StoreCurrency : int32_t;
enum class SubscriptionStatus : int32_t;
}  // namespace lumora::backend::tallyhold

// What the game is told about packages and subscriptions: copies, which later changes do not reach.
namespace lumora {

// Empty until the store has told them.
struct QVLocalizedPackage {
  std::string LocalizedTitle, LocalizedDescription, LocalizedPriceString;
  int LocalizedPriceCents = 0;
  double LocalizedPrice() const { return LocalizedPriceCents / 100.0; }
};

// What a package delivers over time.
struct QVDelivery {
  bool Cumulate = false;
  std::optional<uint16_t> Limit, Multiplier, Offset;
  backend::tallyhold::DeliverySchedule Schedule{};
  QVGenericInventoryItemAmountPair Item;
};

struct QVPackage {
  Guid Id;
  std::string StoreId, Name;
  int AnchorCost = 0;  // cents
  backend::tallyhold::StoreCurrency AnchorCurrency{};
  bool Public = false, Disabled = false;
  std::vector<QVGenericInventoryItemAmountPair> Goods;
  std::vector<QVDelivery> Deliveries;
  OrderedMap<std::string, std::string> Meta;
  QVLocalizedPackage LocalizedInfo;
};

struct QVStore {
  DateTime UpdatedAt;
  std::string IsoCurrencyCode;
  OrderedMap<Guid, QVPackage> Packages;  // those that can be bought
};

// Its message is the name of the reason.
struct QVStoreInitializeException : std::runtime_error {
  explicit QVStoreInitializeException(const std::string& message = "") : runtime_error(message) {}
};

// Answers the product id to use in place of a package's own.
using StoreIdentifierPolicyDelegate = std::function<std::string(const std::string& storeId)>;

struct QVSubscription {
  DateTime LastClaimAt, SubscribedAt;
  backend::tallyhold::SubscriptionStatus Status{};
  Guid PackageId;
};

struct QVUserDelivery {
  Guid PackageId;
  std::vector<QVGenericInventoryItemAmountPair> AvailableGoods;
  std::vector<QVNextItem> Next;
};

struct QVUserSubsAndDeliveries {
  std::vector<QVUserDelivery> UserDeliveries;
  std::vector<QVSubscription> Subscriptions;
};

}  // namespace lumora
