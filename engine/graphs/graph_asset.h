#pragma once
#include <string>

#include "engine/assets/asset.h"
#include "engine/graphs/graph.h"

namespace lumora {

class Assets;

// A stored graph, of which owners and macro nodes make their copies.
//
//   {
//     "class": "Graph",
//     "nodes": [
//       {"id": "in", "class": "MacroInputNode"},
//       {"id": "ask", "class": "BranchNode", "values": {"Condition": true}},
//       {"id": "end", "class": "FinishNode"}
//     ],
//     "connections": [["in.In", "ask.In"], ["ask.True", "end.In"]]
//   }
//
// "values" holds what inputs give while they are not connected; a node's other keys are its settings. A connection
// leads from "node.output" to "node.input". Nodes are updated, and connections followed, in the order written.
class GraphAsset : public Asset {
 public:
  GraphAsset(World& world, std::string name) : pattern(world, std::move(name)) {}

  // It never runs, and its macro nodes have no copies.
  const Graph& Pattern() const { return pattern; }

 private:
  friend class GraphReader;
  Graph pattern;
};

// Makes graphs and the engine's own nodes known.
void AddGraphContent(Assets& assets);

}  // namespace lumora
