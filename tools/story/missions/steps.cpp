// The steps of a mission's script. A new one is one more entry here, and a line in content/story/README.md.
#include <algorithm>
#include <cmath>

#include "base/json_source.h"
#include "base/text.h"
#include "tools/story/missions/script.h"

namespace lumora::tale {
namespace {

using Members = Script::Members;
using Step = const Json&;

Json Or(Step step, std::string_view key, Json otherwise) { return step.Find(key) ? step.At(key) : otherwise; }
const Json& Subject(Step step) { return step.Members()[0].value; }

Json Point(const Script& script, const Json& place) {
  const Cell cell = script.stage.CellOf(place);
  Json point = Json::List({double(cell[0]), double(cell[1])});
  point.PlaceAt(place);
  return point;
}

Json WholeCell(const Script& script, const Json& place) {
  const Cell cell = script.stage.CellOf(place);
  return Json::List({int(std::floor(cell[0])), int(std::floor(cell[1]))});
}

// Towards the player, unless the step says otherwise.
Json FacedPoint(const Script& script, Step step) {
  if (const Json* facing = step.Find("facing")) return Point(script, *facing);
  const Cell cell = script.stage.CellOf(step.At("at"));
  return Json::List({cell[0] - 5.0, cell[1] - 5.0});
}

Json PathOf(const Script& script, const Json& object) {
  return Json::Object({{"MapObjectId", object}, {"SceneName", script.stage.map.scene}});
}

const Json& Moving(Script& script, const Json& person) {
  script.seated.erase(person.Text());
  return person;
}

// {"Wren": {"at": [3, 4], "facing": "hearth"}, "Pip": null}: the one is there, the other is not.
void PlacePeople(Script& script, const Json& people) {
  Json list = Json::List();
  for (const auto& [key, place] : people.Members()) {
    Json name = key;
    name.PlaceAt(place);
    Json entry = Json::Object({{"NpcName", Moving(script, name)}});
    if (place.IsNull()) {
      entry["StartBehavior"] = "Despawn";
    } else {
      AllowOnly(place, {"at", "facing", "does"});
      entry["Position"] = Point(script, place.At("at"));
      entry["FloorLevel"] = script.stage.FloorOf(place.At("at"));
      entry["OrientationPosition"] = FacedPoint(script, place);
      if (const Json* does = place.Find("does")) entry["Animation"] = script.stage.Gesture(*does);
    }
    list.Add(entry);
  }
  script.Action("ResetActionNode", {{"npcs", list}});
}

Members Dark(bool covers, const Json& seconds) {
  return {{"fade_type", covers ? "FadeIn" : "FadeOut"}, {"fade_time", seconds}, {"fade_color", "$plumDark"}};
}

void SetCamera(Script& script, const Json& place, Step step) {
  script.Action("SetCameraNode", {{"camera_pos", WholeCell(script, place)},
                                  {"apply_size", step.Find("zoom") != nullptr},
                                  {"camera_size", Or(step, "zoom", 5)}});
}

void Cut(Script& script, Step step) {
  if (FlagAt(step, "meanwhile")) step.Fail("nothing can go on during a cut");
  script.Action("ScreenFadeActionNode", Dark(true, 0.25));
  PlacePeople(script, Subject(step));
  SetCamera(script, step.At("camera"), step);
  script.AtOnce("ScreenFadeActionNode", Dark(false, 0.35));  // what follows comes with the picture
}

void MoveCamera(Script& script, Step step) {
  const Json seconds = Or(step, "in", 1.2), eased = Json::Parse("[[0, 0], [1, 1]]");
  if (seconds.Double() == 0) return SetCamera(script, Subject(step), step);
  if (const Json* zoom = step.Find("zoom"))
    script.AtOnce(
        "ZoomCameraNode",
        {{"zoom_value", *zoom}, {"zoom_duration", seconds}, {"change_mode", "UseDuration"}, {"remap_curve", eased}});
  script.Action("MoveCameraActionNode", {{"position", WholeCell(script, Subject(step))},
                                         {"movement_time", seconds},
                                         {"change_mode", "UseDuration"},
                                         {"remap_curve", eased}});
}

void Act(Script& script, Step step) {
  Json list = Json::List();
  for (const auto& [key, gesture] : Subject(step).Members()) {
    Json name = key;
    name.PlaceAt(gesture);
    const Json animation = Json::Object({{"Animation", script.stage.Gesture(gesture)},
                                         {"Duration", Or(step, "for", 1.5)},
                                         {"AnimationLooped", FlagAt(step, "loop")}});
    list.Add(Json::Object({{"NpcName", Moving(script, name)}, {"AnimationsQueue", Json::List({animation})}}));
  }
  script.Action("PlayAnimationMultiNpcActionNode", {{"npc_animations", list}});
}

void Use(Script& script, Step step) {
  const Json& person = Moving(script, step.At("by"));
  if (script.stage.Object(Subject(step)).isChair) script.seated.insert(person.Text());
  script.Action("MapObjectInteractActionNode", {{"npc", person},
                                                {"map_object", PathOf(script, Subject(step))},
                                                {"interaction_point", Or(step, "from", "Default")}});
}

void Show(Script& script, Step step, const char* state) {
  const Json& id = Subject(step);
  const MapFacts::Object& object = script.stage.Object(id);
  if (object.isBlocker) {
    const Json blocker =
        Json::Object({{"BlockerID", id}, {"HiddenState", state}, {"SceneName", script.stage.map.scene}});
    return script.Action("BlockersActivityActionNode", {{"blockers", Json::List({blocker})}});
  }
  script.Action("SetSceneObjectActiveNode", {{"Object state", state}});
  script.Feed("SceneObjectDataNode", {{"objectData", Json::Object({{"GroupID", object.room}, {"ObjectId", id}})}},
              "scene_object_data", "Scene Object Data");
}

void SetLook(Script& script, Step step) {
  const MapFacts::Object& named = script.stage.Object(Subject(step));
  const int look = step.At("look").Int();
  if (look < 0 || look >= named.looks) step.At("look").Fail("the object has no such look");
  Json changes = Json::List();
  for (const auto& [id, object] : script.stage.map.objects)
    if (&object == &named || (!named.tag.empty() && object.tag == named.tag))
      changes.Add(Json::Object({{"MapObjectId", id}, {"MapObjectLevel", StateIndexOf(look, named.looks)}}));
  script.Action("ResetActionNode", {{"map_objects", changes}});
}

void Spawn(Script& script, Step step) {
  Json entity = Json::Object({{"template", Subject(step)}, {"duration", Or(step, "for", 3)}});
  if (const Json* person = step.Find("on")) {
    entity["npcName"] = *person;
    entity["hierarchyPath"] = Or(step, "part", "");
  } else {
    entity["spawnDestination"] = "Tile";
    (entity["tilePosition"] = Point(script, step.At("at"))).Add(0);
  }
  script.Action("SpawnObjectActionNode", {{"spawn_object_entity", entity}});
}

void Title(Script& script, Step step) {
  script.Action("TextActionNode", {{"show", true}, {"text", Subject(step)}, {"font_size", Or(step, "size", 96)}},
                {{"textMaterial", "materials/TextOnPictures"}});
  script.ActionAfter(Or(step, "for", 2), "TextActionNode", {{"show", false}});
}

void Vignette(Script& script, Step step) {
  const auto entity = [&](bool shown) {
    return Json::Object({{"ShouldBeShown", shown}, {"VignetteSceneObject", Subject(step)}});
  };
  script.Action("VignetteActionNode", {{"Vignette", entity(true)}});
  script.ActionAfter(Or(step, "for", 2.5), "VignetteActionNode", {{"Vignette", entity(false)}});
}

void Reward(Script& script, Step step) {
  if (FlagAt(step, "meanwhile")) step.Fail("the story waits for a reward");
  script.Reward({{"region_id", script.stage.region},
                 {"group_id", Subject(step)},
                 {"use_general_reward", true},
                 {"map_object_for_fountain", PathOf(script, step.At("from"))}});
}

void Node(Script& script, Step step) {
  script.Action(Subject(step), MembersAt(step, "values"), MembersAt(step, "settings"));
}

struct StepKind {
  std::string_view verb;
  std::vector<std::string_view> keys;
  void (*follow)(Script& s, Step step);
};

const StepKind StepKinds[] = {
    // --- people
    {"cut", {"camera", "zoom"}, Cut},
    {"place", {}, [](Script& s, Step step) { PlacePeople(s, Subject(step)); }},
    {"enter",
     {"at", "facing"},
     [](Script& s, Step step) {
       s.Action("SpawnNpcActionNode", {{"npc_name", Subject(step)},
                                       {"spawn_position", Point(s, step.At("at"))},
                                       {"orientation_position", FacedPoint(s, step)},
                                       {"flor", s.stage.FloorOf(step.At("at"))},
                                       {"instant_orientation", true}});
     }},
    {"put",
     {"at", "facing"},
     [](Script& s, Step step) {
       s.Action("SetNpcActionNode", {{"npc_name", Moving(s, Subject(step))},
                                     {"position", Point(s, step.At("at"))},
                                     {"look_at", FacedPoint(s, step)},
                                     {"flor", s.stage.FloorOf(step.At("at"))}});
     }},
    {"leave",
     {},
     [](Script& s, Step step) {
       s.Action("DespawnNpcActionNode", {{"npc_name", Subject(step)}});
     }},
    {"walk",
     {"to", "pace"},
     [](Script& s, Step step) {
       s.Action("MoveNpcActionNode", {{"npc_name", Moving(s, Subject(step))},
                                      {"position", Point(s, step.At("to"))},
                                      {"multiplicator", Or(step, "pace", 1)}});
     }},
    {"turn",
     {"to"},
     [](Script& s, Step step) {
       s.Action("RotateNpcActionNode", {{"npc", Subject(step)}, {"look_at", Point(s, step.At("to"))}});
     }},
    {"act", {"for", "loop"}, Act},
    {"rest",
     {},
     [](Script& s, Step step) {
       s.Action("StopAnimationNpcActionNode", {{"npc_name", Subject(step)}});
     }},
    {"use", {"by", "from"}, Use},
    {"bubble",
     {"text", "kind", "for"},
     [](Script& s, Step step) {
       s.Action("BubbleNpcActionNode", {{"npc", Subject(step)},
                                        {"text", Or(step, "text", "")},
                                        {"bubble_type", Or(step, "kind", "Speech")},
                                        {"duration", Or(step, "for", 2)}});
     }},

    {"figure",
     {},
     [](Script& s, Step step) {
       if (Subject(step).Text() != "make") Subject(step).Fail("expected \"make\"");
       s.MakeFigure();
     }},

    // --- the map
    {"upgrade",
     {},
     [](Script& s, Step step) {
       s.Action("UpgradeMapObjectActionNode", {{"map_object", PathOf(s, Subject(step))}, {"tryResolveStuck", false}});
     }},
    {"change", {"look"}, SetLook},
    {"show", {}, [](Script& s, Step step) { Show(s, step, "ShowObject"); }},
    {"hide", {}, [](Script& s, Step step) { Show(s, step, "HideObject"); }},
    {"open",
     {},
     [](Script& s, Step step) {
       s.AtOnce("UnfadeGroupActionNode", {{"group_id", Subject(step)}});
       s.Wait(0.5);  // until there is a way in
     }},
    {"animate",
     {"number"},
     [](Script& s, Step step) {
       s.Action("PlayObjectAnimationActionNode",
                {{"map_object", PathOf(s, Subject(step))},
                 {"ma_object_animation", Json::Object({{"AnimationNumber", step.At("number")}})}});
     }},
    {"touchable",
     {"is"},
     [](Script& s, Step step) {
       s.Action("MapObjectInteractivityActionNode",
                {{"map_object", PathOf(s, Subject(step))}, {"interactivity", Or(step, "is", true)}});
     }},
    {"spawn", {"at", "on", "part", "for"}, Spawn},

    {"reward", {"from"}, Reward},

    // --- the camera and the screen
    {"camera", {"zoom", "in"}, MoveCamera},
    {"follow",
     {},
     [](Script& s, Step step) {
       Members values{{"is_focus", !Subject(step).IsNull()}};
       if (!Subject(step).IsNull()) values.push_back({"npc_name", Subject(step)});
       s.Action("FocusCameraActionNode", values, {{"focusType", "NPC"}});
     }},
    {"shake",
     {},
     [](Script& s, Step step) {
       s.Action("ShakeCameraActionNode",
                {{"duration", Subject(step)}, {"strength", Json::List({0.12, 0.12})}, {"vibrato", 25}});
     }},
    {"dark",
     {"in"},
     [](Script& s, Step step) { s.Action("ScreenFadeActionNode", Dark(Subject(step).Bool(), Or(step, "in", 0.6))); }},
    {"bars",
     {},
     [](Script& s, Step step) {
       s.Action("LetterBoxActionNode", {{"transition_type", Subject(step).Bool() ? "Show" : "Hide"},
                                        {"transition_seconds", 0.5},
                                        {"size", Json::List({170, 170})}});
     }},
    {"title", {"for", "size"}, Title},
    {"vignette", {"for"}, Vignette},
    {"notify",
     {"text", "icon", "for"},
     [](Script& s, Step step) {
       s.Action("ShowNotificationActionNode", {{"title_text", Subject(step)},
                                               {"description_text", step.At("text")},
                                               {"icon_sprite", Or(step, "icon", "art/lantern_face")},
                                               {"idle_time", Or(step, "for", 2.5)},
                                               {"notification_template", "UI/Story/Notification"}});
     }},

    // --- sound
    {"sound",
     {"loop"},
     [](Script& s, Step step) {
       s.Sound("PlaySFXNode", {{"SFX Key", Subject(step)}, {"Loop SFX", FlagAt(step, "loop")}});
     }},
    {"hush",
     {},
     [](Script& s, Step step) {
       s.Sound("StopSFXNode", {{"SFX Key", Subject(step)}});
     }},
    {"music",
     {},
     [](Script& s, Step step) {
       Subject(step).IsNull() ? s.Sound("StopMusicNode", {}) : s.Sound("PlayMusicNode", {{"Music Key", Subject(step)}});
     }},
    {"ambient",
     {},
     [](Script& s, Step step) {
       Subject(step).IsNull() ? s.Sound("StopAmbientNode", {})
                              : s.Sound("PlayAmbientNode", {{"Ambient Sound Key", Subject(step)}});
     }},

    // --- the flow
    {"wait", {}, [](Script& s, Step step) { s.Wait(Subject(step)); }},
    {"choice", {"answers"}, [](Script& s, Step step) { s.Choice(step); }},
    {"node", {"values", "settings"}, Node},
};

}  // namespace

void FollowStep(Script& script, const Json& step) {
  const std::string& verb = step.Members()[0].key;
  const auto kind = std::ranges::find(StepKinds, verb, &StepKind::verb);
  if (kind == std::end(StepKinds)) step.Fail("there is no step " + Quoted(verb));
  std::vector<std::string_view> keys = kind->keys;
  keys.insert(keys.end(), {kind->verb, "meanwhile"});
  AllowOnly(step, keys);
  for (const char* key : {"wait", "for", "in", "shake", "zoom", "pace"})
    if (const Json* number = step.Find(key); number && (number->Double() < 0 || number->Double() > 600))
      number->Fail("expected from 0 to 600");
  if (const Json* pace = step.Find("pace"); pace && pace->Double() == 0) pace->Fail("this walk would never end");
  kind->follow(script, step);
}

}  // namespace lumora::tale
