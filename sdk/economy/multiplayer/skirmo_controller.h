#pragma once
#include <memory>
#include <string>
#include <vector>

#include "sdk/core/sdk_runtime.h"
#include "sdk/economy/multiplayer/qv_matchmaking.h"

namespace lumora {

class SkirmoSocket;
class TraitsController;

// Realtime multiplayer. Searches and rooms belong to the game; this lends them their sockets, until the SDK ends.
class SkirmoController : public BaseController {
 public:
  SkirmoController(SdkRuntime& sdk, std::string matchmakingEndpoint, backend::IAuthenticator& authenticator,
                   const TraitsController& traits);
  ~SkirmoController() override;

  void Join(const Guid& matchConfigId, const std::optional<std::string>& group,
            const std::optional<std::map<std::string, std::string>>& userMeta,
            std::function<void(std::shared_ptr<QVMatchmaking>)> onSuccess, OnFail onFail);
  void GiveSocket(const std::shared_ptr<SkirmoSocket>& user, const std::string& host);

 private:
  const std::string matchmakingEndpoint;
  backend::IAuthenticator& authenticator;
  const TraitsController& traits;
  std::vector<std::weak_ptr<SkirmoSocket>> socketUsers;
};

}  // namespace lumora
