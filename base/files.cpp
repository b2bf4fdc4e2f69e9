#include "base/files.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <fstream>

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

bool WriteFile(const std::filesystem::path& path, std::string_view content) {
  std::error_code error;
  if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path(), error);
  std::filesystem::path fresh = path;
  fresh += ".new";
  const int file = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
  if (file < 0) return false;
  bool good = true;
  while (good && !content.empty()) {
    const ssize_t written = write(file, content.data(), content.size());
    good = written > 0;
    if (good) content.remove_prefix(static_cast<size_t>(written));
  }
  good = good && fsync(file) == 0;
  good = close(file) == 0 && good;
  if (good) std::filesystem::rename(fresh, path, error);
  if (!good || error) {
    std::filesystem::remove(fresh, error);
    return false;
  }
  return true;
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
