/*
 * Joins a macro's own copy of a graph to the graph around it. A flow into a MacroNode goes on from
 * the input node of the copy, and one that reaches the output node leaves by the MacroNode's
 * exits. Values are pulled the opposite way by their readers. Both sides find each other by a
 * port's place, so the order of ports must match.
 */
#include "engine/graphs/macro.h"

#include "engine/graphs/graph_asset.h"

namespace lumora {

// A macro node has its ports in the same places as the ends of its macro: the flows, then the values.

void MacroNode::Describe(Fields& fields) { fields("macro", macro); }

void MacroNode::RegisterPorts(Ports& ports) {
  if (!macro) return;
  // The ports are read from the pattern, while the calls look up the nested copy, which need not
  // exist yet.
  if (const auto* input = macro->Pattern().First<MacroInputNode>()) {
    for (size_t i = 0; const Port& port : input->Outputs()) {
      if (port.isFlow) {
        ports.In(port.id, [this, i] { nested->First<MacroInputNode>()->entries[i].Call(); });
      } else {
        // The value lies on the heap, so its address holds when stored grows.
        ports.In(port.id, port.type, stored.emplace_back(port.type->make()).get());
      }
      ++i;
    }
  }
  if (const auto* output = macro->Pattern().First<MacroOutputNode>()) {
    // Sized before the ports take the addresses of its elements.
    exits.resize(output->flowPorts.size());
    for (size_t i = 0; const Port& port : output->Inputs()) {
      if (port.isFlow) {
        ports.Out(port.id, exits[i]);
      } else {
        ports.Out(port.id, port.type, [this, i](void* into) {
          if (const GraphNode* end = nested ? nested->First<MacroOutputNode>() : nullptr)
            detail::PullInput(*end, end->Inputs()[i].member, into);
        });
      }
      ++i;
    }
  }
}

void MacroNode::Update() {
  if (nested) nested->Update();
}

void MacroNode::Check(const Json& place) const {
  if (!macro) place.Fail("a MacroNode needs a \"macro\"");
}

void MacroEndNode::Describe(Fields& fields) {
  fields("flowPorts", flowPorts);
  fields("valuePorts", valuePorts);
}

void MacroEndNode::CheckPorts(const std::vector<Port>& ports, const GraphNode* firstOfItsClass,
                              const Json& place) const {
  if (firstOfItsClass != this) place.Fail("a graph has only one " + std::string(Class().shortName));
  // A value port is registered without a type and gets it from its connection, so none means
  // unconnected.
  for (const Port& port : ports)
    if (!port.isFlow && !port.type) place.Fail("the value \"" + port.id + "\" is not connected");
}

void MacroInputNode::RegisterPorts(Ports& ports) {
  entries.resize(flowPorts.size());
  for (size_t i = 0; i < entries.size(); ++i) ports.Out(flowPorts[i], entries[i]);
  for (const std::string& id : valuePorts) {
    // i is the place this port is about to take: after the flows In and Again, who gets 2, which
    // is also its place among the host's inputs.
    ports.Out(id, nullptr, [this, i = Outputs().size()](void* into) {
      const MacroNode* host = GetGraph().Host();
      if (!host) return;
      const Port& outside = host->Inputs()[i];
      // When nothing could be pulled from outside, the value stored in the host is copied instead.
      if (!detail::PullInput(*host, outside.member, into)) outside.type->assign(into, outside.member);
    });
  }
}

void MacroInputNode::Check(const Json& place) const {
  CheckPorts(Outputs(), GetGraph().First<MacroInputNode>(), place);
}

void MacroOutputNode::RegisterPorts(Ports& ports) {
  for (size_t i = 0; i < flowPorts.size(); ++i) {
    ports.In(flowPorts[i], [this, i] {
      if (const MacroNode* host = GetGraph().Host()) host->exits[i].Call();
    });
  }
  // These store nothing, for they are always connected: the id's address only tells them apart.
  for (std::string& id : valuePorts) ports.In(id, nullptr, &id);
}

void MacroOutputNode::Check(const Json& place) const {
  CheckPorts(Inputs(), GetGraph().First<MacroOutputNode>(), place);
}

}  // namespace lumora
