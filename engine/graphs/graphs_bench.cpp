/*
 * Measures how long a large graph takes to load, and how long an idle one takes for a frame.
 * LargeGraph writes its documents and packs them once; Load() then opens the archive and gives a
 * new object a copy of the main graph. No flow is set off here, so the frame shows the cost of
 * updates alone.
 */
#include <benchmark/benchmark.h>

#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/graphs/graph_asset.h"
#include "engine/graphs/graph_owner.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

// With as many ports as a step of a story has.
class ErrandNode : public GraphNode {
  void RegisterPorts(Ports& ports) override {
    ports.In("In", [this] { completed.Call(); });
    ports.Out("Completed", completed);
    ports.In("delay", delay);
    ports.In("timeout", timeout);
    ports.In("is_instant", isInstant);
    ports.In("resolves_when_stuck", resolves);
    ports.In("who", who);
    ports.In("text", text);
    ports.In("cell", cell);
  }
  ValueInput<float> delay, timeout;
  ValueInput<bool> isInstant, resolves;
  ValueInput<std::string> who, text;
  ValueInput<Vec2> cell;
  FlowOutput completed;
};

// Nodes in a row from the macro's input to its output; `node` gives the rest of each but its id.
std::string Chain(int length, const std::string& output, const std::function<std::string(int)>& node) {
  std::string nodes = R"({"id": "in", "class": "MacroInputNode"}, {"id": "out", "class": "MacroOutputNode"})";
  std::string connections, last = "in.In";
  // For length 2 the links are in.In to step0.In, step0 to step1.In, and step1 to out.Out: one
  // more than there are steps.
  for (int i = 0; i < length; ++i) {
    const std::string id = "step" + std::to_string(i);
    nodes += ",\n{\"id\": \"" + id + "\", " + node(i) + '}';
    connections += "[\"" + last + "\", \"" + id + ".In\"],\n";
    last = id + '.' + output;
  }
  return R"({"class": "Graph", "nodes": [)" + nodes + "], \"connections\": [" + connections + "[\"" + last +
         "\", \"out.Out\"]]}";
}

// 40 different macros of 38 nodes each.
struct LargeGraph {
  LargeGraph() {
    AddGraphContent(assets);
    assets.classes.Add<ErrandNode>();
    const std::string macro = Chain(36, "Completed", [](int) {
      return R"("class": "ErrandNode", "values": {"delay": 0.5, "who": "Ada", "cell": [12, 7],
                "text": "Somebody has left the lanterns out in the rain again."})";
    });
    std::vector<ZipFile> files;
    // Chain() calls this for each step, which adds that step's macro to the files. With its two
    // ends the main graph has 42 nodes, and 42 + 40 * 38 = 1562 together with the macros' copies.
    const std::string main = Chain(40, "Out", [&](int i) {
      files.push_back({"macro" + std::to_string(i) + ".json", macro});
      return R"("class": "MacroNode", "macro": "macro)" + std::to_string(i) + '"';
    });
    files.push_back({"main.json", main});
    archive = WriteZip(files);
  }
  Object& Load() {
    // Opened anew at each call, so that this counts in GraphLoad.
    assets.OpenResourceBytes(archive);
    Object& object = world.Create("owner");
    object.Add<GraphOwner>().SetGraph(*assets.Load<GraphAsset>("main"));
    return object;
  }

  World world;
  Assets& assets = world.Use<Assets>();
  std::string archive;
};

// From the packed files to a running graph, and its end.
void GraphLoad(benchmark::State& state) {
  LargeGraph graph;
  for (auto _ : state) {
    graph.world.Destroy(graph.Load());
    // The owner's memory is kept until the frame is over, so the step belongs to the graph's end.
    graph.world.Step(0.01);
  }
}
BENCHMARK(GraphLoad)->Name("engine/graph/load")->Unit(benchmark::kMillisecond);

void GraphFrame(benchmark::State& state) {
  LargeGraph graph;
  // Loaded outside the loop: only the frames are timed.
  graph.Load();
  for (auto _ : state) graph.world.Step(0.01);
}
BENCHMARK(GraphFrame)->Name("engine/graph/frame");

}  // namespace
}  // namespace lumora
