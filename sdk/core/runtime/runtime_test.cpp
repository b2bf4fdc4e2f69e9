#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "base/log_recorder.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/runtime/deferred_call.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class SdkFrames : public testing::Test {
 protected:
  SdkFrames() { phone.Open(); }
  auto Note(int what) {
    return [this, what] { heard.push_back(what); };
  }
  static void Throw() { throw std::runtime_error("oops"); }

  log::Recorder quiet;
  log::Errors errors;
  TestDevice phone;
  std::vector<int> heard;
};

TEST_F(SdkFrames, RunQueuedActionsInOrderAndGoOnAfterOneThatThrows) {
  auto& dispatcher = phone.Use().dispatcher;
  dispatcher.Enqueue([&] { dispatcher.Enqueue(Note(3)), heard.push_back(1); });
  dispatcher.Enqueue(Note(2));
  phone.Step();
  EXPECT_THAT(heard, ElementsAre(1, 2, 3));

  dispatcher.Enqueue(Throw);
  dispatcher.Enqueue(Note(4));
  phone.Step();
  EXPECT_EQ(heard.size(), 3u);
  phone.Step();
  EXPECT_EQ(heard.back(), 4);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("oops")));
}

TEST_F(SdkFrames, AnswerAWorkerFromTheMainThread) {
  auto& dispatcher = phone.Use().dispatcher;
  std::vector<int> answers;
  dispatcher.StartThread([&] {
    answers.push_back(dispatcher.GetFromMainThread([&] { return dispatcher.IsMainThread() ? 7 : -1; }));
    answers.push_back(dispatcher.GetFromMainThread([] { return Throw(), 8; }));
  });
  phone.Wait();
  EXPECT_THAT(answers, ElementsAre(7, 0));
  EXPECT_THAT(errors, ElementsAre(HasSubstr("\"GetFromMainThread\". oops")));
}

TEST_F(SdkFrames, LetAWaitingWorkerGoWhenTheSdkEnds) {
  auto& dispatcher = phone.Use().dispatcher;
  dispatcher.StartPoolThread([&] { dispatcher.RunInMainThreadAndWaitForCallback(Note(1)); });
  phone.Kill();
  EXPECT_THAT(heard, ElementsAre());
}

TEST_F(SdkFrames, HoldBackAWorkersRoutineAndEarlyCallbacksUntilTheSdkIsReady) {
  auto& sdk = phone.Use();
  const auto routine = [this]() -> Routine { co_return heard.push_back(9); };
  sdk.dispatcher.StartThread([&] { sdk.routiner.StartGlobalRoutine(routine); });
  const std::function<void(int)> note = [&](int what) { what == 2 ? Throw() : heard.push_back(what); };
  for (const int what : {1, 2, 3}) SafeCallbackAfterInit::Call(note, what);
  phone.Wait(2);
  EXPECT_THAT(heard, ElementsAre());

  phone.Start();
  SafeCallbackAfterInit::Call(note, 4);
  phone.Wait(0.7);
  EXPECT_THAT(heard, ElementsAre(1, 3, 4, 9));
  EXPECT_THAT(errors, ElementsAre(HasSubstr("An error occured in callback")));
}

TEST_F(SdkFrames, CallAFrameCallbackThatIsAddedMeanwhileAndTellTheGameOfTheFocusFirst) {
  auto& sdk = phone.Use();
  Subscription first, second;
  first = sdk.behaviour.ApplicationUpdate([&](float, DateTime) {
    second = sdk.behaviour.ApplicationUpdate([&](float, DateTime) { heard.push_back(1), second.End(); });
    first.End();
  });
  phone.Step();
  const Subscription controller = sdk.behaviour.FocusChanged.On([&](bool) { heard.push_back(3); });
  const Subscription game = QVApi::FocusChanged().On([&](bool) { heard.push_back(2); });
  phone.GetWorld().SetFocus(false);
  phone.Step();
  EXPECT_THAT(heard, ElementsAre(1, 2, 3));
}

TEST_F(SdkFrames, TellEverybodyEvenIfOneThrows) {
  auto& sdk = phone.Use();
  const auto listen = [this](auto& event, int what) {
    event.On([](auto&&...) { Throw(); }).Forever();
    event.On([this, what](auto&&...) { heard.push_back(what); }).Forever();
  };
  listen(QVApi::OnInit(), 1);
  SafeCallbackAfterInit::Fire(QVConfig::OnConfigApplied(), 7);
  listen(QVConfig::OnConfigApplied(), 2);
  listen(QVApi::FocusChanged(), 3);
  listen(sdk.behaviour.FocusChanged, 4);
  listen(sdk.behaviour.ApplicationQuit, 5);
  phone.Start();
  phone.GetWorld().SetFocus(false);
  phone.Quit();
  EXPECT_THAT(heard, ElementsAre(1, 2, 3, 4, 5));
  EXPECT_EQ(errors.size(), 5u);
}

