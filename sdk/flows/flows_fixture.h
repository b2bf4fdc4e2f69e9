#pragma once
#include <gmock/gmock.h>

#include "sdk/flows/flows_controller.h"
#include "sdk/flows/testing.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/testing_online.h"

namespace lumora {

// For the tests of flows: a device that ships none, and its server.
class FlowsFixture : public OnlineTest {
 protected:
  using Reason = FlowTerminationReason;
  using State = FlowStateEnum;
  using Result = FlowActivationResult;
  static constexpr int LevelEvent = 100;
  static constexpr auto Level = QVTraitsGenerated::Progress::HighestLevel_Player;
  static constexpr auto Missions = QVTraitsGenerated::Progress::MissionsCompleted;

  FlowsFixture() {
    phone.settings->Flows.BundledFlows.clear();
    phone.settings->Analytics.EventIds = {LevelEvent};
  }

  // Starts the program anew, and lets its downloads end.
  void Restart() {
    if (std::exchange(hasStarted, true)) phone.Quit();
    phone.Open();
    QVFlows::OnFlowTerminatedDuringInit()
        .On([this](int64_t, const TerminationArgs& args) { endsDuringInit.push_back(args); })
        .Forever();
    phone.Start();
    phone.Wait(0.2);
  }
  void Reinstall() { phone.Reinstall(), hasStarted = false; }
  std::shared_ptr<QVFlow> Run(const TestFlow& shipped) {
    shipped.Ship(*phone.settings);
    Restart();
    return Flow();
  }
  // Downloads them, and applies them at a second start.
  void Install(const std::vector<TestFlow>& flows) {
    TestFlow::Publish(server.Store(), flows);
    Restart();
    Restart();
  }

  static std::shared_ptr<QVFlow> Flow(int64_t id = 7) {
    for (const auto& flow : QVFlows::GetAvailableFlows())
      if (flow->Id() == id) return flow;
    return nullptr;
  }
  // Its node, or -1 when it is not active.
  static int At(int64_t id = 7) { return Flow(id)->State() == State::Active ? Flow(id)->CurrentNode()->Id : -1; }
  static std::shared_ptr<QVInt64FlowVariable> Number(const char* name = "n") {
    return Flow()->Variables().Of<int64_t>(name);
  }
  static void Raise(int64_t event, int64_t score = 0) {
    AnalyticsCustomVariables variables;
    variables.AddInt64Variable("score", score, "int13");
    ApiLocalEventsHelper::InternalSubmitEvent(event, variables);
  }
  void NoteEnds(QVFlow& flow) {
    flow.OnTerminated.On([this](const TerminationArgs& args) { ends.push_back(args.Reason); }).Forever();
  }
  void ExpectOneError(const std::string& part) {
    EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr(part)));
    errors.clear();
  }
  void TearDown() override { EXPECT_THAT(errors, testing::IsEmpty()); }

  std::vector<Reason> ends;
  std::vector<TerminationArgs> endsDuringInit;

 private:
  bool hasStarted = false;
};

}  // namespace lumora
