#include "sdk/core/persistence/saved_files.h"

#include <algorithm>
#include <cerrno>
#include <iterator>
#include <system_error>
#include <utility>

#include "base/deflate.h"
#include "base/json.h"
#include "base/log.h"
#include "sdk/core/logging/qv_debug.h"

// A line of the log is a line break, the checksum of what follows, a blank, and the texts by the names of their files
// as JSON. `true` stands for the text before it, which a backup has in common with its file. Older versions wrote a
// single line, without line break and checksum.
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

auto Keep(std::optional<std::string> text) {
  return std::make_shared<const std::optional<std::string>>(std::move(text));
}

bool Place(const std::filesystem::path& file, const std::optional<std::string>& text) {
  if (text ? WriteFile(file, *text) && SyncFile(file) : RemoveFile(file)) return true;
  const std::system_error refusal(LastRefusal());
  // Nothing is lost: the log still has it.
  const bool isBackup = file.extension() == ".backup";
  QVDebug::AppFlow.LogWarning(
      isBackup ? "PersistenceManager:: Can't backup {0} to \"{1}\".\nError: \"{2}\"\nStack trace: \"{3}\""
               : "SavedFiles:: Can't write \"{1}\".\nError: \"{2}\"\nStack trace: \"{3}\"",
      {file.stem(), file.filename(), refusal.what(), log::StackTrace()});
  return false;
}

// Those that the others lack, or have with another text.
template <class Texts>
Texts Without(const Texts& texts, const Texts& others) {
  Texts left;
  std::ranges::set_difference(texts, others, std::inserter(left, left.end()));
  return left;
}

}  // namespace

SavedFiles::SavedFiles(const Path& folder, const Path& log, AroundWrite aroundWrite, FreeRoom freeMegabytes)
    : folder(folder), log(log), aroundWrite(std::move(aroundWrite)), freeMegabytes(std::move(freeMegabytes)) {
  if (!folder.empty()) ReadLog();
  if (!waiting.empty()) thread.Run([this] { BringHome(); });
}

// What a kill or a power cut has kept from its way home. Where that has left half a line or zeros, nothing was synced,
// and so nothing behind counts either.
void SavedFiles::ReadLog() {
  const std::string text = ReadFile(log).value_or("");
  const std::string_view lines = std::string_view(text).substr(0, text.find('\0'));
  size_t end = 0;  // of the last whole line
  try {
    while (end < lines.size()) {
      const std::string_view line = lines.substr(end, lines.find('\n', end + 1) - end);
      for (auto& [file, written] : ReadLine(line)) waiting[file] = written;
      end += line.size();
    }
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogWarning("SavedFiles:: The end of \"{0}\" is lost: {1}", {log.filename(), error.what()});
  }
  std::error_code refusal;
  if (end < text.size()) std::filesystem::resize_file(log, end, refusal);
}

// Throws for one that is damaged.
SavedFiles::Texts SavedFiles::ReadLine(std::string_view line) const {
  const std::string_view json = line.substr(line.starts_with('{') ? 0 : line.find(' ') + 1);
  if (json != line && '\n' + WithChecksum(json) != line) throw std::runtime_error("A line is damaged.");
  Texts texts;
  Text last = Keep({});
  const Json all = Json::Parse(json);
  for (const auto& [name, text] : all.Members()) {
    if (!IsOurs(name)) throw std::runtime_error("It names files of others.");
    if (!text.IsBool()) last = Keep(text.IsNull() ? std::nullopt : std::optional(text.Text()));
    texts[folder / name] = last;
  }
  return texts;
}

std::string SavedFiles::LineOf(const Texts& texts) const {
  Json all = Json::Object();
  Text last;
  for (const auto& [file, text] : texts) {
    all.Members().push_back({file.lexically_relative(folder), text == last ? Json(true)
                                                              : *text      ? Json(**text)
                                                                           : Json()});
    last = text;
  }
  return '\n' + WithChecksum(all.Write());
}

