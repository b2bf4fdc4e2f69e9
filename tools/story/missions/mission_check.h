#pragma once
#include <map>
#include <string>
#include <vector>

#include "tools/story/missions/stage.h"

namespace lumora::tale {

// What the rest of the story must know of a mission's graph.
struct MissionFacts {
  Json id;
  bool isManual = false, isRepeatable = false;
  int stars = 0;
  Json reward;                // the group that it comes from; null without one
  std::vector<Json> answers;  // the ids of its choices' answers
};

// Refuses a mission's graph, made of a script or written out, that could leave the player stuck, or that names what the
// stage lacks. What a node or a port is, the game's own classes check later.
MissionFacts CheckMission(const Json& graph, const Stage& stage);

}  // namespace lumora::tale
