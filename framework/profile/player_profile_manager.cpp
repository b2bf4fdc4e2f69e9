#include "framework/profile/player_profile_manager.h"

#include "base/files.h"
#include "engine/device.h"

namespace lumora {

void PlayerProfileManager::Inject(Injector& needs) {
  needs(classes);
  playerProfile->classes = classes.get();
  playerProfile->keepAside = [](const std::string& key, const Json& unreadable) {
    const Device& device = Device::Current();
    if (device.persistentData.empty()) return;
    const std::string time = device.localNow().Text("yyyyMMddHHmmss");
    WriteFile(device.persistentData / ("unreadable." + time + '.' + key + ".json"), unreadable.Write(true));
  };
}

}  // namespace lumora
