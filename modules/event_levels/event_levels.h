#pragma once
#include <set>
#include <vector>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"
#include "framework/popups/popup.h"

// An event that brings a few levels of its own. Its icon beside the map offers the next one; when all are won, the
// event is over.
namespace lumora {

class QVConfigGroup;

struct GameEventsWithLevelsConstants {
  static constexpr const char* EVENT_TYPE = "game-event-with-level";
};

struct GameEventWithLevelsEntity : BaseGameEventEntity {
  std::string Title, Description;
  std::vector<Level> LevelConfigEntity;
};

// Each level is written like those of the game, and has the event as its context.
class GameEventWithLevelsEntityMapper : public IGameEventMapper<BaseGameEventEntity> {
 public:
  void Inject(Injector& needs) { needs(levelMapper); }
  GameEvent Map(const QVGameEvent& event) override;

 private:
  std::shared_ptr<IMapper<QVConfigGroup, BaseLevelConfigEntity>> levelMapper;
};

struct GameEventsWithLevelsPlayerProfileEntity {
  int64_t EventId = 0;
  std::vector<LevelId> completedLevels;  // in the order of their completion
  void Describe(Fields& fields);
};
struct GameEventsWithLevelsPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<GameEventsWithLevelsPlayerProfile> FullName =
      "Zembla.Modules.GameEvents.View.WithLevels.Entities.GameEventsWithLevelsPlayerProfile";
  std::vector<lumora::GameEventsWithLevelsPlayerProfileEntity> GameEventsWithLevelsPlayerProfileEntity;
  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile& other) override;  // all levels that were won
  bool Counts(const std::string& level) const override;
};

class GameEventsWithLevelsManager : public ILevelSource {
 public:
  void Inject(Injector& needs);

  void UpdateCompletedLevels(const Level& completed);  // rewards a won level of an event, once, and saves that
  GameEvent Find(int64_t eventId);                     // null: it does not run
  Level Find(const LevelId& id) override;
  Level GetAvailableLevel(int64_t eventId);  // null: there is none any more
  bool AreAllCompleted(const GameEventWithLevelsEntity& event);

 private:
  std::vector<LevelId>& CompletedOf(int64_t eventId);

  std::shared_ptr<IGameEventsManager> events;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<IRewardManager> rewards;
  std::shared_ptr<ISeedManager> seeds;
  std::shared_ptr<SignalBus> signalBus;
};

struct GameEventWithLevelsPopupEntity {
  std::string Title, Description;
  Level LevelToOpen;  // null: the event is over
  int Number = 0, Count = 0;
};

class GameEventsWithLevelsViewManager {
 public:
  void Inject(Injector& needs);
  void ShowAllEvents();
  void TryToShow(const GameEvent& event);  // or ends it, if all its levels are won
  void Hide(const GameEvent& event);
  void OnLevelCompleted(const OnLevelCompletedSignal& signal) { levels->UpdateCompletedLevels(signal.LevelConfig); }

 private:
  static std::string GetIconId(const GameEvent& event);
  void CreateIcon(const GameEvent& event, const std::shared_ptr<Template>& icon);
  void OpenPopup(const GameEvent& event);

  std::shared_ptr<GameEventsWithLevelsManager> levels;
  std::shared_ptr<IGameEventsManager> events;
  std::shared_ptr<IMapIconsManager> icons;
  std::shared_ptr<IAssetsManagerAsync> assets;
  PopupOpener popups;
  std::set<int64_t> shownEvents;  // those that have an icon, or will when it is loaded
};

struct GameEventsWithLevelsSubject : IGameEventSubject {
  void Inject(Injector& needs) { needs(view); }
  std::string GameEventType() override { return GameEventsWithLevelsConstants::EVENT_TYPE; }
  void Notify(const GameEvent& event) override { view->TryToShow(event); }
  void NotifyEnd(const GameEvent& event) override { view->Hide(event); }
  std::shared_ptr<GameEventsWithLevelsViewManager> view;
};

}  // namespace lumora
