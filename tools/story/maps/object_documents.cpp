/*
 * Writes the documents of things that stand on a map: objects in the scene, their faded pictures
 * in a locked room, and scenery. For an object, ObjectWriter::Write joins the model, one entry for
 * each look, the view and the collider, and hands rigs and meshes to `keep`, whose names go into
 * the looks. Look and View must agree: where a look is animated, the view needs its
 * AnimationPlayer. Cells become positions through CellToWorld, and Sorted settles the painting
 * order for all three kinds of document.
 */
#include "tools/story/maps/object_documents.h"

#include <cmath>

#include "base/json_source.h"
#include "base/text.h"

namespace lumora::tale {
namespace {

using art::CellToWorld;
using Kind = PlannedObject::Kind;
using Facing = art::Thing::Facing;

constexpr const char* Nothing = "Map/Nothing";  // a picture of nothing: without any, the last look's would stay

Json Child(const std::string& name, Vec2 at, std::vector<Json> components, std::vector<Json> children = {}) {
  Json child = Json::Object({{"name", name}, {"position", Numbers({at.x, at.y, 0})}});
  // Empty lists are left out of the document, not written as [].
  if (!components.empty()) child["components"] = Json::List(std::move(components));
  if (!children.empty()) child["children"] = Json::List(std::move(children));
  return child;
}

Json Of(const char* className, std::vector<Json::Member> fields = {}) {
  fields.insert(fields.begin(), {"class", className});
  return Json::Object(std::move(fields));
}

Json Outline(const std::vector<Vec2>& points, bool mirrored = false) {
  // The outline is a list with one path in it. Mirroring turns the sign of x, as for a turned
  // picture.
  Json outline = Json::List();
  for (const Vec2 point : points) outline.Add(Numbers({mirrored ? -point.x : point.x, point.y}));
  return Json::List({outline});
}

// How far up the screen its place in the painting order lies. Walls stand back, so that what hangs on them and who
// walks along them is in front of their neighbours, too.
float SortHeight(const PlannedObject& object) {
  const float middle = CellToWorld(Vec2(object.area.width, object.area.depth) / 2).y;
  // The figure inside tells the kind of thing; the one outside is asked if there is none inside.
  // With neither, the plain middle is the answer.
  const art::Thing* const thing = object.inside.thing ? object.inside.thing : object.outside.thing;
  // The source's own "sort" is added to the middle and wins over all the rules below. Stairs come
  // next, whatever thing they show.
  if (const Json* own = object.source->Find("sort")) return middle + own->Float();
  if (object.kind == Kind::Stairs) return middle * 2;
  if (thing && thing->kind == art::Thing::Kind::Wall) return middle + 0.2f;
  return thing && thing->kind == art::Thing::Kind::Hung ? middle - 0.06f : middle;
}

// Everything that shows an object keeps together, and sorts as one.
Json Sorted(const std::string& layer, int order, float height, std::vector<Json> parts) {
  // The view goes up by `height` and its parts down by as much, so the pictures stay where they
  // were and only the point they are sorted by moves. A part from a template is passed over, and
  // its maker must lower it.
  for (Json& part : parts)
    if (!part.Find("template")) part["position"] = Numbers({0, -height, 0});
  return Child("View", {0, height}, {Of("SortingGroup", {{"sortingLayer", layer}, {"sortingOrder", order}})},
               std::move(parts));
}

Json SortedAs(const PlannedObject& object, std::vector<Json> parts) {
  // "above" lifts an object to the third floor's layer, whatever floor its room is on. Carpets get
  // -10, so that they are painted under what else is in their layer.
  return Sorted((FlagAt(*object.source, "above") ? "ThirdFloor" : object.room->floor) + "_OBJECT_GENERATED",
                object.kind == Kind::Carpet ? -10 : 0, SortHeight(object), std::move(parts));
}

Json Pictured(const std::string& sprite, std::vector<Json::Member> more = {}) {
  more.push_back({"sprite", sprite});
  return Child("Picture", {}, {Of("SpriteRenderer", std::move(more))});
}

// One picture on one bone that stands at `around`.
Json SimpleRig(const std::string& sprite, Vec2 around, const char* animations) {
  // The picture's place counts from its bone. With the bone at (0.5, 0.2) the picture is at (-0.5,
  // -0.2), so it rests where it would without a rig, but scales about `around`.
  const Json picture = Json::Object({{"sprite", sprite}, {"position", Numbers({-around.x, -around.y})}});
  return Of("Rig",
            {{"bones", Json::Object({{"All", Json::Object({{"position", Numbers({around.x, around.y})}})}})},
             {"slots", Json::Parse(R"({"all": {"bone": "All", "attachment": "picture"}})")},
             {"skins", Json::Object({{"default", Json::Object({{"all", Json::Object({{"picture", picture}})}})}})},
             {"animations", Json::Parse(animations)}});
}

// The keys are pairs of time and value. "grow" starts wide and flat, 1.25 by 0.55, and all three
// end at scale 1, so the object is left at its true size.
constexpr const char* Popping = R"({
  "grow": {"bones": {"All": {"scaleX": [[0, 1.25], [0.16, 0.92], [0.32, 1.05], [0.5, 1]],
                             "scaleY": [[0, 0.55], [0.16, 1.16], [0.32, 0.95], [0.5, 1]]}}},
  "nudge": {"bones": {"All": {"scaleX": [[0, 1], [0.12, 1.04], [0.3, 1]], "scaleY": [[0, 1], [0.2, 1.05], [0.4, 1]]}}},
  "swell": {"bones": {"All": {"scaleX": [[0, 1], [0.15, 1.12], [0.3, 1.02], [0.45, 1.08], [0.7, 1]],
                              "scaleY": [[0, 1], [0.22, 1.14], [0.38, 1.02], [0.52, 1.07], [0.7, 1]]}}}})";
