#include "puzzle/view/initialize_pool_helper.h"

#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "puzzle/core/board/level.h"
#include "puzzle/view/view_pool.h"

namespace lumora {
namespace {

struct Row {
  const char* path;
  int count;
};

// How many of each a usual board shows at once. More are made when a level needs them.
constexpr Row Templates[] = {
    {"SlotZudaDer", 64},
    {"ChipContainer", 64},

    {"Game/Bonuses/Rocket_View", 1},
    {"Game/Bonuses/Bomb_View", 1},
    {"Game/Bonuses/BombPlusRocketViewTarget", 1},
    {"Game/Bonuses/BombPlusBombViewTarget", 1},
    {"Game/Bonuses/RocketPlusRocketViewTarget", 1},
    {"Game/Bonuses/RocketPlusRocketPlusBombViewTarget", 1},
    {"Game/Bonuses/BulbPlusBulbViewTarget", 1},
    {"Game/Bonuses/BulbPlusRocketViewTarget", 1},
    {"Game/Bonuses/BulbPlusBombViewTarget", 1},
    {"Game/Bonuses/Bulb_View", 1},
    {"Game/Bonuses/Bomb+Rocket_View", 1},
    {"Game/Bonuses/Bomb+Bomb_View", 1},
    {"Game/Bonuses/Bulb+Bomb_View", 1},
    {"Game/Bonuses/Bulb+Rocket_View", 1},
    {"Game/Bonuses/Rocket+Rocket_View", 1},
    {"Game/Bonuses/Bulb+Bulb_View", 1},
    {"Game/Bonuses/LightningFX/LightningFX", 1},

    {"Game/Crate/CrateTier1", 1},
    {"Game/Crate/CrateTier2", 1},
    {"Game/Crate/CrateTier3", 1},
    {"Game/Crate/CrateTier4", 1},
    {"Game/Crate/CrateTier5", 1},
    {"Game/GoldenOre/GoldenOreTier1", 1},
    {"Game/GoldenOre/GoldenOreTier2", 1},
    {"Game/GoldenOre/GoldenOreTier3", 1},
    {"Game/GoldenOre/GoldenOreTier4", 1},
    {"Game/GoldenOre/GoldenOreTier5", 1},
    {"Game/GoldenOre/GoldenOreTarget", 1},

    {"Game/SimpleChips/SimpleChipFruit", 1},
    {"Game/SimpleChips/SimpleChipBarrel", 1},
    {"Game/Chest/ChestTier1", 1},
    {"Game/Chest/ChestTier2", 1},
    {"Game/Chest/ChestTier3", 1},
    {"Game/Chest/ChestDestroy", 1},
    {"Game/Multiplier2X/Multiplier", 1},
    {"Game/Jars/RainbowJar", 1},
    {"Game/Jars/HoneyJar", 1},
    {"Game/Net/Net", 1},
    {"Game/BuriedCrystal/BuriedCrystal", 1},
    {"Game/Ticket/ObstacleTicket", 1},
    {"Game/TicketGenerator/TicketGenerator", 1},
    {"Game/Bubble/Bubble", 1},
    {"Game/BubbleGenerator/BubbleGenerator", 1},
    {"Game/Radio/Radio", 1},
    {"Game/Radio/Note", 1},
    {"Game/DropPieces/DropPiece_1x1", 1},
    {"Game/DropPieces/DropPiece_2x1", 1},
    {"Game/DropPieces/DropPiece_2x2", 1},
    {"Game/DropPieces/DropPieceReceiverView", 1},

    {"Game/Plants/Bush", 1},
    {"Game/Plants/BeanPlot", 1},
    {"Game/Plants/Sprout", 1},
    {"Game/Plants/SproutEnchanted", 1},
    {"Game/Plants/Flower", 1},
    {"Game/Plants/FlowerBee", 1},
    {"Game/Dragon/Dragon", 1},
    {"Game/Dragon/DragonCoin", 1},
    {"Game/Torch/Torch", 1},
    {"Game/WishingWell/WishingWell", 1},
    {"Game/WishingWell/Drop", 1},
    {"Game/WishingWell/DropEnchanted", 1},
    {"Game/MagicCarpet/MagicCarpet", 1},
    {"Game/CrystalBall/CrystalBall", 1},
    {"Game/Runestone/RunestonePurple", 1},
    {"Game/Runestone/RunestoneOrange", 1},
    {"Game/Runestone/RunestonePurpleCollected", 1},
    {"Game/Runestone/RunestoneOrangeCollected", 1},
    {"Game/MagicMirror/MagicMirror", 1},
    {"Game/MagicMirror/EnergyBolt", 1},

    {"UI/GameScreen/NoMatchesText", 1},
    {"UI/GameScreen/Plus3Moves", 1},
};

// Views that are nothing but a place for others: made of their class alone.
constexpr Row EmptyViews[] = {{"CrateChipView", 10}, {"GoldenOreChipView", 10}, {"ChestChipView", 1}};

}  // namespace

void InitializePoolHelper::PoolOverrides::AddOverride(std::string path, std::string instead) {
  if (!overrides.emplace(path, std::move(instead)).second)
    throw std::invalid_argument("There is an override for " + path + " already");
}
const std::string& InitializePoolHelper::PoolOverrides::GetOverride(const std::string& path) const {
  const auto found = overrides.find(path);
  return found == overrides.end() ? path : found->second;
}

void InitializePoolHelper::Inject(Injector& needs) {
  needs(container);
  needs.Optional(poolOverrides);
}

void InitializePoolHelper::Init(BehaviourPool& pool, const puzzle::Match3Level& level) {
  for (const puzzle::ChipMatching piece : level.AvailableRandomPieces) {
    const std::string colour(puzzle::ToString(piece));
    AddToPool(pool, "Game/SimpleChips/SimpleChip" + colour, 30);
    AddToPool(pool, "Game/EnchancedChips/SimpleChipEnchanced" + colour, 1);
  }
  for (const Row& row : Templates) AddToPool(pool, row.path, row.count);
  for (const Row& row : EmptyViews) AddEmpty(pool, row.path, row.count);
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
