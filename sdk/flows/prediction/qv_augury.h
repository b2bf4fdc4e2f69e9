#pragma once
#include "base/event.h"

namespace lumora {

// Prediction, for a game that wants new problems before its next start. Unless the settings say AuguryEnabled, nothing
// happens here.
struct QVAugury {
  static void DownloadRemoteProblems();  // after the login
  static Event<>& OnProblemsDownloaded();
  // Puts a downloaded list into force, and looks at the undecided problems again. True when something has changed.
  static bool ApplyLocalUpdates();
};

}  // namespace lumora
