#include "modules/event_sales/event_assets.h"

#include "engine/assets/assets.h"
#include "framework/utilities/failures.h"

namespace lumora {

void GameEventsAssetBundleAssetsManagerAsync::LoadAnyAsync(const std::string& objectId, bool (*fits)(const Asset&),
                                                           OnSuccess<std::shared_ptr<Asset>> success,
                                                           OnFailure failure) {
  const auto load = [=](const std::shared_ptr<AssetBundle>& bundle) {
    if (auto asset = bundle ? bundle->LoadFitting(objectId, fits) : nullptr) return Call(success, std::move(asset));
    Call(failure, std::runtime_error("The bundle of the event has no fitting \"" + objectId + '"'));
  };
  gameEvent.GetAssetBundleAsync(path, load, Telling(failure));
}

}  // namespace lumora
