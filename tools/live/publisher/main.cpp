/*
 * Checks or publishes live content from the command line. Device::Current() is pointed at the
 * content beside the executable, the store is worked out from the options, and live::Check or
 * live::Publish does the work with ReadWithGame as its reader. Errors travel as exceptions to the
 * end of main, which prints them and returns 1; a wrong call returns 2.
 */
#include <fcntl.h>
#include <sys/file.h>

#include <algorithm>
#include <cstdio>
#include <map>

#include "backend/local/content_store.h"
#include "engine/device/claimed_folder.h"
#include "engine/device/device.h"
#include "tools/live/live.h"
#include "tools/live/publisher/game_reader.h"

using namespace lumora;

namespace {

int Usage() {
  std::fputs(R"(usage: live publish [--from FOLDER] [--data FOLDER | --store FOLDER]
       live check

publish  offers content/live, or another folder, to the game: through the server inside the game that keeps its data in
         --data, or through the store of a running local_backend ("datastorage" in its data)
check    looks through content/shipped and content/live; the build does this
)",
             stderr);
  return 2;
}

// Where a slip of the hand leads, nobody would find what is published.
void ExpectOneOf(std::initializer_list<const char*> signs, const std::filesystem::path& folder, const char* complaint) {
  if (std::ranges::none_of(signs, [&](const char* sign) { return std::filesystem::exists(folder / sign); }))
    throw std::runtime_error(folder.string() + ": error: " + complaint);
}

// A named store goes first, then a data folder, then the default one. main has already refused a
// call that names both.
std::filesystem::path StoreFor(const std::filesystem::path& data, const std::filesystem::path& store) {
  if (!store.empty()) {
    ExpectOneOf({"config"}, store, "no server has its store here");
    return store;
  }
  if (!data.empty()) {
    ExpectOneOf({"files", "backend/datastorage"}, data, "no game keeps its data here");
    return data / "backend/datastorage";
  }
  ClaimedFolder::Make(Device::DefaultDataFolder());
  return Device::DefaultDataFolder() / "backend/datastorage";
}

}  // namespace

int main(int count, char** arguments) try {
  std::map<std::string, std::string> options{{"--from", "content/live"}, {"--data", ""}, {"--store", ""}};
  for (int i = 2; i < count; i += 2) {
    // Options come in pairs, so a name without a value ends in the usage: for "live check now", i
    // is 2, count is 3 and i + 1 == count.
    if (i + 1 == count || !options.contains(arguments[i])) return Usage();
    options[arguments[i]] = arguments[i + 1];
  }
  const auto build = std::filesystem::canonical("/proc/self/exe").parent_path().parent_path();
  const live::Places places{.made = build / "made/shipped"};
  // This comes before Check and Publish, because ReadWithGame reads on the content that the
  // current device ships.
  Device::Current().shippedFiles = build / "content";
  const std::string command = count > 1 ? arguments[1] : "";
  if (command == "check" && count == 2) return live::Check(places, DateTime::UtcNow(), live::ReadWithGame), 0;
  if (command != "publish" || (!options["--data"].empty() && !options["--store"].empty())) return Usage();

  const ContentStore store(StoreFor(options["--data"], options["--store"]));
  std::filesystem::create_directories(store.folder);
  // The descriptor stays open, so the lock holds until the process ends, and a second publisher
  // waits here.
  flock(open(store.folder.c_str(), O_RDONLY), LOCK_EX);  // two at once would mix their files in one version
  const auto warn = [](const std::string& line) { std::fprintf(stderr, "%s\n", line.c_str()); };
  for (const std::string& line :
       live::Publish(places, options["--from"], store, DateTime::UtcNow(), live::ReadWithGame, warn))
    std::printf("%s\n", line.c_str());
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
