#pragma once
#include <set>

#include "framework/contracts/levels.h"
#include "framework/contracts/story.h"
#include "modules/time_bonus/time_bonus_views.h"

namespace lumora {

// Offers the bonuses that can be claimed: at the start, and by icons beside the map.
class TimeBonusViewManager : public ITimeBonusViewManager {
 public:
  void Inject(Injector& needs);

  void ShowAllAvailablePopups() override;
  void CheckNewTimeBonuses(const OnRegionsEnteredSignal&);
  void OnMissionStarted(const OnMissionStartedSignal&);

 private:
  void ShowPopup(const AvailableConfigEntity& bonus);
  std::optional<AvailableConfigEntity> FindAvailable(const std::string& bonusId);
  void CreateIcon(const std::shared_ptr<TimeBonusConfigEntity>& bonus);
  void OnCollectHandler(TimeBonusAvailablePopupView& popup);

  void ShowNewIcons();

  std::shared_ptr<TimeBonusManager> bonuses;
  std::shared_ptr<IMapIconsManager> mapIcons;
  std::shared_ptr<IAssetsManagerAsync> assets;
  std::shared_ptr<World> world;
  PopupOpener popups;
  std::set<std::string> available;  // at the last look
  Subscription looking;
  bool wasOnMap = false, offersWait = false;  // for the map, which may be loading at the start
};

}  // namespace lumora
