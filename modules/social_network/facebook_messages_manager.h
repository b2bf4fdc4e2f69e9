#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/device/social_network.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/notifications.h"

namespace lumora {

// The requests that players send each other through the social network.
class FacebookMessagesManager : public ISocialMessages {
 public:
  void Inject(Injector& needs);

  bool IsSyncing() override { return isSyncing; }
  // A call while another reads is ignored.
  void GetMessage(OnSuccess<std::optional<Requests>> responseCallback) override;
  // Calls back once for every fifty recipients.
  void SendMessage(const std::vector<std::string>& recipientIds, const std::string& message, const std::string& title,
                   const std::string& data, const std::vector<std::string>& filters,
                   OnSuccess<std::shared_ptr<BaseResponseEntity>> responseCallback) override;
  void RemoveRequestFromFacebook(const std::string& requestId, std::function<void(bool)> callback);

 private:
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ISocialErrorHandling> errorHandling;
  bool isSyncing = false;
};

}  // namespace lumora
