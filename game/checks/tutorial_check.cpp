/*
 * Checks that what tutorials name exists: objects, signals, and the tutorials that triggers ask
 * for. SceneNames is filled first, from bundles or single objects, and keeps each name with that
 * of its direct parent; CheckTutorial then asks it about every path of a step. The first mistake
 * throws at its node, so later ones stay untold until it is mended.
 */
#include "game/checks/tutorial_check.h"

#include <algorithm>
#include <vector>

#include "base/json_source.h"
#include "engine/assets/assets.h"
#include "engine/objects/template.h"
#include "engine/services/signals.h"
#include "engine/widgets/canvas.h"
#include "modules/map_tutorials/story_triggers.h"
#include "modules/tutorial_engine/scene_paths.h"

namespace lumora {
namespace {

constexpr std::string_view Bubble = "MapObjectBubble";  // one is named after the object below it

// What a running object is called in its document.
std::string NameInDocument(std::string name) {
  // "/HudCanvas(Clone)(Clone)" becomes "HudCanvas", and "MapObjectBubble_hearth" becomes
  // "MapObjectBubble".
  constexpr std::string_view clone = "(Clone)";
  if (name.starts_with('/')) name.erase(0, 1);
  while (name.ends_with(clone)) name.resize(name.size() - clone.size());
  return name.starts_with(std::string(Bubble) + '_') ? std::string(Bubble) : name;
}

void CheckPaths(const Json* paths, const SceneNames& names) {
  if (!paths) return;
  for (const Json& path : paths->Items()) {
    // CanHold has to come first: it refuses a path without segments, of which CanBeTapped would
    // take the last.
    if (!names.CanHold(path.Text())) path.Fail("no scene or template can hold " + Quoted(path.Text()));
    if (!names.CanBeTapped(path.Text())) path.Fail(Quoted(path.Text()) + " takes no touches; name the picture on it");
  }
}

}  // namespace

void SceneNames::Add(AssetBundle& bundle) {
  for (const std::string& name : bundle.Names())
    if (const auto found = bundle.Load<Template>(name)) Add(found->Top());
}

void SceneNames::Add(const Object& top) {
  tops.insert(top.name);
  Add("", top);
}

void SceneNames::Add(const std::string& parent, const Object& object) {
  names.insert(object.name);
  const auto* const graphic = object.Get<Graphic>();
  // Several objects can share both their parent's name and their own, so the flag is true once one
  // of them takes touches. The entry is made even when none does, since CanHold asks only whether
  // the pair is there.
  children[{parent, object.name}] |= graphic && graphic->takesTouches;
  for (size_t i = 0; i < object.ChildCount(); ++i) Add(object.name, object.Child(i));
}

// A path may start at any known object, not just at a top, but then goes down one parent at a
// time: "PlayGroup/Play" is held, while "HudCanvas/Play" is not when PlayGroup lies between them.
bool SceneNames::CanHold(std::string_view path) const {
  const std::vector<std::string> segments = SegmentsOf(path);
  if (segments.empty() || !names.contains(NameInDocument(segments[0]))) return false;
  // The part after the underscore must be a known name too: "MapObjectBubble_hearth" needs a
  // "hearth".
  if (const std::string& first = segments[0];
      first.starts_with(std::string(Bubble) + '_') && !names.contains(first.substr(Bubble.size() + 1)))
    return false;
  for (size_t i = 1; i < segments.size(); ++i) {
    const std::string name = NameInDocument(segments[i]);
    // Whatever is made while the game runs may come below anything.
    if (!children.contains({NameInDocument(segments[i - 1]), name}) && !tops.contains(name)) return false;
  }
  return true;
}

// Looks at the last name alone, under whichever parent, so it is looser than CanHold. The path
// must have at least one segment.
bool SceneNames::CanBeTapped(std::string_view path) const {
  const std::string name = NameInDocument(SegmentsOf(path).back());
  return std::ranges::any_of(children, [&](const auto& child) { return child.first.second == name && child.second; });
}

void CheckTutorial(const Json& tutorial, const SceneNames& names, const SignalBus& signals) {
  for (const Json& step : tutorial.At("Steps").Items()) {
    CheckPaths(step.Find("DontBlockedButtonsDuringStep"), names);
    if (const Json* end = step.Find("EndStepCondition")) {
      CheckPaths(end->Find("SceneObjectsToClick"), names);
      const Json* const signal = end->Find("SignalFullname");
      if (signal && !signals.IsDeclared(signal->Text())) signal->Fail("there is no signal " + Quoted(signal->Text()));
    }
    const Json* const elements = step.Find("Elements");
    for (size_t i = 0; elements && i < elements->Items().size(); ++i) {
      // An anchor need not take touches, so only its place is asked for.
      const Json* const anchor = elements->Items()[i].At("Placement").Find("AnchorSceneObject");
      if (anchor && !names.CanHold(anchor->Text()))
        anchor->Fail("no scene or template can hold " + Quoted(anchor->Text()));
    }
  }
}

void CheckTutorialList(const Json& list, const std::map<std::string, std::string>& ids) {
  const Json& tutorials = list.At("Tutorials");
  std::set<std::string> listed;
  for (const Json& name : tutorials.Items()) {
    const auto found = ids.find(name.Text());
    // Ids are compared, not names, so two files with one id are refused just like a file listed
    // twice. A name that `ids` lacks counts for nothing here.
    if (found != ids.end() && !listed.insert(found->second).second)
      name.Fail("another tutorial has the id " + Quoted(found->second));
  }
  for (const std::string& id : TutorialsOfTriggers())
    if (!listed.contains(id)) tutorials.Fail("the tutorial " + Quoted(id) + ", which a trigger asks for, is missing");
}

}  // namespace lumora
