#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/alive.h"
#include "story/missions/actions/action_model.h"

// What an editor's panels list. Each world has one of both:  world.Use<StoryResources>()
namespace lumora {

class GraphAsset;
class MapGroup;
class NpcView;
class Template;
class UpgradableMapObject;
class World;

// Looks among the built-in resources, for people in PathHelper::NPC_FOLDER_PATH; the game has none there. All is kept
// by the name of its file.
class EditorResourceService {
 public:
  explicit EditorResourceService(World& world) : world(world) {}

  const NpcView* LoadNpc(const std::string& name);  // null when there is none
  // These two search only when forced to, or while they know of none.
  const std::map<std::string, std::shared_ptr<Template>>& LoadAllNpcs(bool force);
  const std::map<std::string, std::shared_ptr<GraphAsset>>& LoadAllFlowScripts(bool force);

 private:
  World& world;
  std::map<std::string, std::shared_ptr<Template>> cachedNpcs;
  std::map<std::string, std::shared_ptr<GraphAsset>> cachedFlowScripts;
};

// Unused in this game.
class StoryResources {
 public:
  using Objects = std::vector<Ref<UpgradableMapObject>>;
  explicit StoryResources(World& world) : world(world) {}

  // --- as the editor has set them
  Objects UpgradableMapObjects, BlockerMapObjects;
  std::vector<Ref<MapGroup>> MapGroups;
  std::vector<ActionInstanceData> MissionActionClasses, BehaviorActionClasses;

  std::vector<const NpcView*> Npcs(bool forceLoad);            // those of the last forced load
  const Objects& GetMapObjectsByGroup(const MapGroup& group);  // as they were at the first asking
  static Objects GetPossibleObjects(const MapGroup& group);    // of its direct children
  Objects GetBlockerMapObjects() const;                        // among UpgradableMapObjects
  static std::vector<ActionInstanceData> GetAllActions();

 private:
  World& world;
  std::map<std::string, std::shared_ptr<Template>> npcs;
  std::map<std::string, Objects> mapObjectByGroup;
};

}  // namespace lumora
