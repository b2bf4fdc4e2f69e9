/*
 * Reads groups one by one and turns each exception into a log entry, so the loop reaches the last
 * group.
 */
#include "framework/config/config_groups.h"

#include "base/zembla_logger.h"
#include "sdk/content/files/file_exceptions.h"

namespace lumora {

void ReadEachGroup(const QVConfigGroup& node, const std::function<void(const QVConfigGroup&)>& read) {
  for (const QVConfigGroup& group : node.Groups()) {
    const auto failed = [&](const std::exception& reason) {
      return "Can't read " + node.GetFullPath(group.Name) + " of the configuration: " + reason.what();
    };
    try {
      read(group);
    } catch (const FileStorageException& damage) {
      // This handler must stand before the general one, which would also catch this type and log
      // an error instead of a warning.
      ZemblaLogger::LogWarning(failed(damage));  // the file is on its way again
    } catch (const std::exception& mistake) {
      ZemblaLogger::LogError(failed(mistake));
    }
  }
}

}  // namespace lumora
