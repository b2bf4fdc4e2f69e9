#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/files.h"
#include "engine/device/device.h"

namespace lumora {

class IAppStore;
struct SpeedConfig;
namespace General {
struct Settings;
}

// What the program chooses for its SDK.
struct SdkSetup {
  Device& device = Device::Current();  // without a folder for persistent data, no file is read or written
  std::shared_ptr<const General::Settings> settings;  // null: the resource "QVSettings"
  // One server for all hosts, such as "http://127.0.0.1:8080/", in place of the settings' endpoints. Empty: there is no
  // server, and every call fails.
  std::optional<std::string> backend;
  std::shared_ptr<const SpeedConfig> config;  // in place of the resource "Config/DefaultConfig"
  AroundWrite aroundWrite = JustWrite;
  std::function<bool(const std::filesystem::path& from, const std::filesystem::path& to)> moveFile = MoveFile;
  std::function<bool(const std::filesystem::path&)> removeFile = RemoveFile;
  std::function<float(const std::filesystem::path& folder)> freeMegabytes = FreeMegabytes;
  // Gives the testers' console to this program: the SHA-256 digest of its password, as a lower-case hexadecimal text.
  std::optional<std::string> monitoringPasswordHash;
  std::shared_ptr<IAppStore> appStore;              // null: nothing can be bought
  std::string appBundleId = "example.lumora.game";  // the name under which the stores know the game
};

}  // namespace lumora
