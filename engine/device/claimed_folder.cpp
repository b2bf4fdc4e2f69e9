#include "engine/device/claimed_folder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <stdexcept>

#include "base/files.h"
#include "engine/device/device.h"

namespace lumora {

ClaimedFolder::Lock::~Lock() {
  if (file >= 0) close(file);
}

ClaimedFolder::ClaimedFolder(const std::filesystem::path& folder) {
  Make(folder);
  const std::filesystem::path files = folder / Device::FilesFolder;
  std::error_code refusal;
  std::filesystem::create_directories(files, refusal);
  CloseToOthers(files);
  for (const auto& place : {folder, files})
    if (!refusal && access(place.c_str(), R_OK | W_OK | X_OK) != 0) refusal = LastRefusal();
  if (refusal) throw std::runtime_error("Nothing can be kept in " + folder.string() + ": " + refusal.message());
  // As after a start by the machine's administrator: the game would take what it may not read for damaged.
  for (const auto& entry : std::filesystem::directory_iterator(files))
    if (access(entry.path().c_str(), R_OK) != 0)
      throw std::runtime_error("The game may not read " + entry.path().string() + ": " + LastRefusal().message());

  // The folder around it may be a server's, too, and that one locks it.
  lock.file = open(files.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (flock(lock.file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)  // some disks know no locks
    throw std::runtime_error("The folder " + folder.string() + " is in use by another game");
}

void ClaimedFolder::Make(const std::filesystem::path& folder) {
  std::error_code error;
  const bool isNew = std::filesystem::create_directories(folder, error);
  if (isNew || std::filesystem::is_empty(folder, error) || folder == Device::DefaultDataFolder()) CloseToOthers(folder);
}

}  // namespace lumora
