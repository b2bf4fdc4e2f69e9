#pragma once
#include <map>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "base/json.h"
#include "tools/art/thing.h"
#include "tools/story/map_facts.h"

// A map's source, read and checked. content/story/README.md tells the words. Mistakes are thrown as JsonError.
namespace lumora::tale {

using WholeCell = std::array<int, 2>;

struct Area {
  int x = 0, y = 0, width = 1, depth = 1;

  static Area Read(std::span<const Json> numbers);  // four
  bool Holds(WholeCell cell) const;
  std::vector<WholeCell> Cells() const;
  Area Within(const Area& other) const;  // may be empty
};

// A thing with some of its looks: "sofa" has all, "sofa/soft" that one.
struct Figure {
  const art::Thing* thing = nullptr;
  std::vector<const art::Thing::Look*> looks;

  static Figure Named(const Json& name, std::span<const art::Thing> things);
  const art::Thing::Look& Like(const std::string& look) const;  // of this name, or else the first
  std::string Sprite(const std::string& look, art::Thing::Facing facing) const;
  std::string Tile(const std::string& look, WholeCell cell) const;  // of a floor
};

struct PlannedRoom {
  std::string id, floor;
  Area area;
  bool isOutdoors = false, isLocked = false;
};

struct PlannedGround {
  Figure figure;
  Area area;
  std::string floor;
};

struct PlannedObject {
  enum class Kind { Plain, Chair, Carpet, Wall, Door, Window, Stairs, Blocker, Floor, Model };

  std::string id;
  const Json* source = nullptr;
  const PlannedRoom* room = nullptr;
  Kind kind = Kind::Plain;
  Area area;  // as it stands
  art::Thing::Facing facing{};
  Figure inside, outside, leaf;    // each may be none
  Figure picture;                  // what a choice shows of a floor; none: one tile
  std::vector<std::string> looks;  // the first, and those that an upgrade offers
  bool blocks = true;

  bool IsUsed() const;  // by people; and by the player, who can change its look again
  bool Pops() const;    // it gets a rig, with which a new look grows out of the ground
};

struct MapPlan {
  MapPlan(const Json& source, std::span<const art::Thing> things);
  MapPlan(const MapPlan&) = delete;

  const Json& source;
  const std::span<const art::Thing> things;
  std::vector<PlannedRoom> rooms;
  std::vector<PlannedGround> ground;
  std::vector<PlannedObject> objects;

  const PlannedRoom* RoomAt(WholeCell cell) const;
  MapFacts Facts() const;

 private:
  void AddObject(const std::string& id, const Json& written, WholeCell cell);
  std::set<WholeCell> Reached() const;
};

Vec2 ReadCell(const Json& cell);
Vec3 ReadRow(const Json& row);  // [count, x, y]
WholeCell CellUnder(Vec2 place);

}  // namespace lumora::tale
