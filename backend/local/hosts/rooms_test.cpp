// Matchmaking and rooms.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "backend/api/skirmo.h"
#include "backend/local/test_player.h"
#include "backend/rpc/test_calls.h"
#include "base/files.h"
#include "base/text.h"

namespace lumora::backend::skirmo {
namespace {

using testing::ElementsAre;
constexpr std::chrono::seconds patience(30);

struct States : MatchmakingBuzzerBuzzerHandlers {
  void ReceiveState(const ICallContext&, MatchState state) override { last = state; }
  MatchState last;
};

struct Talk : RoomBuzzerBuzzerHandlers {
  void ReceiveText(const ICallContext&, wire::Text text, std::optional<Guid>) override { heard.push_back(text); }
  void ReceiveBytes(const ICallContext&, std::vector<uint8_t> bytes, std::optional<Guid>) override {
    heard.push_back(ToJson(bytes));
  }
  void ReceiveUserJoined(const ICallContext&, Guid) override { heard.push_back("came"); }
  void RecieveUserLeaved(const ICallContext&, Guid) override { heard.push_back("left"); }
  std::vector<std::string> heard;
};

// A player's socket.
struct Visit {
  Visit(TestPlayer& player, const std::string& endpoint)
      : player(player),
        socket(std::make_shared<WebSocketTransport>(endpoint, std::make_shared<DummyLogger>(),
                                                    std::make_shared<StoppedTimer>(), player.queue, patience,
                                                    patience)) {
    socket->RegisterBuzzer(states);
    socket->RegisterBuzzer(talk);
    socket->Open();
    Until([&] { return socket->State() != WebSocketTransportState::Connecting; });
    socket->SetAuthorization(player.token);
    socket->SendHeaders([] {}, [](auto) {});
    Until([&] { return socket->Ready() || IsClosed(); });
  }

  bool Until(const std::function<bool()>& done) { return player.queue->RunUntil(done, patience); }
  bool IsClosed() const { return socket->State() == WebSocketTransportState::Stopped; }
  auto Ask(auto method, auto... arguments) { return player.Ask(socket, nullptr, method, arguments...); }
  auto Join(wire::Text group = {}) {
    return Ask(&MatchmakingServiceClient::Join, Offers().matches.at(0).Id, UserTraits(), group, std::nullopt);
  }
  template <class State>
  State Await() {
    if (!Until([&] { return states->last.As<State>() != nullptr; })) throw std::runtime_error("The state never came");
    return *states->last.As<State>();
  }

