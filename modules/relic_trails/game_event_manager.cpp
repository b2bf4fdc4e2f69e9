#include "modules/relic_trails/game_event_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/core/qv_api.h"

namespace lumora {
namespace {
constexpr int64_t None = -1;
}

void RelicTrailsGameEventManager::Inject(Injector& needs) {
  needs(profileManager);
  needs(time);
  needs(relicTrails);
  needs(tutorialRepository);
  needs(seasonDataMapper);
  needs(world);
}

void RelicTrailsGameEventManager::Initialize() {
  profile = profileManager->GetOrEmpty<RelicTrailsPlayerProfile>();
  relicTrails->Init();
  const auto changed = [this](const QVBaseGameEvent&) { Follow(); };
  following.push_back(QVGameEvents::OnGameEventApplied().On(changed));
  following.push_back(QVGameEvents::OnGameEventUpdated().On(changed));
  following.push_back(QVGameEvents::OnGameEventClosed().On(changed));
  following.push_back(QVApi::OnProfileUpdate().On([this] { Follow(); }));
  following.push_back(world->EachSecond([this] { CloseOrEnd(); }));
  Follow();
}

// --- which season runs

void RelicTrailsGameEventManager::Follow() {
  relicTrails->PayWhatIsOwed();
  std::vector<QVGameEvent> events = QVGameEvents::GameEvents();
  std::erase_if(events, [this](const QVGameEvent& event) {
    const bool isOver = profile->IsOver(event.Id());
    if (isOver) event.FinishAndRemove();  // a new install does not know
    return isOver || event.TryGetString("eventType") != "RelicTrails";
  });
  if (profile->IsTutorialCompleted) {
    const int64_t active = profile->ActiveGameEventId;
    for (const QVGameEvent& event : events)
      if ((event.Id() == active || active == None) && Adopt(event)) break;
    if (active != None && !profile->Promise)  // it was begun before there were any, and may be over by now
      for (const QVPastDueGameEvent& event : QVGameEvents::PastDueGameEvents())
        if (event.Id() == active) Adopt(event);
  }
  season = CurrentSeason();
  relicTrails->UpdateModel(profile->IsClosed() ? nullptr : season);
  CloseOrEnd();
}

// As the player's next season, or as news of his own. One that cannot be read changes nothing.
bool RelicTrailsGameEventManager::Adopt(const QVBaseGameEvent& event) {
  const bool isNew = event.Id() != profile->ActiveGameEventId;
  if (isNew && event.Participation() != ParticipationEnum::Participate) return false;
  std::shared_ptr<SeasonEntityWithThresholds> entity;
  try {
    entity = SeasonEntityWithThresholdsMapper().Map(event.GetRoot());
  } catch (const std::exception& error) {
    ZemblaLogger::LogError("RelicTrailGameEventManager:: Can't read the season \"{0}\". {1}",
                           {event.Name(), error.what()});
  }
  if (!entity || !CreateSeasonData(*entity, event.Id(), event.EndTime(), false)) return false;
  if (isNew) profile->Reset();
  profile->ActiveGameEventId = event.Id();
  profile->Promise = {*entity, event.EndTime()};
  profileManager->Save();
  return true;
}

Season RelicTrailsGameEventManager::CurrentSeason() {
  if (const auto& promise = profile->Promise)
    return CreateSeasonData(promise->Season, profile->ActiveGameEventId, promise->Ends, false);
  if (profile->IsTutorialCompleted) return nullptr;
  try {
    const auto tutorial = tutorialRepository->GetFromRoot();
    return tutorial ? CreateSeasonData(*tutorial, None, DateTime(), true) : nullptr;
  } catch (const std::exception& error) {
    ZemblaLogger::LogError("RelicTrailGameEventManager:: Can't read the tutorial season. {0}", {error.what()});
    return nullptr;
  }
}

Season RelicTrailsGameEventManager::CreateSeasonData(const SeasonEntityWithThresholds& entity, int64_t id, DateTime end,
                                                     bool isTutorial) try {
  return seasonDataMapper->Map(entity, id, end, isTutorial);
} catch (const std::exception& error) {
  ZemblaLogger::LogError("RelicTrailGameEventManager:: Can't convert data to season data for game event \"{0}\". {1}",
                         {std::to_string(id), error.what()});
  return nullptr;
}

// --- when it is over

bool RelicTrailsGameEventManager::IsOver() const {
  if (season && profile->LastCompletedThreshold + 1 >= std::ssize(season->ThresholdsData)) return true;
  const int64_t id = profile->ActiveGameEventId;
  return id != None &&
         ((profile->Promise && time->GetCurrentTime() >= profile->Promise->Ends) || QVGameEvents::IsWithdrawn(id) ||
          std::ranges::count(QVGameEvents::PastDueGameEvents(), id, &QVPastDueGameEvent::Id) > 0);
}

void RelicTrailsGameEventManager::CloseOrEnd() {
  if (relicTrails->IsShowingReward()) return;
  const bool isOver = IsOver();
  if (isOver && !profile->IsClosed()) {
    relicTrails->CloseSeason();
  } else if (!isOver && profile->IsClosed()) {  // the clock was wrong
    profile->CoinsAtEnd = -1;
    profileManager->Save();
    relicTrails->UpdateModel(season);
  }
  if (!isOver || world->clock.real < nextQuestion || std::exchange(isConfirming, true)) return;
  time->Confirm([weak = weak_from_this()](bool isConfirmed) {
    const auto self = weak.lock();
    if (!self) return;
    self->isConfirming = false;
    constexpr double Pause = 15;
    if (!isConfirmed && QVApi::IsInStep()) self->nextQuestion = self->world->clock.real + Pause;  // it does not answer
    if (isConfirmed && self->profile->IsClosed() && self->IsOver()) self->End();
  });
}

void RelicTrailsGameEventManager::End() {
  relicTrails->EndSeason();
  if (profile->IsTutorialCompleted) profile->CompletedGameEvents.push_back(profile->ActiveGameEventId);
  profile->IsTutorialCompleted = true;
  profile->Reset();
  profileManager->Save();
  Follow();
}

}  // namespace lumora
