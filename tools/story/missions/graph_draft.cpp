#include "tools/story/missions/graph_draft.h"

namespace lumora::tale {

std::string GraphDraft::Add(const Json& place, const Json& className, Members values, Members settings) {
  const std::string id = 'n' + std::to_string(nodes.Items().size());
  settings.insert(settings.begin(), {{"id", id}, {"class", className}});
  if (!values.empty()) settings.push_back({"values", Json::Object(std::move(values))});
  Json node = Json::Object(std::move(settings));
  node.PlaceAt(place);
  nodes.Add(std::move(node));
  return id;
}

void GraphDraft::Connect(const std::string& output, const std::string& input) {
  connections.Add(Json::List({output, input}));
}

Json GraphDraft::Document() const {
  return Json::Object({{"class", "Graph"}, {"nodes", nodes}, {"connections", connections}});
}

const Json* ValueOf(const Json& node, std::string_view port) {
  const Json* const values = node.Find("values");
  return values ? values->Find(port) : nullptr;
}

}  // namespace lumora::tale
