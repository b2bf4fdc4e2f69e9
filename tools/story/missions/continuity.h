#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "tools/story/missions/stage.h"

namespace lumora::tale {

// Reads the missions of a chapter in their order, and refuses a step that does not fit what has happened before it: who
// is there, which rooms are open, which looks have changed, what holds the screen. The missions' names must be right.
// Of one that is written out with nodes it sees only the rooms that it opens.
class Continuity {
 public:
  explicit Continuity(const Stage& stage) : stage(stage) {}

  void AddMission(const std::string& id, const Json& source, const std::vector<std::string>& after);

 private:
  // What is certain at a step, whichever way the player took.
  struct Moment {
    std::set<std::string> opened, present;
    std::map<std::string, const Json*> held;  // the steps that are still to be taken back, by their verb
  };

  void Follow(const Json& steps, Moment& now);
  void FollowPeople(const Json& step, Moment& now) const;
  void FollowChoice(const Json& step, Moment& now);
  void ChangeLook(const Json& step, const Moment& now);
  static void FollowNode(const std::string& kind, const Json& node, Moment& now);
  void RequireOpen(const Json& name, const MapFacts::Object& object, const Moment& now) const;

  const Stage& stage;
  std::map<std::string, std::set<std::string>> openedAfter;  // by mission
  std::set<std::string> changed;                             // objects
  bool repeats = false;                                      // the mission at hand
};

}  // namespace lumora::tale
