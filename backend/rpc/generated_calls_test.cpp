/*
 * Plays a chat between two players and a room over real WebSockets. Connect stores the buzzer
 * transport of the caller, and SendText uses the stored transports to call the other players back.
 * A player's reply to such a call is counted on the queue, so the test can wait until a text has
 * truly been heard.
 */
#include <gmock/gmock.h>

#include "backend/api/skirmo_server.h"
#include "backend/rpc/main_thread.h"
#include "backend/rpc/server/web_socket_server.h"
#include "backend/rpc/test_calls.h"

// Generated clients, servers and buzzers, all the way through the sockets of this machine.
namespace lumora::backend {
namespace {

using skirmo::RoomService;

// Passes every text on to all others in the room.
struct Room : skirmo::RoomServiceServer {
  explicit Room(std::shared_ptr<MainThreadQueue> queue) : queue(std::move(queue)) {}
  std::optional<RoomService::OutConnect> Connect(const ICallContext& context, wire::Text token,
                                                 std::optional<int32_t>) override {
    // A refused caller is not stored, so it neither counts as a user nor gets any texts.
    if (token != "open") return RoomService::OutConnect::CommonFailure{{.Message = "The room is closed"}};
    members.push_back(dynamic_cast<const ConnectionContext&>(context).Buzzers);
    // Only the number of users means something here: default Guids, one for each member including
    // the newcomer.
    return RoomService::OutConnect::Joined{{.Users = std::vector<Guid>(members.size())}};
  }
  std::optional<RoomService::OutSendText> SendText(const ICallContext& context, wire::Text text,
                                                   std::optional<std::vector<Guid>>) override {
    for (const auto& member : members) {
      // Compares pointers: the sender is the member whose stored transport is the very object of
      // this connection.
      if (member == dynamic_cast<const ConnectionContext&>(context).Buzzers) continue;
      // The last callback runs once the player has answered. It passes the counting to the queue,
      // so `heard` changes only on the thread that runs the queue, where the test reads it.
      skirmo::RoomBuzzerClient(member).ReceiveText(text, {}, [this](Void) { queue->Dispatch([this] { ++heard; }); });
    }
    // Answers the sender without waiting for the others to hear the text.
    return RoomService::OutSendText::CommonSuccess{};
  }

  const std::shared_ptr<MainThreadQueue> queue;
  std::vector<std::shared_ptr<BuzzerTransport>> members;
  int heard = 0;  // told by the players that got a text
};

struct Player : skirmo::RoomBuzzerBuzzerHandlers {
  Player(int port, const std::shared_ptr<MainThreadQueue>& queue)
      : socket(std::make_shared<WebSocketTransport>("ws://127.0.0.1:" + std::to_string(port),
                                                    std::make_shared<DummyLogger>(), std::make_shared<StoppedTimer>(),
                                                    queue, std::chrono::seconds(10), std::chrono::seconds(10))),
        room(socket) {
    socket->Open();
    // Runs the queue until the connection stands, so a finished Player can make calls right away.
    EXPECT_TRUE(queue->RunUntil([this] { return socket->Ready(); }));
  }
  void ReceiveText(const ICallContext&, wire::Text data, std::optional<Guid>) override { texts.push_back(data); }

  std::vector<std::string> texts;
  const std::shared_ptr<WebSocketTransport> socket;
  const skirmo::RoomServiceClient room;
};

TEST(Room, PlayersHearEachOther) {
  const auto queue = std::make_shared<MainThreadQueue>();
  const auto room = std::make_shared<Room>(queue);
  WebSocketServer server("ws://127.0.0.1:0/v2/ws", std::make_shared<DummyLogger>());
  server.AddServiceDispatcher(room);
  server.Start();

  const auto ann = std::make_shared<Player>(server.Port(), queue), bob = std::make_shared<Player>(server.Port(), queue);
  std::vector<std::string> outcomes;
  const auto join = [&](const Player& player, const char* token) {
    // Either kind of answer adds one outcome, so growth beyond this size means that this call was
    // answered.
    const size_t before = outcomes.size();
    player.room.Connect(token, {}, [&](const RoomService::OutConnect& answer) {
      if (const auto* joined = answer.As<RoomService::OutConnect::Joined>()) {
        outcomes.push_back(std::to_string(joined->Value.Users.size()));
      } else {
        outcomes.push_back(answer.As<RoomService::OutConnect::CommonFailure>()->Value.Message);
      }
    });
    // Within a lambda, ASSERT_TRUE leaves only the lambda; the test itself goes on.
    ASSERT_TRUE(queue->RunUntil([&] { return outcomes.size() > before; }));
  };
  for (const auto& player : {ann, bob}) {
    // Comes before joining, because from then on the room may send texts to this player.
    player->socket->RegisterBuzzer(player);
    join(*player, "locked");
    join(*player, "open");
  }
  // Refusals leave the count alone: Ann is the first user, Bob the second.
  EXPECT_THAT(outcomes, testing::ElementsAre("The room is closed", "1", "The room is closed", "2"));

  ann->room.SendText("Hello, \u00fcber-Bob!", {});
  // The count rises only after Bob's handler has answered, so his text is already stored when this
  // wait ends.
  ASSERT_TRUE(queue->RunUntil([&] { return room->heard == 1; }));
  EXPECT_THAT(bob->texts, testing::ElementsAre("Hello, \u00fcber-Bob!"));
  EXPECT_TRUE(ann->texts.empty());
  // A player owns its socket, and the socket was given the player; this parts them again.
  for (const auto& player : {ann, bob}) player->socket->UnregisterBuzzer("RoomBuzzer");
}

}  // namespace
}  // namespace lumora::backend
