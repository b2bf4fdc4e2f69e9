#include "game/tester_start.h"

#include <cstdio>
#include <stdexcept>

#include "base/text.h"
#include "engine/device/device.h"
#include "engine/device/notification_service.h"
#include "game/command_line.h"
#include "sdk/monitoring/testing/qv_snapshot.h"

namespace lumora {

void PrepareForTesters(const CommandLine& options) {
  if (!options.saveSnapshot.empty()) QVSnapshot::SaveSnapshot(options.saveSnapshot);
  if (!options.loadSnapshot.empty() && !QVSnapshot::LoadSnapshot(options.loadSnapshot))
    throw std::runtime_error("The snapshot \"" + options.loadSnapshot +
                             "\" cannot be brought back. There are: " + Join(QVSnapshot::GetAllSnapshots(), ", "));
  if (options.tapped >= 0 && !Device::Current().notifications->Tap(options.tapped))
    throw std::runtime_error("No notification " + std::to_string(options.tapped) + " is shown");
}

void ListNotifications() {
  for (const PostedNotification& posted : Device::Current().notifications->Shown())
    std::printf("%d  %s  %s: %s\n", posted.id, posted.notification.fireTime.ToLocal().Text("yyyy-MM-dd HH:mm").c_str(),
                posted.notification.title.c_str(), posted.notification.text.c_str());
}

}  // namespace lumora
