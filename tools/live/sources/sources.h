#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "base/json.h"
#include "tools/live/sources/source_tree.h"

namespace lumora::live {

// A document in the backend's form, still without "version" and "updatedAt".
struct Document {
  std::string name;
  int32_t id = 0;
  Json content;
  Json listed = Json::Object();      // what its list tells of it
  std::optional<Edition> edition{};  // of what is on for a time
  std::filesystem::path file{};      // its source
};

// What folders of sources (content/README.md) come to. Each that is added changes the configuration, and its other
// files replace those of the same name. Mistakes are thrown as std::runtime_error, with file and line.
class Sources {
 public:
  explicit Sources(ValueReader& values) : values(values) {}

  void Add(const std::filesystem::path& folder);

  Document Config() const;
  OrderedMap<std::string, Document> flows, events, experiments, problems;

  // The same once more, as they were written.
  SourceTree config;
  OrderedMap<std::string, SourceTree> eventTrees;
  OrderedMap<std::string, Document> mutations;  // of the configuration

 private:
  using Reader = Document (Sources::*)(const std::string& name, const Json& source);
  void ReadAll(const std::filesystem::path& folder, Reader read, OrderedMap<std::string, Document>& documents);
  Document ReadFlow(const std::string& name, const Json& source);
  Document ReadEvent(const std::string& name, const Json& source);
  Document ReadExperiment(const std::string& name, const Json& source);
  Document ReadProblem(const std::string& name, const Json& source);

  struct Period {
    DateTime starts, ends;
    Edition edition;
  };
  Period ReadPeriod(std::string_view kind, const std::string& name, const Json& source) const;

  // The levels of the game bring what is new, each with its demonstration. Whatever else has levels may only ask for
  // what its players know by then.
  void FollowLessons();
  void CheckLessons(const Json& event) const;
  void CheckLessons(const Json& values, int levelsWon) const;

  ValueReader& values;
  OrderedMap<std::string, Kinds> flowVariables;
  OrderedMap<std::string, int32_t> experimentIds;
  std::map<std::string, int> lessons;  // the level that explains each thing to know
};

}  // namespace lumora::live
