#pragma once
#include "base/guid.h"
#include "engine/device/device.h"

namespace lumora {

enum class BackendEnvironment;

// The space of content that downloads come from. The SDK runs in the live environment only, which has none.
struct EnvironmentSpace {
  Device& device;

  Guid GetSpace(BackendEnvironment) const { return {}; }
  void SetSpace(const Guid& space) const {
    device.store->SetText("QV_CurrentSpace", space.Text());
  }  // a tester's choice
};

}  // namespace lumora
