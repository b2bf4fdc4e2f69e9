#pragma once
#include <functional>
#include <map>
#include <set>
#include <string>

#include "tools/story/missions/graph_draft.h"
#include "tools/story/missions/stage.h"

namespace lumora::tale {

// Turns a mission's steps into a chain of nodes. content/story/README.md tells the steps; steps.cpp has one entry for
// each.
class Script {
 public:
  using Members = GraphDraft::Members;
  // Makes the mission of one answer of a choice, and gives its id and its macro.
  using Variant = std::function<std::pair<std::string, std::string>(const Json& answer)>;

  Script(const Stage& stage, GraphDraft& graph, std::string start, Variant variant)
      : stage(stage), graph(graph), exits{std::move(start)}, variant(std::move(variant)) {}

  void Follow(const Json& steps);
  void LeadTo(const std::string& input);  // from the end of what was followed

  // --- for the steps
  const Stage& stage;
  // The next node of the chain. An action does what the step says of "meanwhile".
  void Action(const Json& className, Members values, Members settings = {});
  void AtOnce(const Json& className, Members values, Members settings = {});  // the chain goes on while it works
  void Sound(std::string_view className, Members values);
  void Reward(Members values);
  void Feed(const char* className, Members settings, const char* output, const char* input);  // the last node
  void Choice(const Json& step);
  void MakeFigure();  // unless the player has done that already
  void ActionAfter(const Json& seconds, const Json& className, Members values);  // which "meanwhile" does not wait out
  void Wait(const Json& seconds) { pause += seconds.Double(); }

  std::set<std::string> seated;

 private:
  void Append(const Json& className, Members values, Members settings, const char* delayPort, const char* exit);
  void Line(const Json& line, const Json* next);
  bool IsLine(const Json* step) const;

  GraphDraft& graph;
  std::vector<std::string> exits;
  const Variant variant;
  const Json* step = nullptr;
  std::string last;
  double pause = 0;

  // Of the conversation under way.
  struct Speaker {
    Json name{};
    std::string mood{};
  } left, right;
  bool rightSpokeLast = false;
};

void FollowStep(Script& script, const Json& step);  // any but a line of a dialog

}  // namespace lumora::tale
