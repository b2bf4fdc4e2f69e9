#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace lumora::tale {

// A graph's document (engine/graphs/graph_asset.h) while it is written.
class GraphDraft {
 public:
  using Members = std::vector<Json::Member>;

  // Answers with the node's id. `place` is what it was made of.
  std::string Add(const Json& place, const Json& className, Members values = {}, Members settings = {});
  void Connect(const std::string& output, const std::string& input);  // "node.port"
  Json Document() const;

 private:
  Json nodes = Json::List(), connections = Json::List();
};

// What such a document gives a node's port; null: nothing.
const Json* ValueOf(const Json& node, std::string_view port);

}  // namespace lumora::tale
