#include "modules/map_tutorials/season_triggers.h"

namespace lumora {

void AfterDataChangedRelicTrailsTutorialTrigger::OnPreloaderFinished() {
  BaseRelicTrailsTutorialTrigger::OnPreloaderFinished();
  On<OnLoadingCompleteSignal>([this](auto& signal) { onMapState = signal.LoadingContextEntity.LeadsToMap(); });
}

}  // namespace lumora
