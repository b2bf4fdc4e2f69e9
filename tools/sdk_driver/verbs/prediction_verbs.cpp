/*
 * Switches prediction on, downloads and applies its problems, and lists where they stand. The
 * switch only changes a setting that is read at init, so it must come first. Downloading alone
 * does not report a change; applying does.
 */
#include <stdexcept>

#include "sdk/flows/prediction/augury_controller.h"
#include "sdk/flows/prediction/qv_augury.h"
#include "tools/sdk_driver/driver.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

void TellProblems(Order& order) {
  // Find gives null where the controller does not exist, which lets the verb explain itself
  // instead of failing on a missing service.
  const auto* prediction = order.driver.sdk.Find<AuguryController>();
  if (!prediction) throw std::logic_error("Prediction is off");
  order.Say(Listed(prediction->CurrentProblems(), [](const auto& problem) {
    return problem->Problem.General.Name + ": " + std::string(problem->Status());
  }));
}

}  // namespace

Verbs PredictionVerbs() {
  return {
      {"use-prediction", "before init, at every start: the game's settings have it off",
       [](Order& order) { order.driver.game.settings.General.AuguryEnabled = true; }},
      {"problems", "all that are in force, and where each stands; their flows lead them on", TellProblems},
      {"download-problems", "as at every login", [](Order&) { QVAugury::DownloadRemoteProblems(); }},
      {"apply-problems", "tells whether anything has changed",
       [](Order& order) { order.Say(QVAugury::ApplyLocalUpdates() ? "yes" : "no"); }},
  };
}

}  // namespace lumora::driver
