/*
 * Keeps the versions, hashes and editions of what was shipped or published, between runs, in one
 * JSON file. The constructor reads the file, also in its older forms, and settles which editions
 * are over by the given clock. Find, Holds and LastEditionOf answer from memory, and both forms of
 * Enter change memory alone, so nothing lasts until Save is called. KeyOf builds the keys that tie
 * entries and editions together.
 */
#include "tools/live/ledger.h"

#include <algorithm>

#include "backend/local/content_store.h"
#include "base/json_file.h"
#include "sdk/core/util/hashing.h"
#include "tools/live/sources/reading.h"

namespace lumora::live {

Ledger::Ledger(std::filesystem::path path, DateTime now) : file(std::move(path)), now(now.ToUtc()) {
  if (!std::filesystem::exists(file)) return;
  const auto dateAt = [](const Json& json, const char* key) {
    // A date that cannot be parsed becomes the default one instead of an error.
    return DateTime::ParseWire(json.At(key).Text()).value_or(DateTime());
  };
  const auto read = [&](const Json& edition) {
    return Edition{edition.At("id").Int(), edition.At("number").Int(), dateAt(edition, "day"), dateAt(edition, "over")};
  };
  ReadJsonFile(file, [&](const Json& all) {
    for (const auto& [key, entry] : all.Members()) {
      entries[key] = {static_cast<uint32_t>(entry.At("version").Int64()), entry.At("hash").Text(),
                      entry.At("date").Text()};
      if (const Json* days = entry.Find("editions")) {
        for (const Json& edition : days->Items()) editions[key].push_back(read(edition));
      } else if (const Json* last = entry.Find("edition")) {  // it had one day
        editions[key] = {read(*last)};
      } else {
        // Before there were editions, an event had the id of its name, and its dates counted from its last change.
        for (const std::string_view kind : {ContentStore::GameEvents, ContentStore::Experiments})
          if (const std::string above = KeyOf(kind, ""); key.starts_with(above))
            editions[key] = {{.id = IdOf(key.substr(above.size())),
                              .day = dateAt(entry, "date").Date(),
                              .over = Edition::Unknown()}};
      }
    }
  });
  // What is over now is so for good, whatever the clock tells later: for devices have seen it.
  for (auto& [key, days] : editions)
    if (Edition last = LastEditionOf(key); last.IsOver(now)) {
      // With the default date as its end, the edition counts as over also when a later run has an
      // earlier clock. Its other days are dropped, or one of them could be found as still on.
      last.over = DateTime().As(DateTime::Kind::Utc);
      days = {last};
    }
}

Ledger::Entry Ledger::Find(const std::string& key) const {
  const auto found = entries.find(key);
  return found == entries.end() ? Entry() : found->second;
}

bool Ledger::Holds(const std::string& key, std::string_view content) const {
  return Find(key).hash == SHA256Digest::Get(content);
}

// Replaces the entry, so only the last content is known: going back to older content counts as a
// change.
const Ledger::Entry& Ledger::Enter(const std::string& key, uint32_t version, std::string_view content) {
  return entries[key] = {version, SHA256Digest::Get(content), now.WireText()};
}

Edition Ledger::LastEditionOf(const std::string& key) const {
  const auto found = editions.find(key);
  if (found == editions.end()) return {};
  const std::vector<Edition>& days = found->second;
  // Days run from the latest to the earliest, so the first match is the last day that the clock
  // has reached.
  const auto last = std::ranges::find_if(days, [&](const Edition& one) { return one.day <= now || one.IsOver(now); });
  if (last != days.end()) return *last;
  // The clock is behind all known days: the edition goes on under its id and number, as if it
  // began today.
  return {days.back().id, days.back().number, now.Date(), Edition::Unknown()};
}

void Ledger::Enter(const std::string& key, const Edition& edition) {
  std::vector<Edition>& days = editions[key];
  // Keeps the later days of the same edition, which a clock that was ahead has left, and puts the
  // new day behind them. With days 9, 7 and 5, entering day 7 leaves 9 and 7, still the latest
  // first.
  std::erase_if(days, [&](const Edition& one) { return one.id != edition.id || one.day <= edition.day; });
  days.push_back(edition);
}

std::set<int64_t> Ledger::EditionsStillOn() const {
  std::set<int64_t> ids;
  for (const auto& [key, days] : editions)
    if (const Edition last = LastEditionOf(key); !last.IsOver(now)) ids.insert(last.id);
  return ids;
}

void Ledger::Save() const {
  Json all = Json::Object();
  for (const auto& [key, entry] : entries)
    all[key] = Json::Object({{"version", entry.version}, {"hash", entry.hash}, {"date", entry.date}});
  for (const auto& [key, days] : editions) {
    Json list = Json::List();
    for (const Edition& edition : days)
      list.Add(Json::Object({{"id", edition.id},
                             {"number", edition.number},
                             {"day", edition.day.WireText()},
                             {"over", edition.over.WireText()}}));
    all[key]["editions"] = list;
  }
  const std::string text = all.Write(true);
  // Equal text is not written again, so a run without news leaves the file untouched.
  if (ReadFile(file) != text) Write(file, text);
}

std::string KeyOf(std::string_view kind, const std::string& name) {
  return kind.empty() ? name : std::string(kind) + '/' + name;
}

void Write(const std::filesystem::path& file, std::string_view bytes) {
  if (!WriteSyncedFile(file, bytes)) throw std::runtime_error(file.string() + ": error: cannot be written");
}

}  // namespace lumora::live