// On its way from 1 to -0.8 the width passes zero: the leaf narrows to a line and then shows
// mirrored, on the other side of its hinge. "close" runs back to 1, and "shut" moves nothing.
constexpr const char* Swinging = R"({
  "shut": {"length": 1}, "open": {"bones": {"All": {"scaleX": [[0, 1], [0.4, -0.8]]}}},
  "close": {"bones": {"All": {"scaleX": [[0, -0.8], [0.4, 1]]}}}})";
// The tile drops in from 0.3 above while it fades in, and bounces once by 0.04.
constexpr const char* Laying = R"({
  "grow": {"bones": {"All": {"y": [[0, 0.3], [0.2, 0], [0.28, 0.04], [0.36, 0]]}}, "slots": {"all": {"alpha": [[0, 0], [0.12, 1]]}}}})";

class ObjectWriter {
 public:
  ObjectWriter(const PlannedObject& object, const MapPlan& plan, const KeepResource& keep)
      : object(object), source(*object.source), plan(plan), keep(keep) {}

  Json Write() const {
    // Kind is the index, so the ten names must keep the order of the enum, as must the types in
    // Model.
    constexpr const char* classes[] = {"MapObject",   "MapObject",    "MapObject",    "MapObject",
                                       "DoorObject",  "WindowObject", "StairsObject", "WallBlockerObject",
                                       "MapModifier", "MapObject3D"};
    Json looks = Json::List();
    // Look also keeps the rigs it makes, so it is called once for each look.
    for (size_t i = 0; i < object.looks.size(); ++i) looks.Add(Look(i));
    Json main = Of(classes[int(object.kind)], {{"localModel", Model()}, {"upgradeData", looks}});
    if (const Json animations = Animations(); !animations.Items().empty()) main["mapObjectAnimationData"] = animations;

    // Height counts from the middle, so the bubble hangs 0.15 above the picture's top: for a wall,
    // 1.35 above the middle.
    std::vector<Json> components, children{Child("Bubble", middle + Vec2{0, Height() + 0.15f}, {})};
    main["bubbleTarget"] = path + "Bubble";
    // Floors show their tiles and models their solids through the looks, so neither has a view of
    // pictures.
    if (object.kind != Kind::Floor && object.kind != Kind::Model) children.push_back(View());
    // Sparkles belong to an upgrade, so an object with one look has none.
    if (object.looks.size() > 1) {
      children.push_back(Json::Object({{"template", "Map/Sparkles"},
                                       {"name", "Sparkles"},
                                       {"position", Numbers({middle.x, middle.y + Height() / 2, 0})}}));
      const std::string sparkles = path + "Sparkles";
      main["UpgradeObjectBeginEvent"] = Json::List(
          {sparkles + ":ParticlesActivatorOnUpgrade.OnUpgradeComplete",
           Json::Object({{"target", sparkles}, {"call", "ShotSound.PlaySound"}, {"argument", "Thing_Mended"}})});
    }
    if (object.blocks) components.push_back(Of("PolygonCollider", {{"paths", Outline(Footprint())}}));
    if (object.kind == Kind::Stairs) components.push_back(Way());
    components.push_back(std::move(main));
    // The object stands at the corner of its area, and all its children's positions count from
    // there.
    Json document =
        Child(object.id, CellToWorld(Vec2(object.area.x, object.area.y)), std::move(components), std::move(children));
    document.PlaceAt(source);
    return document;
  }

