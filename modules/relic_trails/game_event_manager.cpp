#include "modules/relic_trails/game_event_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {
constexpr int64_t None = -1;
}

void RelicTrailsGameEventManager::Inject(Injector& needs) {
  needs(profileManager);
  needs(time);
  needs(relicTrails);
  needs(rewards);
  needs(wardrobe);
  needs(tutorialRepository);
  needs(seasonDataMapper);
  needs(world);
}

void RelicTrailsGameEventManager::Initialize() {
  profile = profileManager->GetOrEmpty<RelicTrailsPlayerProfile>();
  relicTrails->Init();
  const auto changed = [this](const auto&...) { Follow(); };
  following.push_back(QVGameEvents::OnGameEventApplied().On(changed));
  following.push_back(QVGameEvents::OnGameEventUpdated().On(changed));
  following.push_back(QVConfig::OnConfigApplied().On(changed));  // it may bring the boxes that a season gives
  following.push_back(QVApi::OnProfileUpdate().On(changed));
  following.push_back(world->EachSecond([this] { Look(); }));
  Follow();
}

// --- which season runs

void RelicTrailsGameEventManager::Follow() {
  if (profile->CoinsAtEnd >= 0) profile->Run(None, profile->CoinsAtEnd);  // it was saved by an older version
  std::vector<QVGameEvent> events = QVGameEvents::GameEvents();
  std::erase_if(events, [this](const QVGameEvent& event) {
    const bool isOver = profile->IsOver(event.Id());
    if (isOver) event.FinishAndRemove();  // a new install does not know
    return isOver || event.TryGetString("eventType") != "RelicTrails";
  });
  AdoptTutorial();
  for (const QVGameEvent& event : events) Adopt(event);
  if (profile->ActiveGameEventId != None && !profile->Promise)  // begun before there were any, and may be over by now
    for (const QVPastDueGameEvent& event : QVGameEvents::PastDueGameEvents())
      if (event.Id() == profile->ActiveGameEventId) Adopt(event);
  const auto& promise = profile->Promise;
  relicTrails->UpdateModel(promise ? CreateSeasonData(profile->ActiveGameEventId, *promise) : nullptr);
  Look();
}

void RelicTrailsGameEventManager::AdoptTutorial() try {
  const auto tutorial = profile->Find(None) ? tutorialRepository->GetFromRoot() : nullptr;
  if (tutorial) Adopt(None, {*tutorial});
} catch (const std::exception& error) {
  ZemblaLogger::LogError("RelicTrailGameEventManager:: Can't read the tutorial season. {0}", {error.what()});
}

void RelicTrailsGameEventManager::Adopt(const QVBaseGameEvent& event) {
  const SeasonWay* const way = profile->Find(event.Id());
  if (way ? way->Promise && way->Promise->Version > event.Version()
          : profile->Runs() || event.Participation() != ParticipationEnum::Participate)
    return;
  try {
    SeasonEntityWithThresholdsMapper mapper(wardrobe);
    Adopt(event.Id(), {*mapper.Map(event.GetRoot()), way ? EndOf(*way) : event.EndTime(), event.Version()});
  } catch (const std::exception& error) {
    ZemblaLogger::LogError("RelicTrailGameEventManager:: Can't read the season \"{0}\". {1}",
                           {event.Name(), error.what()});
  }
}

// As the player's next season, or as news of one that he has begun. One that cannot be read changes nothing.
void RelicTrailsGameEventManager::Adopt(int64_t id, SeasonPromise promise) {
  if (!CreateSeasonData(id, promise)) return;
  SeasonWay* way = profile->Find(id);
  if (!way) (way = profile.get())->ActiveGameEventId = id;
  way->Hear(std::move(promise));
  profileManager->Save();
}

