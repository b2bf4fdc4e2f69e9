#pragma once
#include <string>
#include <vector>

#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/objects/world.h"

namespace lumora {

// For tests: makes these files the world's built-in resources. Answers what the content check
// says of them, a line for each mistake: "door.json:3: there is no bone "Leaf"".
inline std::string OpenTestContent(World& world, const std::vector<ZipFile>& files) {
  Assets& assets = world.Use<Assets>();
  AddEngineContent(assets);
  assets.OpenResourceBytes(WriteZip(files));
  std::string told;
  for (const AssetBundle::Mistake& mistake : assets.Resources().Check())
    told += mistake.file + ':' + std::to_string(mistake.line) + ": " + mistake.reason + '\n';
  return told;
}

}  // namespace lumora
