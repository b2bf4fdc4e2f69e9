#pragma once
#include <memory>

#include "engine/services/container.h"
#include "framework/contracts/notifications.h"

namespace lumora {

// Logs the player out of the social network when that no longer accepts the login.
class FacebookErrorHandlingManager : public ISocialErrorHandling {
 public:
  void Inject(Injector& needs) { needs(identity); }

  bool IsErrorContainLogoutCode(const BaseResponseEntity& response) override;
  void HandleResultError(const BaseResponseEntity& response) override;

 private:
  std::weak_ptr<ISocialIdentity> identity;
};

}  // namespace lumora
