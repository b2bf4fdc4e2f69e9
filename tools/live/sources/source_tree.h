#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/json.h"
#include "tools/live/sources/values.h"

namespace lumora::live {

// A tree of values that grows from sources: the configuration, or a game event.
struct SourceTree {
  std::string name;
  Json value{};  // a NodeVar; null in a group
  std::vector<SourceTree> children{};
  Place place{};                         // of the last change
  std::map<std::string, Place> taken{};  // children that were taken away

  // Lays a source over what is there. Objects add to their group, values and lists replace, null takes away.
  void Change(const Json& source, ValueReader& values);
  void ChangeByFolder(const std::filesystem::path& folder, ValueReader& values);  // each file and folder is a node
  SourceTree& Child(const std::string& name);                                     // a new one is a group

  const SourceTree* Find(std::string_view path) const;
  SourceTree* Find(std::string_view path) { return const_cast<SourceTree*>(std::as_const(*this).Find(path)); }
  // Other values for those below: {"a.b": 1} or {"a": {"b": 1}} give the NodeVar of each path.
  std::vector<Json::Member> Replacements(const Json& source, ValueReader& values) const;

  Json Nodes() const;                                                                     // as the backend's Node
  Json Mutation(const std::string& name, const Json& source, ValueReader& values) const;  // and its Mutation

 private:
  void AddLevels(const Json& source, ValueReader& values);
};

}  // namespace lumora::live
