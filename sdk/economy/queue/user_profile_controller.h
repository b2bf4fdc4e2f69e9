#pragma once
#include "backend/api/tallyhold.h"
#include "sdk/core/base_controller.h"
#include "sdk/core/runtime/safe_callback.h"
#include "sdk/economy/queue/tallyhold_request.h"

namespace lumora {

// Fetches the player's inventory, coupons, subscriptions and payments in one call.
class UserProfileController : public BaseController {
 public:
  UserProfileController(SdkRuntime& sdk, backend::tallyhold::UserProfileServiceClient service)
      : BaseController(sdk), userProfileService(std::move(service)) {}

  // The offset is the number of payments to leave out.
  void RetrieveFullUserProfile(int offset, std::function<void(const backend::tallyhold::UserProfile&)> onSuccess,
                               OnFail onFail);

 private:
  const backend::tallyhold::UserProfileServiceClient userProfileService;
};

// It is not among those that TellsInventory() holds back while HasServerForgotten: only its own answer ends that.
class RetrieveUserProfileRequest : public TallyholdQueueRequestBase {
 public:
  explicit RetrieveUserProfileRequest(std::function<void()> onSuccess) : onSuccess(std::move(onSuccess)) {}
  bool IsForceExecute() const override { return true; }
  bool IsWorthRetrying(const std::exception_ptr&) const override { return true; }
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;

 private:
  const std::function<void()> onSuccess;
};

}  // namespace lumora
