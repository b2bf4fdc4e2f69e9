#include "story/map/world_initializer.h"

#include <utility>

#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "story/groundwork/services.h"
#include "story/groundwork/story_assets.h"
#include "story/map/layers/floor.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/map_group.h"
#include "story/map/rooms/placeholders.h"
#include "story/map/storage/storage_service.h"

namespace lumora {

template <class T>
static std::vector<T*> StillThere(const std::vector<Ref<T>>& things) {
  std::vector<T*> there;
  for (const Ref<T>& thing : things)
    if (thing) there.push_back(thing.Get());
  return there;
}

static bool IsFadedWithPlaceholder(const MapGroup& group) {
  return group.IsFaded() && !group.model.placeholderPath.empty();
}

template <class T>
void WorldInitializer::DefaultActivate() {
  for (T* thing : host.Owner().All<T>()) thing->DefaultActivate(services);
}

void WorldInitializer::SetSaveLocked(bool locked) {
  saveLocked = locked;
  if (requestedGroups) SaveGroups();
  if (requestedObjects) SaveObjects();
}

void WorldInitializer::SaveGroups() {
  requestedGroups = saveLocked;
  if (!saveLocked) services.Storage->SaveCurrentGroupProgressData(StillThere(groupsOnScene));
}

void WorldInitializer::SaveObjects() {
  requestedObjects = saveLocked;
  if (!saveLocked) services.Storage->SaveCurrentObjectProgressData(StillThere(mapObjectsOnScene));
}

// --- in the game

void BundleWorldInitializer::Initialize() {
  initializationIsActive = true;
  for (MapGroup* group : host.Owner().All<MapGroup>()) groupsOnScene.emplace_back(group);
  for (auto* object : host.Owner().All<UpgradableMapObject>()) mapObjectsOnScene.emplace_back(object);
  GroupProgressMap groupProgress = services.Storage->LoadProgressGroupData();
  objectProgress = services.Storage->LoadProgressObjectData();

  DefaultActivate<FloorController>();
  for (const Ref<MapGroup>& group : groupsOnScene) AddGroup(*group, groupProgress[group->model.id]);
  for (const Ref<UpgradableMapObject>& object : mapObjectsOnScene) {
    // One that waits for its room keeps what was saved of it.
    if (const auto& saved = objectProgress[object->model.id]) object->ProgressModel = saved;
    if (const MapGroup* group = GroupUnder(*object); group && !IsFadedWithPlaceholder(*group)) AddObject(*object);
  }
  for (const Ref<MapGroup>& group : groupsOnScene)
    group->ProgressModel->ObjectsLoaded = !IsFadedWithPlaceholder(*group);
  DefaultActivate<NpcView>();
  initializationIsActive = false;
}

void BundleWorldInitializer::AddGroup(MapGroup& group, std::shared_ptr<MapGroupProgressModel> progress) {
  if (!progress) progress = std::make_shared<MapGroupProgressModel>(group.model.id, false);
  group.ProgressModel = progress;
  if (IsFadedWithPlaceholder(group)) ShowPlaceholder(group);
  saving[progress.get()] = progress->OnModelChanged.On([this, changed = Ref(group)] {
    if (changed) OnGroupChanged(*changed);
  });
  group.Activate(group.model, progress, services);
}

void BundleWorldInitializer::ShowPlaceholder(MapGroup& group) {
  if (group.Placeholder) host.GetWorld().DestroyNow(group.Placeholder->Owner());  // of an earlier start
  const auto source = services.Assets->GetTemplate(group.model.placeholderPath, group.Owner().GetScene().name);
  if (!source) return ZemblaLogger::LogError("There is no placeholder " + group.model.placeholderPath);
  Object& shown = host.GetWorld().Clone(source->Top(), &group.Owner());
  shown.SetLocalPosition({});
  shown.SetLocalRotation({});
  shown.SetLocalScale({1, 1, 1});
  group.Placeholder = shown.GetOrAdd<GroupPlaceholder>();
}

void BundleWorldInitializer::AddObject(UpgradableMapObject& object) {
  auto& progress = objectProgress[object.model.id];
  if (!progress) progress = object.NewProgress();
  saving[progress.get()] = progress->OnModelChanged.On([this] {
    if (!initializationIsActive) SaveObjects();
  });
  object.Activate(object.model, progress, services);
}

// Else the bare ground would flash up in between.
static Routine RemoveOnceObjectsShow(Ref<GroupPlaceholder> placeholder) {
  co_await NextFrame();  // they come
  co_await NextFrame();  // and are drawn
  if (placeholder) placeholder->GetWorld().Destroy(placeholder->Owner());
}

void BundleWorldInitializer::OnGroupChanged(MapGroup& group) {
  host.Run([self = Ref(this), changed = Ref(group)] { return self->AddObjectsOf(changed); });
  host.Run([shown = std::exchange(group.Placeholder, nullptr)] { return RemoveOnceObjectsShow(shown); });
  if (!initializationIsActive) SaveGroups();
}

Routine BundleWorldInitializer::AddObjectsOf(Ref<MapGroup> group) {
  const Ref self(this);
  co_await BeforeObjectsCome();
  if (!self || !group || group->IsFaded() || group->model.placeholderPath.empty()) co_return;
  for (UpgradableMapObject* object : StillThere(mapObjectsOnScene))
    if (IsObjectOf(*object, *group)) log::Guarded([&] { AddObject(*object); });
  group->ProgressModel->ObjectsLoaded = true;
}

MapGroup* BundleWorldInitializer::GroupUnder(const UpgradableMapObject& object) const {
  return services.MapNavigation->GetGroupByPosition(Flat(object.model.cellPosition), object.model.floorLevel);
}

bool BundleWorldInitializer::IsObjectOf(const UpgradableMapObject& object, const MapGroup& opened) const {
  return GroupUnder(object) == &opened;
}

// --- in an editor

void EditorPlayWorldInitializer::ShowPlaceholder(MapGroup& group) {
  group.Placeholder = group.Owner().InChildren<GroupPlaceholder>();
  for (auto* object : group.Owner().All<UpgradableMapObject>()) {
    if (!object->ProgressModel) object->ProgressModel = object->NewProgress();
    object->SetHidden(HiddenState::HideObject);
  }
}

void EditorPlayWorldInitializer::AddObject(UpgradableMapObject& object) {
  BundleWorldInitializer::AddObject(object);
  object.SetHidden(HiddenState::ShowObject);
}

bool EditorPlayWorldInitializer::IsObjectOf(const UpgradableMapObject& object, const MapGroup& opened) const {
  return object.Owner().InParents<MapGroup>() == &opened || BundleWorldInitializer::IsObjectOf(object, opened);
}

void EditorWorldInitializer::Initialize() {
  DefaultActivate<FloorController>();
  DefaultActivate<NpcView>();
  DefaultActivate<MapGroup>();
  DefaultActivate<UpgradableMapObject>();
}

}  // namespace lumora
