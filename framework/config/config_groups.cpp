#include "framework/config/config_groups.h"

#include "base/zembla_logger.h"
#include "sdk/content/files/file_exceptions.h"

namespace lumora {

void ReadEachGroup(const QVConfigGroup& node, const std::function<void(const QVConfigGroup&)>& read) {
  for (const QVConfigGroup& group : node.Groups()) {
    const std::string failed = "Can't read " + node.GetFullPath(group.Name) + " of the configuration: ";
    try {
      read(group);
    } catch (const FileStorageException& damage) {
      ZemblaLogger::LogWarning(failed + damage.what());  // the file is on its way again
    } catch (const std::exception& mistake) {
      ZemblaLogger::LogError(failed + mistake.what());
    }
  }
}

}  // namespace lumora
