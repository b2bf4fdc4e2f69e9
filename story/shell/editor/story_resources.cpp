/*
 * Finds people and graphs among the assets and keeps them by file name, and lists the upgradable
 * objects of a map's rooms. A forced load of people passes from StoryResources to
 * EditorResourceService, and each keeps its own map of the result. The templates in them are
 * shared, so those that StoryResources holds stay alive when the service replaces its cache.
 */
#include "story/shell/editor/story_resources.h"

#include "engine/assets/assets.h"
#include "engine/graphs/graph_asset.h"
#include "engine/objects/world.h"
#include "story/groundwork/path_helper.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/map_group.h"
#include "story/shell/action_model_factory.h"

namespace lumora {

// The key is the last part of the asset's name, so "stories/Short" is kept as "Short", and of two
// assets with the same last part the later one stays.
template <class T>
static std::map<std::string, std::shared_ptr<T>> ResourcesByName(World& world, std::string_view folder) {
  std::map<std::string, std::shared_ptr<T>> all;
  for (const auto& asset : world.Use<Assets>().LoadAll<T>(folder))
    all[std::filesystem::path(asset->name).filename()] = asset;
  return all;
}

const NpcView* EditorResourceService::LoadNpc(const std::string& name) {
  if (!cachedNpcs.contains(name)) {
    const auto found = world.Use<Assets>().Load<Template>(std::string(PathHelper::NPC_FOLDER_PATH) + '/' + name);
    // A miss is not cached, so a later call searches again; what is cached does have an NpcView.
    if (!found || !found->Top().Get<NpcView>()) return nullptr;
    cachedNpcs[name] = found;
  }
  return cachedNpcs[name]->Top().Get<NpcView>();
}

const std::map<std::string, std::shared_ptr<Template>>& EditorResourceService::LoadAllNpcs(bool force) {
  // One person found by LoadNpc already makes the cache non-empty, and is then all that an
  // unforced call returns.
  if (!force && !cachedNpcs.empty()) return cachedNpcs;
  cachedNpcs = ResourcesByName<Template>(world, PathHelper::NPC_FOLDER_PATH);
  std::erase_if(cachedNpcs, [](const auto& entry) { return !entry.second->Top().template Get<NpcView>(); });
  return cachedNpcs;
}

const std::map<std::string, std::shared_ptr<GraphAsset>>& EditorResourceService::LoadAllFlowScripts(bool force) {
  if (force || cachedFlowScripts.empty()) cachedFlowScripts = ResourcesByName<GraphAsset>(world, "");
  return cachedFlowScripts;
}

std::vector<const NpcView*> StoryResources::Npcs(bool forceLoad) {
  if (forceLoad) npcs = world.Use<EditorResourceService>().LoadAllNpcs(true);
  std::vector<const NpcView*> views;
  for (const auto& [name, person] : npcs) views.push_back(person->Top().Get<NpcView>());
  return views;
}

const StoryResources::Objects& StoryResources::GetMapObjectsByGroup(const MapGroup& group) {
  // try_emplace leaves an existing entry alone, and a map does not move its entries, so the
  // returned reference stays valid when further groups are added.
  return mapObjectByGroup.try_emplace(group.model.id, GetPossibleObjects(group)).first->second;
}

StoryResources::Objects StoryResources::GetPossibleObjects(const MapGroup& group) {
  Objects objects;
  group.Owner().ForEachChild([&](Object& child) {
    if (auto* object = child.Get<UpgradableMapObject>()) objects.emplace_back(object);
  });
  return objects;
}

StoryResources::Objects StoryResources::GetBlockerMapObjects() const {
  Objects blockers = UpgradableMapObjects;
  std::erase_if(blockers, [](const auto& object) { return !dynamic_cast<WallBlockerObject*>(object.Get()); });
  return blockers;
}

std::vector<ActionInstanceData> StoryResources::GetAllActions() { return ActionModelFactory::Kinds(); }

}  // namespace lumora
