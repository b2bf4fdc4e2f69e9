#include "tests/board/heard_sounds.h"

#include "base/files.h"
#include "base/json.h"
#include "base/zembla_logger.h"

namespace lumora {
namespace {

using Sounds = std::set<std::string>;

Sounds SoundsOf(std::initializer_list<std::string> containers) {
  Sounds sounds;
  for (const std::string& name : containers) {
    const Json container = Json::Parse(*ReadFile("content/resources/SoundContainer" + name + ".json"));
    for (const Json& sound : container.At("children").Items()) sounds.insert(sound.At("name").Text());
  }
  return sounds;
}

Sounds heardSounds;

}  // namespace

void HeardSounds::PlaySound(const std::string& key) {
  static const Sounds known = SoundsOf({"Board", "Magic", "Boosters", "Effects"});
  if (!known.contains(key)) ZemblaLogger::LogError("Can't find audio source for key " + key);
  heardSounds.insert(key);
}

std::vector<std::string> HeardSounds::Heard() { return {heardSounds.begin(), heardSounds.end()}; }

void HeardSounds::Add(const std::string& key) { heardSounds.insert(key); }

Sounds HeardSounds::NeverHeard() {
  Sounds sounds = SoundsOf({"Board", "Magic", "Boosters"});
  std::erase_if(sounds, [](const std::string& key) { return heardSounds.contains(key); });
  return sounds;
}

}  // namespace lumora
