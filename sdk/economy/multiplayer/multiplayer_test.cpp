/*
 * Plays two devices, Ann and Bob, against a local backend and checks searches and rooms by the
 * order of what each device hears. A Duelist joins through ApiMultiplayerHelper, follows the
 * search it is given and takes the room from it once a match is found. States, messages, results
 * and errors end up as strings in one list, which Hears waits on and empties, so an expectation
 * covers what came since the list was last emptied. Match and Meet bring both players to a found
 * match and to a connected room, where the longer tests start.
 */
#include <gmock/gmock.h>

#include "backend/api/skirmo.h"
#include "backend/local/local_backend.h"
#include "backend/rpc/transport_exception.h"
#include "backend/wire/codec.h"
#include "base/log_recorder.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/multiplayer/qv_matchmaking.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
using SocketFault = LocalBackend::Fault;

const Guid DuelId = *Guid::Parse("ec95f3d2-d0c1-4643-9a2a-6e6e78be7105");

// A device that notes all it hears.
struct Duelist : TestDevice {
  Duelist(const LocalBackend& server, std::string name) : TestDevice(server.Address()), name(std::move(name)) {
    Launch();
    id = QVApi::UserId();
  }

  void Join(const Guid& match = DuelId) {
    Use();
    ApiMultiplayerHelper::Join(
        match, "friends", {{{"name", name}}}, [this](auto joined) { Follow(joined); }, fail);
  }
  void Follow(std::shared_ptr<QVMatchmaking> joined) {
    // Stored before the subscription, because Note reads search as soon as a state arrives.
    search = joined;
    joined->OnUpdated.On([this](const IQVMatchmakingState& state) { Note(state); }).Forever();
  }
  void Note(const IQVMatchmakingState& state) {
    // Indexed by the value of the enum, so the order must follow MatchmakingState: Finding is 1
    // and gives "finding". Failed is 4, and its trailing space takes the reason: NotFound, 3,
    // makes "failed NotFound".
    static constexpr const char* states[] = {"", "finding", "found", "canceled", "failed "};
    static constexpr const char* reasons[] = {"SocketError", "ServiceError", "InvalidUser", "NotFound"};
    heard.push_back(states[static_cast<int>(state.State)]);
    if (const auto* failed = state.As<QVMatchmakingFailedState>())
      heard.back() += reasons[static_cast<int>(failed->Reason)];
    // The room is listened to in the same call that tells of the match, before the test can
    // connect it, so its first events are not missed.
    if (search->IsReady()) Listen(*(room = search->Room()));
  }
  void Listen(QVRoom& to) {
    const auto said = [this](const QVMatchUser* user, std::string what) {
      // The name comes from the meta that the other device gave to its own Join, so these words
      // also show that the meta has arrived.
      heard.push_back(user->Meta.at("name") + ' ' + what);
    };
    to.OnTextReceived.On([=](auto& text, auto* user) { said(user, "says " + text); }).Forever();
    to.OnBytesReceived.On([=](auto& bytes, auto* user) { said(user, {bytes.begin(), bytes.end()}); }).Forever();
    to.OnUserJoined.On([=](auto& user) { said(&user, "came"); }).Forever();
    to.OnUserLeaved.On([=](auto& user) { said(&user, "left"); }).Forever();
    to.OnConnectionClosed.On([this](int, auto&) { heard.push_back("closed"); }).Forever();
  }
  void Connect(std::optional<int> history = {}) {
    const auto connected = [this](const QVConnectionResult& result) {
      heard.push_back("in with " + std::to_string(result.UsersInRoom.size()));
      for (const QVMessage& old : result.Messages)
        heard.back() += ", " + std::string(old.Payload.begin(), old.Payload.end());
    };
    room->Connect(history, connected, fail);
  }
  // Waits for so many things.
  std::vector<std::string> Hears(size_t count) {
    // The count is a minimum. Whatever else has come by then is returned too, so an exact
    // ElementsAre also notices a word too many.
    UntilHeard([&] { return heard.size() >= count; });
    return std::exchange(heard, {});
  }

  const std::string name;
  Guid id;
  std::vector<std::string> heard;
  const std::function<void()> done = [this] { heard.push_back("done"); };
  const OnFail fail = [this](std::exception_ptr error) { heard.push_back("error: " + backend::MessageOf(error)); };
  std::shared_ptr<QVMatchmaking> search;
  std::shared_ptr<QVRoom> room;
};

struct Multiplayer : testing::Test {
  void Match() {
    for (Duelist* player : {&ann, &bob}) {
      player->Join();
      // Contains, because Bob completes the pair and may have heard "found" as well by the time
      // Hears returns.
      ASSERT_THAT(player->Hears(1), testing::Contains("finding"));
    }
    for (Duelist* player : {&ann, &bob}) {
      // If "found" was already taken by the loop above, the room is there, and waiting for it
      // again would be in vain.
      if (!player->room) player->Hears(1);
      ASSERT_TRUE(player->room);
    }
  }
  void Meet() {
    // An ASSERT ends only the function it stands in, so the macro is needed to stop here when
    // Match has failed.
    ASSERT_NO_FATAL_FAILURE(Match());
    ann.Connect();
    ASSERT_THAT(ann.Hears(1), ElementsAre("in with 1"));
    bob.Connect();
    ASSERT_THAT(bob.Hears(1), ElementsAre("in with 2"));
    ASSERT_THAT(ann.Hears(1), ElementsAre("Bob came"));
  }

