#include "modules/relic_trails/game_event_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/core/qv_api.h"

namespace lumora {
namespace {

constexpr int64_t None = -1;

std::optional<QVGameEvent> CurrentEvent(int64_t id) {
  for (const QVGameEvent& event : QVGameEvents::GameEvents())
    if (event.Id() == id) return event;
  return {};
}

bool TakesPart(const QVBaseGameEvent& event) { return event.Participation() == ParticipationEnum::Participate; }

}  // namespace

void RelicTrailsGameEventManager::Inject(Injector& needs) {
  needs(profileManager);
  needs(relicTrails);
  needs(tutorialRepository);
  needs(seasonDataMapper);
}

void RelicTrailsGameEventManager::Initialize() {
  profile = profileManager->GetOrEmpty<RelicTrailsPlayerProfile>();
  relicTrails->Init();
  const auto changed = [this](const QVGameEvent& event) { OnGameEventAppliedOrModified(event); };
  following.push_back(QVGameEvents::OnGameEventApplied().On(changed));
  following.push_back(QVGameEvents::OnGameEventUpdated().On(changed));
  following.push_back(
      QVGameEvents::OnGameEventClosed().On([this](const QVPastDueGameEvent& event) { OnGameEventClosed(event); }));
  following.push_back(QVApi::OnProfileUpdate().On([this] { FollowBackend(); }));
  following.push_back(relicTrails->SeasonCompleted.On([this](const SeasonData& season) { OnSeasonCompleted(season); }));
  ApplyRememberedOrFindNew();
  relicTrails->EndSeasonIfCompleted();  // a kill may have come before its last reward was put away
}

// Another copy of the player may have ended the season that runs here, and been paid.
void RelicTrailsGameEventManager::FollowBackend() {
  if (const Season& season = relicTrails->PrepareAndGetSeasonData()) {
    const bool goesOn =
        season->IsTutorial ? !profile->IsTutorialCompleted : season->EventId == profile->ActiveGameEventId;
    if (!goesOn) relicTrails->UpdateModel(nullptr);
  }
  ApplyRememberedOrFindNew();
}

void RelicTrailsGameEventManager::ApplyRememberedOrFindNew() {
  for (const QVGameEvent& event : QVGameEvents::GameEvents()) EndAgain(event);
  EndWhatIsPastDue();
  if (const auto event = profile->IsTutorialCompleted ? CurrentEvent(profile->ActiveGameEventId) : std::nullopt) {
    Season season = Convert(*event);
    if (season && TakesPart(*event)) return relicTrails->UpdateModel(std::move(season));
    EndActive(std::move(season));
  }
  FindAndActivateNew();
}

// A new install does not know how far the player has come in an event.
bool RelicTrailsGameEventManager::EndAgain(const QVGameEvent& event) {
  const bool isOver = profile->IsOver(event.Id());
  if (isOver) event.FinishAndRemove();
  return isOver;
}

// Nobody hears of an event that closes while the SDK starts, and the next season would wait for its end.
void RelicTrailsGameEventManager::EndWhatIsPastDue() {
  if (!profile->IsTutorialCompleted || profile->ActiveGameEventId == None) return;
  for (const QVPastDueGameEvent& event : QVGameEvents::PastDueGameEvents()) {
    if (event.Id() != profile->ActiveGameEventId) continue;
    profile->CompletedGameEvents.push_back(event.Id());
    EndActive(Convert(event));
    relicTrails->UpdateModel(nullptr);  // whoever comes back finds no window of the past
    return event.Remove();
  }
}

void RelicTrailsGameEventManager::EndActive(Season asItEnded) {
  if (asItEnded) relicTrails->UpdateModel(std::move(asItEnded));
  relicTrails->CloseSeason();
  relicTrails->DeductAllCoins();  // also those of a season that nobody can read any more
  ResetGameEventAndProgress();
}

void RelicTrailsGameEventManager::FindAndActivateNew() {
  if (!profile->IsTutorialCompleted) {
    if (Season season = TutorialSeason()) relicTrails->UpdateModel(std::move(season));
    return;
  }
  for (const QVGameEvent& event : QVGameEvents::GameEvents())
    if (TakesPart(event) && !event.IsFinished())
      if (Season season = Convert(event)) return Activate(event.Id(), std::move(season));
}

void RelicTrailsGameEventManager::Activate(int64_t eventId, Season season) {
  if (profile->ActiveGameEventId != eventId) {
    if (profile->ActiveGameEventId != None) {  // its event is gone without a word
      relicTrails->CloseSeason();
      relicTrails->DeductAllCoins();
    }
    profile->Reset();
  }
  profile->ActiveGameEventId = eventId;
  profileManager->Save();
  relicTrails->UpdateModel(std::move(season));
}

void RelicTrailsGameEventManager::ResetGameEventAndProgress() {
  profile->Reset();
  profileManager->Save();
}

// --- what happens to the events

void RelicTrailsGameEventManager::OnGameEventAppliedOrModified(const QVGameEvent& event) {
  if (EndAgain(event) || !profile->IsTutorialCompleted || !TakesPart(event)) return;
  const int64_t active = profile->ActiveGameEventId;
  if (active != None && active != event.Id()) return;
  if (Season season = Convert(event)) {
    Activate(event.Id(), std::move(season));
    relicTrails->EndSeasonIfCompleted();
  } else if (active != None) {
    EndActive(nullptr);
    FindAndActivateNew();
  }
}

void RelicTrailsGameEventManager::OnGameEventClosed(const QVPastDueGameEvent& event) {
  if (!profile->IsTutorialCompleted || event.Id() != profile->ActiveGameEventId) return;
  profile->CompletedGameEvents.push_back(event.Id());
  EndActive(Convert(event));
  FindAndActivateNew();
}

void RelicTrailsGameEventManager::OnSeasonCompleted(const SeasonData& season) {
  if (season.IsTutorial) {
    profile->IsTutorialCompleted = true;
  } else {
    profile->CompletedGameEvents.push_back(season.EventId);
  }
  ResetGameEventAndProgress();
  if (const auto event = CurrentEvent(season.EventId)) event->FinishAndRemove();
  FindAndActivateNew();
}

// --- seasons of the configuration

Season RelicTrailsGameEventManager::TutorialSeason() try {
  const auto entity = tutorialRepository->GetFromRoot();
  return entity ? CreateSeasonData(*entity, None, DateTime(), true) : nullptr;
} catch (const std::exception& error) {
  ZemblaLogger::LogError("RelicTrailGameEventManager:: Can't read the tutorial season. {0}", {error.what()});
  return nullptr;
}

Season RelicTrailsGameEventManager::Convert(const QVBaseGameEvent& event) {
  if (event.TryGetString("eventType") != "RelicTrails") return nullptr;
  std::shared_ptr<SeasonEntityWithThresholds> entity;
  try {
    entity = SeasonEntityWithThresholdsMapper().Map(event.GetRoot());
  } catch (const std::exception& error) {
    ZemblaLogger::LogError("RelicTrailGameEventManager:: Can't read the season \"{0}\". {1}",
                           {event.Name(), error.what()});
    return nullptr;
  }
  return CreateSeasonData(*entity, event.Id(), event.EndDate(), false);
}

Season RelicTrailsGameEventManager::CreateSeasonData(const SeasonEntityWithThresholds& entity, int64_t id, DateTime end,
                                                     bool isTutorial) try {
  return seasonDataMapper->Map(entity, id, end, isTutorial);
} catch (const std::exception& error) {
  ZemblaLogger::LogError("RelicTrailGameEventManager:: Can't convert data to season data for game event \"{0}\". {1}",
                         {std::to_string(id), error.what()});
  return nullptr;
}

}  // namespace lumora
