#pragma once
#include "sdk/economy/multiplayer/qv_matchmaking.h"
#include "sdk/economy/multiplayer/skirmo_socket.h"

namespace lumora {

class SkirmoController;

// One search, on a socket that closes with it. That it was found or has failed is told only after the close.
class Matchmaking final : public QVMatchmaking, public SkirmoSocket {
 public:
  Matchmaking(SkirmoController& controller, backend::skirmo::MatchmakingService::InJoin request)
      : controller(controller), request(std::move(request)) {}

  void Join(std::function<void()> onSuccess, OnFail onFail);  // once; both must be there
  void Cancel(std::function<void()> onSuccess) override;

 private:
  struct Buzzer;
  std::shared_ptr<backend::IServiceDispatcher> MakeBuzzer() override;
  void Closed(int status, const std::string& reason) override;

  backend::skirmo::MatchmakingServiceClient Service() const;
  void UpdateState(const backend::skirmo::MatchState& news);
  void OpenRoom(const backend::skirmo::MatchFoundState& match);
  void Fail(MatchmakingFailReason reason, std::function<void()> then = {});
  void Raise(std::shared_ptr<const IQVMatchmakingState> news);

  SkirmoController& controller;  // there as long as the connection is
  const backend::skirmo::MatchmakingService::InJoin request;
  MatchmakingState state = MatchmakingState::NotInitialized;
};

}  // namespace lumora
