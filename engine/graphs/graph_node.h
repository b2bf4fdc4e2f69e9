#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphs/ports.h"
#include "engine/objects/alive.h"
#include "engine/time/routine.h"

namespace lumora {

class Graph;
class Injector;
class World;

// One step of a graph. A class of nodes names its ports, and is listed among the classes that documents may name:
//
//   class ShowTextNode : public GraphNode {
//     void RegisterPorts(Ports& ports) override {
//       ports.In("In", [this] { Show(text(), seconds()), shown.Call(); });
//       ports.In("text", text);
//       ports.In("seconds", seconds);
//       ports.Out("Shown", shown);
//       ports.Out("length", [this] { return int(text().size()); });
//     }
//     ValueInput<std::string> text;
//     ValueInput<float> seconds = 2;
//     FlowOutput shown;
//   };
//
// Its settings are the fields of its Describe(). They are read first, so they may decide which ports there are. A node
// lives as long as its graph's owner; others hold a Ref to it.
class GraphNode : public Alive, public Described {
 public:
  // What it needs of a container. Whoever owns the graph chooses which, and when.
  virtual void Inject(Injector&) {}

  const std::string& Id() const { return id; }  // in its document
  int Line() const { return line; }             // there; 0 for one that code has added
  const ClassInfo& Class() const { return *info; }
  Graph& GetGraph() const { return *graph; }
  World& GetWorld() const;

  // --- for those who walk through a graph. All in the order of their making.
  const std::vector<Port>& Inputs() const { return inputs; }
  const std::vector<Port>& Outputs() const { return outputs; }
  const std::vector<PortConnection>& Incoming() const { return incoming; }
  const std::vector<PortConnection>& Outgoing() const { return outgoing; }
  bool IsInputConnected(std::string_view input) const;

 protected:
  // A class derived from another calls its base's first. Members that are registered must not move afterwards.
  virtual void RegisterPorts(Ports& ports) = 0;
  virtual void OnCreate() {}                     // code has added it to a graph; not for those of documents
  virtual void Update() { hasNoUpdate = true; }  // once a frame while the graph runs; what it throws is logged
  // Its document was read, connections and all: fail at this place when something else is wrong.
  virtual void Check(const Json& /*place*/) const {}

  // Starts a routine that ends when the graph finishes.
  Routines::Handle Run(std::function<Routine()> make);
  // Registers the ports anew after a setting has changed; not from one of its own ports. Connections stay where they
  // still fit.
  void GatherPorts();

 private:
  friend class Graph;
  friend class GraphReader;
  friend class Ports;
  void Register();

  Graph* graph = nullptr;
  const ClassInfo* info = nullptr;
  size_t place = 0;  // among the nodes of its graph
  std::string id;
  int line = 0;
  bool hasNoUpdate = false;  // set by the Update() above: who overrides that must not call it
  std::vector<Port> inputs, outputs;
  std::vector<PortConnection> incoming, outgoing;
};

}  // namespace lumora
