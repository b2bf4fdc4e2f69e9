#pragma once
#include "engine/services/container.h"
#include "modules/relic_trails/relic_trails_manager.h"

namespace lumora {

class QVBaseGameEvent;

// Decides which season runs: the tutorial season until it is completed, then one game event of the type "RelicTrails"
// after the other. What runs follows from the player's profile; an event only brings news of it, or the next one.
//
// A season is over once all its tiers are claimed, its time has passed, or the server has withdrawn it. Then what its
// coins have reached is paid at once, but it ends for good, and makes room for the next, only when the server confirms
// the time: so it ends once for all devices of a player, and none with a wrong clock ends it for them.
class RelicTrailsGameEventManager : public std::enable_shared_from_this<RelicTrailsGameEventManager> {
 public:
  void Inject(Injector& needs);
  void Initialize();

 private:
  void Follow();  // whatever has changed
  bool Adopt(const QVBaseGameEvent& event);
  void CloseOrEnd();  // if it is over
  void End();
  bool IsOver() const;
  Season CurrentSeason();
  Season CreateSeasonData(const SeasonEntityWithThresholds& entity, int64_t id, DateTime end, bool isTutorial);

  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<ITimeManager> time;
  std::shared_ptr<RelicTrailsManager> relicTrails;
  std::shared_ptr<IRepository<SeasonEntityWithThresholds>> tutorialRepository;
  std::shared_ptr<SeasonDataMapper> seasonDataMapper;
  std::shared_ptr<RelicTrailsPlayerProfile> profile;
  std::shared_ptr<World> world;
  Season season;  // also one that is closed; null: none, or nobody can read it
  bool isConfirming = false;
  double nextQuestion = 0;  // to the server, on the world's clock
  std::vector<Subscription> following;
};

}  // namespace lumora