  // Declared before the devices, which take its address when they are made, and therefore
  // destroyed after them.
  LocalBackend server{{}};
  Duelist ann{server, "Ann"}, bob{server, "Bob"};
  log::Errors errors;
};

TEST_F(Multiplayer, TwoDevicesMeetTalkLoseTheirSocketsAndComeBack) {
  ASSERT_NO_FATAL_FAILURE(Meet());
  EXPECT_THAT(server.Calls("join").at(0).body, HasSubstr("Engagement.TotalGamesPlayed"));
  EXPECT_EQ(ann.room->MatchConfigId, DuelId);
  // Ann came first and is in the list from her own connect answer; Bob was appended when his
  // arrival was pushed.
  EXPECT_THAT(ann.room->OnlineUsers(), ElementsAre(ann.id, server.NameOf(bob.id)));
  EXPECT_THROW(ann.search->Cancel({}), SkirmoException);

  ann.room->SendText("hello", ann.done, ann.fail);
  EXPECT_THAT(ann.Hears(1), ElementsAre("done"));
  EXPECT_THAT(bob.Hears(1), ElementsAre("Ann says hello"));
  bob.room->SendBytes({'x'}, std::vector{ann.id}, bob.done, bob.fail);
  EXPECT_THAT(bob.Hears(1), ElementsAre("done"));
  EXPECT_THAT(ann.Hears(1), ElementsAre("Bob x"));

  server.CloseSockets();
  // Ann may hear that Bob left before her own socket closes, so the words are drained until the
  // state is Stopped instead of being counted.
  for (Duelist* player : {&ann, &bob})
    while (player->room->State() != RoomState::Stopped) ASSERT_THAT(player->Hears(1), testing::Not(IsEmpty()));
  EXPECT_THAT(ann.room->OnlineUsers(), IsEmpty());
  ann.Connect(10);
  // Connect has already set Connecting, so this is refused before the connect answer arrives, and
  // the text is absent from the history.
  ann.room->SendText("too soon", ann.done, ann.fail);
  EXPECT_THAT(ann.Hears(2),
              ElementsAre("error: Can't send text because current state is: Connecting", "in with 1, hello, x"));
  // A history of one holds only the newest message: of "hello" and "x", that is "x".
  bob.Connect(1);
  EXPECT_THAT(bob.Hears(1), ElementsAre("in with 2, x"));

  bob.room->Disconnect(bob.done);
  // The room is Stopping by now, not Stopped, so this call is queued behind the first, and both
  // are answered before the close is told.
  bob.room->Disconnect(bob.done);
  EXPECT_THAT(bob.Hears(3), ElementsAre("done", "done", "closed"));
  EXPECT_THAT(ann.Hears(2), ElementsAre("Bob came", "Bob left"));
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Multiplayer, ACancelledSearchMeetsNobodyAndALonelyOneFails) {
  ann.Join();
  ASSERT_THAT(ann.Hears(1), ElementsAre("finding"));
  ann.search->Cancel(ann.done);
  EXPECT_THROW(ann.search->Cancel({}), SkirmoException);
  // The device gives up its pointer, yet both words must still be heard.
  ann.search.reset();
  EXPECT_THAT(ann.Hears(2), ElementsAre("canceled", "done"));

  bob.Join();
  ASSERT_THAT(bob.Hears(1), ElementsAre("finding"));
  // Moves the server's clock instead of waiting; with nobody else searching, the search ends as
  // NotFound.
  server.MoveClock(std::chrono::minutes(2));
  EXPECT_THAT(bob.Hears(1), ElementsAre("failed NotFound"));

  bob.Join();
  ASSERT_THAT(bob.Hears(1), ElementsAre("finding"));
  server.CloseSockets();
  EXPECT_THAT(bob.Hears(1), ElementsAre("failed SocketError"));
  EXPECT_THROW(bob.search->Cancel({}), SkirmoException);
}

