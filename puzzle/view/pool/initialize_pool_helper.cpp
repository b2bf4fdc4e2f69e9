#include "puzzle/view/pool/initialize_pool_helper.h"

#include <algorithm>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "puzzle/core/board/level.h"
#include "puzzle/view/piece_table.h"
#include "puzzle/view/pool/view_pool.h"

namespace lumora {

void InitializePoolHelper::PoolOverrides::AddOverride(std::string path, std::string instead) {
  if (!overrides.emplace(path, std::move(instead)).second)
    throw std::invalid_argument("There is an override for " + path + " already");
}
const std::string& InitializePoolHelper::PoolOverrides::GetOverride(const std::string& path) const {
  const auto found = overrides.find(path);
  return found == overrides.end() ? path : found->second;
}

namespace {

// Calls use(path, count) for each.
template <class Use>
void ForEachTemplate(World& world, const puzzle::Match3Level& level, Use use) {
  const PieceTable& pieces = PieceTable::Of(world);
  for (const puzzle::ChipMatching colour : level.AvailableRandomPieces)
    for (const auto& [path, count] : pieces.templatesOfColours) use(path + std::string(ToString(colour)), count);
  for (const auto& [path, count] : pieces.templates) use(path, count);
}

}  // namespace

void InitializePoolHelper::Prepare(World& world, const puzzle::Match3Level& level) {
  AssetBundle& resources = world.Use<Assets>().Resources();
  ForEachTemplate(world, level, [&](const std::string& path, int) { resources.Prepare(path, nullptr); });
}

void InitializePoolHelper::Inject(Injector& needs) {
  needs(container);
  needs.Optional(poolOverrides);
}

void InitializePoolHelper::Init(BehaviourPool& pool, const puzzle::Match3Level& level, int most) {
  World& world = pool.GetWorld();
  ForEachTemplate(world, level,
                  [&](const std::string& path, int count) { AddToPool(pool, path, std::min(count, most)); });
  for (const auto& [className, count] : PieceTable::Of(world).emptyViews)
    AddEmpty(pool, className, std::min(count, most));
}

void InitializePoolHelper::AddToPool(BehaviourPool& pool, const std::string& path, int count) {
  const std::string& found = poolOverrides ? poolOverrides->GetOverride(path) : path;
  const auto original = pool.GetWorld().Use<Assets>().Load<Template>(found);
  if (!original) return ZemblaLogger::LogError("There is no such template as " + found);
  pool.RegisterInPool(original, count);
}

void InitializePoolHelper::AddEmpty(BehaviourPool& pool, const std::string& className, int count) {
  const ClassInfo* info = pool.GetWorld().Use<Assets>().classes.Find(className);
  if (!info) return ZemblaLogger::LogError("There is no such view as " + className);
  Object& object = pool.GetWorld().Create(className);
  AddInjectedOrDestroy(*container, object, *info);
  pool.RegisterInPool(object, count);
}

}  // namespace lumora
