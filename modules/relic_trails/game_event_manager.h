#pragma once
#include "engine/services/container.h"
#include "modules/relic_trails/relic_trails_manager.h"

namespace lumora {

class QVBaseGameEvent;

// Decides which season runs: the tutorial season until it is completed, then one game event of the type "RelicTrails"
// after the other. What runs follows from the player's profile; an event only brings news of it, or the next one.
//
// A season is over once all its tiers are claimed, its time has passed, or the server has withdrawn it. Then what its
// coins have reached is paid, and it makes room for the next, with or without the server. It goes on if its end turns
// out to be a mistake, such as of the device's clock. Only when the server has told its list of events anew and
// confirmed the time, it ends for good, for all devices of the player.
class RelicTrailsGameEventManager : public std::enable_shared_from_this<RelicTrailsGameEventManager> {
 public:
  void Inject(Injector& needs);
  void Initialize();

 private:
  void Follow();  // whatever has changed
  void AdoptTutorial();
  void Adopt(const QVBaseGameEvent& event);
  void Adopt(int64_t id, SeasonPromise promise);
  Season CreateSeasonData(int64_t id, const SeasonPromise& promise);

  void Look();  // whether one is over, or has been so by mistake
  int64_t FirstToEnd() const;
  bool IsOver(const SeasonWay& way) const;
  bool HasEnded(const SeasonWay& way) const;   // and was not only withdrawn, which may be taken back
  DateTime EndOf(const SeasonWay& way) const;  // by the last word on it
  std::vector<SeasonWay> OverForGood() const;  // if the server confirms the time
  void AskTheServer();
  void End(const SeasonWay& way, int coins);

  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<ITimeManager> time;
  std::shared_ptr<RelicTrailsManager> relicTrails;
  std::shared_ptr<RelicTrailsRewardManager> rewards;
  std::shared_ptr<IPlayerCustomizationManager> wardrobe;
  std::shared_ptr<IRepository<SeasonEntityWithThresholds>> tutorialRepository;
  std::shared_ptr<SeasonDataMapper> seasonDataMapper;
  std::shared_ptr<RelicTrailsPlayerProfile> profile;
  std::shared_ptr<World> world;
  bool isConfirming = false;
  double nextQuestion = 0;  // to the server, on the world's clock
  std::vector<Subscription> following;
};

}  // namespace lumora