 private:
  Json Model() const {
    constexpr const char* types[] = {"Default", "Chair",  "Carpet",           "Wall",     "Door",
                                     "Window",  "Stairs", "InvisibleBlocker", "Modifier", "Default"};
    // Indexed by Facing's number; a facing that was never set is the first, "DownRight".
    constexpr const char* fronts[] = {"DownRight", "DownLeft", "UpLeft"};
    const Area& area = object.area;
    Json model = Json::Object({{"id", object.id},
                               {"type", types[int(object.kind)]},
                               {"floorLevel", object.room->floor},
                               {"cellPosition", Json::List({area.x, area.y})},
                               {"size", Json::List({area.width, area.depth})},
                               {"interactionPoint", fronts[int(object.facing)]},
                               {"availableForInteraction", object.IsUsed()},
                               {"shouldGenerateObstacle", object.blocks}});
    if (const Json* tag = source.Find("tag")) model["tag"] = *tag;
    if (object.kind == Kind::Floor) model["complexSize"] = Json::List({model.At("size")});
    // The level is that of the room in which the way ends, so its last point must lie in a room.
    // Cottage's stairs end at [10.5, 10.5], in the loft, and lead to "SecondFloor".
    if (object.kind == Kind::Stairs)
      model["teleportationLevel"] = plan.RoomAt(CellUnder(ReadCell(source.At("way").Items().back())))->floor;
    return model;
  }

