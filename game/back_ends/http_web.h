#pragma once
#include <memory>

#include "engine/device/device.h"

namespace lumora {

class World;

// The device's way to the web, for pictures and files:  Device::Current().web = ConnectWeb(world);
std::shared_ptr<IWeb> ConnectWeb(World& world);

}  // namespace lumora
