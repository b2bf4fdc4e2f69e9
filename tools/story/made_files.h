#pragma once
#include <filesystem>
#include <map>
#include <set>
#include <string>

#include "base/json.h"

namespace lumora::tale {

// The documents that are made of the story's sources. Values that were copied from a source still know their line, and
// "origins.json" keeps that, so that the check of the content can tell a mistake at its source:
//
//   {"resources/story/r01_m03.json": {"source": "content/story/r_01/r01_m03.json", "lines": [1, 1, 4, 4, 5 ...]}}
class MadeFiles {
 public:
  void Add(const std::string& name, const Json& document, const std::filesystem::path& source);  // "resources/a.json"
  void Claim(const std::string& id, const Json& place);   // saved games know things by it: once in the whole story
  void Write(const std::filesystem::path& folder) const;  // in place of all that is in it

  std::map<std::string, std::string> texts;

 private:
  Json origins = Json::Object();
  std::set<std::string> ids;
};

}  // namespace lumora::tale
