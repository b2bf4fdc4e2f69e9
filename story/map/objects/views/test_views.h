/*
 * Sets up a small game for the tests of views and puts into words what it paints. The constructor
 * adds pictures, a rig, models, materials and a config to the files of the base fixture; a test
 * then calls Place to describe its object as JSON, starts the world, and compares Seen or
 * SeenAfter with a text. Seen lets each working renderer draw into a list of its own, and Word
 * turns each batch into the name of its sprite with marks for alpha, fading, mask and selection.
 */
#pragma once
#include "base/files.h"
#include "engine/draw/drawing.h"
#include "engine/rigs/rig_player.h"
#include "story/groundwork/game_config.h"
#include "story/map/objects/test_objects.h"
#include "story/map/objects/views/object_views.h"

namespace lumora {

// Objects with their real views and the game's materials. There are
//   the sprites  "in", "out", "cut", "arm", "far cut", "leaf", "lawn"
//   the rig      "swing", which shows "leaf": "idle", "open", "shut" and "pop" last a second each
//   the models   "Mill" and "Pump", whose children "Inside" and "Outside" show "in" and "out"
struct ViewsTest : ObjectsTest {
  ViewsTest() {
    // The pictures are equally white, so Word tells them apart by their texture and not by their
    // look.
    for (const char* sprite : {"in", "out", "cut", "arm", "far cut", "leaf", "lawn"})
      files.push_back({std::string(sprite) + ".png", Texture(10, 10, {255, 255, 255, 255}).EncodePng()});
    // Both slots hold a "picture", but "back" names no attachment to begin with, so the rig paints
    // a single "leaf".
    files.push_back({"swing.json", R"({"class": "Rig", "bones": {"All": {}},
        "slots": {"front": {"bone": "All", "attachment": "picture"}, "back": {"bone": "All"}},
        "skins": {"default": {"front": {"picture": "leaf", "spare": "lawn"}, "back": {"picture": "leaf"}}},
        "animations": {"idle": {"length": 1}, "open": {"length": 1}, "shut": {"length": 1}, "pop": {"length": 1}}})"});
    // Interaction holds the model in Used; when it ends, Left runs for 0.5 s and leads back to
    // Idle. UpgradeTrigger leads from Idle through Rising, also 0.5 s, to Risen. The transition to
    // Whirling names no state to come from, and Whirling has no way out.
    files.push_back({"Works.json", R"({"class": "AnimatorController",
        "parameters": {"Active": false, "Interaction": false, "UpgradeTrigger": "Trigger", "Whirl": "Trigger"},
        "layers": [{"states": {"Idle": {"tag": "Idle"}, "Used": {"tag": "InteractionStart"},
                               "Left": {"tag": "InteractionEnd", "length": 0.5}, "Whirling": {"length": 1, "loop": true},
                               "Rising": {"tag": "BeginUpgrade", "length": 0.5}, "Risen": {"tag": "EndUpgradeComplete"}},
                    "transitions": [{"from": "Idle", "to": "Used", "when": ["Interaction"]},
                                    {"from": "Used", "to": "Left", "when": ["!Interaction"]},
                                    {"from": "Left", "to": "Idle"}, {"from": "Rising", "to": "Risen"},
                                    {"from": "Idle", "to": "Rising", "when": ["UpgradeTrigger"]}, {"to": "Whirling", "when": ["Whirl"]}]}]})"});
    for (const char* model : {"Mill.json", "Pump.json"})
      files.push_back({model, R"({"name": "Model", "components": [{"class": "Animator", "controller": "Works"},
          {"class": "ViewRenderModel3D", "animationDriver": "", "indoorRenders": ["Inside"], "outdoorRenders": ["Outside"]}],
          "children": [{"name": "Inside", "components": [{"class": "SpriteRenderer", "sprite": "in"}]},
                       {"name": "Outside", "components": [{"class": "SpriteRenderer", "sprite": "out"}]}]})"});

