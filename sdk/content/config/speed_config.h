#pragma once
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "sdk/content/config/mutations_tree.h"
#include "sdk/content/config/runtime_config_node.h"

namespace lumora {

class SdkRuntime;

// One document of the configuration or of a game event: {"nodes": [...], "mutations": [...], "version", "updatedAt"}.
struct SpeedConfig {
  SpeedConfig();  // empty, of version 0
  // All or nothing: these throw for a document that is not sound.
  static SpeedConfig Parse(std::string_view text);
  static SpeedConfig Read(const Json& document);

  DateTime UpdatedAt;  // in local time
  uint32_t Version = 0;
  NodeMap ConfigNodes;  // all but the root
  RuntimeConfigNode Root;
  std::vector<RuntimeMutation> Mutations;
};

struct DefaultConfigUtility {
  // The text resource "Config/DefaultConfig", which the game brings along; an empty configuration without it.
  static std::shared_ptr<const SpeedConfig> GetDefaultConfig(SdkRuntime& sdk);
};

}  // namespace lumora
