#pragma once
#include <functional>
#include <string>

#include "tools/story/maps/map_plan.h"

// The documents that a map's objects become.
namespace lumora::tale {

// Keeps a document as a resource of the map, and answers with its name.
using KeepResource = std::function<std::string(const std::string& name, const Json& document)>;

Json ObjectDocument(const PlannedObject& object, const MapPlan& plan, const KeepResource& keep);
// Its first look in the dusk of a locked room, placed from the room's corner; null when nothing of it shows.
Json LockedDocument(const PlannedObject& object);
// The template of one look of a model: its thing as a mesh, and its leaf, which turns in the wind unless it is worn.
Json ModelDocument(const PlannedObject& object, const std::string& look, const KeepResource& keep);
// A picture that is no object, and sorts by its middle.
Json SceneryDocument(const Figure& figure, Vec2 cell, art::Thing::Facing facing, bool belowGround);

Json Numbers(std::initializer_list<float> numbers);
Json PositionOf(Vec2 cell);

}  // namespace lumora::tale
