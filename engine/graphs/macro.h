#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/graphs/graph.h"

// Any graph can be used within another, as a macro. Every use has a copy of its own.
//
//   {"id": "greet", "class": "MacroNode", "macro": "scenes/greeting", "values": {"who": "Ada"}}
//
// Its inputs are the outputs of the macro's input node, and its outputs the inputs of the output node. Each of the two
// has one flow, "In" or "Out", unless it says otherwise. A value has the type of what it is connected to in the macro.
//
//   {"id": "in", "class": "MacroInputNode", "flowPorts": ["In", "Again"], "valuePorts": ["who"]}
namespace lumora {

class GraphAsset;

class MacroNode final : public GraphNode {
 public:
  void Describe(Fields& fields) override;

  std::shared_ptr<GraphAsset> macro;
  Graph* Nested() const { return nested.get(); }  // its copy; null without a macro, and in the pattern of an asset

 private:
  friend class Graph;
  friend class MacroInputNode;
  friend class MacroOutputNode;
  void RegisterPorts(Ports& ports) override;
  void Update() override;
  void Check(const Json& place) const override;

  std::unique_ptr<Graph> nested;
  std::vector<std::shared_ptr<void>> stored;  // of the value inputs
  std::vector<FlowOutput> exits;
};

// What the two ends of a macro share. A graph has at most one of each.
class MacroEndNode : public GraphNode {
 public:
  void Describe(Fields& fields) override;

  std::vector<std::string> flowPorts, valuePorts;

 protected:
  explicit MacroEndNode(std::string flow) : flowPorts{std::move(flow)} {}
  void CheckPorts(const std::vector<Port>& ports, const GraphNode* firstOfItsClass, const Json& place) const;
};

class MacroInputNode final : public MacroEndNode {
 public:
  MacroInputNode() : MacroEndNode("In") {}

 private:
  friend class MacroNode;
  void RegisterPorts(Ports& ports) override;
  void Check(const Json& place) const override;

  std::vector<FlowOutput> entries;
};

class MacroOutputNode final : public MacroEndNode {
 public:
  MacroOutputNode() : MacroEndNode("Out") {}

 private:
  void RegisterPorts(Ports& ports) override;
  void Check(const Json& place) const override;
};

}  // namespace lumora
