#pragma once
#include <filesystem>
#include <string>
#include <string_view>

// Files and archives. Whatever goes wrong throws.
namespace lumora {

struct QVPath;

// Unused in this game.
struct FileUtils {
  using Path = std::filesystem::path;

  static bool FileExists(const Path& path);  // also with ".enc" behind it
  static void FileDelete(const Path& path) { std::filesystem::remove(path); }
  // A folder that is not there is no error.
  static bool DirectoryDelete(const Path& folder);  // true when there was one
  static void DirectoryClean(const Path& folder);
  static void DirectoryCreateOrClean(const Path& folder);
  static void DirectoryCopy(const Path& from, const Path& to, bool copySubDirs);
  static void DirectoryMove(const Path& from, const Path& to);  // throws when the destination exists

  // The SDK's own files; what it holds in memory stays.
  static void ClearBundles(const QVPath& paths);
  static void ClearUserData(const QVPath& paths);
  static void ClearAllSdkFiles(const QVPath& paths);
  static bool IsBundlesExists(const QVPath& paths);
  static bool IsUserDataExists(const QVPath& paths);
};

struct ZipUtils {
  static std::string Compress(std::string_view data, const std::string& fileName);  // an archive of one entry
  static std::string Decompress(std::string archive, size_t maxSize = 256 << 20);   // its first entry, if it has one
};

// Unused in this game.
struct GZipUtils {
  static std::string Decompress(std::string_view compressed);
};

}  // namespace lumora
