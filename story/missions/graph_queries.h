#pragma once
#include <string>
#include <vector>

#include "engine/graphs/graph.h"

// Questions about the story's graph. Each walks it anew; a class stands for those derived from it, too.
namespace lumora {

class BaseActionNode;
class ChapterNode;
class MissionBaseNode;

template <class T>
std::vector<T*> NodesOfType(const std::vector<GraphNode*>& nodes) {
  std::vector<T*> found;
  for (GraphNode* node : nodes)
    if (T* fits = dynamic_cast<T*>(node)) found.push_back(fits);
  return found;
}

// By what a graph contains. A macro's content comes right after its node. A null graph and a node without its macro
// are logged.
namespace CanvasUtils {

std::vector<GraphNode*> GetAllNodes(const Graph* graph);

template <class T>
std::vector<T*> GetAllNodesOfType(const Graph* graph) {
  return NodesOfType<T>(GetAllNodes(graph));
}

// --- unused in this game
std::vector<const Graph*> GetAllGraphAssets(const Graph& graph);  // itself first
template <class T>
struct NodeInfo {
  T* Node;
  lumora::Graph* Graph;
};
template <class T>
std::vector<NodeInfo<T>> GetAllNodesOfTypeWithInfo(const Graph* graph) {
  std::vector<NodeInfo<T>> found;
  for (GraphNode* node : GetAllNodes(graph))
    if (T* fits = dynamic_cast<T*>(node)) found.push_back({fits, &node->GetGraph()});
  return found;
}

}  // namespace CanvasUtils

// By where connections lead. A graph of another shape than expected gives null, or nothing.
namespace VarovUvazedeNavigationUtil {

// The first mission or chapter of this graph, or else of the nearest around it.
MissionBaseNode* GetCurrentMission(const Graph& graph);
ChapterNode* GetParentChapter(const MissionBaseNode& mission, const Graph& graph);
// The first mission on every way from the chapter through its macros.
std::vector<MissionBaseNode*> GetChapterMissions(const ChapterNode& chapter);
// Of all missions from which a flow leads to this one, the nearest first. Chapters do not count.
std::vector<std::string> GetUidsOfPrerequiredMissions(MissionBaseNode& mission);
// The same, in an order in which they can be played.
std::vector<MissionBaseNode*> GetPrerequiredMissions(MissionBaseNode& mission);

// All that follows a mission node, into macros, up to where missions complete.
std::vector<GraphNode*> GetMissionBody(const MissionBaseNode& mission);
template <class T>
std::vector<T*> GetMissionChildNodes(const MissionBaseNode& mission) {
  return NodesOfType<T>(GetMissionBody(mission));
}

// --- unused in this game
std::vector<MissionBaseNode*> GetMissionNodes(const Graph& graph);  // as of a chapter, from the graph's start node
// The others whose macros lead into the same WaitAllNode.
std::vector<MissionBaseNode*> GetRelatedMissions(const MissionBaseNode& mission);
std::vector<BaseActionNode*> GetMissionActionNodes(const MissionBaseNode& mission);

}  // namespace VarovUvazedeNavigationUtil

}  // namespace lumora
