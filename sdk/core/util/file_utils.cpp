#include "sdk/core/util/file_utils.h"

#include <zlib.h>

#include <algorithm>
#include <memory>

#include "base/zip.h"
#include "sdk/core/persistence/qv_path.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

std::vector<fs::path> UserDataOf(const QVPath& paths) {
  std::vector<fs::path> all = paths.User.All();
  all.push_back(paths.Bundles.Space);
  std::error_code noFolder;
  for (const auto& entry : fs::directory_iterator(paths.PersistentDataPath, noFolder)) {
    const fs::path original = fs::path(entry).replace_extension();  // of "NAME.unreadable.N"
    if (original.extension() == ".unreadable" && std::ranges::count(all, fs::path(original).replace_extension()))
      all.push_back(entry);
  }
  return all;
}

bool AnyExists(const std::vector<fs::path>& paths) {
  return std::ranges::any_of(paths, [](const fs::path& path) { return fs::exists(path); });
}

}  // namespace

bool FileUtils::FileExists(const Path& path) {
  return fs::is_regular_file(path) || fs::is_regular_file(path.string() + ".enc");
}

bool FileUtils::DirectoryDelete(const Path& folder) { return fs::is_directory(folder) && fs::remove_all(folder) > 0; }

void FileUtils::DirectoryClean(const Path& folder) {
  if (!fs::is_directory(folder)) return;
  for (const Path& entry : std::vector<Path>(fs::directory_iterator(folder), {})) fs::remove_all(entry);
}

void FileUtils::DirectoryCreateOrClean(const Path& folder) {
  if (!fs::create_directories(folder)) DirectoryClean(folder);
}

void FileUtils::DirectoryCopy(const Path& from, const Path& to, bool copySubDirs) {
  if (!fs::is_directory(from)) return;
  fs::create_directories(to);
  for (const auto& entry : fs::directory_iterator(from)) {
    if (!entry.is_directory())
      fs::copy_file(entry, to / entry.path().filename(), fs::copy_options::overwrite_existing);
    else if (copySubDirs)
      DirectoryCopy(entry, to / entry.path().filename(), true);
  }
}

void FileUtils::DirectoryMove(const Path& from, const Path& to) {
  if (!fs::is_directory(from)) return;
  if (fs::exists(to)) throw fs::filesystem_error("cannot move", from, to, std::make_error_code(std::errc::file_exists));
  if (to.has_parent_path()) fs::create_directories(to.parent_path());
  fs::rename(from, to);
}

void FileUtils::ClearBundles(const QVPath& paths) {
  for (const Path& path : paths.Bundles.All()) fs::remove_all(path);
}

void FileUtils::ClearUserData(const QVPath& paths) {
  for (const Path& path : UserDataOf(paths)) fs::remove_all(path);
}

void FileUtils::ClearAllSdkFiles(const QVPath& paths) {
  ClearBundles(paths);
  ClearUserData(paths);
}

bool FileUtils::IsBundlesExists(const QVPath& paths) { return AnyExists(paths.Bundles.All()); }
bool FileUtils::IsUserDataExists(const QVPath& paths) { return AnyExists(UserDataOf(paths)); }

std::string ZipUtils::Compress(std::string_view data, const std::string& fileName) {
  return WriteZip({{fileName, std::string(data)}});
}

std::string ZipUtils::Decompress(std::string archive, size_t maxSize) {
  std::string error;
  const auto reader = ZipReader::FromBytes(std::move(archive), error);
  if (!reader) throw std::runtime_error("This is no zip archive: " + error);
  const std::vector<std::string> names = reader->Names();
  if (names.empty()) return "";
  auto content = reader->Read(names.front(), maxSize);
  return content ? std::move(*content)
                 : throw std::runtime_error(names.front() + " is damaged or too large in its archive");
}

std::string GZipUtils::Decompress(std::string_view compressed) {
  z_stream stream{};
  if (inflateInit2(&stream, MAX_WBITS + 16) != Z_OK) throw std::bad_alloc();
  const std::unique_ptr<z_stream, int (*)(z_stream*)> ending(&stream, inflateEnd);
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(compressed.data()));
  stream.avail_in = compressed.size();

  std::string plain;
  for (char part[16384];;) {
    stream.next_out = reinterpret_cast<Bytef*>(part);
    stream.avail_out = sizeof(part);
    const int status = inflate(&stream, Z_NO_FLUSH);
    if (status != Z_OK && status != Z_STREAM_END) throw std::runtime_error("The gzip data is damaged or cut short");
    plain.append(part, sizeof(part) - stream.avail_out);
    if (status == Z_STREAM_END && stream.avail_in == 0) return plain;
    if (status == Z_STREAM_END) inflateReset(&stream);  // another member follows
  }
}

}  // namespace lumora
