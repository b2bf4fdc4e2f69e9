#pragma once
#include <functional>
#include <optional>
#include <string>

namespace lumora {

inline constexpr const char* PreloaderNode = "preloader_module_config";

// What the preloader screen shows, as far as the configuration tells.
struct PreloaderConfigEntity {
  std::optional<std::string> BackgroundText;
  std::optional<std::string> BackgroundRawImage;  // the bytes of a PNG or JPEG file
  bool operator==(const PreloaderConfigEntity&) const = default;
};

// The configuration tree comes too late for the screen that is shown while it loads, so the next launch shows what this
// one has kept.
class PreloaderConfigRepository {
 public:
  using Config = std::optional<PreloaderConfigEntity>;

  Config Get() const;                                               // what was kept
  void GetFromConfigAsync(std::function<void(Config)> done) const;  // nothing when there is no such node
  void UpdateAsync(std::function<void()> done) const;               // calls back when it is kept
  void ClearAsync() const;
};

}  // namespace lumora
