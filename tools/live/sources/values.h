#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/json.h"
#include "tools/live/sources/edition.h"
#include "tools/live/sources/vocabulary.h"

namespace lumora::live {

// Where something was written. Line 0: the file or folder as a whole.
struct Place {
  std::filesystem::path file;
  int line = 0, column = 0;
  std::string Text() const;  // "content/live/events/harvest_season.json:14:5"
};

// Turns the values of sources into the backend's NodeVar, such as {"nin": {"val": 3}}. Numbers, texts and Booleans
// stand as they are; the other kinds are marked, as in {"$item": "Crystal"}. content/README.md lists the marks.
struct ValueReader {
  const Vocabulary& vocabulary;
  DateTime now;
  std::filesystem::path drawn;     // where pictures are kept once they are drawn
  std::filesystem::path won;       // and here is a file for each level that somebody has won
  std::filesystem::path folder{};  // from which the names of files count
  std::filesystem::path file{};    // which is being read
  DateTime day = now;              // from which relative dates count
  std::optional<int> edition{};    // of the event that is being read: its number
  std::function<Edition(const std::string& key)> lastEditionOf{};
  std::function<uint32_t(const std::string& file, const std::string& bytes)> versionOf{};
  OrderedMap<std::string, int32_t> flows{};
  std::map<std::string, std::string> files{};  // the bytes of all that were named, by location
  std::set<std::filesystem::path> named{};     // what stands in `folder` and was named, or something in it

  struct LevelFile {
    std::filesystem::path source;
    std::string location;
    std::set<std::string> thingsToKnow;  // puzzle/level/things_to_know.h
  };
  std::vector<LevelFile> levels{};                         // all that were named
  std::map<std::string, std::filesystem::path> bundles{};  // likewise: the folder behind each location

  static bool IsValue(const Json& source);  // and neither a group nor a list
  // One that takes the place of another is of its kind; a whole number may stand for any number.
  Json Read(const Json& source, const Json* replaced = nullptr);
  std::filesystem::path Named(const Json& name);  // the file or folder
  Json Level(const Json& name, bool zipped);
  Json FlowId(const Json& name) const;
  Place PlaceOf(const Json& source) const { return {file, source.Line(), source.Column()}; }

 private:
  Json Marked(const Json& source);
  Json File(const Json& source);
  Json Bundle(const Json& name);
  Json Segments(const Json& source) const;
  Json Binary(const std::filesystem::path& name, std::string bytes, bool zipped, bool delayed);
};

Json NodeVar(const char* code, Json value);
const std::string& CodeOf(const Json& nodeVar);  // "nin"
const Json& ValOf(const Json& nodeVar);
std::optional<VariableType> KindInFormulas(const Json& nodeVar);  // nothing when they cannot read it

}  // namespace lumora::live
