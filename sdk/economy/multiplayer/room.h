/*
 * Joins the interface that the game sees, QVRoom, with the socket handling of SkirmoSocket. A room
 * must be owned by a shared_ptr, because its callbacks take shares in it, and it needs Attach
 * before Connect can succeed. After Detach it remains usable as an object but stays Stopped.
 */
#pragma once
#include "sdk/economy/multiplayer/skirmo_socket.h"

namespace lumora {

// The room of a found match, at the host that the server has named.
class Room final : public QVRoom, public SkirmoSocket {
 public:
  explicit Room(const backend::skirmo::MatchFoundState& matchInfo);

  void Connect(std::optional<int> historySize, std::function<void(const QVConnectionResult&)> onSuccess,
               OnFail onFail) override;
  void Disconnect(OnDone onSuccess) override;
  void SendText(const std::string& text, Recipients recipients, OnDone onSuccess, OnFail onFail) override;
  void SendBytes(const std::vector<uint8_t>& data, Recipients recipients, OnDone onSuccess, OnFail onFail) override;
  void Detach() override;

 private:
  struct Buzzer;
  std::shared_ptr<backend::IServiceDispatcher> MakeBuzzer() override;
  void Closed(int status, const std::string& reason) override;

  backend::skirmo::RoomServiceClient Service() const;
  // When the state is another one, reports the error to onFail before returning false, so the
  // caller just returns.
  bool Require(RoomState needed, const std::string& action, const OnFail& onFail) const;
  template <class Answer>
  std::function<void(Answer)> WhenSent(OnDone onSuccess, OnFail onFail);
  OnFail WhenFailed(OnFail onFail);
  const QVMatchUser* UserOf(const std::optional<Guid>& id) const;

  const std::string roomToken;
};

}  // namespace lumora
