/*
 * Answers questions about nested graphs in two ways. CollectNodes gathers whatever a graph
 * contains, connected or not, while ForwardWalk and BackwardWalk follow connections and cross the
 * borders of macros. A walk remembers the nodes it has visited, so loops end, and serves for a
 * single question. The results point to nodes that the graph owns.
 */
#include "story/missions/graph_queries.h"

#include <algorithm>
#include <unordered_set>

#include "base/zembla_logger.h"
#include "engine/graphs/macro.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/missions/nodes/mission_nodes.h"

namespace lumora {
namespace {

// A plain function, so that its address can tell a ForwardWalk where to end.
template <class T>
bool IsNodeOf(const GraphNode& node) {
  return dynamic_cast<const T*>(&node) != nullptr;
}

// Null also for a node that is no macro node.
template <class T>
T* FirstInMacro(const GraphNode& node) {
  const auto* macro = dynamic_cast<const MacroNode*>(&node);
  return macro && macro->Nested() ? macro->Nested()->First<T>() : nullptr;
}

// Nodes A, M with B and C inside, and D come out as A, M, B, C, D. A macro node with nothing
// nested is still listed.
void CollectNodes(const Graph& graph, std::vector<GraphNode*>& found) {
  for (const auto& node : graph.Nodes()) {
    found.push_back(node.get());
    if (const auto* macro = dynamic_cast<MacroNode*>(node.get()); macro && macro->Nested()) {
      CollectNodes(*macro->Nested(), found);
    } else if (macro) {
      ZemblaLogger::LogError("Graph " + graph.Name() + " contains NO MACRO node");
    }
  }
}

// Depth first along the connections, into each macro before going on behind it.
class ForwardWalk {
 public:
  explicit ForwardWalk(bool (*isEnd)(const GraphNode&)) : isEnd(isEnd) {}

  // Takes null, which FirstInMacro gives for an ordinary node.
  void From(GraphNode* node) {
    if (!node || !visited.insert(node).second) return;
    // An end is noted but not passed: what lies behind it is found only by another way.
    if (isEnd(*node)) return ends.push_back(node);
    passed.push_back(node);
    From(FirstInMacro<MacroInputNode>(*node));
    // Goes on behind a macro even if an end was met inside it. Of two macros in a row with a
    // mission in each, both missions are found.
    Behind(*node);
  }
  void Behind(const GraphNode& node) {
    for (const PortConnection& connection : node.Outgoing()) From(connection.target);
  }

  std::vector<GraphNode*> passed, ends;

 private:
  bool (*const isEnd)(const GraphNode&);
  std::unordered_set<const GraphNode*> visited;
};

// Against the flow: into each macro at its output, and out again at its input.
class BackwardWalk {
 public:
  void From(GraphNode& node) {
    if (!visited.insert(&node).second) return;
    auto* mission = dynamic_cast<MissionBaseNode*>(&node);
    // A chapter is walked through like an ordinary node, without being recorded.
    if (mission && mission->CommonModel()->GetSubModel<ChapterModel>()) mission = nullptr;
    // Noted before going further back, whereas missions are added after it. For A, B, C in a row,
    // starting at C, uids become C, B, A and missions A, B, C. Where ways branch, one is followed
    // to its end before the next. Several nodes may share a UID, hence the count.
    if (mission && !std::ranges::count(uids, mission->CommonModel()->UID()))
      uids.push_back(mission->CommonModel()->UID());
    FromThoseBefore(node);
    if (mission) missions.push_back(mission);
  }

  std::vector<std::string> uids;           // the nearest first
  std::vector<MissionBaseNode*> missions;  // each behind all that lead to it

 private:
  void FromThoseBefore(GraphNode& node) {
    // From a macro's input the walk goes on at the macro node outside, from a macro node at the
    // output inside, and otherwise at the node itself. Without a host or an output the way ends
    // here, so a macro that lacks an output also hides what comes before it.
    const GraphNode* next = IsNodeOf<MacroInputNode>(node) ? node.GetGraph().Host()
                            : IsNodeOf<MacroNode>(node)    ? FirstInMacro<MacroOutputNode>(node)
                                                           : &node;
    if (!next) return;
    for (const PortConnection& connection : next->Incoming())
      if (connection.IsFlow()) From(*connection.source);
  }