  Json Look(size_t index) const {
    const std::string& name = object.looks[index];
    // A look without a name still needs an id, which the looks after it can give as their parent.
    const auto idOf = [](const std::string& look) { return look.empty() ? "only" : look; };
    Json look = Json::Object({{"id", idOf(name)}});
    look["stateIndex"] = StateIndexOf(index, object.looks.size());
    if (index > 0) look["parentStateId"] = idOf(object.looks[0]);
    if (index == 0 && FlagAt(source, "hidden")) look["isHidden"] = true;
    // These two return early, so the static views, rigs and popping below do not apply to them.
    if (object.kind == Kind::Floor) return Tiled(std::move(look), name);
    if (object.kind == Kind::Model) return Modelled(std::move(look), name);

    const Json* const rigs = source.Find("rigs");
    const Json* const rig = rigs ? rigs->Find(name) : nullptr;
    const auto show = [&](const char* side, const Figure& figure) {
      // With a rig the still picture gives way to Nothing, or it would show together with the
      // moving one.
      if (figure.thing) look[side]["staticView"] = rig ? Nothing : figure.Sprite(name, object.facing);
    };
    show("insideSpriteSet", object.inside), show("outsideSpriteSet", object.outside);
    // Without a choice of looks there is no picture for a menu and no outline to tap. The hit area
    // is asked for without a facing, so a turned object's outline is mirrored here.
    if (const Figure* shown = Changing(); shown && object.looks.size() > 1) {
      look["uiView"] = shown->Sprite(name, Facing::Front);
      look["paths"] = Outline(shown->thing->HitArea(shown->Like(name)).Points(), object.facing == Facing::Turned);
    }

    // The first case that fits wins: a rig named in the source, then a swinging leaf, then
    // popping. A leaf has no upgrade animation, and a chair grows but is not nudged when used.
    if (rig) {
      Animate(look, OwnRig(*rig, name), "grow", "use", "idle");
    } else if (object.leaf.thing) {
      // Without a "hinge" the leaf turns about the object's own corner.
      const Vec2 hinge = CellToWorld(source.Find("hinge") ? ReadCell(source.At("hinge")) : Vec2());
      Animate(look, Keep(name, SimpleRig(object.leaf.Sprite(name, object.facing), hinge, Swinging)), "", "open",
              "shut");
      look["endInteractionAnimationName"] = "close";
    } else if (object.Pops()) {
      Animate(look, Keep(name, SimpleRig(object.inside.Sprite(name, object.facing), middle, Popping)), "grow",
              object.kind == Kind::Chair ? "" : "nudge", "");
      if (object.kind != Kind::Chair) look["endInteractionAnimationName"] = "nudge";
    }
    return look;
  }

  void Animate(Json& look, const Json& rig, const char* upgrade, const char* use, const char* idle) const {
    look["skeletonAnimationTemplate"] = rig;
    look["upgradeAnimationName"] = upgrade, look["startInteractionAnimationName"] = use,
    look["idleAnimationName"] = idle;
    // The same names are listed on the object by Write. An object without animations gets no
    // customAnimations at all.
    const Json animations = Animations();
    for (const Json& each : animations.Items())
      look["customAnimations"].Add(Json::Object({{"Name", each.At("Animation")}, {"Animation", each.At("Animation")}}));
  }

  // A rig of the map is made for each look, whose picture it calls "@look". Any other name is a resource.
  Json OwnRig(const Json& name, const std::string& look) const {
    const Json* const rigs = plan.source.Find("rigs");
    if (!rigs || !rigs->Find(name.Text())) return name;
    // A copy, since several looks may share the rig and each must find "@look" still in it.
    Json rig = rigs->At(name.Text());
    rig["class"] = "Rig";
    // Goes through the default skin alone. Attachments written as plain text are left as they are.
    for (auto& [slot, attachments] : rig["skins"]["default"].Members())
      for (auto& [key, attachment] : attachments.Members())
        if (attachment.IsObject() && TextAt(attachment, "sprite", "") == "@look")
          attachment["sprite"] = object.inside.Sprite(look, object.facing);
    return Keep(look, rig);
  }

  Json Modelled(Json look, const std::string& name) const {
    // Models named in the source replace the built ones. They come without a picture for the
    // choice, and the footprint serves as their outline.
    if (const Json* models = source.Find("models")) {
      look["stateViewTemplate3D"] = models->At(name);
      look["paths"] = Outline(Footprint());
      return look;
    }
    const Figure& telling = object.leaf.thing ? object.leaf : object.inside;
    // ModelDocument knows the look but not the object, so the id is put before its names here:
    // "pleated_Base" of the lamp becomes "lamp_pleated_Base". The meshes are kept before the model
    // that names them.
    const KeepResource keepOwn = [this](const std::string& part, const Json& mesh) { return Keep(part, mesh); };
    look["stateViewTemplate3D"] = Keep(name, ModelDocument(object, name, keepOwn));
    look["uiView"] = telling.Sprite(name, Facing::Front);
    look["paths"] = Outline(object.inside.thing->HitArea(object.inside.Like(name)).Points());
    return look;
  }

