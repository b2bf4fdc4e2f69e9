#pragma once
#include <exception>
#include <optional>
#include <stdexcept>
#include <string>

// What can go wrong with downloads and stored files.
namespace lumora {

// The disk is full, or refuses.
struct IOException : std::runtime_error {
  using runtime_error::runtime_error;
};

struct ShaMismatchException : std::runtime_error {
  ShaMismatchException(const std::string& url, const std::string& computed, const std::string& expected);
};

// In the middle of an answer.
struct ConnectionBrokenException : std::runtime_error {
  using runtime_error::runtime_error;
};

struct DownloaderNotInitedException : std::runtime_error {
  DownloaderNotInitedException() : runtime_error("") {}
};

// Any failure of a transfer.
struct DownloadErrorException : std::runtime_error {
  DownloadErrorException(std::exception_ptr inner, const std::string& url, std::optional<int> code);
  std::exception_ptr InternalException;
  std::optional<int> Code;  // the HTTP status, if an answer came

  static bool IsNotFound(const std::exception_ptr& failure);
};

struct FileStorageException : std::runtime_error {
  using runtime_error::runtime_error;
};
struct FileInfoNotFoundException : FileStorageException {
  explicit FileInfoNotFoundException(const std::string& location);
};
struct FileNotReadyException : FileStorageException {
  FileNotReadyException(const std::string& location, const std::string& status);
};
struct FileIsNotAssetBundleException : FileStorageException {
  explicit FileIsNotAssetBundleException(const std::string& location);
};
struct FileNotFoundOnDiskException : FileStorageException {
  explicit FileNotFoundOnDiskException(const std::string& location);
};
struct FileCorruptedException : FileStorageException {
  explicit FileCorruptedException(const std::string& location);
};

}  // namespace lumora
