#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "tools/live/trial.h"

// Makes documents of the sources that content/README.md teaches: those that the game brings along, and those that it
// downloads. A mistake is thrown as std::runtime_error with its file and line, before anything has changed.
//
// Nobody keeps versions by hand. What is shipped takes the time at which it changed as its version; what is published
// counts on from there, so it stays below whatever a later build ships.
namespace lumora {
class ContentStore;
}

namespace lumora::live {

struct Places {
  std::filesystem::path content = "content";  // with shipped/, the settings, the palette and the backend's catalogue
  std::filesystem::path made;                 // the build's: the ledger of what is shipped, and pictures once drawn
};

// Turns content/shipped into `made`/resources: the configuration, its files, game events, and the SDK's settings with
// their lists.
void Ship(const Places& places, DateTime now);

// Makes the store offer what is shipped, with the changes of the folder. Answers with a line for each new version,
// and for each thing whose time has passed. With a reader the game must be able to use it all. What would end for its
// players before its time is told to `warn` while nothing has changed yet.
using Warn = std::function<void(const std::string& line)>;
std::vector<std::string> Publish(
    const Places& places, const std::filesystem::path& folder, const ContentStore& store, DateTime now,
    const MakeReader& makeReader = {}, const Warn& warn = [](const auto&) {});

// Looks through all sources as the games of all profiles do: what is shipped by itself, and with what content/live
// changes.
void Check(const Places& places, DateTime now, const MakeReader& makeReader);

}  // namespace lumora::live
