/*
 * Grows a tree of values from JSON sources and writes it out in the backend's form. Files, folders
 * and level folders all end in Change, which lays one source over a node and calls itself for the
 * nodes below. A node counts as a group while its value is null, and a source that would turn a
 * filled group into a value, or a value into a group, is refused. Mutation and Replacements leave
 * the tree as it is: they read other values for its nodes, using the present ones as the pattern
 * for their kind.
 */
#include "tools/live/sources/source_tree.h"

#include <algorithm>

#include "base/json_file.h"
#include "tools/live/sources/formula_text.h"
#include "tools/live/sources/reading.h"

namespace lumora::live {
namespace {

// Dots separate the names in a path, and "$" marks keys with a meaning of their own, like
// "$levels".
bool IsNodeName(const std::string& name) { return !name.empty() && name.find_first_of(".$") == name.npos; }

void AddReplacements(const SourceTree& tree, const std::string& path, const Json& source, ValueReader& values,
                     std::vector<Json::Member>& all) {
  // The empty path finds the tree itself, which is where the recursion starts.
  const SourceTree* const node = tree.Find(path);
  if (!node) source.Fail("there is no node " + Quoted(path));
  if (node->value.IsNull()) {
    if (!source.IsObject() || ValueReader::IsValue(source))
      source.Fail(Quoted(path) + " is a group: name the values in it");
    for (const auto& [name, below] : source.Members())
      AddReplacements(tree, path.empty() ? name : path + '.' + name, below, values, all);
    return;
  }
  // The two ways to write a path can meet: {"a.b": 1, "a": {"b": 2}} comes to "a.b" twice.
  if (std::ranges::count(all, path, &Json::Member::key)) source.Fail(Quoted(path) + " is set twice");
  all.push_back({path, values.Read(source, &node->value)});
  all.back().value.PlaceAt(source);
}

}  // namespace

// The reference lasts only until a sibling is added, since the children live in a vector that may
// move them.
SourceTree& SourceTree::Child(const std::string& childName) {
  const auto found = std::ranges::find(children, childName, &SourceTree::name);
  return found != children.end() ? *found : children.emplace_back(childName);
}

void SourceTree::Change(const Json& source, ValueReader& values) {
  place = values.PlaceOf(source);
  if (source.IsObject() && source.Find("$levels")) return AddLevels(source, values);
  if (ValueReader::IsValue(source)) {
    if (!children.empty()) source.Fail("a value cannot stand for a group");
    // A value that is already there sets the kind for the new one; a new node takes whatever kind
    // the source has.
    value = values.Read(source, value.IsNull() ? nullptr : &value);
    return;
  }
  if (!value.IsNull()) source.Fail("a group cannot stand for a value");
  if (source.IsList()) {
    // A list replaces the whole group, and its items are named by position: two items become "0"
    // and "1".
    children.clear();
    for (const Json& item : source.Items()) Child(std::to_string(children.size())).Change(item, values);
    return;
  }
  for (const auto& [key, below] : source.Members()) {
    if (!IsNodeName(key)) below.Fail("a name is not empty, and has no dot and no \"$\"");
    // Null has to be sorted out before Child is called, which would create the very node that is
    // to go.
    if (!below.IsNull()) {
      Child(key).Change(below, values);
      continue;
    }
    if (!std::erase_if(children, [&, &key = key](const SourceTree& child) { return child.name == key; }))
      below.Fail("there is no node " + Quoted(key) + " to take away");
    // Remembered with its place, as the levels of the game may not go: FollowLessons reports them
    // from here.
    taken[key] = values.PlaceOf(below);
  }
}

// A group for each level of a folder, with its file as "config" and the other values of the source.
void SourceTree::AddLevels(const Json& source, ValueReader& values) {
  const Json& folder = source.At("$levels");
  Json shared = source;
  // Each level is changed by this copy; with "$levels" still in it, Change would come back here
  // without end.
  shared.Remove("$levels");
  const std::filesystem::path named = values.Named(folder);
  const auto files = EntriesOf(named);
  if (files.empty()) folder.Fail("there are no levels in " + named.string());
  for (const std::filesystem::path& file : files) {
    if (file.extension() != ".json") continue;
    SourceTree& level = Child(file.stem());
    level.Change(shared, values);
    // Set after Change, which has put the place of the shared source here; complaints about a
    // level should name its own file. "config" comes last too, so the file wins over a shared
    // "config".
    level.place = {file};
    level.Child("config").value = values.Level(folder.Text() + '/' + file.filename().string(), true);
  }
}

void SourceTree::ChangeByFolder(const std::filesystem::path& folder, ValueReader& values) {
  for (const std::filesystem::path& entry : EntriesOf(folder)) {
    const bool isFolder = std::filesystem::is_directory(entry);
    const std::string node = isFolder ? entry.filename() : entry.stem();
    if (!IsNodeName(node) || !value.IsNull() || (!isFolder && entry.extension() != ".json"))
      throw std::runtime_error(entry.string() + ": error: expected NAME.json or a folder, for a node of a group");
    // Set before anything is read, for the places that are taken from the source.
    values.file = entry;
    if (isFolder)
      Child(node).ChangeByFolder(entry, values);
    else
      ReadJsonFile(entry, [&](const Json& source) { Change(Tagged(node, source), values); });
  }
}

const SourceTree* SourceTree::Find(std::string_view path) const {
  if (path.empty()) return this;
  const size_t dot = path.find('.');
  const auto child = std::ranges::find(children, path.substr(0, dot), &SourceTree::name);
  // A dot at the end is refused here: the rest of "a." would be empty, and the empty path finds
  // the group itself.
  if (child == children.end() || dot == path.size() - 1) return nullptr;
  return dot == path.npos ? &*child : child->Find(path.substr(dot + 1));
}

std::vector<Json::Member> SourceTree::Replacements(const Json& source, ValueReader& values) const {
  std::vector<Json::Member> all;
  AddReplacements(*this, "", source, values, all);
  return all;
}

Json SourceTree::Nodes() const {
  Json nodes = Json::List();
  for (const SourceTree& child : children) {
    const bool isGroup = child.value.IsNull();
    Json node = Json::Object({{"name", child.name}, {"id", child.name}});
    node[isGroup ? "children" : "value"] = isGroup ? child.Nodes() : child.value;
    nodes.Add(Tagged(isGroup ? "gr" : "va", std::move(node)));
  }
  return nodes;
}

Json SourceTree::Mutation(const std::string& mutation, const Json& source, ValueReader& values) const {
  AllowOnly(source, {"path", "segments"});
  const Json& path = source.At("path");
  const SourceTree* const changed = Find(path.Text());
  // The root has no name of its own to give as "node", so a mutation must start below it.
  if (!changed || changed == this) path.Fail("there is no node " + Quoted(path.Text()));

  Json segments = Json::List();
  for (const auto& [segment, rule] : source.At("segments").Members()) {
    AllowOnly(rule, {"who", "values"});
    Json list = Json::List();
    // Paths are relative to the changed node: for "shop" and {"price": 2} the path is "price". If
    // the changed node is itself a value, the path is empty and Find gives that node back.
    for (const auto& [below, var] : changed->Replacements(rule.At("values"), values))
      list.Add(Json::Object({{"node", changed->Find(below)->name}, {"var", var}, {"path", below}}));
    const Json who = ConditionAt(rule, "who", {.traits = values.vocabulary.traits, .edition = values.edition});
    segments.Add(Json::Object({{"values", list}, {"name", segment}, {"segment", who}, {"id", segment}}));
  }
  return Json::Object(
      {{"name", mutation}, {"path", path.Text()}, {"id", mutation}, {"segments", segments}, {"node", changed->name}});
}

}  // namespace lumora::live
