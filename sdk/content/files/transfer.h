#pragma once
#include <cstdint>
#include <exception>
#include <filesystem>
#include <fstream>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

namespace lumora {

namespace backend {
struct HttpResponse;
}

inline constexpr int64_t MaxFileBytes = 256 << 20;
// Of lists, manifests and documents: parsed, they take many times their length, and that on the main thread.
inline constexpr int64_t MaxDocumentBytes = 16 << 20;

// What is to be downloaded.
struct DownloadOrder {
  std::string path;  // within the content store
  std::optional<std::string> expectedSha256{};
  std::filesystem::path file{};  // where it is kept, and resumed from; empty: in memory only
  std::function<void(int64_t readyBytes, int64_t totalBytes)> onProgress{};  // on the network's thread
  int64_t maxBytes = MaxFileBytes;
};

// Takes in the body of one download and checks it, on the network's thread.
class Transfer {
 public:
  Transfer(DownloadOrder order, std::string url) : order(std::move(order)), url(std::move(url)) {}
  const DownloadOrder order;
  const std::string url;

  // Before each request. Answers with the first byte to ask for.
  int64_t Begin(float freeMegabytes);
  bool Take(const backend::HttpResponse& head, std::string_view part);
  void Finish(const backend::HttpResponse& response);

  // From then on it leaves the file alone, and calls nobody.
  void Abandon();
  bool IsAbandoned() const { return isAbandoned; }  // for the main thread

  // --- once it has finished
  bool mustStartOver = false;  // what was on the disk has turned out to be no beginning of this file
  std::string bytes;
  std::exception_ptr failure;

 private:
  void Open(const backend::HttpResponse& head);
  void Append(std::string_view part);
  void Complete(const backend::HttpResponse& response);
  void CheckWholeFile(const backend::HttpResponse& refusal);
  void ReadAndCheck();
  void DeleteFile();

  std::mutex mutex;
  std::ofstream out;
  float availableSpace = 0;
  int64_t resumedAt = 0, downloadedBytes = 0, totalBytes = 0;
  bool isOpen = false, isAbandoned = false;
};

}  // namespace lumora