  Json Tiled(Json look, const std::string& name) const {
    const Area& area = object.area;
    // Places count from the area's corner, but tiles are chosen by the map's cell: a floor at [5,
    // 0] has its first element at [0, 0], with the tile of [5, 0].
    for (const WholeCell cell : area.Cells())
      look["complexView"].Add(Json::Object({{"elementPosition", Json::List({cell[0] - area.x, cell[1] - area.y})},
                                            {"elementSprite", object.inside.Tile(name, cell)}}));
    look["uiView"] =
        object.picture.thing ? object.picture.Sprite(name, Facing::Front) : object.inside.Tile(name, {0, 0});
    look["paths"] = Outline(Footprint());
    Json rig = SimpleRig(object.inside.Tile(name, {0, 0}), {}, Laying);
    // Moves the bone but not the picture on it, so the tile is drawn 0.25 higher. This differs
    // from the other rigs, where the two cancel out.
    rig["bones"]["All"]["position"] = Numbers({0, 0.25f});
    look["skeletonAnimationTemplate"] = Keep(name, rig);
    look["upgradeAnimationName"] = "grow";
    // "picture" must be the attachment's name in SimpleRig. By replacing it, one rig can serve
    // tiles that differ from the one at [0, 0].
    look["upgradeAnimationSettings"] = Json::Object({{"isReplaceAttachment", true}, {"attachmentName", "picture"}});
    return look;
  }

  Json Animations() const {
    // An object that pops has these two and does not read "animations" from the source. Numbers
    // start at 1, so "nudge" is 1 and "swell" 2.
    const std::vector<Json> names = object.Pops() ? std::vector<Json>{"nudge", "swell"} : ItemsAt(source, "animations");
    Json all = Json::List();
    for (const Json& name : names)
      all.Add(Json::Object({{"Number", all.Items().size() + 1}, {"Name", name}, {"Animation", name}}));
    return all;
  }

  Json View() const {
    // The viewers start without a sprite; the looks name what they show. Higher orders are painted
    // later: inside, then outside, then the rig.
    std::vector<Json> parts{Child("InsideViewer", {}, {Of("SpriteRenderer")})};
    if (object.outside.thing)
      parts.push_back(Child("OutsideViewer", {}, {Of("SpriteRenderer", {{"sortingOrder", 1}})}));
    // Must hold wherever Look calls Animate, or the rig would have nothing to play it.
    if (object.Pops() || object.leaf.thing || source.Find("rigs"))
      parts.push_back(Child("AnimationPlayer", {}, {Of("RigRenderer", {{"sortingOrder", 2}}), Of("RigPlayer")}));
    // Being a template, this part is not lowered by Sorted, so it gets the same shift here.
    if (const Json* with = source.Find("with"))
      parts.push_back(
          Json::Object({{"template", *with}, {"name", "With"}, {"position", Numbers({0, -SortHeight(object), 0})}}));
    return SortedAs(object, std::move(parts));
  }

  Json Way() const {
    Json points = Json::List();
    // Points count from the object's cell: for stairs at [0, 4] the point [0.5, 3.5] becomes [0.5,
    // -0.5] before it is turned into a position.
    for (const Json& cell : source.At("way").Items())
      points.Add(PositionOf(ReadCell(cell) - Vec2(object.area.x, object.area.y)));
    return Of("Spline", {{"points", points}});
  }

