/*
 * Turns one map's source into a scene document and the resources that the scene names. ExpandMap
 * builds the plan and takes its facts first, because the scene's name is part of each resource
 * name; then it claims the ids and lets SceneWriter write the tree. Writing has side effects:
 * locked rooms and objects hand documents to `keep`, which adds them to `made` and returns the
 * name that goes into the scene. The writer holds references, so the plan, its source and the
 * callback must outlive it.
 */
#include "tools/story/maps/map_source.h"

#include <algorithm>

#include "base/json_file.h"
#include "base/json_source.h"
#include "tools/story/maps/object_documents.h"

namespace lumora::tale {
namespace {

// Rows of letters, one for each of the floor's tiles.
Json PatchOf(const Figure& figure, const Area& area, WholeCell from = {0, 0}) {
  constexpr std::string_view letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789+-";
  Json legend = Json::Object(), rows = Json::List();
  std::map<std::string, char> known;
  for (int y = area.y; y < area.y + area.depth; ++y) {
    std::string row;
    for (int x = area.x; x < area.x + area.width; ++x) {
      // A tile seen before keeps its letter, and a new one takes the next, counted before it is
      // inserted: the tiles p, q, p make the row "aba". The tile is asked for by the map's own
      // cell, whatever `from` is, so a cut-out part shows the same tiles as the whole floor.
      const auto [tile, isNew] = known.emplace(figure.Tile("", {x, y}), letters[known.size() % letters.size()]);
      if (isNew) legend[std::string(1, tile->second)] = tile->first;
      row += tile->second;
    }
    rows.Add(row);
  }
  // The patch's corner is counted from `from`: an area at [5, 0] seen from [5, 0] starts at [0,
  // 0].
  return Json::Object({{"cell", Json::List({area.x - from[0], area.y - from[1]})}, {"legend", legend}, {"rows", rows}});
}

class SceneWriter {
 public:
  SceneWriter(const MapPlan& plan, const KeepResource& keep) : plan(plan), source(plan.source), keep(keep) {}

  Json Write() const {
    Json things = Json::List(), locked = Json::List();
    // "Main" is there even if no room lies on it, since the camera's tilemap is
    // "Map/World/Main/Ground". The set makes one floor of the many rooms that share a level.
    std::set<std::string> floors{"Main"};
    for (const PlannedRoom& room : plan.rooms) floors.insert(room.floor);
    for (const std::string& floor : floors) things.Add(Floor(floor));
    for (const PlannedRoom& room : plan.rooms) {
      things.Add(Room(room));
      if (room.isLocked) locked.Add(room.id);
    }
    for (const PlannedObject& object : plan.objects) things.Add(ObjectDocument(object, plan, keep));

    Json map = Json::Parse(R"({"name": "Map", "components": [{"class": "EntryPoint"}], "children": [
        {"name": "World", "components": [{"class": "IsometricWorld"}, {"class": "LockedRooms"}]}]})");
    Json& world = map["children"].Items()[0];
    // `world` points into `map`, so it must be filled before `map` is moved into the roots. Index
    // 1 is LockedRooms, by the order in the text above.
    world["components"].Items()[1]["rooms"] = locked;
    world["children"] = std::move(things);
    Json roots = Json::List({Camera(), std::move(map), Scenery()});
    for (const Json& extra : ItemsAt(source, "extras")) roots.Add(Json::Object({{"template", extra}}));
    return Json::Object({{"children", std::move(roots)}});
  }

