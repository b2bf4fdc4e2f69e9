#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "framework/contracts/services.h"
#include "puzzle/view/level_end.h"
#include "puzzle/view/pre_game_boosters.h"
#include "sdk/content/config/qv_config_group.h"

// What the configuration tells about levels and their prices.
namespace lumora {

class Injector;
namespace puzzle {
class FeaturesManager;
}

// A level is a group "NAME_7": {"reward_id": "...", "config": a file with the level document, perhaps zipped,
// "background": a picture for behind the board, if it has one of its own}. The number at the end of its name is its
// index; without one it is -1.
struct ZudaDerLevelConfigEntityMapper : IMapper<QVConfigGroup, BaseLevelConfigEntity> {
  void Inject(Injector& needs);
  std::shared_ptr<BaseLevelConfigEntity> Map(const QVConfigGroup& group) override;  // throws for a broken level

 private:
  std::shared_ptr<World> world;
  std::shared_ptr<const puzzle::FeaturesManager> catalogue;
  // By file, until another version of it comes. Events are asked for in the middle of play, where nobody may wait for
  // the disk.
  template <class T>
  struct ReadBefore {
    std::string location;
    std::shared_ptr<T> content;
  };
  std::map<uint64_t, ReadBefore<puzzle::Match3Level>> levels;
  std::map<uint64_t, ReadBefore<const std::string>> pictures;
};
int LevelIndexOf(const std::string& group);
std::shared_ptr<puzzle::Match3Level> ReadLevelFile(const std::string& fileName, std::string bytes,
                                                   std::shared_ptr<const puzzle::FeaturesManager> catalogue = nullptr);

// {"booster_item": ID, "is_enabled": true, "Price": {"booster_amount": 3, "price_item": ID, "price_amount": 20}}
struct BoosterPriceConfigEntityMapper : IMapper<QVConfigGroup, BoosterConfigEntity> {
  std::shared_ptr<BoosterConfigEntity> Map(const QVConfigGroup& group) override;
};

}  // namespace lumora
