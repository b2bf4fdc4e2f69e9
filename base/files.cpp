#include "base/files.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <fstream>

#include "base/thread_pool.h"

namespace lumora {

std::error_code LastRefusal() { return {errno ? errno : EIO, std::generic_category()}; }

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error)) return std::nullopt;
  std::ifstream file(path, std::ios::binary | std::ios::ate);
  if (!file) return std::nullopt;
  std::string content(static_cast<size_t>(file.tellg()), '\0');
  file.seekg(0);
  if (!file.read(content.data(), static_cast<std::streamsize>(content.size()))) return std::nullopt;
  return content;
}

// Opens the file with missing folders; negative when the disk refuses.
static int OpenToWrite(const std::filesystem::path& path, int how) {
  std::error_code toldBelow;
  if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path(), toldBelow);
  return open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | how, 0644);
}

static bool WriteAll(int file, std::string_view content) {
  while (!content.empty()) {
    const ssize_t written = write(file, content.data(), content.size());
    if (written <= 0) return false;
    content.remove_prefix(static_cast<size_t>(written));
  }
  return true;
}

static std::filesystem::path FolderOf(const std::filesystem::path& path) {
  return path.has_parent_path() ? path.parent_path() : ".";
}

static bool ReplaceFile(const std::filesystem::path& path, std::string_view content, bool isSynced) {
  std::filesystem::path fresh = path;
  fresh += ".new";
  const int file = OpenToWrite(fresh, O_TRUNC);
  if (file < 0) return false;
  bool good = WriteAll(file, content) && (!isSynced || fsync(file) == 0);
  good = close(file) == 0 && good && MoveFile(fresh, path) && (!isSynced || SyncFile(FolderOf(path)));
  if (!good) unlink(fresh.c_str());
  return good;
}

bool WriteFile(const std::filesystem::path& path, std::string_view content) {
  return ReplaceFile(path, content, false);
}
bool WriteSyncedFile(const std::filesystem::path& path, std::string_view content) {
  return ReplaceFile(path, content, true);
}

bool SaveFile(const std::filesystem::path& path, std::string_view content) {
  if (!WriteFile(path, content)) return false;
  SyncSoon(path);
  return true;
}

bool AppendToFile(const std::filesystem::path& path, std::string_view text) {
  const int file = OpenToWrite(path, O_APPEND);
  if (file < 0) return false;
  const off_t size = lseek(file, 0, SEEK_END);
  const bool good = WriteAll(file, text), isWhole = good || ftruncate(file, size) == 0;
  return close(file) == 0 && good && isWhole;
}

bool SyncFile(const std::filesystem::path& path) {
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return false;
  const bool good = fsync(file) == 0 || errno == EINVAL;  // some disks know no such wait for folders
  return close(file) == 0 && good;
}

// Made before main() begins, and so there for whoever saves last.
static ThreadPool syncing(1);

void SyncSoon(const std::filesystem::path& path) {
  syncing.Run([path] { SyncFile(path) && SyncFile(FolderOf(path)); });
}

void CloseToOthers(const std::filesystem::path& path) {
  using enum std::filesystem::perms;
  std::error_code notOurs;
  std::filesystem::permissions(path, group_all | others_all, std::filesystem::perm_options::remove, notOurs);
}

bool MoveFile(const std::filesystem::path& from, const std::filesystem::path& to) {
  return std::rename(from.c_str(), to.c_str()) == 0;
}

bool RemoveFile(const std::filesystem::path& path) {
  std::error_code error;
  std::filesystem::remove_all(path, error);
  return !error;
}

float FreeMegabytes(const std::filesystem::path& folder) {
  std::error_code error;  // then the answer is the greatest number
  return static_cast<float>(std::filesystem::space(folder, error).available) / (1 << 20);
}

}  // namespace lumora
