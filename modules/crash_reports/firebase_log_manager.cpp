#include "modules/crash_reports/firebase_log_manager.h"

#include <utility>

#include "base/zembla_logger.h"
#include "engine/device/crash_reports.h"
#include "engine/device/device.h"
#include "modules/crash_reports/firebase_initialization_manager.h"

namespace lumora {

void FirebaseLogManager::Inject(Injector& needs) {
  needs(initializationManager);
  listening = log::OnMainThread([this](const log::Line& line) { HandleLog(line); });
}

void FirebaseLogManager::Initialize() {
  if (std::exchange(initializationStarted, true))
    return ZemblaLogger::LogError("Firebase logging initialization has already started");
  if (initializationManager->IsInitialized()) return OnFirebaseInitialized();
  waitingForService = initializationManager->OnInitialized.On([this] { OnFirebaseInitialized(); });
}

void FirebaseLogManager::OnFirebaseInitialized() {
  isInitialized = true;
  for (const log::Line& error : std::exchange(cachedErrors, {})) SendErrorToFirebase(error);
}

void FirebaseLogManager::HandleLog(const log::Line& line) {
  if (line.level < log::Level::Error) return;
  if (isInitialized) return SendErrorToFirebase(line);
  if (cachedErrors.size() < MostCachedErrors) cachedErrors.push_back(line);
}

void FirebaseLogManager::SendErrorToFirebase(const log::Line& error) {
  const std::string text = error.text.empty() ? " HandleLog() empty log String" : error.text;
  const std::string stackTrace = error.stackTrace.empty() ? " HandleLog() empty Stack Trace" : error.stackTrace;
  CrashReports& reports = *Device::Current().crashReports;
  reports.Log(stackTrace + (error.printed.empty() ? text : error.printed));
  reports.Report(text);  // with its placeholders, so that equal errors are found together
}

}  // namespace lumora