    // These are read from the game's content, so the tests see its real properties and stencil
    // modes.
    for (const char* material : {"Object", "Faded", "StencilMask"})
      files.push_back({std::string(material) + ".json",
                       ReadFile("content/resources/materials/map/" + std::string(material) + ".json").value()});
    files.push_back({"Selected.json", R"({"class": "Material", "shader": "Fill"})"});
    const std::string path = std::string(GameConfigModel::Path) + ".json";
    // A config already listed under this path goes first, so that the one below, with its
    // transition of 0.5 s, is the only one.
    std::erase_if(files, [&](const ZipFile& file) { return file.name == path; });
    files.push_back(
        {path, R"({"class": "GameConfigModel", "emptyTileSprite": "planks", "outdoorIndoorTransitionTime": 0.5,
        "mapObjectDefaultMaterial": "Object", "mapObjectOutsideMaterial": "Object", "doorDefaultMaterial": "Object",
        "doorOutsideMaterial": "Object", "mapObjectFadetMaterial": "Faded", "mapObjectSelectMaterial": "Selected",
        "doorStencilMaskMaterial": "StencilMask", "seatableObjectStencilMaskMaterial": "StencilMask"})"});
  }

  // The object "it", in the hall; the last three are further fields, each with a comma before it.
  void Place(const std::string& kind, const std::string& looks, const std::string& model = "",
             const std::string& more = "", const std::string& object = "") {
    // The texts are joined as they are, so each must fit its place: looks inside the upgradeData
    // array, more beside that array, model at the end of localModel, and object beside the
    // components.
    Add(R"({"name": "it", "position": [-2, 3, 0], "components": [{"class": ")" + kind + R"(", "upgradeData": [)" +
        looks + "]" + more + R"(, "localModel": {"id": "it", "floorLevel": "Main", "cellPosition": [4, 8],
        "availableForInteraction": true)" +
        model + "}}]" + object + "}");
  }
  Object& It() const { return Any("it").Owner(); }
  void GoOut(bool out) const {
    Room("hall").SetCurrentOutsideStatus(out ? OutsideStatus::Outside : OutsideStatus::Inside);
  }
  template <class T>
  std::shared_ptr<T> Asset(const std::string& name) const {
    return game->world.Use<Assets>().Load<T>(name);
  }

  // What is painted at and below an object, by the order of the children. For example "in@50~100 cut#7 leaf*": how many
  // percent of it are there and have faded, the number of a mask, and a star for what is selected.
  std::string Seen(const Object& top) const {
    std::vector<std::string> words;
    for (Renderer* renderer : top.All<Renderer>()) {
      DrawList list;
      // A renderer that is not working leaves its list empty and adds no word.
      if (renderer->IsWorking()) renderer->Draw(list);
      for (const DrawList::Batch& batch : list.Batches()) words.push_back(Word(batch));
    }
    return Join(words, " ");
  }
  std::string Seen() const { return Seen(It()); }
  std::string SeenAfter(double seconds) {
    Wait(seconds);
    return Seen();
  }

 private:
  std::string Word(const DrawList::Batch& batch) const {
    // The renderer's own block goes before its material, and the usual value stands in when
    // neither has the property.
    const auto number = [&](const char* name, float usual) {
      const float* found = batch.block ? batch.block->numbers.Find(name) : nullptr;
      if (!found && batch.material) found = batch.material->properties.numbers.Find(name);
      return found ? *found : usual;
    };
    const auto whole = [](float value) { return std::to_string(std::lround(value)); };
    std::string word;
    // A texture that matches none of these leaves the name empty, though the marks below may still
    // be added.
    for (const char* sprite : {"in", "out", "cut", "arm", "far cut", "leaf", "lawn", "grass", "planks"})
      if (Asset<Sprite>(sprite)->texture.get() == batch.texture) word = sprite;
    // An alpha of 0.75 gives "@75". Full alpha and a fading of 0 are left out, so an untouched
    // sprite is just its name.
    if (const float there = number("_Intensivity", 1); there != 1) word += '@' + whole(there * 100);
    if (const float faded = number("_FadeIntensivity", 0); faded != 0) word += '~' + whole(faded * 100);
    // A material that does not write the stencil gets no number, even if its block holds one.
    if (batch.material && batch.material->stencil == Stencil::Write) word += '#' + whole(number("_StencilRef", 1));
    if (batch.material && batch.material->name == "Selected") word += '*';
    return word;
  }
};

}  // namespace lumora