  std::unordered_set<const GraphNode*> visited;
};

}  // namespace

std::vector<GraphNode*> CanvasUtils::GetAllNodes(const Graph* graph) {
  std::vector<GraphNode*> found;
  graph ? CollectNodes(*graph, found) : ZemblaLogger::LogError("The Graph is null");
  return found;
}

std::vector<const Graph*> CanvasUtils::GetAllGraphAssets(const Graph& graph) {
  std::vector<const Graph*> found{&graph};
  // Deeper macros are included, since GetAllNodes has already gone into them.
  for (const MacroNode* macro : GetAllNodesOfType<MacroNode>(&graph))
    if (macro->Nested()) found.push_back(macro->Nested());
  return found;
}

namespace VarovUvazedeNavigationUtil {

// Searches from the inside out, so a mission in the inner graph comes before a chapter around it.
MissionBaseNode* GetCurrentMission(const Graph& graph) {
  for (const Graph* around = &graph; around; around = around->Parent())
    if (auto* mission = around->First<MissionBaseNode>()) return mission;
  return nullptr;
}

std::vector<MissionBaseNode*> GetRelatedMissions(const MissionBaseNode& mission) {
  const MacroNode* host = mission.GetGraph().Host();
  if (!host) return {};
  // Only the first WaitAllNode behind the macro counts. If the macros of A, B and C lead into it,
  // A gets the missions of B and C.
  const auto join =
      std::ranges::find_if(host->Outgoing(), [](auto& out) { return IsNodeOf<WaitAllNode>(*out.target); });
  if (join == host->Outgoing().end()) return {};
  std::vector<MissionBaseNode*> related;
  for (const PortConnection& connection : join->target->Incoming())
    if (auto* other = FirstInMacro<MissionBaseNode>(*connection.source); other && other != &mission)
      related.push_back(other);
  return related;
}

ChapterNode* GetParentChapter(const MissionBaseNode& mission, const Graph& graph) {
  for (ChapterNode* chapter : CanvasUtils::GetAllNodesOfType<ChapterNode>(&graph))
    if (std::ranges::count(GetChapterMissions(*chapter), &mission)) return chapter;
  return nullptr;
}

// Starts only at macros directly behind the chapter. They share one walk, so a mission reached
// from two of them appears once.
std::vector<MissionBaseNode*> GetChapterMissions(const ChapterNode& chapter) {
  ForwardWalk walk(IsNodeOf<MissionBaseNode>);
  for (const PortConnection& connection : chapter.Outgoing())
    if (IsNodeOf<MacroNode>(*connection.target)) walk.From(connection.target);
  return NodesOfType<MissionBaseNode>(walk.ends);
}

std::vector<MissionBaseNode*> GetMissionNodes(const Graph& graph) {
  ForwardWalk walk(IsNodeOf<MissionBaseNode>);
  // Without a start node this passes null, and the result is empty.
  walk.From(graph.First<EventStartNode>());
  return NodesOfType<MissionBaseNode>(walk.ends);
}

std::vector<std::string> GetUidsOfPrerequiredMissions(MissionBaseNode& mission) {
  BackwardWalk walk;
  walk.From(mission);
  // The walk records its starting mission too. Removal by UID also drops the entry for other nodes
  // that share it.
  std::erase(walk.uids, mission.CommonModel()->UID());
  return walk.uids;
}

std::vector<MissionBaseNode*> GetPrerequiredMissions(MissionBaseNode& mission) {
  BackwardWalk walk;
  walk.From(mission);
  std::erase(walk.missions, &mission);
  return walk.missions;
}

// Begins behind the mission, so its own node is missing unless a loop leads back to it. The
// completing nodes are ends and are not in passed.
std::vector<GraphNode*> GetMissionBody(const MissionBaseNode& mission) {
  ForwardWalk walk(IsNodeOf<MissionCompleteNode>);
  walk.Behind(mission);
  return walk.passed;
}

std::vector<BaseActionNode*> GetMissionActionNodes(const MissionBaseNode& mission) {
  return GetMissionChildNodes<BaseActionNode>(mission);
}

}  // namespace VarovUvazedeNavigationUtil

}  // namespace lumora
