#include "modules/game_events/game_events_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/content/files/qv_files.h"
#include "sdk/content/game_events/qv_game_events.h"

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

std::vector<GameEvent> GameEventsManager::Map(const QVGameEvent& event) {
  const std::pair version(event.Id(), event.Version());
  if (broken.contains(version)) return {};
  waiting.erase(event.Id());
  try {
    std::vector<GameEvent> entities;
    for (const auto& mapper : mappers)
      if (GameEvent entity = mapper->Map(event)) entities.push_back(std::move(entity));
    return entities;
  } catch (const FileStorageException&) {
    waiting.insert(event.Id());
    return {};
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

bool GameEventsManager::IsWaitingForFiles(const QVGameEvent& event) const { return waiting.contains(event.Id()); }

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
}

void GameEventsObserver::OnLogin() {
  applying = QVGameEvents::OnGameEventApplied().On([this](const QVGameEvent& event) { NotifySubjects(event); });
  restoring = QVFiles::OnFileRestored().On([this](const std::string&) {
    for (const QVGameEvent& event : CurrentEvents())
      if (events->IsWaitingForFiles(event)) NotifySubjects(event);
  });
  for (const QVGameEvent& event : CurrentEvents()) NotifySubjects(event);
}

void GameEventsObserver::NotifySubjects(const QVGameEvent& event) {
  const std::string kind = KindOf(event);
  for (const auto& subject : gameEventSubjects) {
    if (subject->GameEventType() != kind) continue;
    for (const GameEvent& entity : events->Map(event)) {
      known.push_back({entity, subject});
      subject->Notify(entity);
    }
  }
}

void GameEventsObserver::Tick() {
  const auto now = static_cast<long>(world->clock.real);
  if (std::exchange(lastLook, now) == now || known.empty()) return;
  std::set<int64_t> current;
  for (const QVGameEvent& event : CurrentEvents()) current.insert(event.Id());
  const auto over =
      std::ranges::stable_partition(known, [&](const Known& one) { return current.contains(one.event->Id); });
  const std::vector<Known> ended(over.begin(), over.end());
  known.erase(over.begin(), over.end());
  for (const Known& one : ended) one.subject->NotifyEnd(one.event);
}

}  // namespace lumora
