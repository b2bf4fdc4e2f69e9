#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "puzzle/view/replays/replay.h"

namespace lumora {

class Assets;

// Where replays are kept. Bind one to keep them elsewhere than among the device's files.
struct ReplayFolder {
  std::filesystem::path path;
  static ReplayFolder OfDevice();
};

// The latest replays: a file each, and "replays.txt", which lists them.
class ReplayStorage {
 public:
  static constexpr size_t MAX_REPLAYS = 5;

  // Reads the list; a broken one is logged and deleted. The assets hold the catalogue that levels are read with.
  ReplayStorage(ReplayFolder folder, Assets& assets);

  const std::vector<std::string>& Replays() const { return meta; }  // names of files, oldest first

  // Null when there is no such one, or its file is gone. A damaged one throws std::runtime_error, which names the file.
  std::shared_ptr<Replay> GetReplay(int index) const;
  std::shared_ptr<Replay> GetLastReplay() const { return GetReplay(static_cast<int>(meta.size()) - 1); }

  // The oldest one makes room for it. When the disk refuses, that is logged and all stays as it was.
  void AddReplay(const Replay& replay);

 private:
  std::filesystem::path IndexFile() const { return folder / "replays.txt"; }
  std::string FreeName() const;

  std::filesystem::path folder;
  Assets& assets;
  std::vector<std::string> meta;
};

}  // namespace lumora