Season RelicTrailsGameEventManager::CreateSeasonData(int64_t id, const SeasonPromise& promise) try {
  for (const ThresholdEntity& tier : promise.Season.Thresholds)
    if (!rewards->CanGrant(tier.RewardEntity)) return nullptr;  // yet
  return seasonDataMapper->Map(promise.Season, id, promise.Ends, id == None);
} catch (const std::exception& error) {
  ZemblaLogger::LogError("RelicTrailGameEventManager:: Can't convert data to season data for game event \"{0}\". {1}",
                         {std::to_string(id), error.what()});
  return nullptr;
}

// --- when one is over

void RelicTrailsGameEventManager::Look() {
  if (relicTrails->IsShowingReward()) return;
  const Season& season = relicTrails->PrepareAndGetSeasonData();
  if (season) season->EndData = EndOf(*profile);
  // Whatever the time, but not before its coins are known, or they would all count for the next.
  if (season && season->IsTutorial && season->AllCompleted && !QVInventory::IsOutdated()) {
    End(*profile, relicTrails->GetCoinsAmount());
    return Follow();
  }
  const int64_t next = FirstToEnd();
  const bool isAnother = next != profile->ActiveGameEventId;
  if (isAnother) profile->Run(next, relicTrails->GetCoinsAmount());
  for (SeasonWay& way : profile->Aside)
    if (IsOver(way)) profile->Owe(way);
  relicTrails->PayWhatIsOwed();
  if (isAnother) {  // what that one promises depends on what the player has won
    profileManager->Save();
    return Follow();
  }
  if (!OverForGood().empty()) AskTheServer();
}

// Of the events that the player has begun and that are not over.
int64_t RelicTrailsGameEventManager::FirstToEnd() const {
  std::vector<SeasonWay> running = profile->Aside;
  running.push_back(*profile);
  std::erase_if(running, [this](const SeasonWay& way) { return way.ActiveGameEventId == None || IsOver(way); });
  const auto first = std::ranges::min_element(
      running, {}, [this](const SeasonWay& way) { return std::pair(EndOf(way), way.ActiveGameEventId); });
  return first == running.end() ? None : first->ActiveGameEventId;
}

bool RelicTrailsGameEventManager::IsOver(const SeasonWay& way) const {
  return QVGameEvents::IsWithdrawn(way.ActiveGameEventId) || HasEnded(way);
}

bool RelicTrailsGameEventManager::HasEnded(const SeasonWay& way) const {
  return way.IsComplete() || time->GetCurrentTime() >= EndOf(way);
}

DateTime RelicTrailsGameEventManager::EndOf(const SeasonWay& way) const {
  return QVGameEvents::EndTime(way.ActiveGameEventId).value_or(way.Promise ? way.Promise->Ends : DateTime());
}

std::vector<SeasonWay> RelicTrailsGameEventManager::OverForGood() const {
  std::vector<SeasonWay> over = profile->Aside;
  std::erase_if(over, [this](const SeasonWay& way) {
    return !HasEnded(way) || (!way.IsComplete() && QVGameEvents::MayBePutOff(EndOf(way)));
  });
  return over;
}

void RelicTrailsGameEventManager::AskTheServer() {
  if (world->clock.real < nextQuestion || std::exchange(isConfirming, true)) return;
  time->Confirm([weak = weak_from_this()](bool isConfirmed) {
    const auto self = weak.lock();
    if (!self) return;
    self->isConfirming = false;
    constexpr double Pause = 15;
    if (!isConfirmed && QVApi::IsInStep()) self->nextQuestion = self->world->clock.real + Pause;  // it does not answer
    if (!isConfirmed) return;
    for (const SeasonWay& way : self->OverForGood()) self->End(way, way.KeptCoins());
    self->Follow();
  });
}

void RelicTrailsGameEventManager::End(const SeasonWay& way, int coins) {
  relicTrails->EndSeason(way, coins);
  profile->End(way.ActiveGameEventId);
  profileManager->Save();
}

}  // namespace lumora
