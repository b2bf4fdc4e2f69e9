#include "sdk/economy/multiplayer/matchmaking.h"

#include "sdk/economy/multiplayer/room.h"
#include "sdk/economy/multiplayer/skirmo_controller.h"

namespace lumora {

struct Matchmaking::Buzzer : backend::skirmo::MatchmakingBuzzerDispatcher {
  explicit Buzzer(Matchmaking& search) : search(search) {}
  void ReceiveState(const backend::ICallContext&, backend::skirmo::MatchState news) override {
    const auto held = search.shared_from_this();  // a handler may let go of it
    search.UpdateState(news);
  }
  Matchmaking& search;
};

std::shared_ptr<backend::IServiceDispatcher> Matchmaking::MakeBuzzer() { return std::make_shared<Buzzer>(*this); }

backend::skirmo::MatchmakingServiceClient Matchmaking::Service() const {
  return backend::skirmo::MatchmakingServiceClient(connection->Transport);
}

void Matchmaking::Join(std::function<void()> onSuccess, OnFail onFail) {
  using Answer = backend::skirmo::MatchmakingService::OutJoin;
  const auto answered = Awaited([=, this](const Answer& answer) {
    if (const auto* refusal = answer.As<Answer::CommonFailure>())
      return Fail(MatchmakingFailReason::ServiceError, std::bind_front(onFail, Refusal(refusal->Value)));
    onSuccess();
    if (connection) UpdateState(answer.As<Answer::MatchState>()->Value);
  });
  const auto unanswered = Awaited([=, this](std::exception_ptr error) { CloseThen(std::bind_front(onFail, error)); });

  const auto connected = Awaited([=, this] {
    Service().Join(request.Match, request.UserTraits, request.Group, request.Meta, answered, unanswered);
  });
  const auto unconnected = Awaited([=, this](std::exception_ptr error) {
    Fail(MatchmakingFailReason::SocketError, std::bind_front(onFail, error));
  });
  connection->Connect(connected, unconnected);
}

void Matchmaking::Cancel(std::function<void()> onSuccess) {
  if (state == MatchmakingState::Found) throw SkirmoException("Can't cancel ready matchmaking.");
  if (state == MatchmakingState::Failed) throw SkirmoException("Can't cancel failed matchmaking.");
  if (state == MatchmakingState::Canceled) throw SkirmoException("Can't cancel already canceled matchmaking.");

  const auto close = Awaited([this, onSuccess] { CloseThen([onSuccess] { SafeCallback::Call(onSuccess); }); });
  Raise(std::make_shared<QVMatchmakingCanceledState>());
  connection ? Service().Cancel(request.Match, {}, {}, close) : SafeCallback::Call(onSuccess);
}

void Matchmaking::UpdateState(const backend::skirmo::MatchState& news) {
  using namespace backend::skirmo;
  if (const auto* found = news.As<MatchFoundState>()) {
    if (state == MatchmakingState::Canceled) return;
    state = MatchmakingState::Found;
    CloseThen([this, match = *found] { OpenRoom(match); });
  } else if (const auto* failed = news.As<MatchFailedState>()) {
    Fail(failed->Reason == MatchFailReason::NotFound ? MatchmakingFailReason::NotFound
                                                     : MatchmakingFailReason::InvalidUser);
  } else if (news.As<MatchPendingState>()) {
    Raise(std::make_shared<QVMatchmakingPendingState>());
  } else if (const auto* preparing = news.As<MatchPreparingState>()) {
    Raise(std::make_shared<QVMatchmakingPreparingState>(UsersOf(preparing->Users)));
  }
}

void Matchmaking::OpenRoom(const backend::skirmo::MatchFoundState& match) {
  const auto opened = std::make_shared<lumora::Room>(match);
  controller.GiveSocket(opened, match.RoomHost);
  room = opened;
  const auto found = std::make_shared<QVMatchmakingFoundState>();
  found->Users = room->Users;
  found->ConnectBefore = match.ConnectBefore;
  found->MatchedAt = match.MatchedAt;
  found->DisconnectAfter = match.DisconnectAfter;
  found->StartedAt = match.StartedAt;
  Raise(found);
}

void Matchmaking::Closed(int, const std::string&) {
  if (state == MatchmakingState::NotInitialized || state == MatchmakingState::Finding)
    Fail(MatchmakingFailReason::SocketError);
}

void Matchmaking::Fail(MatchmakingFailReason reason, std::function<void()> then) {
  state = MatchmakingState::Failed;
  CloseThen([=, this] {
    Raise(std::make_shared<QVMatchmakingFailedState>(reason));
    SafeCallback::Call(then);
  });
}

void Matchmaking::Raise(std::shared_ptr<const IQVMatchmakingState> news) {
  state = news->State;
  lastState = news;
  SafeCallback::Fire(OnUpdated, *news);
}

}  // namespace lumora
