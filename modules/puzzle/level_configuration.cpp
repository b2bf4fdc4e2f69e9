/*
 * Turns groups of the configuration into levels and booster prices. Map takes a level's files
 * through Once, which keeps what was made of each file until its location changes, and
 * ReadLevelFile unpacks a zipped level before it is parsed. Each call of Map builds a new level
 * entity, but entities of the same file version share one parsed level, so a change to it would
 * show in all of them.
 */
#include "modules/puzzle/level_configuration.h"

#include <cctype>
#include <charconv>
#include <stdexcept>

#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/draw/texture.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "puzzle/level/document.h"
#include "puzzle/view/level_resources.h"

namespace lumora {

// What `make` makes of a file of the group, once for each of its versions.
static auto Once(auto& known, const QVConfigGroup& group, std::string_view path, const auto& make) {
  const QVBinaryInfo file = group.GetBinaryInfo(path);
  // A file that is asked for the first time gets an empty entry here, which the next line takes as
  // not read yet.
  auto& before = known[file.FileId];
  if (!before.content || before.location != file.Location) {
    std::optional<std::string> bytes = file.TryGetBinaryFileSync();
    if (!bytes) return make(group.GetBinarySync(path));  // what stands in for a damaged file until that comes again
    // If make throws, the entry stays as it was, and the next call tries the file again.
    before = {file.Location, make(std::move(*bytes))};
  }
  return before.content;
}

int LevelIndexOf(const std::string& group) {
  // Goes back over the digits at the end: for "level_07" it moves from 8 to 6, which leaves "07"
  // to read.
  size_t start = group.size();
  while (start > 0 && std::isdigit(static_cast<unsigned char>(group[start - 1]))) --start;
  // Stays -1 when no digits end the name or the number does not fit an int, since from_chars then
  // leaves it alone.
  int index = -1;
  std::from_chars(group.data() + start, group.data() + group.size(), index);
  return index;
}

std::shared_ptr<puzzle::Match3Level> ReadLevelFile(const std::string& fileName, std::string bytes,
                                                   std::shared_ptr<const puzzle::FeaturesManager> catalogue) {
  // The name decides and not the bytes, so a plain document named ".zip" is refused.
  if (fileName.ends_with(".zip")) {
    std::string error;
    const auto archive = ZipReader::FromBytes(std::move(bytes), error);
    const auto names = archive ? archive->Names() : std::vector<std::string>();
    // Reads the first entry, whatever it is called. A broken archive, an empty one and an
    // unreadable entry all give no content, so one throw serves for the three.
    const auto content = names.empty() ? std::nullopt : archive->Read(names.front());
    if (!content)
      throw std::runtime_error("the archive " + fileName + " holds no level" + (error.empty() ? "" : ": ") + error);
    bytes = *content;
  }
  return puzzle::ReadLevel(Json::Parse(bytes), std::move(catalogue));
}

void ZudaDerLevelConfigEntityMapper::Inject(Injector& needs) { needs(world); }

std::shared_ptr<BaseLevelConfigEntity> ZudaDerLevelConfigEntityMapper::Map(const QVConfigGroup& group) {
  if (!catalogue && world) catalogue = LoadCatalogue(world->Use<Assets>());  // not before the first frame
  const QVBinaryInfo file = group.GetBinaryInfo("config");
  auto level = std::make_shared<ZudaDerLevelConfigEntity>();
  // Replaces the whole base part, so it must come before the fields that are set below.
  static_cast<BaseLevelConfigEntity&>(*level) = group.ToObject<BaseLevelConfigEntity>();
  level->levelId = {LevelIndexOf(group.Name)};
  level->Match3Level = Once(levels, group, "config",
                            [&](std::string bytes) { return ReadLevelFile(file.Name, std::move(bytes), catalogue); });
  level->Version = file.Version;
  if (group.TryGetVariable("background")) {
    const auto bytes = Once(pictures, group, "background",
                            [](std::string bytes) { return std::make_shared<const std::string>(std::move(bytes)); });
    // The function holds the shared bytes itself, so they last until decoding even if a newer
    // version replaces the cached entry.
    const auto picture = Texture::DecodeLater([bytes] { return *bytes; }, *bytes);
    picture->name = group.GetBinaryInfo("background").Name;  // for the log, if it is damaged
    level->Background = std::make_shared<Sprite>(picture);
  }
  return level;
}

// Takes the amounts as they stand; it is CheckBoosters that asks for at least 1.
std::shared_ptr<BoosterConfigEntity> BoosterPriceConfigEntityMapper::Map(const QVConfigGroup& group) {
  auto entity = std::make_shared<BoosterConfigEntity>();
  entity->BoosterItemId = group.GetItemId("booster_item");
  entity->IsEnabled = group.GetBool("is_enabled");
  entity->BoosterAmount = group.GetInt("Price.booster_amount");
  entity->PriceItem = group.GetItemId("Price.price_item");
  entity->PriceAmount = group.GetInt("Price.price_amount");
  return entity;
}

}  // namespace lumora
