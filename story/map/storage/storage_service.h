#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "story/map/objects/object_models.h"
#include "story/map/rooms/group_model.h"
#include "story/map/storage/story_records.h"

namespace lumora {

class AssetsService;
class IPlayerProfileManager;
class ISerializationService;
class MapGroup;
class UpgradableMapObject;
class World;

// All that a map's scene stores. A file that cannot be written, read or understood throws, and so does an id that is no
// plain name for one.
class StorageService {
 public:
  using Groups = std::vector<MapGroup*>;
  using Objects = std::vector<UpgradableMapObject*>;
  using Ids = std::vector<std::string>;
  // Without a profile no progress is saved or found, without assets no bundle is read.
  StorageService(World& world, std::shared_ptr<IPlayerProfileManager> profile,
                 std::shared_ptr<AssetsService> assets = nullptr,
                 std::shared_ptr<ISerializationService> serialization = nullptr /*JSON*/);

  // --- progress, in the player's profile. Objects are those of the active scene.
  void SaveCurrentGroupProgressData(const Groups& groups);
  void SaveCurrentObjectProgressData(const Objects& objects);
  GroupProgressMap LoadProgressGroupData() const;
  ObjectProgressMap LoadProgressObjectData() const;

  // --- the records of rooms and objects, for an editor: {"Objects": [...]}
  void SaveBundleGroupData(const Groups& groups, const std::string& bundle) const;
  void SaveBundleObjectData(const Objects& objects, const std::string& bundle) const;
  // Built-in resources cannot be written, so these two save only the progress.
  void SaveDefaultGroupData(const std::string& /*scene*/, const Groups& groups) {
    SaveCurrentGroupProgressData(groups);
  }
  void SaveDefaultObjectData(const std::string& /*scene*/, const Objects& all) { SaveCurrentObjectProgressData(all); }
  // Adds them by id: the scene's built-in ones, then those of each of its bundles. The last of an id holds.
  void LoadGroupData(const std::string& scene, std::map<std::string, GroupModel>& models, bool includeDefault) const;
  void LoadObjectData(const std::string& scene, std::map<std::string, MapObjectModel>& models,
                      bool includeDefault) const;

  // --- the older form of a story's progress, in files beside the profile; one that is missing reads as empty. Unused
  // in this game.
  void SaveCompletedMissions(const std::string& storyID, const Ids& missions) const;
  void SaveAvailableMissions(const std::string& storyID, const std::vector<AvailableMissionModel>& missions) const;
  void SaveInteractedBehaviors(const std::string& storyID, const std::vector<BehaviorInteractModel>& behaviors) const;
  void SaveCurrentNpcs(const std::string& storyID, const std::vector<AvailableNpcModel>& npcs) const;
  void SaveUnlockedStories(const Ids& stories) const;
  Ids LoadCompletedMissions(const std::string& storyID) const;
  std::vector<AvailableMissionModel> LoadAvailableMissions(const std::string& storyID) const;
  std::vector<BehaviorInteractModel> LoadInteractedBehaviors(const std::string& storyID) const;
  std::vector<AvailableNpcModel> LoadCurrentNpcs(const std::string& storyID) const;
  Ids LoadUnlockedStories() const;
  std::vector<StoryProgressData> LoadStoriesProgress(const Ids& storyIDs) const;
  void ClearStoryProgress() const;  // all those files

 private:
  template <class Model>
  void LoadModels(const std::string& scene, std::string_view builtIn, std::string_view inBundles,
                  std::map<std::string, Model>& models) const;

  World& world;
  const std::shared_ptr<IPlayerProfileManager> profile;
  const std::shared_ptr<AssetsService> assets;
  const std::shared_ptr<ISerializationService> serialization;
};

}  // namespace lumora