bool SavedFiles::Write(const std::vector<Change>& changes) {
  if (folder.empty() || changes.empty()) return true;
  Texts texts;
  for (const auto& [file, text, backup] : changes) {
    const Text kept = Keep(text);
    for (const Path& path : {file, backup})
      if (!path.empty()) texts[path] = kept;
  }
  std::function<bool()> write = [this, &texts, line = LineOf(texts)] {
    const std::lock_guard lock(mutex);
    if (!HasRoomFor(line) || !AppendToFile(log, line)) return false;
    for (const auto& [file, text] : texts) waiting[file] = text;
    return true;
  };
  for (const Change& change : changes)
    write = [this, &change, inner = std::move(write)] { return aroundWrite(change.file, inner); };
  const bool isWritten = write();
  thread.Run([this] { BringHome(); });  // also on a full disk, where that makes room for the next line
  return isWritten;
}

// The log leaves as much as it takes itself: for its files on their way home, or it would keep the disk full for good.
bool SavedFiles::HasRoomFor(const std::string& line) const {
  std::error_code isMissing;
  uintmax_t length = std::filesystem::file_size(log, isMissing);
  if (isMissing) length = 0;
  if (static_cast<float>(length + 2 * line.size()) <= freeMegabytes(folder) * (1 << 20)) return true;
  errno = ENOSPC;
  return false;
}

bool SavedFiles::Move(const Path& from, const Path& to) {
  auto text = Read(from);
  return text && Write({{to, std::move(text)}, {from, std::nullopt}});
}

bool SavedFiles::Remove(const Path& file) {
  const std::vector<Change> gone{{file, std::nullopt}};
  if (Write(gone)) return true;
  BringHome();                             // or another thread would, after the file has gone
  return RemoveFile(file) && Write(gone);  // the log may find room where the file was
}

SavedFiles::Text SavedFiles::Waiting(const Path& file) const {
  const std::lock_guard lock(mutex);
  const auto found = waiting.find(file);
  return found == waiting.end() ? nullptr : found->second;
}

bool SavedFiles::Has(const Path& file) const {
  std::error_code unknown;
  const Text text = Waiting(file);
  return text ? text->has_value() : std::filesystem::exists(file, unknown);
}

std::optional<std::string> SavedFiles::Read(const Path& file) const {
  const Text text = Waiting(file);
  return text ? *text : ReadFile(file);
}

std::set<SavedFiles::Path> SavedFiles::FilesIn(const Path& subfolder) const {
  const std::lock_guard lock(mutex);  // or one could come home unseen
  std::set<Path> files;
  std::error_code noFolder;
  for (const auto& entry : std::filesystem::directory_iterator(subfolder, noFolder)) files.insert(entry);
  for (const auto& [file, text] : waiting) {
    if (!*text)
      files.erase(file);
    else if (file.parent_path() == subfolder)
      files.insert(file);
  }
  return files;
}

// Without a log, all is home.
bool SavedFiles::Sync() {
  const std::lock_guard same(syncing);
  return SyncFile(log) ? SyncFile(folder) : errno == ENOENT;
}

bool SavedFiles::BringHome() {
  const std::lock_guard alone(bringing);
  std::unique_lock lock(mutex);
  const Texts due = waiting;
  lock.unlock();
  if (due.empty()) return true;
  if (!Sync()) return false;
  Texts home;
  std::set<Path> folders{folder};
  for (const auto& [file, text] : due) {
    if (!Place(file, *text)) continue;
    home[file] = text;
    folders.insert(file.parent_path());
  }
  // What goes may never have had a folder.
  const auto isSafe = [](const Path& changed) { return SyncFile(changed) || errno == ENOENT; };
  if (!std::ranges::all_of(folders, isSafe)) return false;

  lock.lock();
  waiting = Without(waiting, home);
  lock.unlock();
  return BeginLogAnew() && home.size() == due.size();
}

// With what still waits. So the log has an end, however often somebody saves. The old one serves until the new one is
// safe. Nobody relies yet on what is added meanwhile, for nobody can sync it.
bool SavedFiles::BeginLogAnew() {
  const std::lock_guard alone(syncing);
  const Path fresh = log.string() + ".new";
  std::unique_lock lock(mutex);
  const Texts known = waiting;
  if (known.empty()) return RemoveFile(fresh) && RemoveFile(log);  // a kill may have left one
  lock.unlock();
  const bool isSafe = RemoveFile(fresh) && AppendToFile(fresh, LineOf(known)) && SyncFile(fresh);
  lock.lock();
  if (isSafe && AppendToFile(fresh, LineOf(Without(waiting, known))) && MoveFile(fresh, log)) return true;
  RemoveFile(fresh);
  return false;
}

}  // namespace lumora
