/*
 * Checks whole calls inside one process: a generated client hands its request to Loop, which
 * writes it as JSON, gives it to the dispatcher and reads the reply back for the handlers. Loop
 * keeps the last request and reply, and Sent turns that request into a short text to compare with
 * JSON written by hand. Some tests override server methods to see answers and pushes arrive, while
 * others use a plain server just to see that it can read the request. The last test makes no call
 * and tries JSON alone.
 */
#include <gtest/gtest.h>

#include <cstdint>

#include "backend/api/appstatus_server.h"
#include "backend/api/kitecast_scheduler_server.h"
#include "backend/api/pelagon_common.h"
#include "backend/api/pelagon_notifications_server.h"
#include "backend/api/shared.h"
#include "backend/api/tallyhold_server.h"
#include "backend/api/teams_server.h"
#include "backend/api/tithery_server.h"
#include "base/text.h"

namespace lumora::backend {
namespace {

// Hands every call to a dispatcher in the same process.
struct Loop : IClientTransport {
  explicit Loop(IServiceDispatcher& server) : server(server) {}
  void Send(std::string_view service, std::string_view method, wire::Box request, ClientTransportCallback callback,
            const IClientTransportContext*) override {
    wire::Box answer;
    // Only the writing, the dispatch and the reading are guarded. Success stays outside, so a
    // handler that throws does not bring on Failure as well, and just one of the two is called.
    try {
      const std::string json = request ? request.ToJson() : "";
      sent = std::string(service) + '/' + std::string(method) + ' ' + json;
      reply = server.Dispatch({}, method, json);
      answer = callback.Unmarshal(reply);
    } catch (...) {
      return callback.Failure(std::current_exception());
    }
    callback.Success(answer);
  }
  IServiceDispatcher& server;
  std::string sent, reply;
};

// Time is the one method it overrides; the test asks for Status to see what a method without an
// override gives.
struct Clock : appstatus::AppStatusServiceServer {
  std::optional<appstatus::TimeResponse> Time(const ICallContext&) override {
    return appstatus::TimeResponse{.ServiceTime = DateTime(2024, 3, 5, 14, 7, 9, 123, DateTime::Kind::Utc)};
  }
};

TEST(Call, AClientAsksItsServer) {
  Clock clock;
  const appstatus::AppStatusServiceClient client(std::make_shared<Loop>(clock));
  std::string heard;
  // The date-time may come back with the local offset, so it is turned to UTC before the texts are
  // compared.
  client.Time([&](appstatus::TimeResponse answer) { heard = answer.ServiceTime.ToUtc().WireText(); });
  EXPECT_EQ(heard, "2024-03-05T14:07:09.123Z");

  // A method that the server does not have answers null, which is no record.
  client.Status([](auto) { FAIL(); }, [&](std::exception_ptr) { heard = "failure"; }, [&] { heard += ", done"; });
  EXPECT_EQ(heard, "failure, done");
}

TEST(Call, APushReachesItsHandlerAndIsAnsweredWithoutOne) {
  using namespace pelagon::notifications;
  struct Office : GatewayBuzzerBuzzerHandlers {
    void ReceiveAdmin(const ICallContext&, AdminNotification notif) override {
      heard = notif.As<AdminNotification::UserLogin>()->Value.City;
    }
    std::string heard;
  } office;
  const GatewayBuzzerClient gateway(std::make_shared<Loop>(office));
  int answers = 0;
  // Counts the answers to all three pushes, though only ReceiveAdmin has a handler in Office.
  const auto count = [&](Void) { ++answers; };
  gateway.ReceiveAdmin(AdminNotification::UserLogin{{.City = "Ghent"}}, count);
  gateway.ReceiveMutation(MutationNotification::SpaceDeleted{}, count);
  gateway.ReceiveEphemeral(EphemeralNotification::EphemeralServiceMessage{}, count);
  EXPECT_EQ(office.heard, "Ghent");
  EXPECT_EQ(answers, 3);
}

// "aaaaaaaa-aaaa-aaaa-aaaa-aaaaaaaaaaaa", which the requests below show as "a".
Guid Repeated(char digit) { return *Guid::Parse(std::string(32, digit)); }

// What a call sends. The service's own server has to understand it.
template <class Client, class Server, class F>
std::string Sent(F&& call) {
  Server server;
  const auto loop = std::make_shared<Loop>(server);
  call(Client(loop));
  // The plain server overrides nothing and replies "null" once it has read the request. If
  // Dispatch throws, reply is still empty and the check fails.
  EXPECT_EQ(loop->reply, "null") << loop->sent;
  // Shortens the three sample ids to one letter, also within longer ids, and only after the server
  // has read the full ones.
  for (const char digit : {'a', 'b', 'c'}) loop->sent = Replace(loop->sent, Repeated(digit).Text(), {&digit, 1});
  return loop->sent;
}

// The game never calls these services. Their requests are written out by hand, so that no mistake can stand on both
// sides.
TEST(Call, TheEconomysBackOfficeSendsWhatIsDocumented) {
  using namespace tallyhold;
  const Guid a = Repeated('a'), b = Repeated('b'), c = Repeated('c');
  const auto inventory = [](auto&& call) {
    return Sent<PrivateInventoryServiceClient, PrivateInventoryServiceServer>(call);
  };
  // The item's meta was not set and is written as {}, while the empty last argument leaves no key.
  EXPECT_EQ(
      inventory([&](const auto& client) { client.RegisterItem({a}, {.InitialAmount = 5, .Name = "coin"}, {}); }),
      R"(PrivateInventoryService/registerItem {"app":"AppId#a","item":{"initialAmount":5,"meta":{},"name":"coin"}})");
  EXPECT_EQ(inventory([&](const auto& client) { client.Retrieve(b, {a}); }),
            R"(PrivateInventoryService/retrieve {"user":"b","app":"AppId#a"})");
  EXPECT_EQ(
      inventory([&](const auto& client) {
        // The id's text puts the name between app and user, though the struct has it last, and its
        // space becomes '+'.
        client.Grant({.App = a, .User = b, .Bucket = "my bag"}, {{.Amount = 3, .Item = {.Id = c, .App = a}}});
      }),
      R"(PrivateInventoryService/grant {"bucket":"BucketID#a:my+bag:b","items":[{"amount":3,"item":"ItemID#a:c"}]})");

  // A new coupon names its class, a known one does not.
  const auto coupons = [](auto&& call) { return Sent<PrivateCouponsServiceClient, PrivateCouponsServiceServer>(call); };
  const MassCoupon coupon{.Name = "May", .Code = "x", .Id = {.Id = c, .App = a}, .Limit = 0};
  // Shared by both calls, so the class name around it is the only difference between their
  // coupons.
  const std::string json =
      R"({"name":"May","code":"x","id":"CouponID#a:c","goods":[],"claims":0,"disabled":false,"limit":0})";
  EXPECT_EQ(
      coupons([&](const auto& client) { client.RegisterMassCoupon({a}, coupon, {}); }),
      R"(PrivateCouponsService/registerMassCoupon {"app":"AppId#a","coupon":{"net.korvo.services.tallyhold.MassCoupon":)" +
          json + "}}");
  EXPECT_EQ(coupons([&](const auto& client) { client.UpdateMassCoupon(coupon); }),
            R"(PrivateCouponsService/updateMassCoupon {"coupon":)" + json + '}');
  EXPECT_EQ(coupons([&](const auto& client) { client.IssueTargeted({.Id = c, .App = a}, {b}, {}, {}); }),
            R"(PrivateCouponsService/issueTargeted {"templateId":"CouponTemplateID#a:c","recipients":["b"]})");
}

TEST(Call, TeamsAreAskedAsDocumented) {
  using namespace teams;
  const Guid a = Repeated('a'), b = Repeated('b');
  // Only Name and TeamMode are set; the other members in the expected JSON show their defaults,
  // such as a cooldown of 0 DAYS.
  const TeamParametersStruct parameters{.Name = "Owls", .TeamMode = TeamMode::PRIVATE};
  // The extra parentheses keep the comma between the template arguments from splitting the macro's
  // arguments.
  EXPECT_EQ((Sent<ProtectedTeamAdminServiceClient, ProtectedTeamAdminServiceServer>(
                [&](const auto& client) { client.Update({.TeamId = {-7}, .TeamTemplateId = {b}}, parameters); })),
            R"(ProtectedTeamAdminService/update {"ids":{"teamId":"TeamId#-7","teamTemplateId":"TeamTemplateId#b"},)"
            R"("TeamParameters":{"net.korvo.services.teams.TeamParameters.Struct":{"name":"Owls",)"
            R"("joinRequirements":{"requiredConditions":{}},"kickCooldown":{"length":0,"unit":"DAYS"},"data":[],)"
            R"("suspendMemberTime":{"length":0,"unit":"DAYS"},"teamMode":"PRIVATE"}}})");
  // Without arguments there is no body, so the text ends after the blank that Loop puts behind the
  // method.
  EXPECT_EQ((Sent<ProtectedTeamStatusServiceClient, ProtectedTeamStatusServiceServer>(
                [&](const auto& client) { client.MyTeams(); })),
            "ProtectedTeamStatusService/myTeams ");
  // A union is keyed by its branch, TeamChannelReceiver, without the full class name that a mixin
  // value has. The empty argument in the middle leaves no key.
  EXPECT_EQ((Sent<ProtectedTeamChatServiceClient, ProtectedTeamChatServiceServer>([&](const auto& client) {
              client.ReadMessages(MessageReceiver::TeamChannelReceiver{{{a}, {7}, {b}}}, {}, 255);
            })),
            R"(ProtectedTeamChatService/readMessages {"receiver":{"TeamChannelReceiver":{"appId":"AppId#a",)"
            R"("teamId":"TeamId#7","teamTemplateId":"TeamTemplateId#b"}},"limit":255})");
}

TEST(Call, AdvertisingAndMeteringAreAskedAsDocumented) {
  using namespace kitecast::scheduler;
  const Guid a = Repeated('a'), b = Repeated('b'), c = Repeated('c');
  const auto scheduler = [](auto&& call) { return Sent<SchedulerServiceClient, SchedulerServiceServer>(call); };
  // An id that holds an id: the inner "SchedulingId#c:b" goes into the outer text as
  // "SchedulingId%23c%3ab", so its separators are not taken for those of TaskId.
  const taskomat::scheduler::TaskId task{.Id = a, .ScheduledId = {.Id = b, .Company = c}};
  EXPECT_EQ(scheduler([&](const auto& client) { client.RetrieveMeta(); }), "SchedulerService/retrieveMeta ");
  EXPECT_EQ(scheduler([&](const auto& client) {
              client.Update(task.ScheduledId, {.UpdateOps = {TasksOps::DeleteTask{{task}}}, .Name = "daily"});
            }),
            R"(SchedulerService/update {"id":"SchedulingId#c:b","data":{"updateOps":[{"DeleteTask":)"
            R"({"id":"TaskId#a:SchedulingId%23c%3ab"}}],"credentials":[],"name":"daily"}})");

  using namespace tithery;
  // The largest 64-bit number would lose digits if it went through a double, so it shows that the
  // codec keeps integers whole.
  const ServiceHitMeterStruct meter{.Meter = UINT64_MAX, .Hit = "login", .At = {2024, 5, 1}};
  EXPECT_EQ((Sent<TitheryServiceClient, TitheryServiceServer>(
                [&](const auto& client) { client.MarkHit({{.Marks = {meter}, .App = AppUnique::AppId{{a}}}}); })),
            R"(TitheryService/markHit {"marks":[{"marks":[{"net.korvo.services.tithery.ServiceHitMeter.Struct":)"
            R"({"meter":18446744073709551615,"hit":"login","at":"2024-05-01","serviceComponent":{"service":null}}}],)"
            R"("app":{"AppId":"AppId#a"}}]})");
}

TEST(Call, ATreeOfUnionsReadsAndWrites) {
  using namespace pelagon::common;
  // Each union adds an object with the branch as its one key: the NodeVar::nin inside becomes
  // {"nin":{"val":3}}.
  const NodeGroup tree{.Children = {Node::va{{.Name = "price", .Id = "7", .Value = NodeVar::nin{{.Val = 3}}}}},
                       .Name = "root",
                       .Id = "1"};
  const std::string json =
      R"({"children":[{"va":{"name":"price","id":"7","value":{"nin":{"val":3}}}}],"name":"root","id":"1"})";
  EXPECT_EQ(ToJson(tree), json);
  // Starts from text, so a reader that lost a branch or a child would show in the second writing.
  EXPECT_EQ(ToJson(FromJson<NodeGroup>(json)), json);
}

}  // namespace
}  // namespace lumora::backend
