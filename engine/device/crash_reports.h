#pragma once
#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>

#include "base/files.h"

namespace lumora {

class World;

// Tells the game's makers what went wrong. This base class tells nobody. Lines and reports may come from any thread,
// and before the service was started. Nothing here throws or writes to the log, or one error would bring about the
// next.
class CrashReports {
 public:
  virtual ~CrashReports() = default;

  // Finds out whether reports can be kept. Calls back once, on the main thread, after this call has returned.
  virtual void Start(World& world, std::function<void(bool available)> done);
  virtual void SetKey(std::string_view /*name*/, std::string_view /*text*/) {}           // stands in every report
  virtual void SetUserProperty(std::string_view /*name*/, std::string_view /*text*/) {}  // for the service's statistics
  virtual void Log(std::string_view /*line*/) {}      // a report shows the latest lines
  virtual void Report(std::string_view /*error*/) {}  // of an error that the game survives
};

// Keeps each report as a text to read, in a folder of the player's data. Its name says when it was made and, behind
// that, of which kind it is. Those of the kind that has the most make room for new ones, the oldest first: so an error
// that comes in each run never displaces what came only once. The disk's last megabyte is for the player's progress:
// each save that finds no room is an error, too.
class CrashReportFiles : public CrashReports {
 public:
  static constexpr size_t MostReports = 50, MostLogBytes = 32 << 10, MostLineBytes = 8 << 10;
  static constexpr int MostOfAKind = 10;  // one that comes each frame with another value must not displace all others

  using FreeRoom = std::function<float(const std::filesystem::path& folder)>;
  explicit CrashReportFiles(std::filesystem::path folder, FreeRoom freeMegabytes = FreeMegabytes);

  void Start(World& world, std::function<void(bool available)> done) override;
  void SetKey(std::string_view name, std::string_view text) override;  // also in what this run has reported already
  void Log(std::string_view line) override;
  void Report(std::string_view error) override;  // once a run for the same error behind the same last line

 private:
  struct Made {
    std::filesystem::path path;
    uint32_t kind = 0;       // of the error alone
    size_t fingerprint = 0;  // 0: by an earlier run
  };
  void MakeRoom();

  const std::filesystem::path folder;
  const FreeRoom freeMegabytes;
  std::mutex mutex;
  std::string keys;
  std::deque<std::string> lines;
  size_t logBytes = 0;
  std::deque<Made> reports;  // the oldest first
  int lastNumber = 0;
};

}  // namespace lumora
