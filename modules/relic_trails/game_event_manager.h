#pragma once
#include "engine/services/container.h"
#include "modules/relic_trails/relic_trails_manager.h"

namespace lumora {

class QVBaseGameEvent;
class QVGameEvent;
class QVPastDueGameEvent;

// Decides which season runs: the tutorial season until it is completed, then one game event of the type "RelicTrails"
// after the other. The player's progress belongs to one of them.
class RelicTrailsGameEventManager {
 public:
  void Inject(Injector& needs);
  void Initialize();

 private:
  void OnGameEventAppliedOrModified(const QVGameEvent& event);
  void OnGameEventClosed(const QVPastDueGameEvent& event);
  void OnSeasonCompleted(const SeasonData& season);

  void FollowBackend();
  void ApplyRememberedOrFindNew();
  bool EndAgain(const QVGameEvent& event);  // if it was over before
  void EndWhatIsPastDue();
  void EndActive(Season asItEnded);  // null: as it is known here
  void FindAndActivateNew();
  void Activate(int64_t eventId, Season season);
  void ResetGameEventAndProgress();
  Season TutorialSeason();
  Season Convert(const QVBaseGameEvent& event);
  Season CreateSeasonData(const SeasonEntityWithThresholds& entity, int64_t id, DateTime end, bool isTutorial);

  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<RelicTrailsManager> relicTrails;
  std::shared_ptr<IRepository<SeasonEntityWithThresholds>> tutorialRepository;
  std::shared_ptr<SeasonDataMapper> seasonDataMapper;
  std::shared_ptr<RelicTrailsPlayerProfile> profile;
  std::vector<Subscription> following;
};

}  // namespace lumora
