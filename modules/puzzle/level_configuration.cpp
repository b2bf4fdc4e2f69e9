#include "modules/puzzle/level_configuration.h"

#include <cctype>
#include <charconv>
#include <stdexcept>

#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "puzzle/level/document.h"
#include "puzzle/view/level_resources.h"

namespace lumora {

int LevelIndexOf(const std::string& group) {
  size_t start = group.size();
  while (start > 0 && std::isdigit(static_cast<unsigned char>(group[start - 1]))) --start;
  int index = -1;
  std::from_chars(group.data() + start, group.data() + group.size(), index);
  return index;
}

std::shared_ptr<puzzle::Match3Level> ReadLevelFile(const std::string& fileName, std::string bytes,
                                                   std::shared_ptr<const puzzle::FeaturesManager> catalogue) {
  if (fileName.ends_with(".zip")) {
    std::string error;
    const auto archive = ZipReader::FromBytes(std::move(bytes), error);
    const auto names = archive ? archive->Names() : std::vector<std::string>();
    const auto content = names.empty() ? std::nullopt : archive->Read(names.front());
    if (!content)
      throw std::runtime_error("the archive " + fileName + " holds no level" + (error.empty() ? "" : ": ") + error);
    bytes = *content;
  }
  return puzzle::ReadLevel(Json::Parse(bytes), std::move(catalogue));
}

void ZudaDerLevelConfigEntityMapper::Inject(Injector& needs) {
  std::shared_ptr<World> world;
  needs(world);
  catalogue = LoadCatalogue(world->Use<Assets>());
}

std::shared_ptr<BaseLevelConfigEntity> ZudaDerLevelConfigEntityMapper::Map(const QVConfigGroup& group) {
  const auto file = group.TryGetBinaryInfo("config");
  auto bytes = group.TryGetBinarySync("config");
  if (!file || !bytes) throw std::runtime_error("the level " + group.Name() + " has no file \"config\"");
  auto level = std::make_shared<ZudaDerLevelConfigEntity>();
  FieldReader reader;
  reader.ignoresUnknownKeys = true;
  FieldTypeOf<BaseLevelConfigEntity>().read(static_cast<BaseLevelConfigEntity*>(level.get()), group.Value(), reader);
  level->levelId = {LevelIndexOf(group.Name())};
  level->Match3Level = ReadLevelFile(file->Name, std::move(*bytes), catalogue);
  level->Version = file->Version;
  return level;
}

std::shared_ptr<BoosterConfigEntity> BoosterPriceConfigEntityMapper::Map(const QVConfigGroup& group) {
  const auto id = [](const Json& text) {
    const auto read = Guid::Parse(text.Text());
    if (!read) text.Fail("expected the id of an item");
    return *read;
  };
  const Json &booster = group.Value(), &price = booster.At("Price");
  auto entity = std::make_shared<BoosterConfigEntity>();
  entity->BoosterItemId = id(booster.At("booster_item"));
  entity->IsEnabled = booster.At("is_enabled").Bool();
  entity->BoosterAmount = price.At("booster_amount").Int();
  entity->PriceItem = id(price.At("price_item"));
  entity->PriceAmount = price.At("price_amount").Int();
  return entity;
}

}  // namespace lumora
