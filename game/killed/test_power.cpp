#include "game/killed/test_power.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <functional>
#include <set>

#include "base/files.h"

namespace lumora {

namespace fs = std::filesystem;

// What lies there at first has been there for long.
PowerCuts::PowerCuts(Path given) : folder(std::move(given)) {
  for (const Path& path : FilesIn(folder)) {
    names[path] = FileAt(path);
    contents[names[path]] = ReadFile(path).value_or("");
  }
}

fs::path PowerCuts::PathOf(int file) { return fs::read_symlink("/proc/self/fd/" + std::to_string(file)); }

PowerCuts::File PowerCuts::FileAt(const Path& path) {
  struct statx facts {};
  statx(AT_FDCWD, path.c_str(), 0, STATX_INO | STATX_BTIME, &facts);
  return {facts.stx_ino, facts.stx_btime.tv_sec * 1'000'000'000 + facts.stx_btime.tv_nsec};
}

std::vector<fs::path> PowerCuts::FilesIn(const Path& folder) try {
  std::vector<Path> files;
  for (const auto& entry : fs::recursive_directory_iterator(folder))
    if (entry.is_regular_file()) files.push_back(entry);
  return files;
} catch (const fs::filesystem_error&) {
  return FilesIn(folder);  // one was just replaced
}

std::string PowerCuts::Synced(const File& file) const {
  const auto found = contents.find(file);
  return found == contents.end() ? "" : found->second;
}

bool PowerCuts::IsOurs(int file) const { return PathOf(file).native().starts_with(folder.native()); }

void PowerCuts::Note(int file) {
  const Path path = PathOf(file);
  if (!fs::is_directory(path)) {
    contents[FileAt(path)] = ReadFile(path).value_or("");
    return;
  }
  std::erase_if(names, [&](const auto& name) { return name.first.parent_path() == path; });
  for (const Path& entry : FilesIn(path))
    if (entry.parent_path() == path) names[entry] = FileAt(entry);
}

void PowerCuts::Leave(const Path& copy, uint32_t chance) const {
  std::set<Path> paths;
  for (const auto& [path, file] : names) paths.insert(path);
  for (const Path& path : FilesIn(folder)) paths.insert(path);
  for (const Path& path : paths) {
    const auto falls = [&](const char* what) {
      return chance && std::hash<std::string>()(path.native() + what + std::to_string(chance)) % 2;
    };
    File now;
    std::string latest;
    do {  // another thread may replace it meanwhile
      now = FileAt(path);
      latest = ReadFile(path).value_or("");
    } while (FileAt(path) != now);
    const auto before = names.find(path);
    const bool hasItsName = (before != names.end() && before->second == now) || falls("its name");
    const File left = hasItsName ? now : before == names.end() ? File() : before->second;
    if (left == File()) continue;
    std::string content = Synced(left);
    // The disk may have the new length before what is new, which then reads as zeros.
    if (left == now && falls("its length")) {
      const auto changed = std::ranges::mismatch(content, latest).in2, middle = changed + (latest.end() - changed) / 2;
      if (!falls("its middle")) std::fill(changed, middle, '\0');
      if (!falls("its end")) std::fill(middle, latest.end(), '\0');
      content = latest;
    }
    WriteFile(copy / path.lexically_relative(folder), content);
  }
}

}  // namespace lumora
