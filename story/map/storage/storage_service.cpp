/*
 * Moves map data between memory and its stores: progress goes through the player's profile,
 * records of rooms and objects through bundle folders and resources, and story lists through a
 * file each. Without a profile the progress methods do nothing or return empty maps, whereas a
 * failing file throws. One serialization service turns records into text and back. Bundle names
 * and story ids pass PlainName before they become part of a path, and loaded records are merged
 * into the caller's map by id.
 */
#include "story/map/storage/storage_service.h"

#include <stdexcept>

#include "base/files.h"
#include "base/text.h"
#include "engine/assets/assets.h"
#include "engine/assets/texts.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"
#include "story/groundwork/path_helper.h"
#include "story/groundwork/serialization.h"
#include "story/groundwork/story_assets.h"
#include "story/map/objects/object_profile.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/rooms/group_profile.h"
#include "story/map/rooms/map_group.h"

namespace lumora {
namespace {

using std::filesystem::path;

// Refuses whatever could lead out of the folder: separators of either kind, a null character and
// the name "..". A name such as "a..b" passes, as without a separator it is an ordinary name. The
// result refers to the argument, so it must not outlive it.
const std::string& PlainName(const std::string& name) {
  // The length 3 is given because a string_view made from the bare literal would end at the null
  // character and not look for it.
  if (name == ".." || name.find_first_of(std::string_view("/\\\0", 3)) != name.npos)
    throw std::invalid_argument("\"" + name + "\" cannot be a part of a file's name");
  return name;
}

void WriteDataFile(const path& folder, std::string_view name, const std::string& text) {
  // concat appends the extension where replace_extension would cut at a dot, so the name "a.b"
  // keeps its ".b".
  const path file = (folder / name).concat(PathHelper::DATA_FILE_EXTENSION);
  if (!WriteFile(file, text)) throw std::runtime_error("Cannot write " + file.string());
}

template <class Model>
struct ListStorageRequest {
  std::vector<Model> Objects;
  void Describe(Fields& fields) { fields("Objects", Objects); }
};

// One list of one story, which is the only thing in its file.
template <class Item, const char* Member, const std::string_view& FileName>
struct StoryStorageRequest {
  std::string StoryID;
  // The default lets the loaders name a story alone, as in
  // CompletedMissionStorageRequest{storyID}.
  std::vector<Item> list = {};

