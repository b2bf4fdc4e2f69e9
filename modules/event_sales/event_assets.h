#pragma once
#include "framework/contracts/assets.h"
#include "sdk/content/game_events/qv_game_event.h"

namespace lumora {

// Loads out of a bundle that an event brings along, at "asset_bundles.NAME.bundle" of its content.
class GameEventsAssetBundleAssetsManagerAsync : public IAssetsManagerAsync {
 public:
  GameEventsAssetBundleAssetsManagerAsync(QVGameEvent event, const std::string& bundle)
      : gameEvent(std::move(event)), path("asset_bundles." + bundle + ".bundle") {}

 protected:
  void LoadAnyAsync(const std::string& objectId, bool (*fits)(const Asset&), OnSuccess<std::shared_ptr<Asset>> success,
                    OnFailure failure) override;

 private:
  const QVGameEvent gameEvent;
  const std::string path;
};

}  // namespace lumora
