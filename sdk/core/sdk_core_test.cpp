#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "backend/local/local_backend.h"
#include "base/log_recorder.h"
#include "sdk/core/generic_variable.h"
#include "sdk/core/json/json_extensions.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/core/time/qv_time.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;

class SdkCore : public testing::Test {
 protected:
  log::Recorder quiet;
  log::Errors errors;
};

TEST_F(SdkCore, KeepsTheEndpointsBeforeABrokenOne) {
  const auto settings = ShippedSettings();
  settings->General.EndpointsLive.Skirmo = "nowhere";
  const ServiceEndpoints endpoints = settings->GetEnvironmentEndpoints();
  EXPECT_TRUE(!endpoints.Tallyhold.empty() && endpoints.Skirmo.empty() && endpoints.Augury.empty());
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Can't parse uri")));
  EXPECT_EQ(settings->GetBackendPelagonUrl(), settings->General.PortalUri);
  settings->General.PortalUri = "nowhere";
  EXPECT_EQ(settings->GetBackendPelagonUrl(), "http://127.0.0.1/");
}

TEST_F(SdkCore, TellsTheServersTimeAndTurnsToTheNextHostAfterAFailure) {
  for (const auto& [ahead, isCheater] : {std::pair<TimeSpan, bool>(24min, false), {26min, true}, {-24h * 900, false}}) {
    LocalBackend server({});
    TestDevice phone(server.Address());
    phone.ShiftClock(ahead);
    phone.Start();
    server.FailNext("time", LocalBackend::Fault::Status(500));
    std::vector<bool> outcomes;
    for (int i = 0; i < 3; ++i) {
      QVTime::GetServerTime(
          5, [&](DateTime) { outcomes.push_back(true); }, [&](auto) { outcomes.push_back(false); });
      phone.Wait();
    }
    EXPECT_THAT(outcomes, ElementsAre(false, true, true));
    EXPECT_EQ(server.Calls("signet/AppStatusService/time").size(), 1u);
    EXPECT_EQ(server.Calls("coffer/AppStatusService/time").size(), 2u);
    EXPECT_LT(std::chrono::abs(QVTime::ReliableUtcNow() - server.Now()), 20s);
    EXPECT_EQ(QVTime::IsCheater(), isCheater);
  }
}

TEST_F(SdkCore, AsksAgainForATimeThatItHasOversleptMeanwhile) {
  LocalBackend server({});
  TestDevice phone(server.Address());
  phone.Start();
  const auto wake = HoldAnswers(phone.Use(), "time");
  bool isTold = false;
  QVTime::GetServerTime(5, [&](DateTime) { isTold = true; }, {});
  while (server.Calls("time").empty()) phone.Step();
  server.MoveClock(8h);
  phone.ShiftClock(8h);
  wake();
  EXPECT_TRUE(phone.Until([&] { return isTold; }));
  EXPECT_LT(std::chrono::abs(QVTime::ReliableUtcNow() - server.Now()), 20s);
}

TEST_F(SdkCore, LetsTestersSwitchTheCorrectionOff) {
  TestDevice phone;
  phone.Open();
  SdkRuntime& sdk = phone.Use();
  RuntimeToggleReliableServerTime toggle(sdk, false);
  sdk.clock.Follow(toggle);
  sdk.clock.SetServerTime(phone.device.utcNow() + 1h);
  EXPECT_EQ(sdk.clock.ReliableUtcTime() - phone.device.utcNow(), 1h);
  EXPECT_TRUE(sdk.clock.UseServerTime());
  toggle.SetUseReliableTime(false);
  EXPECT_FALSE(sdk.clock.UseServerTime());
  EXPECT_EQ(sdk.clock.ReliableUtcTime(), phone.device.utcNow());
}

TEST(TimeUtils, HoldTheOffsetOfEveryZone) {
  const Tools::TimeUtils lineIslands{14h};
  EXPECT_EQ(lineIslands.UtcOffsetSeconds(), 50400);
  EXPECT_EQ(Tools::TimeUtils::ParseIso("\\\"2024-03-05T14:07:09+05:30\\\""), DateTime(2024, 3, 5, 8, 37, 9));
}

TEST(JTokenExtensions, GiveTheDefaultForWhatIsMissingOrDoesNotFit) {
  const Json tree = Json::Parse(R"({"number": 3, "text": "three"})");
  const auto number = [&](const char* name) { return JTokenExtensions::TryGet<int>(tree, name); };
  EXPECT_THAT((std::array{number("number"), number("text"), number("nothing")}), ElementsAre(3, 0, 0));
}

TEST(GenericVariable, KeepsItsKindThroughJson) {
  for (const char* text : {R"({"Type":"int","Value":9007199254740993})", R"({"Type":"double","Value":1.0})",
                           R"({"Type":"string","Value":""})", R"({"Type":"boolean"})",
                           R"({"Type":"dateTime","Value":"2024-03-05T14:07:09Z"})"})
    EXPECT_EQ(JsonDotNetSerializer.Serialize(JsonDotNetSerializer.DeserializeText<GenericVariable>(text)), text);
  EXPECT_ANY_THROW(JsonDotNetSerializer.DeserializeText<GenericVariable>(R"({"Value": 1})"));

  auto one = JsonDotNetSerializer.DeserializeText<GenericVariable>(R"({"Type":"long","Value":1})");
  EXPECT_NE(one, GenericVariable{Float64Variable(1)});
  EXPECT_FALSE(one.SetValue({Float64Variable(2)}));
  EXPECT_TRUE(one.SetValue({Int64Variable()}));
  EXPECT_EQ(one.Text(), "null");
}

}  // namespace
}  // namespace lumora