  void Describe(Fields& fields) {
    fields(Member, list);
    // The unlocked stories belong to no single story, so their file holds the list alone.
    if (FileName != PathHelper::STORY_UNLOCKED_STORIES) fields("StoryID", StoryID);
  }
  std::string Name() const { return Compose(FileName, {PlainName(StoryID)}); }
  void Save(const ISerializationService& form) const { WriteDataFile(Folder(), Name(), form.Encode(*this)); }
  // A missing file means that nothing was saved yet and gives an empty list; one that exists but
  // cannot be read throws, so that lost progress is not taken for none. Only the list is returned,
  // and the StoryID in the file is not compared.
  std::vector<Item> Load(const ISerializationService& form) const {
    const path file = (Folder() / Name()).concat(PathHelper::DATA_FILE_EXTENSION);
    if (!exists(file)) return {};
    const auto text = ReadFile(file);
    if (!text) throw std::runtime_error("Cannot read " + file.string());
    return form.Decode<StoryStorageRequest>(*text).list;
  }
  // Asks the device at each call instead of keeping the path, so it follows the present data
  // folder.
  static path Folder() {
    return Device::Current().persistentData / PathHelper::SERIALIZED_DATA_FOLDER_NAME / PathHelper::STORY_FOLDER_NAME;
  }
};

// These are named arrays because a string literal cannot be a template argument. Each is the key
// of its list in the file, so files already written stay readable only while the text stays the
// same.
constexpr char completedMember[] = "CompletedMissions", availableMember[] = "AvailableMissions",
               behaviorsMember[] = "BehaviorInteractModels", npcsMember[] = "NpcsModels",
               storiesMember[] = "UnlockedStories";
using CompletedMissionStorageRequest =
    StoryStorageRequest<std::string, completedMember, PathHelper::STORY_COMPLETED_MISSIONS_NAME>;
using AvailableMissionStorageRequest =
    StoryStorageRequest<AvailableMissionModel, availableMember, PathHelper::STORY_AVAILABLE_MISSIONS_NAME>;
using InteractedBehaviorStorageRequest =
    StoryStorageRequest<BehaviorInteractModel, behaviorsMember, PathHelper::STORY_INTERACTED_BEHAVIORS>;
using CurrentNpcStorageRequest =
    StoryStorageRequest<AvailableNpcModel, npcsMember, PathHelper::STORY_CURRENT_NPCS_NAME>;
using UnlockedStoriesStorageRequest =
    StoryStorageRequest<std::string, storiesMember, PathHelper::STORY_UNLOCKED_STORIES>;

}  // namespace

// Inside the initializers the names mean the parameters, not the members. The world is kept by
// reference and has to outlive the service.
StorageService::StorageService(World& world, std::shared_ptr<IPlayerProfileManager> profile,
                               std::shared_ptr<AssetsService> assets,
                               std::shared_ptr<ISerializationService> serialization)
    : world(world),
      profile(std::move(profile)),
      assets(std::move(assets)),
      serialization(serialization ? std::move(serialization) : std::make_shared<JsonSerializationService>()) {}

// --- progress

void StorageService::SaveCurrentGroupProgressData(const Groups& groups) {
  if (!profile) return;
  profile->GetOrEmpty<GroupProgressPlayerProfile>()->SetGroupsObjects(groups);
  profile->Save();
}

void StorageService::SaveCurrentObjectProgressData(const Objects& objects) {
  if (!profile) return;
  // Objects are filed under the active scene's name, so their scene must still be the active one
  // when they are saved. Rooms are handed over without a scene.
  profile->GetOrEmpty<MapObjectProgressPlayerProfile>()->SetMapObjects(world.ActiveScene().name, objects);
  profile->Save();
}

GroupProgressMap StorageService::LoadProgressGroupData() const {
  return profile ? profile->GetOrEmpty<GroupProgressPlayerProfile>()->ProgressGroups() : GroupProgressMap();
}

ObjectProgressMap StorageService::LoadProgressObjectData() const {
  if (!profile) return {};
  return profile->GetOrEmpty<MapObjectProgressPlayerProfile>()->GetProgressModels(world.ActiveScene().name);
}

// --- records

void StorageService::SaveBundleGroupData(const Groups& groups, const std::string& bundle) const {
  ListStorageRequest<GroupModel> request;
  for (const MapGroup* group : groups) request.Objects.push_back(group->model);
  WriteDataFile(PathHelper::GetBundleFolderAbsolutePath(PlainName(bundle)), PathHelper::BUNDLE_GROUP_DATA_FILE_NAME,
                serialization->Encode(request));
}

void StorageService::SaveBundleObjectData(const Objects& objects, const std::string& bundle) const {
  ListStorageRequest<MapObjectModel> request;
  for (UpgradableMapObject* object : objects) {
    // Has to come before the copy on the next line, which would otherwise miss what the object
    // writes into its model here.
    object->UpdateModel();
    request.Objects.push_back(object->model);
  }
  WriteDataFile(PathHelper::GetBundleFolderAbsolutePath(PlainName(bundle)), PathHelper::BUNDLE_OBJECT_DATA_FILE_NAME,
                serialization->Encode(request));
}

// Reads the built-in file first and the bundles after it, so if both have a room "hall", the
// bundle's replaces the built-in one. Entries already in the map stay unless their id comes again.
// When a later text throws, what was added before it remains in the map.
template <class Model>
void StorageService::LoadModels(const std::string& scene, std::string_view builtIn, std::string_view inBundles,
                                std::map<std::string, Model>& models) const {
  const auto add = [&](const std::string& text) {
    // A named local, so that it lives as long as the reader built on it.
    const TemplateSources sources = world.Use<Assets>().Sources();
    AssetFieldReader reader(sources);
    for (const Model& model : serialization->Decode<ListStorageRequest<Model>>(text, reader).Objects)
      models[model.GetGUID()] = model;
  };
  if (!builtIn.empty()) {
    // The += joins without a separator: the scene "Cottage" gives a name that ends in "Cottage"
    // directly followed by builtIn, not a folder of that name.
    const path name = (path(PathHelper::CONFIGS_FOLDER_NAME) / PathHelper::SERIALIZED_DATA_FOLDER_NAME / scene) +=
        builtIn;
    const auto file = world.Use<Assets>().Load<TextAsset>(name.string());
    if (!file) throw std::runtime_error("There is no resource " + name.string());
    add(file->text);
  }
  if (!assets) return;
  for (const std::string& text : assets->GetSceneTextFiles(scene, std::string(inBundles))) add(text);
}

void StorageService::LoadGroupData(const std::string& scene, std::map<std::string, GroupModel>& models,
                                   bool includeDefault) const {
  // Without includeDefault no built-in name is passed, so a scene that has no such resource loads
  // its bundles instead of throwing.
  LoadModels(scene, includeDefault ? PathHelper::DEFAULT_GROUP_DATA_FILE_NAME : "",
             PathHelper::BUNDLE_GROUP_DATA_FILE_NAME, models);
}

void StorageService::LoadObjectData(const std::string& scene, std::map<std::string, MapObjectModel>& models,
                                    bool includeDefault) const {
  LoadModels(scene, includeDefault ? PathHelper::DEFAULT_OBJECT_DATA_FILE_NAME : "",
             PathHelper::BUNDLE_OBJECT_DATA_FILE_NAME, models);
}

// --- stories

void StorageService::SaveCompletedMissions(const std::string& storyID, const Ids& missions) const {
  // As in the other story savers, the list given is the whole of what is written; nothing is read
  // and merged first, so callers must pass the old entries too.
  CompletedMissionStorageRequest{storyID, missions}.Save(*serialization);
}
void StorageService::SaveAvailableMissions(const std::string& storyID,
                                           const std::vector<AvailableMissionModel>& missions) const {
  AvailableMissionStorageRequest{storyID, missions}.Save(*serialization);
}
void StorageService::SaveInteractedBehaviors(const std::string& storyID,
                                             const std::vector<BehaviorInteractModel>& behaviors) const {
  InteractedBehaviorStorageRequest{storyID, behaviors}.Save(*serialization);
}
void StorageService::SaveCurrentNpcs(const std::string& storyID, const std::vector<AvailableNpcModel>& npcs) const {
  CurrentNpcStorageRequest{storyID, npcs}.Save(*serialization);
}
void StorageService::SaveUnlockedStories(const Ids& stories) const {
  UnlockedStoriesStorageRequest{"", stories}.Save(*serialization);
}

StorageService::Ids StorageService::LoadCompletedMissions(const std::string& storyID) const {
  return CompletedMissionStorageRequest{storyID}.Load(*serialization);
}
std::vector<AvailableMissionModel> StorageService::LoadAvailableMissions(const std::string& storyID) const {
  return AvailableMissionStorageRequest{storyID}.Load(*serialization);
}
std::vector<BehaviorInteractModel> StorageService::LoadInteractedBehaviors(const std::string& storyID) const {
  return InteractedBehaviorStorageRequest{storyID}.Load(*serialization);
}
std::vector<AvailableNpcModel> StorageService::LoadCurrentNpcs(const std::string& storyID) const {
  return CurrentNpcStorageRequest{storyID}.Load(*serialization);
}
StorageService::Ids StorageService::LoadUnlockedStories() const {
  return UnlockedStoriesStorageRequest{}.Load(*serialization);
}

// Gives one entry for each id, in the order given, and a story without files gets empty lists. A
// single broken file throws, and then no story is returned.
std::vector<StoryProgressData> StorageService::LoadStoriesProgress(const Ids& storyIDs) const {
  std::vector<StoryProgressData> stories;
  for (const std::string& id : storyIDs)
    stories.push_back(
        {id, LoadCompletedMissions(id), LoadAvailableMissions(id), LoadCurrentNpcs(id), LoadInteractedBehaviors(id)});
  return stories;
}

// Each kind of request shares this folder, so any of them could name it. The folder goes with all
// it contains; one that does not exist is no error.
void StorageService::ClearStoryProgress() const { remove_all(UnlockedStoriesStorageRequest::Folder()); }

}  // namespace lumora
