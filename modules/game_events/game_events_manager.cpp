#include "modules/game_events/game_events_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "framework/loading/loading_commands.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/core/time/qv_time.h"

namespace lumora {
namespace {

std::string KindOf(const QVGameEvent& event) { return event.TryGetString("eventType").value_or(""); }

std::vector<QVGameEvent> CurrentEvents() {
  std::vector<QVGameEvent> events = QVGameEvents::GameEvents();
  std::erase_if(events, [](const QVGameEvent& event) {
    return event.Participation() != ParticipationEnum::Participate || event.IsFinished();
  });
  return events;
}

std::optional<QVGameEvent> Find(const GameEvent& entity) {
  for (const QVGameEvent& event : QVGameEvents::GameEvents())
    if (event.Id() == entity->Id) return event;
  return {};
}

}  // namespace

void GameEventsManager::Inject(Injector& needs) {
  needs.All(mappers);
  configuring = QVConfig::OnConfigApplied().On([this](uint32_t) { broken.clear(); });
}

std::vector<GameEvent> GameEventsManager::Map(const QVGameEvent& event) {
  const std::pair version(event.Id(), event.Version());
  if (broken.contains(version)) return {};
  try {
    std::vector<GameEvent> entities;
    for (const auto& mapper : mappers)
      if (GameEvent entity = mapper->Map(event)) entities.push_back(std::move(entity));
    return entities;
  } catch (const FileStorageException&) {
    return {};  // a file of it is damaged on the disk, and on its way again
  } catch (const std::exception& error) {
    broken.insert(version);
    ZemblaLogger::LogError("The game event \"{0}\" is left out: {1}", {event.Name(), error.what()});
    return {};
  }
}

std::vector<GameEvent> GameEventsManager::GetEvents(const std::string& type) {
  std::vector<GameEvent> all;
  for (const QVGameEvent& event : CurrentEvents())
    if (KindOf(event) == type) std::ranges::move(Map(event), std::back_inserter(all));
  return all;
}

std::vector<GameEvent> GameEventsManager::GetEvents() {
  std::vector<GameEvent> all;
  for (const QVGameEvent& event : CurrentEvents())
    if (!KindOf(event).empty()) std::ranges::move(Map(event), std::back_inserter(all));
  return all;
}

void GameEventsManager::Finish(const GameEvent& event) {
  if (const auto found = Find(event)) found->Finish();
}

void GameEventsManager::FinishAndRemove(const GameEvent& event) {
  if (const auto found = Find(event)) found->FinishAndRemove();
}

bool GameEventsManager::IsFinished(const GameEvent& event) {
  const auto found = Find(event);
  return !found || found->IsFinished();
}

void GameEventsObserver::Inject(Injector& needs) {
  needs.All(gameEventSubjects);
  needs(events);
  needs(world);
  rest.Inject(needs);
}

void GameEventsObserver::OnLogin() {
  lastFree = QVTime::ReliableUtcNow();
  returning = world->focusChanged.On([this](bool hasFocus) { isCatchingUp |= hasFocus; });
  Look();
  looking = world->EachSecond([this] { Look(); });
}

bool GameEventsObserver::IsTimeForNews() {
  isCatchingUp &= QVGameEvents::IsExpectingNews();
  if (!rest.IsShown() || !rest.IsFree()) return false;
  const DateTime now = QVTime::ReliableUtcNow(), before = std::exchange(lastFree, now);
  const auto begins = [=](const QVGameEvent& event) {
    const DateTime start = event.StartDate().ToUtc();
    return before < start && start <= now;
  };
  return (isCatchingUp && !QVGameEvents::PreparingGameEvents().empty()) ||
         std::ranges::any_of(QVGameEvents::GameEvents(), begins);
}

void GameEventsObserver::Look() {
  if (IsTimeForNews()) ApplyNews();
  const std::vector<QVGameEvent> current = CurrentEvents();
  const auto isCurrent = [&](const Told& one) { return std::ranges::count(current, one.event->Id, &QVGameEvent::Id); };
  const auto over = std::ranges::stable_partition(told, isCurrent);
  const std::vector<Told> ended(over.begin(), over.end());
  told.erase(over.begin(), over.end());
  for (const Told& one : ended) one.subject->NotifyEnd(one.event);

  for (const QVGameEvent& event : current)
    if (!std::ranges::count(told, event.Id(), [](const Told& one) { return one.event->Id; })) Tell(event);
}

void GameEventsObserver::Tell(const QVGameEvent& event) {
  for (const auto& subject : gameEventSubjects) {
    if (subject->GameEventType() != KindOf(event)) continue;
    for (const GameEvent& entity : events->Map(event)) {
      told.push_back({entity, subject});
      subject->Notify(entity);
    }
  }
}

}  // namespace lumora
