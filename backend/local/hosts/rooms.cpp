// The rooms of the host "skirmo". A message goes to its recipients, or else to all but its author.
#include "backend/local/hosts/rooms.h"

#include <algorithm>

#include "backend/api/skirmo_server.h"

namespace lumora::backend::skirmo {
namespace {

using Recipients = std::optional<std::vector<Guid>>;

std::string RoomKey(const std::string& token) { return "room/" + ToJson(token); }
std::string HistoryKey(const std::string& token) { return RoomKey(token) + "/history"; }

bool IsFor(const Message& message, const Guid& player) {
  if (message.Recipients) return std::ranges::count(*message.Recipients, player) > 0;
  return message.Author != player.Text();
}

void KeepLast(std::vector<Message>& messages, int32_t count) {
  messages.erase(messages.begin(), messages.end() - std::clamp<int64_t>(count, 0, std::ssize(messages)));
}

struct Rooms : Hosted<RoomServiceServer> {
  explicit Rooms(HostState& state) : Hosted(state) {
    state.onSocketEnd.push_back([this](const IClientTransport* socket) {
      Leave([socket](const Guest& guest) { return guest.socket.get() == socket; });
    });
  }

  std::optional<RoomService::OutConnect> Connect(const ICallContext& call, wire::Text token,
                                                 std::optional<int32_t> historySize) override {
    const Caller& caller = Who(call);
    const auto room = journal.Find<MatchFoundState>(RoomKey(token));
    if (!room || room->DisconnectAfter.ToUtc() < state.Now() ||
        !std::ranges::count(room->Users, caller.player, &MatchUser::Id)) {
      return RoomService::OutConnect::CommonFailure{{.Message = "There is no such room for this player."}};
    }
    // A player who comes back may be quicker than the end of the old socket.
    Leave([&](const Guest& one) {
      return one.socket == caller.socket || (one.room == token && one.player == caller.player);
    });
    Joined joined{.Messages = journal.Get<std::vector<Message>>(HistoryKey(token))};
    for (const Guest& other : GuestsOf(token)) {
      RoomBuzzerClient(other.socket).ReceiveUserJoined(caller.player);
      joined.Users.push_back(other.player);
    }
    joined.Users.push_back(caller.player);
    guests.push_back({token, room->Id.Id, caller.player, caller.socket});
    std::erase_if(joined.Messages, [&](const Message& message) {
      return message.Author != caller.player.Text() && !IsFor(message, caller.player);
    });
    KeepLast(joined.Messages, historySize.value_or(0));
    return RoomService::OutConnect::Joined{joined};
  }

  std::optional<RoomService::OutSendText> SendText(const ICallContext& call, wire::Text text, Recipients to) override {
    return Send<RoomService::OutSendText>(call, {text.begin(), text.end()}, to, MessageType::Text);
  }
  std::optional<RoomService::OutSendBytes> SendBytes(const ICallContext& call, std::vector<uint8_t> bytes,
                                                     Recipients to) override {
    return Send<RoomService::OutSendBytes>(call, bytes, to, MessageType::Bytes);
  }

 private:
  struct Guest {
    std::string room;
    Guid match, player;
    std::shared_ptr<IClientTransport> socket;
  };

  std::vector<Guest> GuestsOf(const std::string& room) const {
    std::vector<Guest> present = guests;
    std::erase_if(present, [&](const Guest& guest) { return guest.room != room; });
    return present;
  }

  void Leave(const std::function<bool(const Guest&)>& leaves) {
    for (auto guest = guests.end(); (guest = std::ranges::find_if(guests, leaves)) != guests.end();) {
      const Guest gone = *guest;
      guests.erase(guest);
      for (const Guest& other : GuestsOf(gone.room)) RoomBuzzerClient(other.socket).RecieveUserLeaved(gone.player);
    }
  }

  template <class Out>
  Out Send(const ICallContext& call, const std::vector<uint8_t>& payload, const Recipients& to, MessageType type) {
    const auto author = std::ranges::find(guests, Who(call).socket, &Guest::socket);
    if (author == guests.end()) return typename Out::CommonFailure{{.Message = "The player is in no room."}};
    const Message message{author->player.Text(), state.Now(), payload, to, type};
    if (const MatchConfig* match = catalogue.Match(author->match); match && match->SaveHistory) {
      auto history = journal.Get<std::vector<Message>>(HistoryKey(author->room));
      history.push_back(message);
      KeepLast(history, match->HistoryMaxSize);
      journal.Put(HistoryKey(author->room), history);
      journal.Commit();  // before anybody hears of it
    }
    for (const Guest& guest : GuestsOf(author->room)) {
      if (!IsFor(message, guest.player)) continue;
      const RoomBuzzerClient buzzer(guest.socket);
      type == MessageType::Bytes ? buzzer.ReceiveBytes(payload, author->player)
                                 : buzzer.ReceiveText(std::string(payload.begin(), payload.end()), author->player);
    }
    return typename Out::CommonSuccess();
  }

  std::vector<Guest> guests;
};

}  // namespace

MatchFoundState OpenRoom(HostState& state, const MatchConfigID& match, const std::vector<MatchUser>& users) {
  const DateTime now = state.Now(), end = now + std::chrono::hours(1);
  const MatchFoundState room{.ConnectBefore = end,
                             .MatchedAt = now,
                             .RoomHost = state.roomHost,
                             .Users = users,
                             .RoomToken = Guid::New().Text(),
                             .DisconnectAfter = end,
                             .Id = match,
                             .StartedAt = now};
  state.journal.Put(RoomKey(room.RoomToken), room);
  state.journal.Commit();  // before anybody hears of it
  return room;
}

void AddRooms(Dispatcher& host, HostState& state) { AddServices<Rooms>(host, state); }

}  // namespace lumora::backend::skirmo
