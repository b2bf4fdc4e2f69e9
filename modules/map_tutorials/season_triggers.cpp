#include "modules/map_tutorials/season_triggers.h"

namespace lumora {

void AfterDataChangedRelicTrailsTutorialTrigger::OnPreloaderFinished() {
  BaseRelicTrailsTutorialTrigger::OnPreloaderFinished();
  On<OnLoadingCompleteSignal>([this](const OnLoadingCompleteSignal& signal) {
    const std::string& reason = signal.LoadingContextEntity.LoadingReason;
    onMapState =
        reason == LoadingContextEntity::DIRECTION_TO_MAP || reason == LoadingContextEntity::DIRECTION_TO_NEXT_MAP;
  });
}

}  // namespace lumora
