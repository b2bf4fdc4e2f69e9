#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log_recorder.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/core/generic_variable.h"
#include "sdk/core/json/json_extensions.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/time/qv_time.h"
#include "sdk/testing.h"
#include "tools/local_backend/local_backend.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

class SdkCore : public testing::Test {
 protected:
  log::Recorder quiet;
  log::Errors errors;
};

TEST_F(SdkCore, AnswersOnlyOnceInitialised) {
  EXPECT_THAT([] { QVApi::Init(nullptr, {}); }, ThrowsMessage<std::exception>("QVHelper not found!"));
  TestDevice phone;
  phone.Open();
  int calls = 0;
  std::exception_ptr failure;
  QVApi::Login([&] { ++calls; });
  QVTime::GetServerTime(1, {}, [&](std::exception_ptr error) { failure = error; });
  EXPECT_TRUE(FailureAs<SdkNotInitedException>(failure));
  EXPECT_FALSE(QVConfig::TryGetNode("a"));
  EXPECT_EQ(QVTime::ReliableUtcNow().Ticks(), 0);
  EXPECT_THAT(errors, testing::Each("[QV] You trying to {0} before user init."));

  const Subscription careless = QVApi::OnInit().On([] { throw std::runtime_error("oops"); });
  QVApi::Init(nullptr, [&] { ++calls; });
  QVApi::Login([&] { ++calls; });
  phone.Wait(40);
  EXPECT_EQ(calls, 2);
  EXPECT_THAT([] { QVApi::Init(nullptr, {}); }, ThrowsMessage<std::exception>("QVApi.Init() called twice."));
  EXPECT_THAT([] { QVApi::Login({}); }, ThrowsMessage<std::exception>("QVApi.Login() called twice."));
}

TEST_F(SdkCore, DoesNotStartWithoutItsSettings) {
  TestDevice phone;
  phone.settings->General.AppIdString = "";
  EXPECT_THAT([&] { phone.Start(); }, ThrowsMessage<std::exception>("App ID is empty."));
  phone.setup.settings = nullptr;
  phone.Open();
  EXPECT_THAT([&] { phone.Start(); }, ThrowsMessage<std::exception>("Settings asset not found."));
  EXPECT_FALSE(QVApi::IsInit());
}

TEST_F(SdkCore, AStartOnAWorkerThatFailsOrIsCutOffLeavesItUninitialised) {
  struct Unmakeable : IPlayerProfile {
    void Describe(Fields&) override { throw 7; }
    std::shared_ptr<IPlayerProfile> New() const override { throw 7; }
    bool Merge(IPlayerProfile&) override { return false; }
  };
  TestDevice phone;
  std::vector<std::string> heard;
  const auto start = [&](std::shared_ptr<IPlayerProfile> profile) {
    phone.Open();
    QVApi::MultiThreadInit(
        profile, [&] { heard.push_back("ready"); }, [&](auto) { heard.push_back("failed"); });
  };
  start(nullptr);
  phone.Kill();
  start(std::make_shared<Unmakeable>());
  phone.Wait(1);
  EXPECT_THAT(heard, ElementsAre("failed"));
  EXPECT_FALSE(QVApi::IsInit());
}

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

TEST_F(SdkCore, RefusesMistakesInTheSettingsAtTheirLine) {
  const std::string shipped = *ReadFile("content/resources/QVSettings.json");
  for (const auto& [good, bad] :
       {std::pair("\"AppIdString\": \"", "\"AppIdString\": \"x"),
        std::pair("7c1f4d52-9b3e-4a68-8d27-5e0a6c91b3f4", "00000000-0000-0000-0000-000000000000"),
        std::pair("\"CryptographySalt\": \"", "\"CryptographySalt\": \"x"),
        std::pair("\"Type\": \"double\"", "\"Type\": \"Double\"")}) {
    const size_t at = shipped.find(good);
    Json document = Json::Parse(std::string(shipped).replace(at, std::string_view(good).size(), bad));
    const auto check = [&] { JsonDotNetSerializer.Deserialize<General::Settings>(document).Check(document); };
    const auto line = 1 + std::count(shipped.begin(), shipped.begin() + at, '\n');
    EXPECT_THAT(check, ThrowsMessage<JsonError>(testing::StartsWith("line " + std::to_string(line) + ",")));
  }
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
