/*
 * Builds configuration documents for tests out of plain JSON. ConfigNodes and ConfigNode call each
 * other down the tree, and ConfigValue wraps the leaves in the code of their kind. ConfigOf sends
 * the result through SpeedConfig::Read, so a fixture meets the same checks as a real document.
 * ShippedFiles collects bytes by location and packs them into one resource.
 */
#include "sdk/content/config/testing.h"

#include <algorithm>

#include "base/text.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "sdk/content/config/speed_config.h"
#include "sdk/core/json/json_extensions.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

// One key alone decides, so a plain group cannot have a single child named like one of these
// codes.
bool IsMarkedConfigValue(const Json& plain) {
  static constexpr std::string_view codes[] = {"nin", "nlo", "ndb", "nbo", "nst", "ndt", "nbi",
                                               "nfl", "npk", "nit", "nle", "nfo", "nfs"};
  return plain.IsObject() && plain.Members().size() == 1 && std::ranges::count(codes, plain.Members()[0].key);
}

// The check for a marked value comes first, or {"nlo": 5} would turn into a group with a child
// "nlo".
Json ConfigNode(const std::string& name, const Json& plain) {
  if (plain.IsList() || (plain.IsObject() && !IsMarkedConfigValue(plain)))
    return Json::Object({{"gr", Json::Object({{"name", name}, {"children", ConfigNodes(plain)}})}});
  return Json::Object({{"va", Json::Object({{"name", name}, {"value", ConfigValue(plain)}})}});
}

}  // namespace

// An object must be a marked value here: its first key is the code, and an empty object throws.
// Whole numbers become nin, which the reader limits to 32 bits, so 3000000000 has to be written as
// {"nlo": 3000000000}. Null becomes an nst, which is read as empty text.
Json ConfigValue(const Json& plain) {
  const auto typed = [](const std::string& code, const Json& value) {
    return Json::Object({{code, Json::Object({{"val", value}})}});
  };
  if (plain.IsObject()) return typed(plain.Members().at(0).key, plain.Members()[0].value);
  if (plain.IsNumber()) return typed(JsonExtensions::IsInteger(plain) ? "nin" : "ndb", plain);
  return typed(plain.IsBool() ? "nbo" : "nst", plain);
}

// Items of a list are named by their position, taken from the size before the item is added: "0",
// "1" and so on.
Json ConfigNodes(const Json& plain) {
  Json nodes = Json::List();
  if (plain.IsList())
    for (const Json& item : plain.Items()) nodes.Add(ConfigNode(std::to_string(nodes.Items().size()), item));
  else
    for (const auto& [name, value] : plain.Members()) nodes.Add(ConfigNode(name, value));
  return nodes;
}

Json ConfigDocument(const Json& plain, uint32_t version, Json mutations) {
  return Json::Object({{"nodes", ConfigNodes(plain)},
                       {"mutations", std::move(mutations)},
                       {"version", version},
                       {"updatedAt", "2024-03-05T14:07:09Z"}});
}

std::shared_ptr<const SpeedConfig> ConfigOf(const Json& plain, uint32_t version, Json mutations) {
  return std::make_shared<SpeedConfig>(SpeedConfig::Read(ConfigDocument(plain, version, std::move(mutations))));
}

// The result is in marked form, so it can stand as a value inside plain JSON.
Json ConfigBinary(const std::string& name, const std::string& location, const std::string& sha256, bool isDelayed) {
  const Json info = Json::Object(
      {{"name", name}, {"delayedDownload", isDelayed}, {"sha256", sha256}, {"id", 1}, {"ver", 1}, {"loc", location}});
  return Json::Object({{"nbi", info}});
}

// The id also serves as the name and id of the one segment. The key "" in values means the
// mutation's own path.
Json ConfigMutation(const std::string& id, const std::string& path, const Json& condition, const Json& values) {
  Json typed = Json::List();
  for (const auto& [below, value] : values.Members())
    typed.Add(Json::Object({{"path", below}, {"var", ConfigValue(value)}}));
  const Json segment = Json::Object({{"name", id}, {"id", id}, {"segment", condition}, {"values", typed}});
  return Json::Object({{"name", id}, {"path", path}, {"id", id}, {"segments", Json::List({segment})}});
}

// A second file at the same location replaces the bytes of the first.
Json ShippedFiles::Add(const std::string& name, const std::string& location, std::string bytes) {
  files[location] = std::move(bytes);
  return ConfigBinary(name, location);
}

ZipFile ShippedFiles::Pack(General::Settings& settings) const {
  Json package = Json::Object({{"class", "BinariesPackage"}, {"Binaries", Json::Object()}});
  for (const auto& [location, bytes] : files) {
    // "Test" is also the name in the resource's path below; the two belong together.
    settings.Bundles.BundledFiles[location] = "Test";
    package["Binaries"][location] = ToBase64(bytes);
  }
  return {"Binaries/Test.json", package.Write()};
}

void ShippedFiles::Install(General::Settings& settings, World& world) const {
  Assets& assets = world.Use<Assets>();
  // The class is registered before the archive that holds an object of it is opened.
  assets.classes.Add<BinariesPackage>();
  assets.OpenResourceBytes(WriteZip({Pack(settings)}));
}

}  // namespace lumora
