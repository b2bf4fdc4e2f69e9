#pragma once
#include <set>
#include <utility>
#include <vector>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/inventory.h"
#include "ui/hud/map_rest.h"

namespace lumora {

struct QVGameEvent;
class World;

// The SDK's game events as the features know them. An event's content names its kind as "eventType"; the feature for
// that kind has a mapper, which answers null for all others, and a subject, which is told of each. Only events that run
// and in which the player takes part are known here.
class GameEventsManager : public IGameEventsManager {
 public:
  void Inject(Injector& needs);

  std::vector<GameEvent> GetEvents(const std::string& type) override;
  std::vector<GameEvent> GetEvents() override;
  void Finish(const GameEvent& event) override;
  void FinishAndRemove(const GameEvent& event) override;
  bool IsFinished(const GameEvent& event) override;

  std::vector<GameEvent> Map(const QVGameEvent& event);  // nothing for a broken one, which is logged once

 private:
  std::vector<std::shared_ptr<IGameEventMapper<BaseGameEventEntity>>> mappers;
  std::set<std::pair<int64_t, uint32_t>> broken;  // ids and versions; another configuration may mend them
  Subscription configuring;
};

// Tells each subject of the events that it presents, from the end of preloading on: when one is there, and when it is
// over. What was on when the player came, or came back to the open game, is in force without a loading screen as soon
// as it is downloaded and he has the map to himself. There also begins what was published ahead, at its hour.
class GameEventsObserver {
 public:
  void Inject(Injector& needs);
  void OnLogin();

 private:
  struct Told {
    GameEvent event;
    std::shared_ptr<IGameEventSubject> subject;
  };
  void Look();
  bool IsTimeForNews();
  void Tell(const QVGameEvent& event);

  std::vector<std::shared_ptr<IGameEventSubject>> gameEventSubjects;
  std::shared_ptr<GameEventsManager> events;
  std::shared_ptr<World> world;
  std::vector<Told> told;
  MapRest rest;
  bool isCatchingUp = true;  // what was on when the player came has not all come yet
  DateTime lastFree;         // when the player last had the map to himself
  Subscription looking, returning;
};

}  // namespace lumora
