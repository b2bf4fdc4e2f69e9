#include <gtest/gtest.h>

#include "backend/api/appstatus_server.h"
#include "backend/api/pelagon_common.h"
#include "backend/api/pelagon_notifications_server.h"
#include "backend/api/shared.h"

namespace lumora::backend {
namespace {

// Hands every call to a dispatcher in the same process.
struct Loop : IClientTransport {
  explicit Loop(IServiceDispatcher& server) : server(server) {}
  void Send(std::string_view, std::string_view method, wire::Box request, ClientTransportCallback callback,
            const IClientTransportContext*) override {
    wire::Box answer;
    try {
      answer = callback.Unmarshal(server.Dispatch({}, method, request ? request.ToJson() : ""));
    } catch (...) {
      return callback.Failure(std::current_exception());
    }
    callback.Success(answer);
  }
  IServiceDispatcher& server;
};

struct Clock : appstatus::AppStatusServiceServer {
  std::optional<appstatus::TimeResponse> Time(const ICallContext&) override {
    return appstatus::TimeResponse{.ServiceTime = DateTime(2024, 3, 5, 14, 7, 9, 123, DateTime::Kind::Utc)};
  }
};

TEST(Call, AClientAsksItsServer) {
  Clock clock;
  const appstatus::AppStatusServiceClient client(std::make_shared<Loop>(clock));
  std::string heard;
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
  const auto count = [&](Void) { ++answers; };
  gateway.ReceiveAdmin(AdminNotification::UserLogin{{.City = "Ghent"}}, count);
  gateway.ReceiveMutation(MutationNotification::SpaceDeleted{}, count);
  gateway.ReceiveEphemeral(EphemeralNotification::EphemeralServiceMessage{}, count);
  EXPECT_EQ(office.heard, "Ghent");
  EXPECT_EQ(answers, 3);
}

TEST(Call, ATreeOfUnionsReadsAndWrites) {
  using namespace pelagon::common;
  const NodeGroup tree{.Children = {Node::va{{.Name = "price", .Id = "7", .Value = NodeVar::nin{{.Val = 3}}}}},
                       .Name = "root",
                       .Id = "1"};
  const std::string json =
      R"({"children":[{"va":{"name":"price","id":"7","value":{"nin":{"val":3}}}}],"name":"root","id":"1"})";
  EXPECT_EQ(ToJson(tree), json);
  EXPECT_EQ(ToJson(FromJson<NodeGroup>(json)), json);
}

}  // namespace
}  // namespace lumora::backend