TEST_F(Multiplayer, AJoinThatGoesWrongFailsOnce) {
  ann.Join(Guid::New());
  EXPECT_THAT(ann.Hears(1), ElementsAre("error: Common failure. Message: \"There is no such match.\". Code: 0."));
  // A reset, an error status and two bodies that are no valid answer. Each must give one error and
  // no state before it; a second error that came late would show up in the next round's list.
  for (const SocketFault& fault : {SocketFault::Reset(), SocketFault::Status(500), SocketFault::Body("null"),
                                   SocketFault::Body(R"({"Perhaps": {}})")}) {
    server.FailNext("join", fault);
    ann.Join();
    EXPECT_THAT(ann.Hears(1), ElementsAre(HasSubstr("error: "))) << fault.text;
  }
  // GiveSocket reads this for each new socket, so it counts from the next Join on.
  ann.settings->General.SocketRequestTimeout = 0;
  server.FailNext("join", SocketFault::NoAnswer());
  ann.Join();
  EXPECT_THAT(ann.Hears(1), ElementsAre(HasSubstr("error: ")));
  server.GoDown();
  // Drops what the faults above may have logged, so that the check below is only about a server
  // that is down.
  errors.clear();
  ann.Join();
  EXPECT_THAT(ann.Hears(1), ElementsAre(HasSubstr("error: ")));
  EXPECT_THAT(errors, IsEmpty());

  ann.setup.backend = "";
  ann.Kill();
  ann.Launch();
  ann.Join();
  // Read without waiting: SkirmoController::Join refuses before it makes a socket, so the error is
  // there when Join returns.
  EXPECT_THAT(ann.heard, ElementsAre("error: There is no server."));
}

TEST_F(Multiplayer, ARoomWithoutAnAddressCannotBeConnected) {
  using Answer = backend::skirmo::MatchmakingService::OutJoin;
  backend::skirmo::MatchFoundState found;
  found.RoomHost = "nowhere";
  found.RoomToken = "token";
  // The join is answered with a finished match, so "found" comes without "finding". The bad host
  // matters only once the room is connected.
  server.FailNext("join", SocketFault::Body(backend::ToJson(Answer(Answer::MatchState{found}))));
  ann.Join();
  ASSERT_THAT(ann.Hears(1), ElementsAre("found"));
  ann.Connect();
  EXPECT_THAT(ann.Hears(2), ElementsAre(HasSubstr("error: "), "closed"));
}

TEST_F(Multiplayer, ARefusedConnectClosesTheRoomAndARefusedMessageDoesNot) {
  ASSERT_NO_FATAL_FAILURE(Match());
  server.FailNext("connect", SocketFault::Failure());
  ann.Connect();
  EXPECT_THAT(ann.Hears(2), ElementsAre(HasSubstr("error: Common failure."), "closed"));
  ann.Connect();
  // Breaks off a Connect that is still under way. Its failure is told first, then the Disconnect,
  // then the close.
  ann.room->Disconnect(ann.done);
  EXPECT_THAT(ann.Hears(3), ElementsAre(HasSubstr("error: "), "done", "closed"));

  ann.Connect();
  ASSERT_THAT(ann.Hears(1), ElementsAre("in with 1"));
  server.FailNext("sendText", SocketFault::Failure());
  ann.room->SendText("hello", ann.done, ann.fail);
  EXPECT_THAT(ann.Hears(1), ElementsAre(HasSubstr("error: Common failure.")));
  EXPECT_EQ(ann.room->State(), RoomState::Connected);
}

TEST_F(Multiplayer, AHandlerMayLetGoOfTheRoom) {
  ASSERT_NO_FATAL_FAILURE(Meet());
  const std::weak_ptr<QVRoom> room = bob.room;
  // The search holds the room too, so it must go first, or the handler below would not drop the
  // last pointer.
  bob.search.reset();
  bob.room->OnTextReceived.On([this](auto&, auto*) { bob.room.reset(); }).Forever();
  ann.room->SendText("go");
  EXPECT_THAT(bob.Hears(1), ElementsAre("Ann says go"));
  EXPECT_TRUE(room.expired());
  EXPECT_THAT(ann.Hears(1), ElementsAre("Bob left"));
}

TEST_F(Multiplayer, TheSdkEndsWithoutAWordAndWhatTheGameHoldsIsSafe) {
  ASSERT_NO_FATAL_FAILURE(Meet());
  ann.Join();
  ASSERT_THAT(ann.Hears(1), ElementsAre("finding"));
  ann.Join();
  // Nothing is waited for between the Join above and Kill, so a search and a message are still
  // open when the socket is taken away.
  server.FailNext("sendText", SocketFault::NoAnswer());
  ann.room->SendText("unanswered", ann.done, ann.fail);
  ann.Kill();
  EXPECT_THAT(ann.heard, IsEmpty());
  EXPECT_THAT(bob.Hears(1), ElementsAre("Ann left"));

  EXPECT_EQ(ann.room->State(), RoomState::Stopped);
  // From here on the calls answer before they return, so heard is read directly. Connect stops at
  // the missing socket, the send at the Stopped state, and Disconnect has nothing left to close.
  ann.Connect();
  ann.room->SendBytes({1}, ann.done, ann.fail);
  ann.room->Disconnect(ann.done);
  ann.search->Cancel(ann.done);
  EXPECT_THAT(ann.heard, ElementsAre("error: ", "error: Can't send textbytes because current state is: Stopped", "done",
                                     "canceled", "done"));
  // Follow has replaced the first search, and the open calls have let go of the room, so only
  // Ann's own pointer is left.
  EXPECT_EQ(ann.room.use_count(), 1);
}

}  // namespace
}  // namespace lumora