TEST_F(SdkFrames, SpaceRetriesByTheirSchedule) {
  DeferredCall timer(phone.Use());
  const auto secondsToRetry = [&] {
    const double start = phone.GetWorld().clock.now;
    for (heard.clear(), timer.Call(Note(1)); heard.empty();) phone.Step(0.1);
    return std::lround(phone.GetWorld().clock.now - start);
  };
  for (const int seconds : {1, 5, 30, 30}) EXPECT_EQ(secondsToRetry(), seconds);
  timer.Reset();
  EXPECT_EQ(secondsToRetry(), 1);
}

TEST_F(SdkFrames, ForceOrCancelARetry) {
  DeferredCall eager(phone.Use(), true), patient(phone.Use()), cancelled(phone.Use());
  eager.Call(Throw);
  eager.Call(Note(1));
  patient.Call(Note(2));
  cancelled.Call(Note(3));
  cancelled.Cancel();
  std::make_unique<DeferredCall>(phone.Use())->Call(Note(4));
  phone.Use().connection.SetOnline(true);
  phone.Step();
  EXPECT_THAT(heard, ElementsAre(1));
  phone.Wait(2);
  EXPECT_THAT(heard, ElementsAre(1, 2));
  EXPECT_THAT(errors, ElementsAre(HasSubstr("DeferredCall:: Error in callback")));
}

TEST_F(SdkFrames, LogErrorsWithTheirPlaceholdersAndTheValuesForCrashReports) {
  phone.settings->Log.Flows.LiveErrors = false;
  phone.Start();
  std::vector<std::string> crashLog, reported;
  QVDebug::CrashlyticsLogRequired = [&](const std::string& line) { crashLog.push_back(line); };
  QVDebug::CrashlyticsSendLogRequired = [&](const std::string& line) { reported.push_back(line); };
  QVDebug::Flows.LogError("dropped");
  QVDebug::Flows.LogAndSendToFirebase("sent {0}", {"x"});
  QVDebug::Store.LogError("No {0} in {1}", {"a", "b"});
  QVDebug::CrashlyticsLogRequired = QVDebug::CrashlyticsSendLogRequired = nullptr;

  EXPECT_THAT(errors, ElementsAre("[QV] No {0} in {1}"));
  EXPECT_THAT(reported, ElementsAre("[QV] sent {0}"));
  EXPECT_THAT(crashLog,
              ElementsAre("arg 0: \"x\"", "arg 0: \"a\"", "arg 1: \"b\"", testing::StartsWith("stacktrace: ")));

  DebugLogger console;
  const Subscription watching = console.OnError.On([&](const std::string& line) { reported = {line}; });
  QVDebug::SetLogger(&console);
  QVDebug::Store.LogError("No {0}", {"a"});
  QVDebug::SetLogger(nullptr);
  EXPECT_THAT(reported, ElementsAre("No a"));
}

TEST_F(SdkFrames, MeasureTheStartWhenTheSettingsAskForIt) {
  phone.settings->Debug.AllowMonitoringWithQvLiveDefine = true;
  phone.device.store->SetInt("ENABLE_MEASURING_ON_START", 1);
  phone.Start();
  std::async(std::launch::async, [] { Measured("Work"); }).get();
  MeasureController::MeasureEnd("Nothing");
  MeasureController::IsMeasureEnabled = false;

  const auto all = MeasureController::Measurements();
  EXPECT_EQ(all.at("InternalInit() / TraitsController()").StackLength, 2);
  EXPECT_TRUE(all.contains("logonStrategy.GetDeviceId()"));
  EXPECT_THAT(all.at("Work").Id, testing::MatchesRegex("\\(Thread [0-9]+\\) Work"));
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Cant find timer for path")));
}

TEST(Measurements, AnAverageDoesNotSinkAsTheCountGrows) {
  static uint64_t sum = 0, runs = 0;  // of all repetitions, as the measurements are
  MeasureController::IsMeasureEnabled = true;
  for (int i = 0; i < 12; ++i, ++runs) {
    const Measured nap("Nap");
    const auto start = std::chrono::steady_clock::now();
    std::this_thread::sleep_for(std::chrono::milliseconds(i ? 4 : 0));
    sum += (std::chrono::steady_clock::now() - start) / std::chrono::milliseconds(1);
  }
  MeasureController::IsMeasureEnabled = false;
  EXPECT_GE(MeasureController::Measurements().at("Nap").Avg, sum / runs);
}

}  // namespace
}  // namespace lumora