 private:
  Json Camera() const {
    const Json& view = source.At("camera");
    AllowOnly(view, {"at", "zoom", "bounds", "sky"});
    const Vec2 zoom = art::ReadVec2(view.At("zoom"));
    // Called for its check alone: Area::Read takes four numbers.
    art::ReadNumbers(view.At("bounds"), 4);
    const Area area = Area::Read(view.At("bounds").Items());
    // The bounds are a corner and a size. [-20, -20, 40, 40] gives hard bounds from [-20, -20] to
    // [20, 20], and soft ones, with a margin of 2, from [-18, -18] to [18, 18].
    const auto corner = [&](int margin, bool far) {
      return far ? Json::List({area.x + area.width - margin, area.y + area.depth - margin})
                 : Json::List({area.x + margin, area.y + margin});
    };
    Json camera = Json::Object({{"template", "Map/Camera"}, {"name", "Main Camera"}});
    // The camera starts halfway between its zoom limits: [3, 6] gives 4.5. The bounce values below
    // lie a little beyond them, here 2.55 and 6.6.
    camera["set"][":Camera"] =
        Json::Object({{"background", source.At("background")}, {"orthographicSize", (zoom.x + zoom.y) / 2}});
    camera["set"][":CameraController"] = Json::Object({{"Tilemap", "Map/World/Main/Ground"},
                                                       {"defaultCameraPosition", view.At("at")},
                                                       {"hardBoundsMin", corner(0, false)},
                                                       {"hardBoundsMax", corner(0, true)},
                                                       {"softBoundsMin", corner(2, false)},
                                                       {"softBoundsMax", corner(2, true)},
                                                       {"hasSky", FlagAt(view, "sky")},
                                                       {"minBounceBackZoomValue", zoom.x * 0.85},
                                                       {"minZoomValue", double(zoom.x)},
                                                       {"maxZoomValue", double(zoom.y)},
                                                       {"maxBounceBackZoomValue", zoom.y * 1.1}});
    camera.PlaceAt(view);
    return camera;
  }

  Json Floor(const std::string& level) const {
    Json patches = Json::List();
    for (const PlannedGround& patch : plan.ground)
      if (patch.floor == level) patches.Add(PatchOf(patch.figure, patch.area));
    Json floor = Json::Object({{"template", "Map/Floor"}, {"name", level}});
    floor["set"][":FloorController"]["localModel"]["floorLevel"] = level;
    floor["set"]["Ground:TileMap"]["patches"] = std::move(patches);
    // A floor has no entry of its own in the source, so it takes the place of the first room on
    // it. "Main" without a room takes none.
    if (const auto room = std::ranges::find(plan.rooms, level, &PlannedRoom::floor); room != plan.rooms.end())
      floor.PlaceAt(source.At("rooms").At(room->id));
    return floor;
  }

  Json Room(const PlannedRoom& room) const {
    Json model = Json::Object({{"id", room.id},
                               {"floorLevel", room.floor},
                               {"positionX", room.area.x},
                               {"positionY", room.area.y},
                               {"groupParts", Json::List({Json::List({room.area.width, room.area.depth})})},
                               {"bIsOutside", room.isOutdoors}});
    // Just a locked room gets a placeholder, kept under the room's id, as "maps/Cottage/closet".
    if (room.isLocked) model["placeholderPath"] = keep(room.id, Placeholder(room));
    Json document =
        Json::Object({{"name", room.id},
                      {"components", Json::List({Json::Object({{"class", "MapGroup"}, {"localModel", model}})})}});
    document.PlaceAt(source.At("rooms").At(room.id));
    return document;
  }

