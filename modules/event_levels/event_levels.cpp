/*
 * Maps events that bring their own levels, records which of these are won, pays for them and shows
 * an icon for each running event. The mapper writes the event's id into the context of its levels,
 * and that context later leads from a won level back to its event. The profile keeps the won ids
 * in order of completion, and the last of them decides which level is offered next. The view
 * manager asks for that level when an icon is clicked, and ends an event once all its levels are
 * won.
 */
#include "modules/event_levels/event_levels.h"

#include <algorithm>

#include "base/log.h"
#include "engine/objects/template.h"
#include "framework/profile/claim.h"
#include "framework/profile/merge_lists.h"
#include "framework/progress/complete_level.h"
#include "modules/event_levels/event_level_views.h"
#include "sdk/content/game_events/qv_game_event.h"

namespace lumora {
namespace {

// A null event gives null too, as dynamic_cast passes a null pointer through.
const std::vector<Level>* LevelsOf(const GameEvent& event) {
  const auto* const withLevels = dynamic_cast<const GameEventWithLevelsEntity*>(event.get());
  return withLevels ? &withLevels->LevelConfigEntity : nullptr;
}

auto WithId(const LevelId& id) {
  return [id](const Level& level) { return level->levelId == id; };
}

constexpr std::string_view ContextOfEvents = "event ";  // and the event's id

// Reads "event 7" as 7 and gives nothing for a context without the prefix, which is how levels
// from elsewhere are told apart. After the prefix stoll needs a number, or it throws.
std::optional<int64_t> EventOf(const LevelId& id) {
  if (!id.Context.starts_with(ContextOfEvents)) return {};
  return std::stoll(id.Context.substr(ContextOfEvents.size()));
}

// Level 2 of event 7 is named "event 7 2". The claim of a payment and Counts must both use this
// form, or they would not find each other.
std::string NameOfLevel(const LevelId& id) { return id.Context + ' ' + std::to_string(id.Index); }

}  // namespace

// --- what the event brings

GameEvent GameEventWithLevelsEntityMapper::Map(const QVGameEvent& event) {
  // An event of another type gives null, while one of this type that can't be used throws.
  if (event.TryGetString("eventType") != GameEventsWithLevelsConstants::EVENT_TYPE) return nullptr;
  const auto entity = std::make_shared<GameEventWithLevelsEntity>();
  entity->Id = event.Id();
  entity->Title = event.GetString("title");
  entity->Description = event.GetString("description");
  for (const QVConfigGroup& group : event.GetNode("levels").Groups()) {
    const Level level = levelMapper->Map(group);
    level->LevelType = LevelType::Event;
    // Must come before the check for duplicates, which compares whole ids. Two levels with number
    // 1 in event 7 then have equal ids and are refused.
    level->levelId.Context = std::string(ContextOfEvents) + std::to_string(event.Id());
    if (std::ranges::any_of(entity->LevelConfigEntity, WithId(level->levelId)))
      throw std::runtime_error("the level \"" + group.Name + "\" has no number of its own");
    entity->LevelConfigEntity.push_back(level);
  }
  if (entity->LevelConfigEntity.empty()) throw std::runtime_error("it has no levels");
  return entity;
}

void GameEventsWithLevelsPlayerProfileEntity::Describe(Fields& fields) {
  fields("EventId", EventId);
  fields("completedLevels", completedLevels);
}

void GameEventsWithLevelsPlayerProfile::Describe(Fields& fields) {
  fields("GameEventsWithLevelsPlayerProfileEntity", GameEventsWithLevelsPlayerProfileEntity);
}

bool GameEventsWithLevelsPlayerProfile::Merge(const BasePlayerProfile& other) {
  using Event = lumora::GameEventsWithLevelsPlayerProfileEntity;
  const auto& theirs =
      dynamic_cast<const GameEventsWithLevelsPlayerProfile&>(other).GameEventsWithLevelsPlayerProfileEntity;
  // Has to precede the loop, which takes for granted that each event of theirs now has an own
  // entry to merge into.
  bool hasChanged = MergeLists(GameEventsWithLevelsPlayerProfileEntity, theirs, &Event::EventId);
  for (const Event& event : theirs) {
    const auto own = std::ranges::find(GameEventsWithLevelsPlayerProfileEntity, event.EventId, &Event::EventId);
    // The operator |= evaluates its right side even if something has changed already, so no list
    // is skipped.
    hasChanged |= MergeLists(own->completedLevels, event.completedLevels);
  }
  return hasChanged;
}

// Builds the name of each won id and compares it with the given one, over the events in the
// profile, whether they still run or not.
bool GameEventsWithLevelsPlayerProfile::Counts(const std::string& level) const {
  return std::ranges::any_of(GameEventsWithLevelsPlayerProfileEntity, [&](const auto& event) {
    return std::ranges::find(event.completedLevels, level, NameOfLevel) != event.completedLevels.end();
  });
}

// --- the player's way through them

void GameEventsWithLevelsManager::Inject(Injector& needs) {
  needs(events);
  needs(profileManager);
  needs(rewards);
  needs(seeds);
  needs(signalBus);
}

// Adds an empty entry for an unknown event, so even a mere question extends the profile in memory.
// The reference holds only until another event is added to the list, which may move the entries.
std::vector<LevelId>& GameEventsWithLevelsManager::CompletedOf(int64_t eventId) {
  auto& all = profileManager->GetOrEmpty<GameEventsWithLevelsPlayerProfile>()->GameEventsWithLevelsPlayerProfileEntity;
  auto found = std::ranges::find(all, eventId, &GameEventsWithLevelsPlayerProfileEntity::EventId);
  if (found == all.end()) found = all.insert(found, {eventId, {}});
  return found->completedLevels;
}

// The event may have ended while the level was played: what it has promised is paid all the same.
void GameEventsWithLevelsManager::UpdateCompletedLevels(const Level& completed) {
  const auto event = completed ? EventOf(completed->levelId) : std::nullopt;
  if (!event) return;
  std::vector<LevelId>& won = CompletedOf(*event);
  // One that was won before, as after a change of the event's levels, only becomes the latest.
  const bool isFirstTime = std::erase(won, completed->levelId) == 0;
  // Goes to the end even if it was won before, since GetAvailableLevel continues after the last
  // entry. It is also in the list before the payment starts.
  won.push_back(completed->levelId);
  if (isFirstTime) {
    const ClaimOf<GameEventsWithLevelsPlayerProfile> claim(NameOfLevel(completed->levelId));
    PayForLevel(*completed, *rewards, *seeds, *signalBus);
  }
  // A repeated win is saved as well, because the new order changes which level comes next.
  profileManager->Save();
}

// Wins of levels that the event no longer has don't matter here. An empty list would count as
// completed, but the mapper refuses events without levels.
bool GameEventsWithLevelsManager::AreAllCompleted(const GameEventWithLevelsEntity& event) {
  const std::vector<LevelId>& won = CompletedOf(event.Id);
  return std::ranges::all_of(event.LevelConfigEntity,
                             [&](const Level& level) { return std::ranges::count(won, level->levelId) > 0; });
}

GameEvent GameEventsWithLevelsManager::Find(int64_t eventId) {
  const auto current = events->GetEvents(GameEventsWithLevelsConstants::EVENT_TYPE);
  const auto event = std::ranges::find(current, eventId, [](const GameEvent& entity) { return entity->Id; });
  // The test of LevelsOf lets callers dereference it without a check of their own.
  return event != current.end() && LevelsOf(*event) ? *event : nullptr;
}

Level GameEventsWithLevelsManager::Find(const LevelId& id) {
  const auto eventId = EventOf(id);
  const GameEvent event = eventId ? Find(*eventId) : nullptr;
  if (!event) return nullptr;
  const auto found = std::ranges::find(*LevelsOf(event), id, &BaseLevelConfigEntity::levelId);
  return found == LevelsOf(event)->end() ? nullptr : *found;
}

// Continues after the latest win instead of looking for the first gap. With levels 1, 2, 3 and
// wins 1, 2 it gives 3. With levels 3, 1, 2 and the same wins nothing follows 2, so the search for
// an unwon level finds 3. The level that follows is not tested, so one that was won before can be
// offered again.
Level GameEventsWithLevelsManager::GetAvailableLevel(int64_t eventId) {
  const GameEvent event = Find(eventId);
  if (!event) return nullptr;
  const std::vector<Level>& levels = *LevelsOf(event);
  const std::vector<LevelId>& won = CompletedOf(eventId);
  // Needed before back(), which is undefined on an empty list.
  if (won.empty()) return levels.front();
  auto next = std::ranges::find_if(levels, WithId(won.back()));
  if (next == levels.end()) return levels.front();  // the event has other levels than before
  if (++next != levels.end()) return *next;
  const auto left = std::ranges::find_if(levels, [&](const Level& level) {
    return std::ranges::count(won, level->levelId) == 0;  // it came later, before the others
  });
  return left == levels.end() ? nullptr : *left;
}

// --- the icon and its popup

void GameEventsWithLevelsViewManager::Inject(Injector& needs) {
  needs(levels);
  needs(events);
  needs(icons);
  needs(assets);
  popups.Inject(needs);
}

std::string GameEventsWithLevelsViewManager::GetIconId(const GameEvent& event) {
  return "game-events-with-levels_" + std::to_string(event->Id);
}

void GameEventsWithLevelsViewManager::ShowAllEvents() {
  for (const GameEvent& event : events->GetEvents(GameEventsWithLevelsConstants::EVENT_TYPE)) TryToShow(event);
}

void GameEventsWithLevelsViewManager::TryToShow(const GameEvent& event) {
  if (events->IsFinished(event)) return;
  // The cast is unchecked, so callers must pass events of EVENT_TYPE only.
  if (levels->AreAllCompleted(static_cast<const GameEventWithLevelsEntity&>(*event))) {
    events->FinishAndRemove(event);
    return Hide(event);
  }
  // The id is noted before loading starts, so entering the map again meanwhile doesn't request a
  // second icon.
  if (!shownEvents.insert(event->Id).second) return;
  assets->LoadAsync<Template>(
      "GameEventWithLevelsAvailableIcon",
      [this, event](const std::shared_ptr<Template>& icon) { CreateIcon(event, icon); },
      [](const std::exception& error) { log::Error(error.what()); });
}

// Erasing the id also stops an icon that is still loading, as CreateIcon looks for it.
void GameEventsWithLevelsViewManager::Hide(const GameEvent& event) {
  shownEvents.erase(event->Id);
  icons->RemoveIcon(GetIconId(event));
}

void GameEventsWithLevelsViewManager::CreateIcon(const GameEvent& event, const std::shared_ptr<Template>& icon) {
  Object* const made =
      icon && shownEvents.contains(event->Id) ? icons->CreateIcon(GetIconId(event), icon, IconSide::Right, 0) : nullptr;
  // The handler holds its own copy of the event, so OpenPopup still has its texts if the event
  // stops running.
  if (made) made->Get<GameEventWithLevelsAvailableIcon>()->OnClick = [this, event] { OpenPopup(event); };
}

void GameEventsWithLevelsViewManager::OpenPopup(const GameEvent& event) {
  const GameEvent current = levels->Find(event->Id);  // its levels may have changed since
  // An event that no longer runs falls back on the one the icon was made for. GetAvailableLevel
  // then gives null, and the popup shows that it is over.
  const auto& entity = static_cast<const GameEventWithLevelsEntity&>(current ? *current : *event);
  const Level next = levels->GetAvailableLevel(event->Id);
  const auto& all = entity.LevelConfigEntity;
  // Counts the position from 1 and ignores the level's own number: in the order 3, 1, 2 level 1
  // has place 2. It is 0 without a level.
  const auto place = next ? std::ranges::find_if(all, WithId(next->levelId)) - all.begin() + 1 : 0;
  popups.Open<GameEventWithLevelsPopup>(
      {entity.Title, entity.Description, next, static_cast<int>(place), static_cast<int>(all.size())},
      {.OpenBehaviour = OpenBehaviour::Queue});
}

}  // namespace lumora
