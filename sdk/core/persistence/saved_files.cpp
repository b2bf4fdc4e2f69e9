#include "sdk/core/persistence/saved_files.h"

#include <algorithm>
#include <cerrno>
#include <system_error>
#include <utility>

#include "base/deflate.h"
#include "base/json.h"
#include "base/log.h"
#include "sdk/core/logging/qv_debug.h"

// A line of the log is the checksum of what follows, a blank, and the texts by the names of their files as JSON. Older
// versions wrote a single line, without a checksum.
namespace lumora {
namespace {

std::string WithChecksum(std::string_view texts) { return (std::to_string(Crc32(texts)) + ' ').append(texts); }

// Of a file in the folder or below it. A text can come from another player, within a tester's snapshot.
bool IsOurs(const std::filesystem::path& name) {
  const auto isName = [](const std::filesystem::path& part) {
    return !part.empty() && !part.native().starts_with('.');
  };
  return !name.empty() && name.is_relative() && std::ranges::all_of(name, isName);
}

// The changes in a line; throws for one that is damaged.
std::vector<SavedFiles::Change> ReadLine(std::string_view line, const std::filesystem::path& folder) {
  const std::string_view texts = line.substr(line.starts_with('{') ? 0 : line.find(' ') + 1);
  if (texts != line && WithChecksum(texts) != line) throw std::runtime_error("A line is damaged.");
  const Json all = Json::Parse(texts);
  std::vector<SavedFiles::Change> changes;
  for (const auto& [name, text] : all.Members()) {
    if (!IsOurs(name)) throw std::runtime_error("It names files of others.");
    changes.push_back({folder / name, text.IsNull() ? std::nullopt : std::optional(text.Text())});
  }
  return changes;
}

}  // namespace

SavedFiles::SavedFiles(const Path& folder, const Path& log, AroundWrite aroundWrite)
    : folder(folder), log(log), aroundWrite(std::move(aroundWrite)) {
  if (!folder.empty()) ReadLog();
  if (!waiting.empty()) thread.Run([this] { BringHome(); });
}

// What a kill or a power cut has kept from its way home. Behind a damaged line nothing counts: it was written later.
void SavedFiles::ReadLog() {
  const std::string text = ReadFile(log).value_or("");
  try {
    for (size_t begin = 0, end; begin < text.size(); begin = end + 1) {
      end = std::min(text.find('\n', begin), text.size());
      if (begin == end) continue;
      for (const Change& change : ReadLine(std::string_view(text).substr(begin, end - begin), folder))
        waiting[change.file] = std::make_shared<Change>(change);
      logSize = end;
      ++written;
    }
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogWarning("SavedFiles:: The end of \"{0}\" is lost: {1}", {log.filename(), error.what()});
    WriteFile(log.string() + ".unreadable.1", text);
  }
}

bool SavedFiles::Write(const std::vector<Change>& changes) {
  if (folder.empty() || changes.empty()) return true;
  KeptChanges kept;
  for (const Change& change : changes) kept[change.file] = std::make_shared<Change>(change);
  std::function<bool()> write = [this, &kept, line = LineOf(kept)] {
    const std::lock_guard lock(mutex);
    if (!AppendToFile(log, logSize, line)) return false;
    logSize += line.size();
    ++written;
    for (const auto& [file, change] : kept) waiting[file] = change;
    return true;
  };
  for (const Change& change : changes)
    write = [this, &change, inner = std::move(write)] { return aroundWrite(change.file, inner); };
  if (!write()) return false;
  thread.Run([this] { BringHome(); });
  return true;
}

bool SavedFiles::Move(const Path& from, const Path& to) {
  auto text = Read(from);
  return text && Write({{to, std::move(text)}, {from, std::nullopt}});
}

bool SavedFiles::Remove(const Path& file) {
  if (Write({{file, std::nullopt}})) return true;
  BringHome();
  return RemoveFile(file) && Write({{file, std::nullopt}});  // the log may find room where the file was
}

std::string SavedFiles::LineOf(const KeptChanges& changes) const {
  Json texts = Json::Object();
  for (const auto& [file, change] : changes)
    texts.Members().push_back({file.lexically_relative(folder), change->text ? Json(*change->text) : Json()});
  return '\n' + WithChecksum(texts.Write());
}

SavedFiles::KeptChange SavedFiles::Waiting(const Path& file) const {
  const std::lock_guard lock(mutex);
  const auto found = waiting.find(file);
  return found == waiting.end() ? nullptr : found->second;
}

bool SavedFiles::Has(const Path& file) const {
  std::error_code unknown;
  const KeptChange change = Waiting(file);
  return change ? change->text.has_value() : std::filesystem::exists(file, unknown);
}

std::optional<std::string> SavedFiles::Read(const Path& file) const {
  const KeptChange change = Waiting(file);
  return change ? change->text : ReadFile(file);
}

std::set<SavedFiles::Path> SavedFiles::FilesIn(const Path& subfolder) const {
  const std::lock_guard lock(mutex);  // or one could come home unseen
  std::set<Path> files;
  std::error_code noFolder;
  for (const auto& entry : std::filesystem::directory_iterator(subfolder, noFolder)) files.insert(entry);
  for (const auto& [file, change] : waiting) {
    if (!change->text)
      files.erase(file);
    else if (file.parent_path() == subfolder)
      files.insert(file);
  }
  return files;
}

bool SavedFiles::Sync() {
  int64_t upTo;
  {
    const std::lock_guard lock(mutex);
    if (synced == written) return true;
    upTo = written;
  }
  const bool isSynced = SyncFile(log) && SyncFile(folder);
  const std::lock_guard lock(mutex);
  if (isSynced) synced = std::max(synced, upTo);
  return synced >= upTo;  // or another thread has brought all home meanwhile
}

bool SavedFiles::BringHome() {
  const std::lock_guard alone(bringing);
  std::unique_lock lock(mutex);
  KeptChanges due = waiting;
  lock.unlock();
  if (due.empty()) return true;
  if (!Sync()) return false;
  const bool isRefused = std::erase_if(due, [this](const auto& entry) { return !Place(*entry.second); }) > 0;
  std::set<Path> folders{folder};
  for (const auto& [file, change] : due) folders.insert(file.parent_path());
  // What goes may never have had a folder.
  const auto isSafe = [](const Path& changed) { return SyncFile(changed) || errno == ENOENT; };
  if (!std::ranges::all_of(folders, isSafe)) return false;

  lock.lock();
  // Some may have changed again.
  std::erase_if(waiting, [&](const auto& entry) { return due[entry.first] == entry.second; });
  if (waiting.empty() && RemoveFile(log)) logSize = 0;
  lock.unlock();
  ShortenLog();
  return !isRefused;  // the log keeps those for the next time
}

bool SavedFiles::Place(const Change& change) const {
  if (!change.text) return RemoveFile(change.file);
  const auto place = [&](const Path& file) { return WriteFile(file, *change.text) && SyncFile(file); };
  std::string_view problem;
  if (!place(change.file))
    problem = "SavedFiles:: Can't write \"{0}\".\nError: \"{2}\"\nStack trace: \"{3}\"";
  else if (!change.backup.empty() && !place(change.backup))
    problem = "PersistenceManager:: Can't backup {0} to \"{1}\".\nError: \"{2}\"\nStack trace: \"{3}\"";
  if (problem.empty()) return true;
  const std::system_error refusal(LastRefusal());
  // Nothing is lost: the log still has it.
  QVDebug::AppFlow.LogWarning(problem,
                              {change.file.filename(), change.backup.filename(), refusal.what(), log::StackTrace()});
  return false;
}

// While a file is refused, or there is always something new, the log does not grow for ever.
void SavedFiles::ShortenLog() {
  constexpr size_t Long = 4 << 20;
  std::unique_lock lock(mutex);
  if (logSize <= Long) return;
  const KeptChanges all = waiting;
  const int64_t upTo = written;
  lock.unlock();
  const std::string line = LineOf(all);
  const Path fresh = log.string() + ".short";
  const bool isReady = WriteSyncedFile(fresh, line);
  lock.lock();
  // What was written meanwhile is in the long one only.
  if (isReady && written == upTo && MoveFile(fresh, log))
    logSize = line.size();
  else
    RemoveFile(fresh);
}

}  // namespace lumora
