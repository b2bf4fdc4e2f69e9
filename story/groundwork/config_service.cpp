/*
 * Loads the game and name configurations, each prepared first and taken from the assets in a
 * callback. The two loads share one counter, and OnConfigsLoaded fires once, when it is back at 0.
 */
#include "story/groundwork/config_service.h"

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "story/groundwork/services.h"

namespace lumora {

void ConfigService::LoadConfigs() {
  if (loadsUnderWay > 0) return;
  Load(GameConfigModel::Path, &ConfigService::TakeGameConfig);
  Load(NameConfigModel::Path, &ConfigService::TakeNameConfig);
}

void ConfigService::Load(std::string_view path, void (ConfigService::*take)()) {
  // Counted before preparing, so both loads are pending (2) when the first callback arrives; it
  // leaves 1, and only the second fires the event.
  ++loadsUnderWay;
  assets.Resources().Prepare(path, [this, self = Ref(this), take] {
    // The service may be gone before the callback runs.
    if (!self) return;
    (this->*take)();
    if (--loadsUnderWay == 0) OnConfigsLoaded.Fire();
  });
}

void ConfigService::TakeGameConfig() { gameConfig = assets.Load<GameConfigModel>(GameConfigModel::Path); }

void ConfigService::TakeNameConfig() {
  nameConfig = assets.Load<NameConfigModel>(NameConfigModel::Path);
  if (nameConfig) return;
  ZemblaLogger::LogError(
      "Can't load name config. Please create name config in editor from context menu. Temporary name config was "
      "created");
  nameConfig = std::make_shared<NameConfigModel>();
}

std::shared_ptr<Sprite> EmptyTileSprite(const IServices& services) {
  return services.Config && services.Config->gameConfig ? services.Config->gameConfig->emptyTileSprite : nullptr;
}

}  // namespace lumora
