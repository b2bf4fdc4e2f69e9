#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/guid.h"
#include "engine/objects/describe.h"

namespace lumora {

// A tree whose nodes have ids. A payload is told from others by its identity, not by its value. Searches go through the
// node itself and all below it, parents first, and answer a new empty node when they find none. Unused in this game.
template <class T>
class TreeNode : public std::enable_shared_from_this<TreeNode<T>> {
 public:
  using Payload = std::shared_ptr<T>;
  using Node = std::shared_ptr<TreeNode>;
  using Nodes = std::vector<Node>;
  using Predicate = std::function<bool(const TreeNode&)>;

  static Node New(Payload data = nullptr) { return Node(new TreeNode(std::move(data), std::make_shared<Nodes>())); }
  Node Twin() const { return Node(new TreeNode(Data, childs)); }  // with a new id; the two share their children
  static std::string GenerateID(std::string id = "") { return id.empty() ? Guid::New().Text() : id; }

  Payload Data;
  std::string ID = GenerateID(), ParentID;
  const Nodes& Childs() const { return *childs; }
  bool HasChilds() const { return !childs->empty(); }

  Node AddChild(Payload data) { return AddChild(New(std::move(data)), false); }
  Node AddChild(Node child, bool createNewInstace) {
    if (createNewInstace) child = child->Twin();
    child->ParentID = ID;
    return childs->emplace_back(std::move(child));
  }
  void RemoveChild(const Payload& data) {
    const Node child = GetNode(data);
    std::erase(*FindParent(child->ParentID)->childs, child);
  }
  void RemoveAll(const Predicate& matches) {  // but for this node
    Nodes leaving = Walk();
    std::erase_if(leaving, [&](const Node& node) { return !matches(*node); });
    for (const Node& parent : Walk())
      std::erase_if(*parent->childs, [&](const Node& child) { return std::ranges::count(leaving, child); });
  }

  Nodes Walk() {
    Nodes all{this->shared_from_this()};
    for (const Node& child : *childs) std::ranges::copy(child->Walk(), std::back_inserter(all));
    return all;
  }
  bool HasNode(const Payload& data) { return std::ranges::count(Walk(), data, &TreeNode::Data) > 0; }
  Node GetNode(const Payload& data) { return First(&TreeNode::Data, data); }
  Node FindParent(const std::string& parentID) { return First(&TreeNode::ID, parentID); }
  Nodes FindParents(const Predicate& matches) {  // once for each child that matches; below those it does not look
    Nodes parents;
    for (const Node& child : *childs)
      std::ranges::copy(matches(*child) ? Nodes{this->shared_from_this()} : child->FindParents(matches),
                        std::back_inserter(parents));
    return parents;
  }

  Json ToJson() const {
    std::string data = "null";
    if (JsonWriter out(data); Data) data.clear(), FieldTypeOf<T>().write(Data.get(), out);
    Json below = Json::List();
    for (const Node& child : *childs) below.Add(child->ToJson());
    return Json::Object({{"Data", Json::Parse(data)},
                         {"Childs", below},
                         {"ParentID", ParentID},
                         {"ID", ID},
                         {"HasChilds", HasChilds()}});
  }
  static Node FromJson(const Json& json) {
    const Node node = New(json.At("Data").IsNull() ? nullptr : std::make_shared<T>());
    if (FieldReader reader; node->Data) FieldTypeOf<T>().read(node->Data.get(), json.At("Data"), reader);
    for (const Json& child : json.At("Childs").Items()) node->childs->push_back(FromJson(child));
    node->ParentID = json.At("ParentID").Text();
    node->ID = json.At("ID").Text();
    return node;
  }

 private:
  TreeNode(Payload data, std::shared_ptr<Nodes> childs) : Data(std::move(data)), childs(std::move(childs)) {}

  template <class Value>
  Node First(Value TreeNode::*field, const Value& value) {
    const Nodes all = Walk();
    const auto found = std::ranges::find(all, value, field);
    return found == all.end() ? New() : *found;
  }

  const std::shared_ptr<Nodes> childs;
};

}  // namespace lumora
