#include "tools/story/missions/continuity.h"

#include "base/json_source.h"
#include "tools/story/missions/graph_draft.h"

namespace lumora::tale {

void Continuity::AddMission(const std::string& id, const Json& source, const std::vector<std::string>& after) {
  Moment now;
  for (const std::string& before : after) now.opened.insert(openedAfter[before].begin(), openedAfter[before].end());
  repeats = source.Find("repeats") != nullptr;
  if (const Json* object = source.Find("at"); object && source.Find("cost"))
    RequireOpen(*object, stage.Object(*object), now);
  for (const Json& node : ItemsAt(source, "nodes")) FollowNode(node.At("class").Text(), node, now);
  if (const Json* steps = source.Find("steps")) Follow(*steps, now);
  for (const auto& [verb, step] : now.held) step->Fail("this " + Quoted(verb) + " is never taken back");
  openedAfter[id] = std::move(now.opened);
}

void Continuity::Follow(const Json& steps, Moment& now) {
  for (const Json& step : steps.Items()) {
    const auto& [verb, subject] = step.Members()[0];
    FollowPeople(step, now);
    if (verb == "open") now.opened.insert(subject.Text());
    if (verb == "upgrade" || verb == "change") ChangeLook(step, now);
    if (const Json* object = step.Find("from"); object && verb == "reward")
      RequireOpen(*object, stage.Object(*object), now);
    if (verb == "choice") FollowChoice(step, now);
    if (verb == "node") FollowNode(subject.Text(), step, now);
    if (verb == "cut") now.held.erase("dark");  // it ends with a fade of its own
    if (verb == "follow" || verb == "bars" || verb == "dark") {
      if (verb == "follow" ? subject.IsNull() : !subject.Bool())
        now.held.erase(verb);
      else
        now.held.emplace(verb, &step);
    }
  }
}

void Continuity::FollowPeople(const Json& step, Moment& now) const {
  const auto& [verb, subject] = step.Members()[0];
  const auto require = [&](const std::string& person) {
    if (!now.present.contains(person))
      step.Fail(Quoted(person) + " may be anywhere or nowhere: \"cut\", \"place\" or \"enter\" must come first");
  };
  if (verb == "cut" || verb == "place") {
    for (const auto& [person, place] : subject.Members()) {
      if (place.IsNull()) {
        now.present.erase(person);
      } else {
        now.present.insert(person);
      }
    }
  }
  if (verb == "enter" || verb == "put") now.present.insert(subject.Text());
  if (verb == "leave") now.present.erase(subject.Text());

  if (stage.people.contains(verb)) require(verb);
  if (verb == "act")
    for (const auto& [person, gesture] : subject.Members()) require(person);
  for (const char* key : {"walk", "turn", "rest", "follow", "bubble", "by", "on"})
    if (const Json* person = step.Find(key); person && person->IsText()) require(person->Text());
}

// Wrong answers may be tried or not, and the story goes on from the right one.
void Continuity::FollowChoice(const Json& step, Moment& now) {
  const Moment asked = now;
  for (const Json& answer : step.At("answers").Items()) {
    Moment then = asked;
    Follow(answer.At("steps"), then);
    if (FlagAt(answer, "right")) {
      now = std::move(then);
      continue;
    }
    for (const auto& [verb, held] : then.held)
      if (!asked.held.contains(verb)) held->Fail("this " + Quoted(verb) + " is never taken back");
  }
}

void Continuity::ChangeLook(const Json& step, const Moment& now) {
  const auto& [verb, name] = step.Members()[0];
  const MapFacts::Object& named = stage.Object(name);
  if (verb == "upgrade" && (repeats || changed.contains(name.Text())))
    name.Fail("this object will have lost its first look by then, so there is nothing to offer");
  for (const auto& [id, object] : stage.map.objects) {
    if (&object != &named && (named.tag.empty() || object.tag != named.tag)) continue;
    RequireOpen(name, object, now);
    if (verb == "change" && step.At("look").Int() == 0) {
      changed.erase(id);
    } else {
      changed.insert(id);
    }
  }
}

void Continuity::FollowNode(const std::string& kind, const Json& node, Moment& now) {
  if (const Json* room = ValueOf(node, "group_id"); room && kind == "UnfadeGroupActionNode")
    now.opened.insert(room->Text());
  if (const Json* person = ValueOf(node, "npc_name"); person && kind == "SpawnNpcActionNode")
    now.present.insert(person->Text());
}

void Continuity::RequireOpen(const Json& name, const MapFacts::Object& object, const Moment& now) const {
  if (stage.map.lockedRooms.contains(object.room) && !now.opened.contains(object.room))
    name.Fail("the room " + Quoted(object.room) + " may still be locked: no step that must come before opens it");
}

}  // namespace lumora::tale
