#pragma once
#include <string>

#include "engine/objects/alive.h"
#include "story/groundwork/map_kinds.h"

// How people come onto the map that plays, leave it, and are remembered in the story's progress.
namespace lumora {

class Container;
class NpcView;
struct IStoryService;

// A new one of the template with this name, its needs filled. Throws std::invalid_argument when there is none.
NpcView& SpawnNpc(IStoryService& story, Container& container, const std::string& name, Vec2 cell, FloorLevel floor);
// At once nobody finds the person any more. False: there was none.
bool DespawnNpc(IStoryService& story, const std::string& name);
bool IsPresent(const Ref<NpcView>& npc);

// --- what is remembered, always for the map that plays

// With the floor and the heading that the person has now.
enum class SavedGesture { Keep, Clear };
void SaveNpcPlace(IStoryService& story, const NpcView& npc, Vec2 cell, SavedGesture gesture);
// The same for one who may have no entry yet; only a new one takes the gesture.
void EnterNpc(IStoryService& story, const NpcView& npc, Vec2 cell, int gesture);
void SaveNpcGesture(IStoryService& story, const std::string& name, int gesture);
void RemoveNpc(IStoryService& story, const std::string& name);  // takes out, and forgets, who is there

// Brings back all who are remembered. One who cannot be made is logged.
void LoadNpc(IStoryService& story, Container& container);

}  // namespace lumora
