#pragma once
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lumora {

// A zip archive to read files from. Files are looked up by their full path in the archive.
class ZipReader {
 public:
  // Null when it cannot be read; `error` tells why.
  static std::unique_ptr<ZipReader> Open(const std::filesystem::path& file, std::string& error);
  static std::unique_ptr<ZipReader> FromBytes(std::string bytes, std::string& error);
  ~ZipReader();

  std::vector<std::string> Names() const;
  // Nothing when it is missing, damaged, or unpacks to more than so many bytes.
  std::optional<std::string> Read(std::string_view name, size_t maxSize = 256 << 20) const;

 private:
  ZipReader() = default;
  std::string bytes;  // of an archive in memory
  void* archive = nullptr;
};

struct ZipFile {
  std::string name, content;
  bool compressed = true;  // pictures and sounds gain nothing by it
};

// The bytes of an archive. The same files give the same bytes. Empty when there is not enough memory.
std::string WriteZip(const std::vector<ZipFile>& files);

}  // namespace lumora
