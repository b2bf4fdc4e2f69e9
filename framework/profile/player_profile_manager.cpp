#include "framework/profile/player_profile_manager.h"

#include "base/files.h"
#include "base/log.h"
#include "engine/device/device.h"

namespace lumora {

void PlayerProfileManager::Inject(Injector& needs) {
  needs(classes);
  playerProfile->FindPartsAmong(classes.get());
  playerProfile->keepAside = [](const std::string& key, const Json& unreadable) {
    const Device& device = Device::Current();
    if (device.persistentData.empty()) return;
    const std::string time = device.LocalNow().Text("yyyyMMddHHmmss");
    const auto file = device.persistentData / ("unreadable." + time + '.' + key + ".json");
    if (!SaveFile(file, unreadable.Write(true))) log::Error("Cannot write " + file.string());
  };
}

std::shared_ptr<BasePlayerProfile> PlayerProfileManager::GetPart(const ClassInfo& part) {
  if (!classes->Find(part.fullName))  // nobody could read it where two copies of the profile meet
    log::Error(part.fullName + " is saved, but no module lists it among its classes");
  return playerProfile->Get(part);
}

}  // namespace lumora
