/*
 * Turns a graph document into a GraphAsset and registers the loader and the built-in classes of
 * nodes. The reader first makes all nodes with their settings and values, then connects them by
 * id, and at last lets each check itself. Mistakes that the graph reports as exceptions are
 * reported again at the place in the document that caused them.
 */
#include "engine/graphs/graph_asset.h"

#include <stdexcept>
#include <unordered_map>

#include "engine/assets/assets.h"
#include "engine/graphs/flow_nodes.h"
#include "engine/graphs/macro.h"

namespace lumora {

// Throws JsonError at the place of the first mistake.
class GraphReader {
 public:
  explicit GraphReader(const AssetFile& file)
      : classes(file.sources.classes),
        fields(file.sources),
        asset(std::make_shared<GraphAsset>(file.world, file.name)),
        graph(asset->pattern) {}

  std::shared_ptr<GraphAsset> Read(const Json& document) {
    for (const Json::Member& member : document.Members())
      if (member.key != "class" && member.key != "nodes" && member.key != "connections")
        member.value.Fail('"' + member.key + "\" is not known here; expected one of: nodes, connections");
    const std::vector<Json>& nodes = document.At("nodes").Items();
    // All nodes come before the first connection, so the order in the document does not matter to
    // connections.
    for (const Json& node : nodes) ReadNode(node);
    if (const Json* connections = document.Find("connections"))
      for (const Json& connection : connections->Items()) ReadConnection(connection);
    // The graph starts empty and ReadNode() keeps one node for each item, so the indices agree.
    // Checking waits until the connections exist.
    for (size_t i = 0; i < nodes.size(); ++i) graph.nodes[i]->Check(nodes[i]);
    return asset;
  }

 private:
  // What the graph refuses is a mistake at this place.
  template <class Work>
  static decltype(auto) At(const Json& place, Work work) {
    // Other exceptions pass through unchanged, such as a JsonError that already knows its place.
    try {
      return work();
    } catch (const std::invalid_argument& error) {
      place.Fail(error.what());
    }
  }

  void ReadNode(const Json& json) {
    const Json &id = json.At("id"), &className = json.At("class");
    // Connections write "node.port" and are split at the first dot, so a dot within an id would
    // cut it short.
    if (id.Text().empty() || id.Text().find('.') != std::string::npos) id.Fail("expected an id without a dot");
    if (const auto other = byId.find(id.Text()); other != byId.end())
      id.Fail("the id \"" + id.Text() + "\" is used in line " + std::to_string(other->second->line) + " already");
    const ClassInfo* info = classes.Find(className.Text());
    std::unique_ptr<GraphNode> made = info ? graph.Make(*info) : nullptr;
    if (!made) className.Fail("there is no class of nodes \"" + className.Text() + "\", or nobody lists it");
    made->id = id.Text();
    made->line = json.Line();
    // Must come before Keep(), which registers the ports, as these may depend on the settings.
    ReadSettings(json, *made);

    GraphNode& node = At(json, [&]() -> GraphNode& { return graph.Keep(std::move(made)); });
    byId[node.id] = &node;
    // Values are looked up among the input ports, which exist only now.
    if (const Json* values = json.Find("values"))
      for (const Json::Member& value : values->Members()) ReadValue(value, node);
  }

  void ReadSettings(const Json& json, GraphNode& node) {
    // The reader's own keys are taken out, so that the layout gets only the settings of the class.
    std::vector<Json::Member> settings;
    for (const Json::Member& member : json.Members())
      if (member.key != "id" && member.key != "class" && member.key != "values") settings.push_back(member);
    node.info->layout().Read(static_cast<Described*>(&node), Json::Object(std::move(settings)), fields);
  }

  void ReadValue(const Json::Member& value, GraphNode& node) {
    const Port& port = node.inputs[At(value.value, [&] { return FindPort(node.inputs, value.key, node, "input"); })];
    // Only a port whose type can be read from a document has a place for a value.
    if (!port.type || !port.type->field) value.value.Fail('"' + port.id + "\" takes a connection, not a value");
    port.type->field->read(port.member, value.value, fields);
  }

  void ReadConnection(const Json& json) {
    if (json.Items().size() != 2) json.Fail("expected [\"node.output\", \"node.input\"]");
    const End from = ReadEnd(json.Items()[0]), to = ReadEnd(json.Items()[1]);
    At(json, [&] { graph.Connect(from.node, from.port, to.node, to.port); });
  }

  struct End {
    GraphNode& node;
    std::string_view port;
  };
  End ReadEnd(const Json& json) const {
    const std::string_view text = json.Text();
    // Only the first dot separates: "a.b.c" means the port "b.c" of the node "a".
    const size_t dot = text.find('.');
    if (dot == text.npos) json.Fail("expected \"node.port\", found \"" + json.Text() + '"');
    const auto found = byId.find(text.substr(0, dot));
    if (found == byId.end()) json.Fail("there is no node \"" + std::string(text.substr(0, dot)) + '"');
    return {*found->second, text.substr(dot + 1)};
  }

  const ClassTable& classes;
  AssetFieldReader fields;
  // Declared before graph, which refers to the pattern inside this asset; members are initialized
  // in the order of their declaration.
  const std::shared_ptr<GraphAsset> asset;
  Graph& graph;
  // The keys are views of the ids within the nodes, so an id must not change while reading. The
  // nodes live on the heap and stay put as the graph grows.
  std::unordered_map<std::string_view, GraphNode*> byId;
};

void AddGraphContent(Assets& assets) {
  // Only classes listed in this table can be named in a document; ReadNode() refuses others.
  assets.classes.Add<MacroNode>();
  assets.classes.Add<MacroInputNode>();
  assets.classes.Add<MacroOutputNode>();
  assets.classes.Add<BranchNode>();
  assets.classes.Add<WaitNode>();
  assets.classes.Add<FinishNode>();
  assets.RegisterLoader("Graph", [](const AssetFile& file) -> std::vector<std::shared_ptr<Asset>> {
    // Each file gets a reader of its own, so ids need to be unique only within one graph.
    return {GraphReader(file).Read(*file.document)};
  });
}

}  // namespace lumora
