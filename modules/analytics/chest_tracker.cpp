/*
 * Turns the player's answer to a chest, and its opening with the reward, into chest events that
 * carry numbers instead of names.
 */
#include "modules/analytics/chest_tracker.h"

#include "sdk/session/analytics/qv_analytics_generated.h"

namespace lumora {
namespace {

enum { Received = 1, Answered = 4, Opened = 5 };

// A name not listed gives -1, and the event is sent all the same.
int ChestNameToInt(const std::string& name) {
  if (name == "TutorialChest") return 0;
  if (name == "BronzeChest") return 1;
  return name == "SilverChest" ? 2 : -1;
}

}  // namespace

void AnalyticsChestTracker::OnUserResponse(const ChestResponseSignal& signal) {
  using enum ChestResponseSignal::ActionType;
  QVAnalyticsGenerated::ChestData event{.ChestType = ChestNameToInt(signal.ChestType), .ActionType = Answered};
  switch (signal.ChestAction) {
    case StartTimer:
      event.ChestAction = 1;
      break;
    case OpenNow:
      event.ChestAction = 2;
      break;
    case Forfeit:
      event.ChestAction = 3;
      break;
    case ReceiveChest:
      // Replaces the 4 set above with 1 and leaves ChestAction unset, since receiving is no answer
      // to a chest.
      event.ActionType = Received;
      break;
  }
  QVAnalyticsGenerated::SubmitChest(event);
}

void AnalyticsChestTracker::OnGotReward(const StartChestOpeningFlowSignal& signal) {
  QVAnalyticsGenerated::ChestData event{.ChestType = ChestNameToInt(signal.ChestType), .ActionType = Opened};
  Describe(signal.Transaction, event);
  QVAnalyticsGenerated::SubmitChest(event);
}

}  // namespace lumora
