#pragma once
#include <array>
#include <iterator>
#include <string>

#include "engine/graphs/graph_node.h"

// The nodes that steer a flow, which enters each at "In".
namespace lumora {

// Goes on at "True" or "False", as its "Condition" says.
class BranchNode final : public GraphNode {
  void RegisterPorts(Ports& ports) override;

  ValueInput<bool> condition;
  FlowOutput whenTrue, whenFalse;
};

// Goes on at the output that is named like its "Value", a member of an enumeration with EnumNames. Documents need a
// class for each enumeration:
//
//   class SwitchMoodNode final : public SwitchNode<Mood> {};
template <class E>
class SwitchNode : public GraphNode {
  static_assert(FieldTraits<E>::HasNames);

  void RegisterPorts(Ports& ports) override {
    ports.In("In", [this] { cases.at(static_cast<size_t>(value())).Call(); });
    ports.In("Value", value);
    for (size_t i = 0; i < cases.size(); ++i) ports.Out(std::string(EnumNames<E>[i]), cases[i]);
  }

  ValueInput<E> value;
  std::array<FlowOutput, std::size(EnumNames<E>)> cases;
};

// Goes on at "Out" after so many "Seconds" of the game's time.
class WaitNode final : public GraphNode {
  void RegisterPorts(Ports& ports) override;
  Routine Wait();

  ValueInput<float> seconds = 1;
  FlowOutput out;
};

// Finishes the whole graph, also from within a macro. Its "Success" is true unless set.
class FinishNode final : public GraphNode {
  void RegisterPorts(Ports& ports) override;

  ValueInput<bool> success = true;
};

}  // namespace lumora
