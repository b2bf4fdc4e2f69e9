/*
 * Passes the game's calls on to the prediction controller, looked up anew each time. Where none is
 * found, a download does nothing and ApplyLocalUpdates answers false. OnProblemsDownloaded needs
 * only the runtime, so a game can subscribe before the start is complete.
 */
#include "sdk/flows/prediction/qv_augury.h"

#include "sdk/core/sdk_state_checker.h"
#include "sdk/flows/prediction/augury_controller.h"

namespace lumora {
namespace {

AuguryController* AuguryAfterInit(std::string_view action) {
  SdkRuntime* sdk = SdkStateChecker::CheckInitComplete(action);
  return sdk ? sdk->Find<AuguryController>() : nullptr;
}

}  // namespace

void QVAugury::DownloadRemoteProblems() {
  if (auto* prediction = AuguryAfterInit("download remote problems")) prediction->DownloadRemoteProblems();
}

Event<>& QVAugury::OnProblemsDownloaded() { return SdkRuntime::Required().Use<AuguryEvents>().OnProblemsDownloaded; }

bool QVAugury::ApplyLocalUpdates() {
  auto* prediction = AuguryAfterInit("apply local updates");
  return prediction && prediction->ApplyLocalUpdates();
}

}  // namespace lumora
