/*
 * Picks a pastime for a person and hands it to the graph. A flow into "In" runs Choose, which
 * draws a line, looks at what the person is doing and then tries gestures, things and places by
 * chance. The Find methods fill position, object or animations before the matching output is
 * called, so that later nodes can read them from the output ports. These members outlast the call:
 * a port whose branch was not taken still shows an older value.
 */
#include "story/missions/behaviours/pastime_node.h"

#include <algorithm>

#include "engine/services/container.h"
#include "framework/contracts/services.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/map_group.h"
#include "story/map/world_service.h"

namespace lumora {
namespace {

// Measured between cell centres: a neighbour at 1.0 or 1.41 is too near for a stroll, the second
// cell at 2.0 will do.
constexpr float ShortestStroll = 1.5f, LongestStroll = 5, Elbowroom = 1.2f;  // cells
constexpr float LongestWay = 5;                                              // on the physics layer
constexpr double StaysSeated = 0.6, Gestures = 0.25, UsesThings = 0.4;       // chances

bool IsPassage(const NpcPathElement& element) {
  const MapObject* object = element.targetObject.Get();
  return object && (object->model.type == ObjectType::Door || object->model.type == ObjectType::Stairs);
}

// False for an empty path, so callers may use path.back() once this has held.
bool IsEasyWay(const NpcView& npc, const NpcPath& path) {
  return !path.empty() && std::ranges::none_of(path, IsPassage) && npc.Body().GetPathDistance(path) < LongestWay;
}

}  // namespace

void ChoosePastimeNode::Inject(Injector& needs) { needs(random); }

void ChoosePastimeNode::RegisterPorts(Ports& ports) {
  ports.In("In", [this] { Choose().Call(); });
  ports.In("npc", name);
  ports.In("gestures", gestures);
  ports.In("seconds", seconds);
  ports.In("lines", lines);
  ports.Out("Stroll", stroll);
  ports.Out("Use", use);
  ports.Out("Gesture", gesture);
  ports.Out("Rest", rest);
  ports.Out("position", [this] { return position; });
  ports.Out("map_object", [this] { return object; });
  ports.Out("npc_animations", [this] { return animations; });
  ports.Out("line", [this] { return line; });
}

// The cast cuts 2.7 down to 2; min catches a draw equal to count, so 3.0 of 3 gives 2 as well.
// count must not be 0, as count - 1 would wrap around.
size_t ChoosePastimeNode::AnyOf(size_t count) const {
  return std::min(static_cast<size_t>(random->Next(0, static_cast<double>(count))), count - 1);
}

const FlowOutput& ChoosePastimeNode::Choose() {
  std::vector<std::string> fresh = lines();
  // Takes the last line out of the draw. If nothing else is left, line keeps its value. This
  // happens even when the person then rests.
  std::erase(fresh, line);
  if (!fresh.empty()) line = fresh[AnyOf(fresh.size())];

  const NpcView* npc = storyService->GetAppServices().World->GetNpcByName(name());
  if (!npc || npc->IsMoving() || npc->IsRotating() || npc->State() == NpcState::DefaultInteraction) return rest;
  const bool isSeated = npc->State() == NpcState::SitInteraction;
  if (staysPut) {
    // Set before the gesture is looked for, so it is current on both outputs. From cell (12, 9) it
    // gives (7, 4).
    position = npc->GetCurrentCellPositonInterpolated().XY() - Vec2(5, 5);
    return !isSeated && FindGesture() ? gesture : rest;
  }
  const auto happens = [this](double chance) { return random->Next(0, 1) < chance; };
  // Someone seated never gestures or uses things here: they rest in 0.6 of cases and otherwise
  // look for a place.
  if (isSeated) return !happens(StaysSeated) && FindPlace(*npc) ? stroll : rest;
  // The draws follow one another: 0.25 gesture, 0.4 of the other 0.75 makes 0.3 for things, and
  // 0.45 remains for a stroll. A search that finds nothing falls through to the next.
  if (happens(Gestures) && FindGesture()) return gesture;
  if (happens(UsesThings) && FindObject(*npc)) return use;
  return FindPlace(*npc) ? stroll : rest;
}

// Goes by where the others are heading. With 1.2 cells of room a neighbouring cell is taken, a
// diagonal one is not.
bool ChoosePastimeNode::IsTaken(const NpcView& npc, Vec2 cell) const {
  return std::ranges::any_of(storyService->GetAppServices().World->players, [&](const auto& entry) {
    const auto& [id, other] = entry;
    return other && other != &npc && (other->GoalCell() - cell).Length() < Elbowroom;
  });
}

bool ChoosePastimeNode::FindPlace(const NpcView& npc) {
  const MapNavigationService& map = *storyService->GetAppServices().MapNavigation;
  const MapGroup* room = npc.Room();
  if (!room) return false;
  // A copy, because the filter below erases from it.
  std::vector<Vec3Int> cells = room->model.groupTiles;
  const auto middleOf = [](Vec3Int cell) { return Vec2(cell.x + 0.5f, cell.y + 0.5f); };
  std::erase_if(cells, [&, here = npc.GoalCell()](Vec3Int cell) {
    const float distance = (middleOf(cell) - here).Length();
    return distance < ShortestStroll || distance > LongestStroll ||
           !map.IsFloorPositionValid(npc.model.floorLevel, cell) || IsTaken(npc, middleOf(cell));
  });
  // Ways are searched just for the cells drawn, four at most. A cell that failed stays in the
  // draw. After four failures position holds the last one tried.
  for (int tries = 4; tries > 0 && !cells.empty(); --tries) {
    position = middleOf(cells[AnyOf(cells.size())]);
    const Vec3 goal = map.CellToWorldInterpolated(position);
    const NpcPath path = npc.Body().GetHypotheticalPath(goal);
    // The path may end short of the goal, so its last point is compared as well.
    if (IsEasyWay(npc, path) && (path.back().targetPoint - goal).Length() < 0.01f) return true;
  }
  return false;
}

bool ChoosePastimeNode::FindObject(const NpcView& npc) {
  const IServices& services = storyService->GetAppServices();
  const MapNavigationService& map = *services.MapNavigation;
  const FloorLevel floor = npc.model.floorLevel;
  std::vector<MapObject*> things = services.World->GetMapObjectsByType(ObjectType::Chair);
  std::ranges::copy(services.World->GetMapObjectsByType(ObjectType::Default), std::back_inserter(things));
  std::erase_if(things, [&](const MapObject* thing) {
    const MapObjectModel& model = thing->model;
    if (!model.availableForInteraction || model.floorLevel != floor || model.id == object.MapObjectId) return true;
    return model.GetInteractionPoint() == InteractionPointType::Default || thing->IsHidden() ||
           map.GetGroupByPosition(model.cellPosition, floor) != npc.Room() ||
           IsTaken(npc, map.WorldToCellInterpolated(thing->GetInteractionWorldPosition(floor)).XY());
  });
  // Has to come after the filter, which leaves out the thing used last by this id. It stays empty
  // if the search fails below.
  object = {};  // the next time it may be the same again
  if (things.empty()) return false;
  MapObject& thing = *things[AnyOf(things.size())];
  const NpcPath path = npc.Body().GetHypotheticalPathToObject(thing, floor);
  // The path must end at the thing itself, not merely near it.
  if (!IsEasyWay(npc, path) || path.back().targetObject != &thing) return false;
  object = {thing.model.id, services.GetCurrentSceneName()};
  return true;
}

bool ChoosePastimeNode::FindGesture() {
  const std::vector<int> numbers = gestures();
  if (numbers.empty()) return false;
  animations = {{name(), {{.Animation = numbers[AnyOf(numbers.size())], .Duration = seconds()}}}};
  return true;
}

}  // namespace lumora