  TestPlayer& player;
  const std::shared_ptr<WebSocketTransport> socket;
  const std::shared_ptr<States> states = std::make_shared<States>();
  const std::shared_ptr<Talk> talk = std::make_shared<Talk>();
};

struct Matches : TwoPlayers {
  Visit anns{ann, server.Endpoint("skirmo")}, bobs{bob, server.Endpoint("skirmo")};
};

TEST_F(Matches, TwoPlayersMeetTalkAndFindTheHistoryWhenTheyComeBack) {
  anns.Join();
  bobs.Join();
  const auto found = anns.Await<MatchFoundState>();
  EXPECT_EQ(bobs.Await<MatchFoundState>().RoomToken, found.RoomToken);
  EXPECT_NE(found.Users.at(0).Team, found.Users.at(1).Team);
  EXPECT_EQ(found.Users.at(0).Id, ann.id);
  EXPECT_NE(found.Users.at(1).Id, bob.id) << "it would let anybody in";

  const auto enter = [&](Visit& visit, int history = 0) {
    return visit.Ask(&RoomServiceClient::Connect, found.RoomToken, history);
  };
  TestPlayer eve(server.Address(), "eve");
  Visit eves(eve, found.RoomHost);
  EXPECT_EQ(BranchOf(enter(eves)), "CommonFailure");
  EXPECT_EQ(BranchOf(eves.Ask(&RoomServiceClient::SendText, "psst", std::nullopt)), "CommonFailure");
  enter(anns);
  enter(bobs);
  bobs.Ask(&RoomServiceClient::SendText, "hello", std::nullopt);
  bobs.Ask(&RoomServiceClient::SendText, "to myself", std::vector{bob.id});
  bobs.Ask(&RoomServiceClient::SendBytes, std::vector<uint8_t>{0, 255},
           std::vector{bobs.Await<MatchFoundState>().Users.at(0).Id});
  bobs.socket->Close();
  anns.Until([&] { return anns.talk->heard.size() >= 4; });
  EXPECT_THAT(anns.talk->heard, ElementsAre("came", "hello", "[0,255]", "left"));
  EXPECT_THAT(bobs.talk->heard, ElementsAre("to myself"));

  server.CloseSockets();
  EXPECT_TRUE(anns.Until([&] { return anns.IsClosed(); }));
  Visit again(ann, found.RoomHost);
  const Joined joined = enter(again, 9).As<RoomService::OutConnect::Joined>()->Value;
  EXPECT_THAT(joined.Users, ElementsAre(ann.id));
  EXPECT_EQ(joined.Messages.size(), 2u);
  EXPECT_EQ(enter(again, 1).As<RoomService::OutConnect::Joined>()->Value.Messages.at(0).MessageType,
            MessageType::Bytes);
}

TEST_F(Matches, WhoHasCancelledOrIsInAnotherGroupIsNotMatched) {
  anns.Join("red");
  anns.Ask(&MatchmakingServiceClient::Cancel, Offers().matches.at(0).Id);
  anns.Join("blue");
  bobs.Join("red");
  server.MoveClock(std::chrono::minutes(2));
  EXPECT_EQ(anns.Await<MatchFailedState>().Reason, MatchFailReason::NotFound);
  EXPECT_EQ(bobs.Await<MatchFailedState>().Reason, MatchFailReason::NotFound);
}

TEST_F(Matches, MatchingGoesOnAfterTheServerWasDown) {
  anns.Join();
  server.GoDown();
  server.ComeBack();
  Visit annsNext(ann, server.Endpoint("skirmo")), bobsNext(bob, server.Endpoint("skirmo"));
  bobsNext.Join();
  annsNext.Join();
  EXPECT_EQ(bobsNext.Await<MatchFoundState>().Users.at(0).Id, bob.id);
}

TEST_F(Matches, TokensAndFaultsCountOnSocketsToo) {
  server.FailNext("join", Fault::Failure());
  server.FailNext("join", Fault::Delay(std::chrono::milliseconds(10)));
  server.FailNext("join", Fault::Reset());
  EXPECT_EQ(BranchOf(anns.Join()), "CommonFailure");
  EXPECT_EQ(BranchOf(anns.Join()), "MatchState");
  EXPECT_THROW(anns.Join(), TransportException);
  EXPECT_TRUE(anns.IsClosed());

  server.ExpireTokens();
  EXPECT_THROW(bobs.Join(), TransportException);
  EXPECT_TRUE(Visit(bob, server.Endpoint("skirmo")).IsClosed());
}

TEST(MatchesOfOtherContent, AnOpenMatchWaitsAWhileForMorePlayers) {
  const TestFolder content;
  std::filesystem::copy("content/backend", content.path);
  WriteFile(content.path / "matches.json",
            Replace(*ReadFile(content.path / "matches.json"), R"(TeamsComposition": {"teams": [1, 1])",
                    R"(FreeForAllComposition": {"min": 1, "max": 3, "readyWait": "01:00:00.000")"));
  LocalBackend server({.content = content.path});
  TestPlayer ann(server.Address(), "ann");
  Visit anns(ann, server.Endpoint("skirmo"));
  anns.Join();
  EXPECT_EQ(anns.Await<MatchPreparingState>().Users.size(), 1u);
  server.MoveClock(std::chrono::hours(2));
  EXPECT_EQ(anns.Await<MatchFoundState>().Users.size(), 1u);
}

}  // namespace
}  // namespace lumora::backend::skirmo
