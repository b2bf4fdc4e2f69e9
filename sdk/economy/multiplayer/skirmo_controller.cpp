/*
 * Starts searches and lends sockets to them and to rooms. The static Join finds the controller,
 * which builds the request, creates the search, gives it a socket and only then lets it join. The
 * controller remembers its socket users weakly: the game decides how long they live, while the
 * destructor takes their sockets away.
 */
#include "sdk/economy/multiplayer/skirmo_controller.h"

#include "backend/rpc/transport_exception.h"
#include "sdk/core/sdk_state_checker.h"
#include "sdk/core/settings/settings.h"
#include "sdk/economy/multiplayer/matchmaking.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {

void ApiMultiplayerHelper::Join(const Guid& matchConfigId, std::optional<std::string> group,
                                std::optional<std::map<std::string, std::string>> userMeta,
                                std::function<void(std::shared_ptr<QVMatchmaking>)> onSuccess, OnFail onFail) {
  if (auto* skirmo = AfterLogin<SkirmoController>("join matchmaking", SafeCallback::Wrap(onFail)))
    skirmo->Join(matchConfigId, group, userMeta, std::move(onSuccess), std::move(onFail));
}

SkirmoController::SkirmoController(SdkRuntime& sdk, std::string matchmakingEndpoint,
                                   backend::IAuthenticator& authenticator, const TraitsController& traits)
    : BaseController(sdk),
      matchmakingEndpoint(std::move(matchmakingEndpoint)),
      authenticator(authenticator),
      traits(traits) {}

SkirmoController::~SkirmoController() {
  // Users that the game has already dropped cannot be locked and are skipped; the others live on
  // without a socket.
  for (const auto& user : socketUsers)
    if (const auto held = user.lock()) held->Detach();
}

void SkirmoController::Join(const Guid& matchConfigId, const std::optional<std::string>& group,
                            const std::optional<std::map<std::string, std::string>>& userMeta,
                            std::function<void(std::shared_ptr<QVMatchmaking>)> onSuccess, OnFail onFail) {
  const auto fail = [onFail](std::exception_ptr error) { SafeCallback::Call(onFail, error); };
  if (sdk.setup.backend == "")
    return fail(std::make_exception_ptr(backend::BadConnectionException("There is no server.")));

  backend::skirmo::MatchmakingService::InJoin request;
  request.Match = {sdk.Settings().AppId(), matchConfigId};
  request.UserTraits = {traits.Snapshot()};
  if (group) request.Group = *group;
  if (userMeta) {
    // Created before the loop, so that an empty meta is still sent as a map and differs from none
    // at all.
    request.Meta.emplace();
    for (const auto& [key, value] : *userMeta) (*request.Meta)[key] = value;
  }
  const auto search = std::make_shared<Matchmaking>(*this, std::move(request));
  GiveSocket(search, matchmakingEndpoint);
  // The lambda shares ownership of the search, since socketUsers would not keep it alive after
  // this method returns.
  search->Join([search, onSuccess] { SafeCallback::Call(onSuccess, search); }, fail);
}

void SkirmoController::GiveSocket(const std::shared_ptr<SkirmoSocket>& user, const std::string& host) {
  const GeneralApplicationSettings& general = sdk.Settings().General;
  user->Attach(sdk.transports.CreateAuthorizedSocketConnection(host, authenticator, general.SocketRequestTimeout,
                                                               general.SocketConnectionTimeout));
  // Clears out the dead whenever a socket is given, so the list does not grow with each search:
  // two expired and one live entry become one, then two with the newcomer.
  std::erase_if(socketUsers, [](const auto& former) { return former.expired(); });
  socketUsers.push_back(user);
}

}  // namespace lumora
