#include "story/groundwork/path_helper.h"

#include "engine/device/device.h"

namespace lumora {

std::string PathHelper::CleanPathByPattern(std::string_view path, std::string_view pattern) {
  const size_t at = path.find(pattern);
  if (at == path.npos) return std::string(path);
  path.remove_prefix(at + pattern.size());
  return std::string(path.substr(path.starts_with('/')));
}

std::string PathHelper::CleanPathFromDataPath(std::string fullPath) {
  const std::string data = Device::Current().shippedFiles;
  const size_t at = data.empty() ? fullPath.npos : fullPath.find(data);
  return at == fullPath.npos ? fullPath : fullPath.replace(at, data.size(), ASSETS_FOLDER_NAME);
}

std::filesystem::path PathHelper::GetBundleFolderRelativePath(std::string_view bundle) {
  return std::filesystem::path(STORY_BUILDER_BUNDLES_FOLDER_RELATIVE_PATH) / bundle;
}

std::filesystem::path PathHelper::GetBundleFolderAbsolutePath(std::string_view bundle) {
  return Device::Current().shippedFiles /
         CleanPathByPattern(GetBundleFolderRelativePath(bundle).string(), ASSETS_FOLDER_NAME);
}

}  // namespace lumora