  // The one of its figures that has the most looks.
  const Figure* Changing() const {
    // Takes the first figure with as many looks as the object, in this order. A figure with fewer
    // does not change with each look. Null means that there is none, as for an object without
    // figures.
    for (const Figure* figure : {&object.inside, &object.outside, &object.leaf})
      if (figure->looks.size() == object.looks.size()) return figure;
    return nullptr;
  }

  float Height() const {  // of its picture, above the middle of its footprint
    const Figure* const shown = Changing();
    // The fixed heights come first, as `shown` may be null and a floor or wall is not measured.
    // For the rest it is the top of the first look's hit area less the middle.
    if (!shown || object.kind == Kind::Floor) return 0.3f;
    if (object.kind == Kind::Wall) return 1.2f;
    return shown->thing->HitArea(*shown->looks[0]).Bounds().Max().y - middle.y;
  }

  std::vector<Vec2> Footprint() const {
    const float width = object.area.width, depth = object.area.depth;
    // The corners go round in order; swapping two would make the outline cross itself.
    return {{}, CellToWorld({width, 0}), CellToWorld({width, depth}), CellToWorld({0, depth})};
  }

  std::string Keep(const std::string& look, const Json& rig) const { return keep(object.id + '_' + look, rig); }

  const PlannedObject& object;
  const Json& source;
  const MapPlan& plan;
  const KeepResource& keep;
  // Made from `object`, as is `path`, so both must stay declared after it. `path` also relies on
  // the scene's naming its nodes "Map" and "World".
  const Vec2 middle = CellToWorld(Vec2(object.area.width, object.area.depth) / 2);
  const std::string path = "Map/World/" + object.id + '/';
};

}  // namespace

Json Numbers(std::initializer_list<float> numbers) {
  Json list = Json::List();
  // Rounds to thousandths, in double: 0.15f is written as 0.15 and not with the tail of digits
  // that a float has.
  for (const float number : numbers) list.Add(std::round(number * 1000.0) / 1000);
  return list;
}

Json PositionOf(Vec2 cell) { return Numbers({CellToWorld(cell).x, CellToWorld(cell).y, 0}); }

Json ObjectDocument(const PlannedObject& object, const MapPlan& plan, const KeepResource& keep) {
  return ObjectWriter(object, plan, keep).Write();
}

Json LockedDocument(const PlannedObject& object) {
  // What is seen from outside comes first, and the inside figure stands in if there is none. The
  // null that the next line returns tells Placeholder to leave the object out.
  const Figure& figure = object.outside.thing ? object.outside : object.inside;
  if (!figure.thing || object.kind == Kind::Floor || FlagAt(*object.source, "hidden")) return {};
  // The placeholder's origin is the room's corner, so an object at [6, 1] in a room at [5, 0]
  // stands at [1, 1].
  const Vec2 cell(object.area.x - object.room->area.x, object.area.y - object.room->area.y);
  const Json faded = Json::List({"materials/map/Faded"});
  std::vector<Json> parts;
  // The leaf comes second and gets order 1, so it is painted over the figure with order 0. Both
  // show the first look, the one before any upgrade.
  for (const Figure* shown : {&figure, &object.leaf})
    if (shown->thing)
      parts.push_back(Pictured(shown->Sprite(object.looks[0], object.facing),
                               {{"materials", faded}, {"sortingOrder", parts.size()}}));
  return Child(object.id, CellToWorld(cell), {}, {SortedAs(object, std::move(parts))});
}

Json SceneryDocument(const Figure& figure, Vec2 cell, Facing facing, bool belowGround) {
  // Scenery has no area or source of its own, so it sorts by the middle of the thing's size,
  // without the shifts that SortHeight makes for objects.
  const float middle = CellToWorld(Vec2(figure.thing->width, figure.thing->depth) / 2).y;
  return Child(
      figure.thing->name, CellToWorld(cell), {},
      {Sorted(belowGround ? "Default" : "Main_OBJECT_GENERATED", 0, middle, {Pictured(figure.Sprite("", facing))})});
}

}  // namespace lumora::tale
