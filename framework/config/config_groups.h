#pragma once
#include <functional>

#include "sdk/content/config/qv_config_group.h"

namespace lumora {

// Reads each group below a node of the configuration, in their order. One for which `read` throws is logged, and the
// others go on without it.
void ReadEachGroup(const QVConfigGroup& node, const std::function<void(const QVConfigGroup&)>& read);

}  // namespace lumora
