#include "framework/platform/file_system_managers.h"

#include <deque>
#include <set>

#include "base/zembla_logger.h"

namespace lumora {
namespace {

// The folder in which that of the shipped files stands.
std::string ApplicationData() { return Device::Current().shippedFiles.parent_path().string(); }

}  // namespace

std::string BaseFileSystemManager::GetStreamingAssets() { return Device::Current().shippedFiles.string(); }
std::string IosFileSystemManager::GetStreamingAssets() { return ApplicationData() + "/Raw"; }
std::string DesktopFileSystemManager::GetStreamingAssets() { return ApplicationData() + "/StreamingAssets"; }

std::string BaseFileSystemManager::GetAssetBundlesFolderPath() {
  return (std::filesystem::path(GetStreamingAssets()) / "AssetBundles").string();
}

std::optional<std::filesystem::path> EditorFileSystemManager::FindFolder(const std::filesystem::path& path,
                                                                         const std::string& name) {
  std::error_code unreadable;  // such a folder counts as empty
  for (std::deque waiting{path}; !waiting.empty(); waiting.pop_front()) {
    std::set<std::filesystem::directory_entry> folders;
    for (const auto& entry : std::filesystem::directory_iterator(waiting.front(), unreadable))
      if (entry.is_directory(unreadable)) folders.insert(entry);
    for (const auto& folder : folders) {
      if (folder.path().filename() == name) return folder.path();
      if (!folder.is_symlink(unreadable)) waiting.push_back(folder.path());  // a link may lead in a circle
    }
  }
  return {};
}

std::shared_ptr<IFileSystemManager> FileSystemManagerFactory::Create(Platform platform) {
  switch (platform) {
    case Platform::Iphone:
      return std::make_shared<IosFileSystemManager>();
    case Platform::Android:
      return std::make_shared<AndroidFileSystemManager>();
    case Platform::WebGL:
      return std::make_shared<WebGLFileSystemManager>();
    case Platform::Linux:
    case Platform::Windows:
    case Platform::MacOS:
      return std::make_shared<EditorFileSystemManager>();
  }
  ZemblaLogger::LogError("ArgumentOutOfRangeException is switch statement: " +
                         std::to_string(static_cast<int>(platform)));
  return std::make_shared<EditorFileSystemManager>();
}

}  // namespace lumora
