#include "framework/config/config_groups.h"

#include "base/zembla_logger.h"

namespace lumora {

void ReadEachGroup(const QVConfigGroup& node, const std::function<void(const QVConfigGroup&)>& read) {
  for (const QVConfigGroup& group : node.Groups()) {
    try {
      read(group);
    } catch (const std::exception& error) {
      ZemblaLogger::LogError("Can't read " + node.GetFullPath(group.Name) + " of the configuration: " + error.what());
    }
  }
}

}  // namespace lumora
