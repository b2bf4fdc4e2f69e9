#pragma once
#include <memory>
#include <string>
#include <vector>

#include "sdk/economy/queue/tallyhold_request.h"

namespace lumora {

struct InventoryChangeRequest;

// For who asks why a star is missing. Each change of the player's goods leaves a line when it waits, is sent, is
// refused or gets no answer, and when it has arrived or is dropped; if "Tallyhold" may log
// (content/resources/QVSettings.json).
class GoodsLog {
 public:
  explicit GoodsLog(SdkRuntime& sdk) : sdk(sdk) {}
  void Look(const TallyholdRequests& queue);  // in each frame, and whenever something is sent

 private:
  struct Known {
    std::shared_ptr<InventoryChangeRequest> change;
    bool isSent = false;
  };
  void Tell(const std::string& what, const InventoryChangeRequest& change) const;

  SdkRuntime& sdk;
  std::vector<Known> known;
};

}  // namespace lumora
