#include "tools/story/maps/map_plan.h"

#include <algorithm>
#include <cmath>

#include "base/json_source.h"
#include "base/text.h"

namespace lumora::tale {
namespace {

using Kind = PlannedObject::Kind;
using Facing = art::Thing::Facing;

template <class E>
E ChoiceAt(const Json& object, const char* key, const std::vector<std::string>& names) {
  const auto found = std::ranges::find(names, TextAt(object, key, names[0]));
  if (found == names.end()) object.At(key).Fail("expected one of " + Join(names, ", "));
  return static_cast<E>(found - names.begin());
}

void RequireCount(const Json& place, float count) {
  if (count < 1 || count > 200) place.Fail("expected from 1 to 200");
}

}  // namespace

Vec2 ReadCell(const Json& cell) { return art::ReadVec2(cell); }
WholeCell CellUnder(Vec2 place) { return {int(std::floor(place.x)), int(std::floor(place.y))}; }

Vec3 ReadRow(const Json& row) {
  const Vec3 read = art::ReadVec3(row);
  RequireCount(row, read.x);
  return read;
}

Area Area::Read(std::span<const Json> numbers) {
  const Area area{numbers[0].Int(), numbers[1].Int(), numbers[2].Int(), numbers[3].Int()};
  RequireCount(numbers[2], area.width), RequireCount(numbers[3], area.depth);
  return area;
}

bool Area::Holds(WholeCell cell) const {
  return cell[0] >= x && cell[0] < x + width && cell[1] >= y && cell[1] < y + depth;
}

std::vector<WholeCell> Area::Cells() const {
  std::vector<WholeCell> cells;
  for (int i = 0; i < width; ++i)
    for (int j = 0; j < depth; ++j) cells.push_back({x + i, y + j});
  return cells;
}

Area Area::Within(const Area& other) const {
  const int left = std::max(x, other.x), low = std::max(y, other.y);
  return {left, low, std::max(0, std::min(x + width, other.x + other.width) - left),
          std::max(0, std::min(y + depth, other.y + other.depth) - low)};
}

Figure Figure::Named(const Json& name, std::span<const art::Thing> things) {
  const std::vector<std::string> parts = Split(name.Text(), '/');
  const auto thing = std::ranges::find(things, parts[0], &art::Thing::name);
  if (thing == things.end()) name.Fail("there is no thing " + Quoted(parts[0]));
  Figure figure{&*thing};
  if (parts.size() == 1)
    for (const auto& look : thing->looks) figure.looks.push_back(&look);
  for (const std::string& wanted : std::span(parts).subspan(1)) {
    const auto look = std::ranges::find(thing->looks, wanted, &art::Thing::Look::name);
    if (look == thing->looks.end()) name.Fail(Quoted(parts[0]) + " has no look " + Quoted(wanted));
    figure.looks.push_back(&*look);
  }
  return figure;
}

const art::Thing::Look& Figure::Like(const std::string& look) const {
  const auto found = std::ranges::find(looks, look, &art::Thing::Look::name);
  return found == looks.end() ? *looks[0] : **found;
}

std::string Figure::Sprite(const std::string& look, Facing facing) const {
  return thing->folder + Like(look).sprite + art::Thing::EndingOf(facing);
}

std::string Figure::Tile(const std::string& look, WholeCell cell) const {
  const auto within = [](int place, int count) { return std::to_string((place % count + count) % count); };
  return thing->folder + Like(look).sprite + '/' + within(cell[0], thing->width) + '_' + within(cell[1], thing->depth);
}

bool PlannedObject::IsUsed() const {
  return FlagAt(*source, "use", kind == Kind::Chair || kind == Kind::Door || kind == Kind::Stairs);
}

bool PlannedObject::Pops() const {
  return (kind == Kind::Plain || kind == Kind::Chair || kind == Kind::Carpet) && inside.thing &&
         !source->Find("rigs") && (looks.size() > 1 || source->Find("use"));
}

MapPlan::MapPlan(const Json& source, std::span<const art::Thing> things) : source(source), things(things) {
  AllowOnly(source,
            {"scene", "background", "camera", "entrance", "ground", "rooms", "objects", "rigs", "scenery", "extras"});
  for (const auto& [id, room] : source.At("rooms").Members()) {
    AllowOnly(room, {"area", "floor", "outdoors", "locked"});
    art::ReadNumbers(room.At("area"), 4);
    const Area area = Area::Read(room.At("area").Items());
    for (const PlannedRoom& other : rooms)
      if (!area.Within(other.area).Cells().empty()) room.Fail("it overlaps " + Quoted(other.id));
    rooms.push_back({id, TextAt(room, "floor", "Main"), area, FlagAt(room, "outdoors"), FlagAt(room, "locked")});
  }
  for (const Json& patch : source.At("ground").Items()) {
    const std::vector<Json>& words = patch.Items();
    if (words.size() != 5 && words.size() != 6)
      patch.Fail("expected [\"lawn\", x, y, width, depth], and perhaps a floor");
    ground.push_back({Figure::Named(words[0], things), Area::Read(std::span(words).subspan(1)),
                      words.size() == 6 ? words[5].Text() : "Main"});
    if (ground.back().figure.thing->kind != art::Thing::Kind::Floor) words[0].Fail("this is no floor");
    if (words.size() == 6 && !std::ranges::count(rooms, words[5].Text(), &PlannedRoom::floor))
      words[5].Fail("no room lies on this floor");
  }

  for (const auto& [id, written] : source.At("objects").Members()) {
    const WholeCell first = CellUnder(ReadCell(written.At("at")));
    const Vec3 row = written.Find("repeat") ? ReadRow(written.At("repeat")) : Vec3(1, 0);
    for (int i = 0; i < row.x; ++i)
      AddObject(i ? id + '_' + std::to_string(i + 1) : id, written,
                {first[0] + int(row.y) * i, first[1] + int(row.z) * i});
  }
  std::map<std::string, size_t> looksOfTag;
  for (const PlannedObject& object : objects) {
    if (const Json* tag = object.source->Find("tag");
        tag && looksOfTag.emplace(tag->Text(), object.looks.size()).first->second != object.looks.size())
      tag->Fail("the objects of one tag must have as many looks each");
  }
}

void MapPlan::AddObject(const std::string& id, const Json& written, WholeCell cell) {
  AllowOnly(written, {"thing",  "outside", "leaf", "hinge",  "picture", "models", "rigs",
                      "at",     "size",    "view", "repeat", "kind",    "tag",    "hidden",
                      "blocks", "use",     "way",  "above",  "sort",    "with",   "animations"});
  PlannedObject object{id, &written, RoomAt(cell)};
  if (!object.room) written.Fail(Quoted(id) + " stands outside every room");
  object.kind = ChoiceAt<Kind>(
      written, "kind", {"plain", "chair", "carpet", "wall", "door", "window", "stairs", "blocker", "floor", "model"});
  object.facing = ChoiceAt<Facing>(written, "view", {"front", "turned", "back"});
  const auto figureAt = [&](const char* key) {
    const Json* const name = written.Find(key);
    const Figure figure = name ? Figure::Named(*name, things) : Figure();
    if (name && !std::ranges::count(figure.thing->facings, object.facing)) name->Fail("this thing lacks that view");
    if (name && (figure.thing->kind == art::Thing::Kind::Floor) != (object.kind == Kind::Floor))
      name->Fail("floors, and only they, are of the kind \"floor\"");
    return figure;
  };
  object.inside = figureAt("thing"), object.outside = figureAt("outside"), object.leaf = figureAt("leaf");
  if (const Json* name = written.Find("picture")) object.picture = Figure::Named(*name, things);
  const bool isBuilding = object.kind == Kind::Wall || object.kind == Kind::Door || object.kind == Kind::Window;
  if (!object.outside.thing && (object.room->isOutdoors || isBuilding)) object.outside = object.inside;

  for (const Figure* figure : {&object.inside, &object.outside, &object.leaf}) {
    if (figure->looks.size() <= object.looks.size()) continue;
    object.looks.clear();
    for (const auto* look : figure->looks) object.looks.push_back(look->name);
  }
  for (const auto& [look, model] : MembersAt(written, "models")) object.looks.push_back(look);
  if (object.looks.empty()) object.looks = {""};
  if (object.looks.size() > 4) written.Fail("a choice has room for three looks");
  const bool needsThing = object.kind == Kind::Floor || (object.kind == Kind::Model && !written.Find("models"));
  if (needsThing && !object.inside.thing) written.Fail("expected its \"thing\"");
  if (object.kind == Kind::Stairs && written.At("way").Items().size() < 2) written.Fail("its \"way\" needs two cells");

  const art::Thing* const thing = object.inside.thing ? object.inside.thing : object.outside.thing;
  object.area = {cell[0], cell[1], thing ? thing->width : 1, thing ? thing->depth : 1};
  if (object.facing == Facing::Turned) std::swap(object.area.width, object.area.depth);
  if (const Json* size = written.Find("size")) {
    const Vec2 cells = ReadCell(*size);
    RequireCount(*size, cells.x), RequireCount(*size, cells.y);
    object.area.width = cells.x, object.area.depth = cells.y;
  }
  const bool liesOrHangs =
      object.kind == Kind::Carpet || object.kind == Kind::Floor || object.kind == Kind::Window ||
      (object.kind == Kind::Plain && thing && (!object.inside.thing || thing->kind == art::Thing::Kind::Hung));
  object.blocks = FlagAt(written, "blocks", !liesOrHangs);
  objects.push_back(std::move(object));
}

const PlannedRoom* MapPlan::RoomAt(WholeCell cell) const {
  const auto found = std::ranges::find_if(rooms, [&](const PlannedRoom& room) { return room.area.Holds(cell); });
  return found == rooms.end() ? nullptr : &*found;
}

// From the entrance, with all rooms open and all blockers gone.
std::set<WholeCell> MapPlan::Reached() const {
  std::set<WholeCell> reached;
  std::map<WholeCell, const PlannedObject*> blocked;
  std::multimap<WholeCell, WholeCell> stairs;
  for (const PlannedObject& object : objects) {
    if (object.blocks && object.kind != Kind::Door && object.kind != Kind::Blocker)
      for (const WholeCell cell : object.area.Cells()) {
        const PlannedObject& first = *blocked.emplace(cell, &object).first->second;
        const bool isCorner = first.kind == Kind::Wall && object.kind == Kind::Wall;
        if (&first != &object && !isCorner && !FlagAt(*first.source, "hidden") && !FlagAt(*object.source, "hidden"))
          object.source->Fail("it shares a cell with " + Quoted(first.id));
      }
    if (object.kind != Kind::Stairs) continue;
    const std::vector<Json>& way = object.source->At("way").Items();
    const WholeCell foot = CellUnder(ReadCell(way.front())), top = CellUnder(ReadCell(way.back()));
    if (!RoomAt(foot) || RoomAt(foot)->floor != object.room->floor || !RoomAt(top) ||
        RoomAt(top)->floor == object.room->floor)
      way.front().Fail("the way leads from a room of this floor into one of another");
    stairs.insert({{foot, top}, {top, foot}});
  }

  std::vector<WholeCell> open{CellUnder(ReadCell(source.At("entrance")))};
  while (!open.empty()) {
    const WholeCell cell = open.back();
    open.pop_back();
    const PlannedRoom* const room = RoomAt(cell);
    if (!room || blocked.contains(cell) || !reached.insert(cell).second) continue;
    const auto [x, y] = cell;
    for (const WholeCell next : {WholeCell{x + 1, y}, {x - 1, y}, {x, y + 1}, {x, y - 1}})
      if (RoomAt(next) && RoomAt(next)->floor == room->floor) open.push_back(next);
    for (auto [step, end] = stairs.equal_range(cell); step != end; ++step) open.push_back(step->second);
  }
  if (reached.empty()) source.At("entrance").Fail("expected a free cell of a room");
  return reached;
}

MapFacts MapPlan::Facts() const {
  MapFacts facts{source.At("scene").Text()};
  for (const PlannedRoom& room : rooms) {
    facts.rooms.insert(room.id);
    if (room.isLocked) facts.lockedRooms.insert(room.id);
  }
  for (const PlannedObject& object : objects) {
    const Area& area = object.area;
    MapFacts::Object& known =
        facts.objects[object.id] = {.room = object.room->id,
                                    .tag = TextAt(*object.source, "tag", ""),
                                    .middle = {area.x + area.width / 2.f, area.y + area.depth / 2.f},
                                    .looks = int(object.looks.size()),
                                    .offered = int(object.looks.size()) - 1,
                                    .isUsed = object.IsUsed(),
                                    .isChair = object.kind == Kind::Chair,
                                    .isBlocker = object.kind == Kind::Blocker};
    const size_t count = object.Pops() ? 2 : ItemsAt(*object.source, "animations").size();
    for (size_t number = 1; number <= count; ++number) known.animations.insert(number);
  }
  facts.floorAt = [rooms = rooms](Cell place) -> std::optional<std::string> {
    for (const PlannedRoom& room : rooms)
      if (room.area.Holds(CellUnder({place[0], place[1]}))) return room.floor;
    return std::nullopt;
  };
  facts.canBeReached = [reached = Reached()](Cell place) { return reached.contains(CellUnder({place[0], place[1]})); };
  return facts;
}

}  // namespace lumora::tale
