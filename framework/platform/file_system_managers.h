#pragma once
#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "engine/device/device.h"
#include "framework/contracts/services.h"

// Where the files lie that the game brings along, on each platform.
namespace lumora {

// In the folder that the device names.
struct BaseFileSystemManager : IFileSystemManager {
  std::string GetStreamingAssets() override;
  std::string GetAssetBundlesFolderPath() override;
};
struct AndroidFileSystemManager final : BaseFileSystemManager {};
struct WebGLFileSystemManager final : BaseFileSystemManager {};
struct EditorFileSystemManager final : BaseFileSystemManager {
  // The nearest folder of this name below the path, or the first in the alphabet of the nearest. Unused in this game.
  static std::optional<std::filesystem::path> FindFolder(const std::filesystem::path& path, const std::string& name);
};

// In a folder of a fixed name among the application's data.
struct IosFileSystemManager final : BaseFileSystemManager {
  std::string GetStreamingAssets() override;
};
// Unused in this game.
struct DesktopFileSystemManager final : BaseFileSystemManager {
  std::string GetStreamingAssets() override;
};

struct FileSystemManagerFactory {
  static std::shared_ptr<IFileSystemManager> Create(Platform platform = Device::Current().platform);
};

}  // namespace lumora
