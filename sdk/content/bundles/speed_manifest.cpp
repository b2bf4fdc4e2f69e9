#include "sdk/content/bundles/speed_manifest.h"

#include <set>
#include <utility>

#include "base/json.h"

namespace lumora {
namespace {

const Json* OptionalInManifest(const Json& object, std::string_view key) {
  const Json* member = object.Find(key);
  return member && !member->IsNull() ? member : nullptr;
}

ReferencedFile ManifestLocation(const Json& json) {
  const Json& location = json.At("location");
  if (!IsSoundLocation(location.Text())) location.Fail("the location " + location.Write() + " is not allowed");
  json.At("size").Int64();
  return {location.Text(), json.At("sha256").Text()};
}

SpeedManifest::File ManifestFile(const Json& json) {
  // Required, though nothing on the device depends on them.
  json.At("fileID").Int64();
  json.At("name").Text();
  ReadVersion(json.At("version"));

  SpeedManifest::File file{ManifestLocation(json.At("file")), {}};
  if (const Json* zip = OptionalInManifest(json, "zip")) file.Zip = ManifestLocation(*zip);
  if (const Json* isDelayed = OptionalInManifest(json, "delayedDownload")) file.DelayedDownload = isDelayed->Bool();
  return file;
}

}  // namespace

uint32_t ReadVersion(const Json& json) {
  if (!std::in_range<uint32_t>(json.Int64())) json.Fail("this is no version");
  return static_cast<uint32_t>(json.Int64());
}

SpeedManifest SpeedManifest::Read(std::string_view text) {
  const Json json = Json::Parse(text);
  const auto createdAt = DateTime::ParseWire(json.At("createdAt").Text());
  if (!createdAt) json.At("createdAt").Fail("this is no time");
  SpeedManifest manifest{{}, *createdAt, ReadVersion(json.At("version"))};
  if (const Json* config = OptionalInManifest(json, "configVersion")) manifest.ConfigVersion = ReadVersion(*config);

  std::set<std::string> names{ManifestFileName + ".enc",
                              DocumentFileName + ".enc"};  // they would be read in their place
  for (const Json& entry : json.At("files").Items()) {
    const std::string name = LocationToFileName(manifest.Files.emplace_back(ManifestFile(entry)).Location);
    if (!names.insert(name).second) entry.Fail("the file name \"" + name + "\" is taken");
  }
  return manifest;
}

}  // namespace lumora
