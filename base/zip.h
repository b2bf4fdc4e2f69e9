#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace lumora {

// A zip archive to read files from, on any thread. Files are looked up by their full path in the archive. It is read
// here and not by a library, because the game waits for thousands of entries before its first frame.
class ZipReader {
 public:
  // Null when it cannot be read; `error` tells why.
  static std::unique_ptr<ZipReader> Open(const std::filesystem::path& file, std::string& error);
  static std::unique_ptr<ZipReader> FromBytes(std::string bytes, std::string& error);
  ~ZipReader();

  std::vector<std::string> Names() const;
  // Nothing when it is missing, damaged, or unpacks to more than so many bytes.
  std::optional<std::string> Read(std::string_view name, size_t maxSize = 256 << 20) const;
  // The first bytes of a file that is stored as it is; nothing of others. Whether the rest is well shows in Read.
  std::string ReadHead(std::string_view name, size_t count) const;

 private:
  struct Entry;
  ZipReader() = default;
  bool ReadDirectory(std::string& error);
  std::string Part(uint64_t from, uint64_t count) const;         // less at the archive's end
  std::string Content(const Entry& entry, uint64_t most) const;  // as it lies there; empty when it is damaged

  std::string bytes;  // of an archive in memory, else
  int file = -1;
  uint64_t size = 0;
  std::string directory;
  std::vector<std::string_view> names;                   // in the directory, as is all that follows them
  std::unordered_map<std::string_view, size_t> entries;  // where in the directory
};

struct ZipFile {
  std::string name, content;
  bool compressed = true;  // pictures and sounds gain nothing by it
};

// The bytes of an archive of less than 4 GB. The same files give the same bytes.
std::string WriteZip(const std::vector<ZipFile>& files);

}  // namespace lumora
