/*
 * Keeps the list of narratives, built once from the configs, in step with what the player profile
 * says is opened and not yet acknowledged. Opening or acknowledging one edits the profile, saves
 * it and then calls ApplySaved, which works out the state of all entries anew and fires the update
 * signal. The queries read only the entries. Initialize must come first, since opening and
 * acknowledging throw without it.
 */
#include "story/ui/narratives/narratives_manager.h"

#include <algorithm>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/draw/texture.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"

namespace lumora {

void IconConfigEntity::Describe(Fields& fields) {
  fields("iconId", iconId);
  fields("sprite", sprite);
}

void ChapterNarrativeEntity::Describe(Fields& fields) {
  fields("ChapterId", ChapterId);
  fields("Narratives", Narratives);
}

void NarrativesPlayerProfileEntity::Describe(Fields& fields) {
  fields("ChapterList", ChapterList);
  fields("JustUnlocked", JustUnlocked);
}

// The pointer leads into ChapterList and is void once a chapter is added, so look it up again
// after that.
ChapterNarrativeEntity* NarrativesPlayerProfileEntity::GetChapter(const std::string& chapterId) {
  const auto found = std::ranges::find(ChapterList, chapterId, &ChapterNarrativeEntity::ChapterId);
  return found == ChapterList.end() ? nullptr : &*found;
}

void NarrativesManager::Inject(Injector& needs) {
  needs(iconsConfigRepository);
  needs(narrativeConfigRepository);
  needs(playerProfileManager);
  needs(signalBus);
}

void NarrativesManager::Initialize() {
  if (std::exchange(isInitialized, true))
    return ZemblaLogger::LogError("Attempt to initialize NarrativesManager more then one time.");
  const auto icons = iconsConfigRepository->GetAll();
  for (const auto& config : narrativeConfigRepository->GetAll()) {
    NarrativeEntity& entry = *narrativeEntityList.emplace_back(std::make_shared<NarrativeEntity>());
    entry.Config = config;
    // A config whose icon id is unknown keeps its entry, just without a sprite from here.
    if (const auto icon = std::ranges::find(icons, config->IconId, &IconConfigEntity::iconId); icon != icons.end())
      entry.Sprite = (*icon)->sprite;
  }
  // Fires the update signal too, so listeners hear of the loaded state without any change.
  ApplySaved();
}

void NarrativesManager::OpenNarrative(const std::string& id, const std::string& chapterId) {
  // Checked only when the manager is ready and the id is given, so that Require below reports
  // those two mistakes first.
  if (isInitialized && !id.empty() && chapterId.empty())
    throw std::invalid_argument("Invalid chapter id was specified");
  // Opening twice changes nothing: no save, no signal, even if another chapter is named this time.
  if (Require(id).Started) return;
  NarrativesPlayerProfileEntity& saved = Saved();
  if (!saved.GetChapter(chapterId)) saved.ChapterList.push_back({chapterId, {}});
  saved.GetChapter(chapterId)->Narratives.push_back(id);
  saved.JustUnlocked.push_back(id);
  // Saving comes before ApplySaved, so whoever hears its signal finds profile and entries in
  // agreement.
  playerProfileManager->Save();
  ApplySaved();
}

void NarrativesManager::CompleteJustUnlockedNarrative(const std::string& id) {
  Require(id);
  // Nothing was waiting under this id, so there is nothing to save or to tell.
  if (std::erase(Saved().JustUnlocked, id) == 0) return;
  playerProfileManager->Save();
  ApplySaved();
}

const NarrativeEntity& NarrativesManager::Require(const std::string& id) {
  if (!isInitialized) throw std::logic_error("The narratives manager should be initialized first");
  if (id.empty()) throw std::invalid_argument("Invalid narrative id was specified");
  const Narrative entry = GetNarrativeEntityById(id);
  if (!entry) throw std::invalid_argument("There is no narrative config with id " + id);
  // The reference outlives the local pointer because narrativeEntityList shares the entry.
  return *entry;
}

void NarrativesManager::ApplySaved() {
  for (const Narrative& entry : narrativeEntityList) {
    // Cleared first, as the loops below only ever set flags. Without this an acknowledged
    // narrative would stay just unlocked.
    entry->Started = entry->JustUnlocked = false;
    entry->ChapterId.clear();
  }
  // This loop must run before the next one, which relies on Started. If a profile lists an id
  // under two chapters, the later one wins.
  for (const ChapterNarrativeEntity& chapter : Saved().ChapterList)
    for (const std::string& id : chapter.Narratives)
      if (const Narrative entry = FindSaved(id)) {
        entry->Started = true;
        entry->ChapterId = chapter.ChapterId;
      }
  for (const std::string& id : Saved().JustUnlocked) {
    const Narrative entry = FindSaved(id);
    if (entry && entry->Started) {
      entry->JustUnlocked = true;
    } else if (entry) {  // no reason to keep the game from starting
      ZemblaLogger::LogError("There is no chapter id for narrative id = " + id +
                             ". Chapter is unlocked, but chapter id not set");
    }
  }
  signalBus->Fire(OnNarrativesUpdatedSignal{});
}

// Unlike Require it logs an unknown id and returns null, so a profile that names a narrative
// without a config still loads.
Narrative NarrativesManager::FindSaved(const std::string& id) {
  Narrative entry = GetNarrativeEntityById(id);
  if (!entry) ZemblaLogger::LogError("There is no narrative config with id = " + id);
  return entry;
}

// Callers edit the profile through this reference. The pointer is dropped on return, so the
// profile manager must keep the object alive.
NarrativesPlayerProfileEntity& NarrativesManager::Saved() const {
  return playerProfileManager->GetOrEmpty<NarrativesPlayerProfile>()->Narratives;
}

Narrative NarrativesManager::GetNarrativeEntityById(const std::string& id) {
  const auto found = std::ranges::find(narrativeEntityList, id, &NarrativeEntity::Id);
  return found == narrativeEntityList.end() ? nullptr : *found;
}

// Copies the pointers, not the entries. The result keeps the order of the configs, not that of the
// opening.
std::vector<Narrative> NarrativesManager::GetStartedNarrativeEntitiesForChapter(const std::string& chapterId) {
  std::vector<Narrative> started = narrativeEntityList;
  std::erase_if(started, [&](const Narrative& entry) { return !entry->Started || entry->ChapterId != chapterId; });
  return started;
}

bool NarrativesManager::HasJustUnlockedNarratives() {
  return std::ranges::any_of(narrativeEntityList, &NarrativeEntity::JustUnlocked);
}

bool NarrativesManager::HasJustUnlockedNarratives(const std::string& chapterId) {
  // Looking at started entries alone misses none, since ApplySaved marks an entry as just unlocked
  // only when it is started.
  return std::ranges::any_of(GetStartedNarrativeEntitiesForChapter(chapterId), &NarrativeEntity::JustUnlocked);
}

}  // namespace lumora
