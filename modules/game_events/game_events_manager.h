#pragma once
#include <set>
#include <utility>
#include <vector>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/inventory.h"

namespace lumora {

class QVGameEvent;
class World;

// The SDK's game events as the features know them. An event's content names its kind as "eventType"; the feature for
// that kind has a mapper, which answers null for all others, and a subject, which is told of each. Only events that run
// and in which the player takes part are known here.
class GameEventsManager : public IGameEventsManager {
 public:
  void Inject(Injector& needs) { needs.All(mappers); }

  std::vector<GameEvent> GetEvents(const std::string& type) override;
  std::vector<GameEvent> GetEvents() override;
  void Finish(const GameEvent& event) override;
  void FinishAndRemove(const GameEvent& event) override;
  bool IsFinished(const GameEvent& event) override;

  std::vector<GameEvent> Map(const QVGameEvent& event);  // nothing for a broken one, which is logged once

 private:
  std::vector<std::shared_ptr<IGameEventMapper<BaseGameEventEntity>>> mappers;
  std::set<std::pair<int64_t, uint32_t>> broken;  // ids and versions
};

// Tells each subject of the events that it presents, from the end of preloading on: when one is there, and when it is
// over. It looks once a second, for a game may be left open for days.
class GameEventsObserver : public ITickable {
 public:
  void Inject(Injector& needs);
  void OnLogin();        // looks now
  void Tick() override;  // from then on

 private:
  struct Told {
    GameEvent event;
    std::shared_ptr<IGameEventSubject> subject;
  };
  void Tell(const QVGameEvent& event);

  std::vector<std::shared_ptr<IGameEventSubject>> gameEventSubjects;
  std::shared_ptr<GameEventsManager> events;
  std::shared_ptr<World> world;
  std::vector<Told> told;
  long lastLook = 0;  // in seconds of the world's clock
};

}  // namespace lumora
