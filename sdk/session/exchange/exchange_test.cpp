/*
 * Runs the value exchange end to end against a simulated server and phone. The tests script a
 * fault, put values under named keys and then compare two records: what the callbacks of Put wrote
 * to the list of heard messages, and which keys the service itself returns. The gap between the
 * two is the point, since a caller may be told of a failure while the value is still delivered
 * later, even after a relaunch.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "sdk/core/sdk_exceptions.h"
#include "sdk/session/exchange/exchange_controller.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

class ValueExchange : public OnlineTest {
 protected:
  ValueExchange() { phone.Launch(); }

  // Looked up anew at each call, because the tests end and relaunch the SDK between calls.
  ExchangeController& Exchange() { return phone.Use().Get<ExchangeController>(); }
  ExchangeIdentifier Named(const std::string& key) { return {QVApi::UserId(), QVApi::UserId(), key, "gifts"}; }
  void Put(const std::string& key) {
    Exchange().PutToExchange(
        Named(key), {{"lives", "1"}}, [=, this] { heard.push_back(key); },
        [=, this](auto) { heard.push_back("not " + key); });
  }
  std::vector<std::string> OnServer() {
    std::vector<std::string> keys;
    const auto list = [&](const auto& values) {
      for (const auto& value : values) keys.push_back(value.Id.Name);
    };
    // The list is filled through references to a local, so the wait has to come before the return.
    Exchange().GetExchange(QVApi::UserId(), "gifts", list, {});
    phone.Wait();
    return keys;
  }
  std::vector<std::string> heard;
};

TEST_F(ValueExchange, KeepsItsOrderOverARestart) {
  server.GoDown();
  Put("a");
  Put("b");
  Exchange().DeleteExchange({Named("a")}, {}, {});
  phone.Wait(2);
  phone.Kill();
  server.ComeBack();
  phone.Launch();
  // The deletion took "a" out of the queue before the server came back. The delivery of "b" after
  // the relaunch is heard by nobody, since its callbacks belonged to the launch that was killed.
  EXPECT_THAT(OnServer(), testing::ElementsAre("b"));
  EXPECT_THAT(heard, testing::ElementsAre("not a"));
}

TEST_F(ValueExchange, TellsOfABadAnswerOnceAndStillDelivers) {
  for (const auto& [name, fault] : BadAnswers()) {
    heard.clear();
    // Two bad answers in a row must still give a single failure message, and the value must arrive
    // afterwards.
    server.FailNext("setValue", fault, 2);
    Put(name);
    phone.Wait(40);
    EXPECT_THAT(heard, testing::ElementsAre("not " + name));
    // Contains, not ElementsAre, because the values of earlier rounds stay on the server.
    EXPECT_THAT(OnServer(), testing::Contains(name));
  }
}

TEST_F(ValueExchange, OutlastsSilenceAndTheEndOfTheSdk) {
  HurryTimeOuts(phone.Use(), "setValue");
  server.FailNext("setValue", Fault::NoAnswer());
  Put("a");
  // A second call proves that the silent first one was given up and tried again.
  ASSERT_TRUE(phone.Until([&] { return server.Calls("setValue").size() > 1; }));
  Put("b");
  phone.Quit();
  phone.Launch();
  EXPECT_THAT(OnServer(), testing::UnorderedElementsAre("a", "b"));
  EXPECT_THAT(heard, testing::ElementsAre("not a"));
}

TEST_F(ValueExchange, DropsWhatTheServiceRefuses) {
  // A refusal is final, unlike the faults above: "a" is not sent again, and "b" behind it goes
  // through.
  server.FailNext("setValue", Fault::Failure("AccessDenied"));
  Put("a");
  Put("b");
  phone.Wait();
  EXPECT_THAT(heard, testing::ElementsAre("not a", "b"));
  EXPECT_THAT(OnServer(), testing::ElementsAre("b"));
}

}  // namespace
}  // namespace lumora
