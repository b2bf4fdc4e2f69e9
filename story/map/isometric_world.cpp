/*
 * Starts a map in one of three ways, which differ in the initializer and in whether locked rooms
 * are first entered into the player's profile. StartWorld() is the common path and keeps the
 * initializer, to which the save lock calls are passed on. Both CheckContent() methods test the
 * map's data and report what is wrong to the ContentCheck.
 */
#include "story/map/isometric_world.h"

#include <set>
#include <utility>

#include "engine/assets/content_check.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "story/groundwork/services.h"
#include "story/map/layers/floor.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/rooms/group_profile.h"
#include "story/map/rooms/map_group.h"
#include "story/map/world_initializer.h"
#include "story/map/world_service.h"

namespace lumora {

void IsometricWorld::StartWorldWithProgress(IServices& services) {
  LockRooms(services);
  StartWorld(services, std::make_shared<BundleWorldInitializer>(services, *this));
}

void IsometricWorld::StartEditorPlayWorld(IServices& services) {
  LockRooms(services);
  StartWorld(services, std::make_shared<EditorPlayWorldInitializer>(services, *this));
}

void IsometricWorld::StartEditorWorld(IServices& services) {
  StartWorld(services, std::make_shared<EditorWorldInitializer>(services, *this));
}

void IsometricWorld::LockRooms(IServices& services) const {
  for (const LockedRooms* locked : Owner().All<LockedRooms>()) locked->EnterInto(*services.PlayerProfile());
}

void IsometricWorld::StartWorld(IServices& services, std::shared_ptr<WorldInitializer> chosen) {
  // Stored before it runs, so that GetWorldInitializer() and the save lock calls already reach it
  // during Initialize(). The injection is completed last, after Initialize() has returned.
  initializer = std::move(chosen);
  services.World->SetWorld(GetWorld().ActiveScene().name);
  initializer->Initialize();
  services.CompleteInjection();
}

void IsometricWorld::SetSaveLocked(bool locked) {
  if (initializer) initializer->SetSaveLocked(locked);
}

void IsometricWorld::ClearRequestedSaves() {
  if (initializer) initializer->ClearRequestedSaves();
}

// The axis belongs to the whole Drawing, so the former one is kept to be put back. Worlds enabled
// together would have to be disabled in reverse order.
void IsometricWorld::Enabled() { otherSortAxis = std::exchange(GetWorld().Use<Drawing>().sortAxis, {0, 1, 1}); }
void IsometricWorld::Disabled() { GetWorld().Use<Drawing>().sortAxis = otherSortAxis; }

// The order matters: floors create the sets, rooms fill them with their cells, and objects are
// looked up in them at the end.
void IsometricWorld::CheckContent(ContentCheck& check) const {
  std::map<FloorLevel, std::set<Vec3Int>> roomCells;
  for (const auto* floor : Owner().All<FloorController>(Include::Inactive))
    if (!roomCells.try_emplace(floor->model.floorLevel).second)
      check.Refuse(*floor, "there are two floors " + NameOfKind(floor->model.floorLevel));
  if (roomCells.empty()) check.Refuse(*this, "a map needs a floor");

  std::set<std::string> rooms, objects;
  for (const auto* room : Owner().All<MapGroup>(Include::Inactive)) {
    const GroupModel& model = room->model;
    if (!rooms.insert(model.id).second) check.Refuse(*room, "two rooms have the id \"" + model.id + '"');
    if (const auto floor = roomCells.find(model.floorLevel); floor == roomCells.end())
      check.Refuse(*room, "the room \"" + model.id + "\" is on a floor that the map lacks");
    else
      for (const Vec3Int cell : CellsSpanned(model.CellPosition(), room->GetSizes())) floor->second.insert(cell);
  }
  for (const auto* object : Owner().All<UpgradableMapObject>(Include::Inactive)) {
    const MapObjectModel& model = object->model;
    if (!objects.insert(model.id).second) check.Refuse(*object, "two objects have the id \"" + model.id + '"');
    // Only the object's own cell is tested, not its footprint. A floor that the map lacks gets an
    // empty set here, so its objects are refused too.
    if (!roomCells[model.floorLevel].contains(Flat(model.cellPosition)))
      check.Refuse(*object, "the object \"" + model.id + "\" stands outside every room");
  }
}

void LockedRooms::EnterInto(IPlayerProfileManager& profile) const {
  std::vector<GroupEntity>& entries = profile.GetOrEmpty<GroupProgressPlayerProfile>()->groupEntities;
  // An entry that exists is left alone, so a room opened by the story is not locked again by a
  // later start. A room listed twice is entered once.
  for (const std::string& room : rooms)
    if (!std::ranges::count(entries, room, &GroupEntity::GroupId)) entries.push_back({room, true});
}

void LockedRooms::CheckContent(ContentCheck& check) const {
  const std::vector<MapGroup*> known = Owner().All<MapGroup>(Include::Inactive);
  // A misspelt id would otherwise end up as a profile entry that belongs to no room.
  for (const std::string& room : rooms)
    if (std::ranges::none_of(known, [&](const MapGroup* group) { return group->model.id == room; }))
      check.Refuse(*this, "there is no room \"" + room + "\" to lock");
}

}  // namespace lumora
