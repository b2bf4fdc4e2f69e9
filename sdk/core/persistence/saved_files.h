#pragma once
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/files.h"
#include "base/thread_pool.h"

namespace lumora {

// The files of the SDK's states. No frame waits for the disk, and no kill loses or halves what was written: it goes
// first into a write-ahead log, "unfinishedSave.qv", which another thread syncs and brings home into the files. After a
// power cut the last moments may be missing, but never a part of what was written together.
//
// Nobody outside may hear of what a power cut could still undo: who tells a server syncs before.
//
// All may be called from any thread.
class SavedFiles {
 public:
  using Path = std::filesystem::path;
  struct Change {
    Path file;                        // in the folder, or below it
    std::optional<std::string> text;  // nothing: the file goes
    Path backup = {};                 // gets the same text; empty for none
  };

  using FreeRoom = std::function<float(const Path& folder)>;
  // Without a folder nothing is kept.
  SavedFiles(const Path& folder, const Path& log, AroundWrite aroundWrite, FreeRoom freeMegabytes = FreeMegabytes);

  bool Write(const std::vector<Change>& changes);  // all of them or none; false when the disk refuses
  bool Move(const Path& from, const Path& to);
  bool Remove(const Path& file);  // also on a full disk
  // These know of what is not home yet.
  bool Has(const Path& file) const;
  std::optional<std::string> Read(const Path& file) const;
  std::set<Path> FilesIn(const Path& subfolder) const;

  // These wait for the disk, and are false when it refuses.
  bool Sync();       // until a power cut spares all that was written before this call
  bool BringHome();  // until all of it is in its files

 private:
  using Text = std::shared_ptr<const std::optional<std::string>>;
  using Texts = std::map<Path, Text>;  // by their files

  Texts ReadLine(std::string_view line) const;
  void ReadLog();
  bool HasRoomFor(const std::string& line) const;
  bool BeginLogAnew();
  std::string LineOf(const Texts& texts) const;
  Text Waiting(const Path& file) const;  // null when it is home

  const Path folder, log;
  const AroundWrite aroundWrite;
  const FreeRoom freeMegabytes;
  std::mutex bringing;       // held by who brings texts home
  std::mutex syncing;        // held by who syncs the log, or replaces it
  mutable std::mutex mutex;  // of what follows; nobody waits for the disk meanwhile
  Texts waiting;             // for their way home
  ThreadPool thread{1};      // the last member: it ends before the others
};

}  // namespace lumora
