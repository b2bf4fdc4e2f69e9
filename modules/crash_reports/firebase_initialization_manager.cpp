#include "modules/crash_reports/firebase_initialization_manager.h"

#include "base/zembla_logger.h"
#include "engine/device/crash_reports.h"
#include "engine/device/device.h"
#include "sdk/whole/qv_api.h"

namespace lumora {

void FirebaseInitializationManager::StartInitialization() {
  if (std::exchange(initializationStarted, true))
    return ZemblaLogger::LogError("Firebase initialization has already started");
  Device::Current().crashReports->Start(GetWorld(), [self = Ref(this)](bool available) {
    if (!self || !available) return;
    self->isInitialized = true;
    self->OnInitialized.Fire();
    self->Run([manager = self.Get()]() -> Routine {
      // Offline the login succeeds as well, also for a player whom no server has given an id yet.
      co_await Done([] { return QVApi::IsLogin() && !QVApi::UserId().IsEmpty(); });
      manager->AddFirebaseKeys();
    });
  });
}

void FirebaseInitializationManager::AddFirebaseKeys() {
  constexpr const char* Key = "KPlatformId";
  const std::string player = QVApi::UserId().Text();
  CrashReports& reports = *Device::Current().crashReports;
  reports.SetKey(Key, player);
  reports.SetUserProperty(Key, player);
}

}  // namespace lumora
