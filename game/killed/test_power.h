#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace lumora {

// For tests: knows what of a folder has reached the disk for sure, and leaves it as a power cut might. What was written
// or renamed and not yet synced is there, lost or torn, each by itself. The caller sees to it that nothing changes
// meanwhile.
class PowerCuts {
 public:
  using Path = std::filesystem::path;

  explicit PowerCuts(Path folder);
  void Note(int file);  // this file or folder of ours is synced
  bool IsOurs(int file) const;

  // Into a new folder. Without a chance all is lost that can be, or else as it falls.
  void Leave(const Path& copy, uint32_t chance) const;

  static std::vector<Path> FilesIn(const Path& folder);  // and below it

 private:
  using File = std::pair<uint64_t, uint64_t>;  // its number, which others may have had before, and its birth
  static Path PathOf(int file);
  static File FileAt(const Path& path);  // zeros when there is none
  std::string Synced(const File& file) const;

  const Path folder;
  std::map<Path, File> names;            // as the folders were last synced
  std::map<File, std::string> contents;  // as the files were
};

}  // namespace lumora
