#include "backend/local/journal.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "base/deflate.h"
#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/text.h"

// A line is key, tab, JSON, tab, key, tab, JSON ...; an empty text erases its key. The last key is empty, and its JSON
// the checksum of all before it; lines of older versions have none. Each line is there twice, so that one wrong bit
// costs nothing.
namespace lumora::backend {
namespace {

constexpr const char* journalName = "journal";
// So much that is outdated may always stay in the file. The server within the game shares the player's disk.
constexpr size_t journalSlack = 1 << 16;

bool WriteForOwner(const std::filesystem::path& path, std::string_view text) {
  const bool isWritten = WriteSyncedFile(path, text);
  CloseToOthers(path);
  return isWritten;
}

std::string Checksum(std::string_view fields) { return std::to_string(Crc32(fields)); }
std::string Line(const std::string& fields) { return fields + '\t' + Checksum(fields) + '\n'; }  // each ends with a tab
// A wrong bit can make two neighbours one: so an empty one stands between.
std::string Twice(const std::string& lines) { return lines + Line("") + lines; }

bool IsWhole(std::string_view line, const std::vector<std::string>& fields) try {
  if (fields.size() % 2) return false;
  if (fields[fields.size() - 2].empty()) return fields.back() == Checksum(line.substr(0, line.rfind('\t')));
  for (size_t i = 1; i < fields.size(); i += 2)
    if (!fields[i].empty()) Json::Parse(fields[i]);
  return true;
} catch (const JsonError&) {
  return false;
}

}  // namespace

Journal::~Journal() {
  if (lock >= 0) close(lock);
}

const std::string* Journal::Text(const std::string& key) {
  Open();
  const auto found = values.find(key);
  return found == values.end() ? nullptr : &found->second;
}

std::vector<std::string> Journal::Keys(const std::string& prefix) {
  Open();
  std::vector<std::string> keys;
  for (auto at = values.lower_bound(prefix); at != values.end() && at->first.starts_with(prefix); ++at) {
    keys.push_back(at->first);
  }
  return keys;
}

void Journal::PutText(const std::string& key, std::string json) {
  if ((key + json).find_first_of("\t\n") != key.npos) throw std::invalid_argument("Not for the journal: " + key);
  const std::string* old = Text(key);
  if (old ? *old == json : json.empty()) return;
  before.try_emplace(key, old ? *old : "");
  Set(key, std::move(json));
}

void Journal::Commit() {
  if (!folder.empty() && !before.empty()) {
    std::string fields;
    for (const auto& [key, old] : before) {
      const std::string* json = Text(key);
      fields += key + '\t' + (json ? *json : "") + '\t';
    }
    Append(Twice(Line(fields)));
    if (fileSize > 4 * liveSize + journalSlack) Compact();
  }
  before.clear();
}

void Journal::Rollback() {
  for (auto& [key, old] : before) Set(key, std::move(old));
  before.clear();
}

bool Journal::Read(const std::string& key, const std::string& json, const wire::Type& type, void* value) try {
  wire::Read(json, type, value);
  return true;
} catch (const std::exception&) {
  if (folder.empty()) throw;
  SetAside(key + '\t' + json + '\n');
  Erase(key);
  return false;
}

void Journal::Open() {
  if (isOpen || folder.empty()) return;
  // The file holds the key of the tokens. A folder that was there before is not ours to change.
  std::error_code trouble;
  if (std::filesystem::create_directories(folder, trouble)) permissions(folder, std::filesystem::perms::owner_all);
  if (lock < 0) lock = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (lock < 0) Refuse("Cannot open " + folder.string());
  if (flock(lock, LOCK_EX | LOCK_NB) != 0) Refuse("Another server has " + folder.string());

  const std::filesystem::path file = folder / journalName;
  std::optional<std::string> text = ReadFile(file);
  if (!text && std::filesystem::exists(file)) Refuse("Cannot read " + file.string());
  std::vector<std::string> lines = Split(text.value_or(""), '\n');
  lines.pop_back();  // empty, or cut short by a kill and never answered
  fileSize = 0;
  std::string damaged;
  bool isOld = false;
  for (const std::string& line : lines) {
    fileSize += line.size() + 1;
    std::vector<std::string> fields = Split(line, '\t');
    if (!IsWhole(line, fields)) {
      damaged += line + '\n';
      continue;
    }
    isOld |= !fields[fields.size() - 2].empty();
    for (size_t i = 0; i < fields.size() && !fields[i].empty(); i += 2) Set(fields[i], std::move(fields[i + 1]));
  }
  isOpen = true;
  if (damaged.empty() ? isOld : SetAside(damaged)) Compact();
}

void Journal::Refuse(const std::string& why) {
  if (std::exchange(refusal, why) != why) log::Warning("The server cannot answer. " + why);
  throw std::runtime_error(why);
}

// Whether they may go from the file.
bool Journal::SetAside(const std::string& lines) const {
  const std::filesystem::path file = folder / journalName, aside = file.string() + ".damaged";
  const bool isKept = WriteForOwner(aside, ReadFile(aside).value_or("") + lines);
  log::Error(file.string() + " is damaged. What cannot be read is " +
             (isKept ? "kept in " + aside.string() : "left out"));
  return isKept;
}

void Journal::Set(const std::string& key, std::string json) {
  if (const auto old = values.extract(key)) liveSize -= key.size() + old.mapped().size();
  if (json.empty()) return;
  liveSize += key.size() + json.size();
  values.emplace(key, std::move(json));
}

void Journal::Append(std::string_view line) {
  const int file = open((folder / journalName).c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  const auto cutToWholeLines = [&] { return ftruncate(file, static_cast<off_t>(fileSize)) == 0; };
  const bool isWritten = cutToWholeLines() && write(file, line.data(), line.size()) == std::ssize(line) &&
                         fdatasync(file) == 0 && (fileSize > 0 || fsync(lock) == 0);
  if (!isWritten) cutToWholeLines();
  if (file >= 0) close(file);
  if (!isWritten) Refuse("Cannot write to " + folder.string());
  fileSize += line.size();
}

void Journal::Compact() {
  std::string text;
  for (const auto& [key, json] : values) text += Line(key + '\t' + json + '\t');
  text = Twice(text);
  if (!WriteForOwner(folder / journalName, text)) return;  // the long file is as good
  fileSize = text.size();
}

}  // namespace lumora::backend
