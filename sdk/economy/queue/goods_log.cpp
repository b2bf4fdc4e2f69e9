#include "sdk/economy/queue/goods_log.h"

#include <algorithm>
#include <utility>

#include "base/text.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/economy/inventory/inventory_item_list_controller.h"
#include "sdk/economy/inventory/inventory_requests.h"

namespace lumora {

void GoodsLog::Look(const TallyholdRequests& queue) {
  if (!QVDebug::Tallyhold.LogEnable) return;
  for (const auto& request : queue) {
    const auto change = std::dynamic_pointer_cast<InventoryChangeRequest>(request);
    if (!change || std::ranges::count(known, change, &Known::change)) continue;
    known.push_back({change});
    Tell("waiting", *change);
  }
  std::erase_if(known, [&](Known& one) {
    const InventoryChangeRequest& change = *one.change;
    const bool isGone = !std::ranges::count(queue, one.change), hasArrived = change.HasArrived();
    const bool isSent = !isGone && !hasArrived && change.IsCurrentRequest(),
               wasSent = std::exchange(one.isSent, isSent);
    if (isSent && !wasSent) Tell("sent", change);
    if (wasSent && !isSent && !hasArrived) Tell(change.IsUnanswered() ? "unanswered" : "refused", change);
    if (isGone) Tell(hasArrived ? "arrived" : "dropped", change);
    return isGone;
  });
}

void GoodsLog::Tell(const std::string& what, const InventoryChangeRequest& change) const {
  std::vector<std::string> goods;
  for (const auto& [place, amount] : change.Changes()) {
    const auto item = sdk.Get<InventoryItemListController>().TryGetItemById(place.second);
    goods.push_back(std::to_string(amount) + ' ' + (item ? item->Name : "bucket " + place.first));
  }
  QVDebug::Tallyhold.Log("Goods {0}: {1}, claim \"{2}\"", {what, Join(goods, ", "), change.Claim});
}

}  // namespace lumora
