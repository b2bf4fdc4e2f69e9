#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <system_error>
#include <vector>

namespace lumora {

class PersistenceManager;
class SdkRuntime;

// A state that is ready for its file.
struct PreparedState {
  PersistenceManager* file;
  std::string text;
  uint64_t number;  // of this state among those of its file
};

// Writes files that are right only together, such as the player's goods and the profile that counts them as received:
// after a crash all of them are new, or none is. They go into one file first, "unfinishedSave.qv"; once that is on the
// disk they are saved. What a crash or a full disk leaves undone is done before they are written again, and until then
// this one is read in place of theirs.
class JointSave {
 public:
  static bool Write(SdkRuntime& sdk, const std::vector<PreparedState>& states);

  // Answers why the disk refuses, if it does; then this comes again first.
  static std::error_code Finish(SdkRuntime& sdk);
  // What waits to be written into this file.
  static std::optional<std::string> TextFor(SdkRuntime& sdk, const std::filesystem::path& file);

 private:
  static bool IsUnfinished(SdkRuntime& sdk);
};

}  // namespace lumora
