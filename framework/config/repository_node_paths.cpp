/*
 * Looks up an entity's node by an exact match of its full class name, from the front, so the first
 * of duplicates wins.
 */
#include "framework/config/repository_node_paths.h"

#include "base/zembla_logger.h"

namespace lumora {

std::string QVRepositoryConfigScriptableObject::GetNodePath(const std::string& entity) const {
  for (const QVRepositoryConfig& config : Configs)
    if (config.RepositoryType == entity) return config.NodePath;
  ZemblaLogger::LogError("Config for repository {0} not found", {std::string(ShortName(entity))});
  return "";
}

}  // namespace lumora
