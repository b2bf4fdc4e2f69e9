#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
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
// disk they are saved, and whatever a crash leaves undone is done at the next start.
class JointSave {
 public:
  static bool Write(SdkRuntime& sdk, const std::vector<PreparedState>& states);

  // Before any other file is read or written. False when the disk refuses; then this comes again first.
  static bool Finish(SdkRuntime& sdk);

 private:
  static bool IsUnfinished(SdkRuntime& sdk);
};

}  // namespace lumora
