/*
 * Keeps waiting events in order, in numbered files and then last.qv, whose content is State.Queue.
 * Add fills the last file and renames it once it is full; MoveOldestTo takes from the front of
 * fullFiles and turns to State.Queue only when no full file is left.
 */
#include "sdk/session/analytics/later_events.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace lumora {
namespace {

namespace fs = std::filesystem;

constexpr char LastFile[] = "last.qv";

// By number, 10.qv comes after 9.qv, where names sorted as text would put it first; last.qv goes
// behind them.
int NumberOf(const fs::path& file) { return file.filename() == LastFile ? INT_MAX : std::atoi(file.stem().c_str()); }

}  // namespace

LaterEvents::LaterEvents(SdkRuntime& sdk)
    : ControllerWithSaveRoutine(sdk, {FolderOfFiles{sdk.paths.User.LaterAnalytics}.In(LastFile)}),
      fullFiles(FilesIn(sdk)) {
  // State holds the events of this file already; as a full file too they would come twice.
  std::erase(fullFiles, persistenceManager.file.DataPath);
  Load();
}

std::vector<fs::path> LaterEvents::FilesIn(const SdkRuntime& sdk) {
  std::vector<fs::path> files;
  for (const fs::path& file : sdk.files.FilesIn(sdk.paths.User.LaterAnalytics))
    if (file.extension() == ".qv") files.push_back(file);  // others are unreadable ones that were set aside
  std::ranges::sort(files, {}, NumberOf);
  return files;
}

void LaterEvents::Add(ClientEventQueueMember event) {
  State.Queue.push_back(std::move(event));
  Save();
  const fs::path& last = persistenceManager.file.DataPath;
  // If the move fails at 20 events, the next try comes at 40. Flush goes first, since the file
  // must hold the whole queue before that is cleared.
  if (State.Queue.size() % EventsInFile != 0 || last.empty() || !Flush()) return;

  const int number = fullFiles.empty() ? 1 : NumberOf(fullFiles.back()) + 1;
  const fs::path full = last.parent_path() / (std::to_string(number) + ".qv");
  if (!sdk.files.Move(last, full)) return;  // then it grows on
  fullFiles.push_back(full);
  State.Queue.clear();
}

LaterEvents::Events LaterEvents::MoveOldestTo(const fs::path& file) {
  while (!fullFiles.empty()) {
    const fs::path oldest = fullFiles.front();
    fullFiles.erase(fullFiles.begin());
    AnalyticsStateVersion1 events;
    PersistenceManager(sdk, {oldest}).Load(events);
    if (!sdk.files.Move(oldest, file)) sdk.files.Remove(oldest);  // or the next start would send them again
    if (!events.Queue.empty()) return std::move(events.Queue);
  }
  // After a failed move the old events still lie in last.qv, so the emptied queue has to be saved
  // over them.
  needSave = !sdk.files.Move(persistenceManager.file.DataPath, file);
  return std::exchange(State.Queue, {});
}

void LaterEvents::ChangeAll(const std::function<void(ClientEventQueueMember&)>& change) {
  for (const fs::path& full : fullFiles) {
    PersistenceManager file(sdk, {full});
    AnalyticsStateVersion1 events;
    if (!file.Load(events)) continue;
    std::ranges::for_each(events.Queue, change);
    file.Save(events);
  }
  std::ranges::for_each(State.Queue, change);
  if (!State.Queue.empty()) Save();
}

}  // namespace lumora
