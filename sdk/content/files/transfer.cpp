/*
 * Receives the answer to one download, into a file or into memory, and checks it. Begin finds how
 * much is already on the disk, Take adds each part as it arrives, and Finish decides whether the
 * result is whole. Take and Finish turn exceptions into a stored failure. They share a mutex with
 * Abandon, so a transfer can be given up from another thread; Begin takes no lock and must come
 * before the first part.
 */
#include "sdk/content/files/transfer.h"

#include <charconv>

#include "backend/rpc/http/http_client.h"
#include "base/files.h"
#include "base/text.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/core/util/hashing.h"

namespace lumora {
namespace {

constexpr int PartialContent = 206, RangeNotSatisfiable = 416;

std::string MegabytesText(float number) {
  // The shortest digits that give the same float fit easily, and to_chars writes no terminating
  // zero, hence the text is built from two pointers.
  char text[32];
  return {text, std::to_chars(text, std::end(text), number).ptr};
}

}  // namespace

int64_t Transfer::Begin(float freeMegabytes) {
  std::error_code noFile;
  const auto size = std::filesystem::file_size(order.file, noFile);
  availableSpace = freeMegabytes;
  mustStartOver = isOpen = false;
  // Without a file, or with an empty path for a transfer into memory, the size cannot be read and
  // the download starts at 0.
  return resumedAt = noFile ? 0 : static_cast<int64_t>(size);
}

bool Transfer::Take(const backend::HttpResponse& head, std::string_view part) {
  const std::lock_guard lock(mutex);
  if (isAbandoned) return false;
  try {
    // The body of this refusal is no file content. It stops the transfer without a failure, and
    // Complete judges it.
    if (head.status == RangeNotSatisfiable) return false;
    if (!isOpen) Open(head);
    Append(part);
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  return !failure;
}

void Transfer::Finish(const backend::HttpResponse& response) {
  const std::lock_guard lock(mutex);
  try {
    if (!isAbandoned && !failure) Complete(response);
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  out.close();
}

// Once this returns no further part is written, because Take checks the flag under the same lock.
void Transfer::Abandon() {
  const std::lock_guard lock(mutex);
  isAbandoned = true;
  out.close();
}

void Transfer::Open(const backend::HttpResponse& head) {
  if (head.status == 0) throw std::runtime_error(head.error);
  if (head.status / 100 != 2) throw std::runtime_error("The server answers with status " + std::to_string(head.status));
  if (head.length < 0) throw std::runtime_error("The answer announces no length");
  // With 5 bytes on the disk, a 206 of length 5 continues to a total of 10. Another success status
  // sends the file from its beginning, so counting restarts at 0.
  downloadedBytes = head.status == PartialContent ? resumedAt : 0;
  if (head.length > order.maxBytes - downloadedBytes)
    throw std::runtime_error("The file is larger than " + std::to_string(order.maxBytes) + " bytes");
  totalBytes = downloadedBytes + head.length;

  if (const float needed = head.length / 1048576.f; needed > availableSpace) {
    throw IOException(Compose(order.file.empty() ? "Disk is full. Need: {0} MB. Available: {1} MB."
                                                 : "Disk is full. Need: {0} MB. Avaiable: {1} MB.",
                              {MegabytesText(needed), MegabytesText(availableSpace)}));
  }
  if (!order.file.empty()) {
    // The stream appends, so old bytes would otherwise stay in front of the new ones.
    if (downloadedBytes == 0) DeleteFile();
    out.open(order.file, std::ios::binary | std::ios::app);
  }
  isOpen = true;
  // Writing nothing reports the starting progress and shows at once whether the file could be
  // opened.
  Append("");
}

void Transfer::Append(std::string_view part) {
  // Checked before writing, so the file never grows beyond the announced total.
  if (std::ssize(part) > totalBytes - downloadedBytes) throw std::runtime_error("The answer is longer than announced");
  if (order.file.empty())
    bytes += part;
  else if (!out.write(part.data(), part.size()).flush())
    throw IOException("Can't write \"" + order.file.filename().string() + "\".");
  downloadedBytes += part.size();
  if (order.onProgress) order.onProgress(downloadedBytes, totalBytes);
}

void Transfer::Complete(const backend::HttpResponse& response) {
  if (response.status == RangeNotSatisfiable && resumedAt > 0) return CheckWholeFile(response);
  // An answer without a body may never have reached Take; its status and length are examined here.
  if (!isOpen) Open(response);
  // The partial file is kept, and the next Begin resumes from it.
  if (downloadedBytes < totalBytes) {
    throw ConnectionBrokenException(Compose("Connection was broken or interrupted (downloaded: {0}, total: {1})",
                                            {std::to_string(downloadedBytes), std::to_string(totalBytes)}));
  }
  ReadAndCheck();
}

// The server has nothing beyond what is on the disk: that is the whole file, or something else.
void Transfer::CheckWholeFile(const backend::HttpResponse& refusal) {
  const std::string_view range = backend::FindHeader(refusal.headers, "Content-Range");
  try {
    if (range.ends_with('/' + std::to_string(resumedAt))) return ReadAndCheck();
  } catch (const ShaMismatchException&) {
  }
  DeleteFile();
  mustStartOver = true;
}

void Transfer::ReadAndCheck() {
  if (!order.file.empty()) {
    // The stream is still open here; the bytes can be read back because Append flushes each part.
    std::optional<std::string> read = ReadFile(order.file);
    bytes = read ? std::move(*read) : throw IOException("Can't read \"" + order.file.filename().string() + "\".");
    SyncSoon(order.file);
  }
  if (!order.expectedSha256) return;
  if (const std::string sha256 = SHA256Digest::Get(bytes); sha256 != *order.expectedSha256) {
    // A file with the wrong content must go, or the next attempt would resume from it.
    DeleteFile();
    throw ShaMismatchException(url, sha256, *order.expectedSha256);
  }
}

void Transfer::DeleteFile() {
  std::error_code error;
  // Removing a file that is not there is no error, so this may be called twice in a row.
  if (!order.file.empty()) std::filesystem::remove(order.file, error);
  if (error) throw IOException("Can't delete \"" + order.file.filename().string() + "\".");
}

}  // namespace lumora