  // The room as it will be found, in a dusk.
  Json Placeholder(const PlannedRoom& room) const {
    Json patches = Json::List(), children = Json::List();
    // Adds what of a floor lies inside the room, counted from the room's corner. A lawn [0, 0, 9,
    // 9] under a room [5, 0, 2, 2] leaves a patch of two by two at [0, 0]; a floor that misses the
    // room adds nothing.
    const auto cover = [&](const Figure& figure, const Area& area) {
      if (const Area part = area.Within(room.area); part.width && part.depth)
        patches.Add(PatchOf(figure, part, {room.area.x, room.area.y}));
    };
    // Behind the walls of a house with a floor of its own lies what is out of doors.
    const auto isOwnFloor = [&](const PlannedObject& object) {
      return object.room == &room && object.kind == PlannedObject::Kind::Floor;
    };
    // One floor object is enough to leave out all the ground of a house, even where that floor
    // covers a single tile. Outdoor rooms show the ground and then their floor objects.
    if (room.isOutdoors || std::ranges::none_of(plan.objects, isOwnFloor))
      for (const PlannedGround& patch : plan.ground)
        if (patch.floor == room.floor) cover(patch.figure, patch.area);
    for (const PlannedObject& object : plan.objects) {
      // Rooms are compared by address: `room` and `object.room` both point into plan.rooms, so a
      // copy of a room would match nothing.
      if (object.room != &room) continue;
      if (object.kind == PlannedObject::Kind::Floor) cover(object.inside, object.area);
      // Null stands for an object that has nothing to show here, such as a hidden one.
      if (Json shown = LockedDocument(object); !shown.IsNull()) children.Add(std::move(shown));
    }
    Json placeholder =
        Json::Object({{"template", "Map/LockedRoom"}, {"name", room.id}, {"children", std::move(children)}});
    placeholder["set"]["Ground:TileMap"]["patches"] = std::move(patches);
    placeholder["set"]["Ground:TileMapRenderer"]["sortingLayer"] = room.floor + "_MODIFIER_GENERATED";
    return placeholder;
  }

  // ["tree/apple", -2.6, 5], and perhaps "turned", "below" and how it repeats: [4, 2, 0].
  Json Scenery() const {
    Json children = Json::List();
    for (const Json& entry : ItemsAt(source, "scenery")) {
      const std::vector<Json>& words = entry.Items();
      if (words.size() < 3) entry.Fail("expected a thing and its cell");
      const Figure figure = Figure::Named(words[0], plan.things);
      const auto facing =
          std::ranges::count(words, Json("turned")) ? art::Thing::Facing::Turned : art::Thing::Facing::Front;
      const bool belowGround = std::ranges::count(words, Json("below")) > 0;
      // Without a list at the end the row is one piece with no step. ["tree/apple", -2.6, 5, [4,
      // 2, 0]] puts four trees at x -2.6, -0.6, 1.4 and 3.4, all with y 5. The check for three
      // words above keeps the words for the cell in range.
      const Vec3 row = words.back().IsList() ? ReadRow(words.back()) : Vec3(1, 0);
      for (int i = 0; i < row.x; ++i) {
        Json piece = SceneryDocument(figure, Vec2(words[1].Float() + row.y * i, words[2].Float() + row.z * i), facing,
                                     belowGround);
        piece.PlaceAt(entry);
        children.Add(std::move(piece));
      }
    }
    return Json::Object({{"name", "Scenery"}, {"children", std::move(children)}});
  }

  const MapPlan& plan;
  const Json& source;
  const KeepResource& keep;
};

}  // namespace

MapFacts ExpandMap(const std::filesystem::path& file, std::span<const art::Thing> things, MadeFiles& made) {
  return ReadJsonFile(file, [&](const Json& source) {
    // The plan refers to `source`, so all work with it is done inside this callback, and the facts
    // alone are handed out.
    const MapPlan plan(source, things);
    const MapFacts facts = plan.Facts();
    // The name "lamp_pleated" in the scene Cottage is filed as
    // "resources/maps/Cottage/lamp_pleated.json", while the scene gets
    // "maps/Cottage/lamp_pleated", without folder and ending.
    const KeepResource keep = [&](const std::string& name, const Json& document) {
      const std::string resource = "maps/" + facts.scene + '/' + name;
      made.Add("resources/" + resource + ".json", document, file);
      return resource;
    };
    // Rooms and objects claim their ids in the same `made`, each with its place in the source,
    // before any document is added.
    for (const PlannedRoom& room : plan.rooms) made.Claim(room.id, source.At("rooms").At(room.id));
    for (const PlannedObject& object : plan.objects) made.Claim(object.id, *object.source);
    // Write runs before this Add does, so the resources it keeps enter `made` ahead of the scene.
    made.Add("resources/scenes/" + facts.scene + ".json", SceneWriter(plan, keep).Write(), file);
    return facts;
  });
}

}  // namespace lumora::tale
