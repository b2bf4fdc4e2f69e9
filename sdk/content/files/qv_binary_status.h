#pragma once
#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

namespace lumora {

enum class DownloadStatus { NotDownloaded, DownloadInProgress, Ready };

// How far a file has come. The thread of its download writes the sizes.
struct FileStatus {
  std::string AbsolutePath;
  std::atomic<int64_t> TotalSize = 0, ReadySize = 0;
  DownloadStatus Status = DownloadStatus::NotDownloaded;
};

// A live view of that for the game: it shows later progress, too, and may be kept for as long as one likes.
class QVBinaryStatus {
 public:
  explicit QVBinaryStatus(std::shared_ptr<const FileStatus> file) : file(std::move(file)) {}

  const std::string& LocationOnDisk() const { return file->AbsolutePath; }  // empty for a file that the game ships
  int64_t TotalBytes() const { return file->TotalSize; }
  int64_t ReadyBytes() const { return file->ReadySize; }
  DownloadStatus Status() const { return file->Status; }

 private:
  std::shared_ptr<const FileStatus> file;
};

}  // namespace lumora
