#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "base/json.h"
#include "base/ordered_map.h"
#include "base/zip.h"

// For tests: documents of the configuration, from plain JSON.
namespace lumora {

class World;
struct SpeedConfig;
namespace General {
struct Settings;
}

// Objects and lists become groups; whole numbers are ints, others doubles. An object whose one key is the code of a
// kind stands for a value of that kind: {"nlo": 5}, {"nfo": {"raw": ..., "expression": ...}}.
Json ConfigNodes(const Json& plain);
Json ConfigValue(const Json& plain);  // {"nin": {"val": 5}}
Json ConfigDocument(const Json& plain, uint32_t version = 0, Json mutations = Json::List());
// The same as a game brings it along: SdkSetup takes it.
std::shared_ptr<const SpeedConfig> ConfigOf(const Json& plain, uint32_t version = 0, Json mutations = Json::List());

// The plain form of a file.
Json ConfigBinary(const std::string& name, const std::string& location, const std::string& sha256 = "",
                  bool isDelayed = false);
// A mutation with one segment, whose values are given by their paths below the mutation's.
Json ConfigMutation(const std::string& id, const std::string& path, const Json& condition, const Json& values);

// Files that a game brings along.
class ShippedFiles {
 public:
  Json Add(const std::string& name, const std::string& location, std::string bytes);  // answers its plain form
  // Enters them in the settings, and answers the resource that holds them.
  ZipFile Pack(General::Settings& settings) const;
  // The same, and that is all the world's resources.
  void Install(General::Settings& settings, World& world) const;

 private:
  OrderedMap<std::string, std::string> files;
};

}  // namespace lumora
