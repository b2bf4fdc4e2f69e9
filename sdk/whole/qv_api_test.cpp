#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log_recorder.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/time/qv_time.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::ThrowsMessage;

class SdkStart : public testing::Test {
 protected:
  log::Recorder quiet;
  log::Errors errors;
};

TEST_F(SdkStart, AnswersOnlyOnceInitialised) {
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

TEST_F(SdkStart, DoesNotStartWithoutItsSettings) {
  TestDevice phone;
  phone.settings->General.AppIdString = "";
  EXPECT_THAT([&] { phone.Start(); }, ThrowsMessage<std::exception>("App ID is empty."));
  phone.setup.settings = nullptr;
  phone.Open();
  EXPECT_THAT([&] { phone.Start(); }, ThrowsMessage<std::exception>("Settings asset not found."));
  EXPECT_FALSE(QVApi::IsInit());
}

TEST_F(SdkStart, AStartOnAWorkerThatFailsOrIsCutOffLeavesItUninitialised) {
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

TEST_F(SdkStart, RefusesMistakesInTheSettingsAtTheirLine) {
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

}  // namespace
}  // namespace lumora
