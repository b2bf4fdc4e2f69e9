#pragma once
#include <optional>
#include <string>
#include <vector>

#include "backend/api/tallyhold.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/session/analytics/analytics_variables.h"

namespace lumora {

struct PurchaseDisposal {
  bool DisposeAll = false;
  std::vector<backend::tallyhold::ItemUnit> DisposeItems;
};

// What the game has asked to buy.
struct UnprocessedPurchase {
  Guid PackageId;
  std::string BucketId;  // its name; empty for none
  std::optional<AnalyticsCustomVariables> AnalyticsData;
  std::optional<PurchaseDisposal> AndDispose;
};

template <>
struct FieldTraits<UnprocessedPurchase> {
  static void Read(UnprocessedPurchase& purchase, const Json& json, FieldReader& reader);
  static void Write(const UnprocessedPurchase& purchase, JsonWriter& out);
};

struct UnprocessedPurchaseState : BaseControllerState {
  std::optional<UnprocessedPurchase> PurchaseInfo;
  void Describe(Fields& fields);
};

// Remembers the purchase in flight, of which the store will know only the product if the program dies meanwhile.
class UnprocessedPurchaseStorage : public ControllerWithSaveRoutine<UnprocessedPurchaseState> {
 public:
  explicit UnprocessedPurchaseStorage(SdkRuntime& sdk);

  const std::optional<UnprocessedPurchase>& GetUnprocessedPurchaseInfo() const { return State.PurchaseInfo; }
  void SetUnprocessedPurchase(UnprocessedPurchase purchase);  // at once: the store may outlive the program
  void MarkAsProcessed();                                     // together with the queue, which knows it now
};

}  // namespace lumora
