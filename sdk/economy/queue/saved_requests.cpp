// The kinds of request that the queue's file may hold.
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/payments/purchase_requests.h"

namespace lumora {

const ClassTable& TallyholdQueueRequestBase::SavedClasses() {
  static const ClassTable classes = [] {
    ClassTable kinds;
    kinds.Add<GrantItemsRequest>();
    kinds.Add<DisposeItemsRequest>();
    kinds.Add<DropBucketRequest>();
    kinds.Add<TradeRequest>();
    kinds.Add<PurchaseRequest>();
    kinds.Add<PurchaseAndDisposeRequest>();
    return kinds;
  }();
  return classes;
}

}  // namespace lumora
