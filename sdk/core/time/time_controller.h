#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "backend/api/appstatus.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

// Asks the backend what time it is, and sets the clock by it. After a failure it turns to the next host.
class TimeController : public BaseController {
 public:
  TimeController(SdkRuntime& sdk, std::vector<backend::appstatus::AppStatusServiceClient> clients)
      : BaseController(sdk), clients(std::move(clients)) {}

  void GetServerTime(std::function<void(DateTime utc)> onSuccess, OnFail onFail, std::optional<int> timeout = {});

 private:
  const std::vector<backend::appstatus::AppStatusServiceClient> clients;
  bool previousRequestWasFailed = false;
  size_t currentClientIndex = 0;
};

}  // namespace lumora
