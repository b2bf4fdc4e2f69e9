#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "base/json.h"

// Whether the game can use what was made of the sources.
namespace lumora::live {

class Sources;
struct Document;
struct ValueReader;

// What became of a document that the game has read.
struct Reading {
  struct Mistake {
    std::string path;  // in the document; empty for the whole
    std::string reason;
  };
  std::vector<Mistake> mistakes;
  std::set<std::string, std::less<>> asked;  // paths that somebody has looked for, whether they are there or not
};

struct BundleMistake {
  std::string file;  // from the bundle's folder
  int line = 0, column = 0;
  std::string reason;
};

// A game that reads documents with its own classes: tools/live/publisher/game_reader.h. Only the latest is to be used.
class DocumentReader {
 public:
  virtual ~DocumentReader() = default;
  virtual Reading ReadConfig(const Json& document, bool onEachPlatform) = 0;
  // Beside the configuration that was read last. `published` is what players have of it now, or null.
  virtual Reading ReadEvent(const Json& document, const Json* published) = 0;
  virtual std::vector<BundleMistake> ReadBundle(const std::string& location) = 0;
  virtual std::vector<std::string> OtherProfiles() = 0;
};

// Without a profile it makes the players' own game. `files` are the bytes behind each location.
using MakeReader = std::function<std::unique_ptr<DocumentReader>(const std::string& profile,
                                                                 const std::map<std::string, std::string>& files)>;

// What players have of an event now, if they have it.
using Published = std::function<std::optional<Json>(const Document& event)>;

// Whose games look for mistakes in the configuration. Those of all profiles take longer.
enum class Readers { Players, AllProfiles };

// Throws a std::runtime_error with a line for each mistake, at its place. A value that nobody reads is one if it was
// written below `folder`.
void Try(const Sources& sources, const ValueReader& values, const std::filesystem::path& folder, Readers readers,
         const MakeReader& makeReader, const Published& published);

}  // namespace lumora::live
