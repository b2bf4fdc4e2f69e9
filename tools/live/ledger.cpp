#include "tools/live/ledger.h"

#include "base/json_file.h"
#include "sdk/core/util/hashing.h"
#include "tools/live/sources/reading.h"
#include "tools/local_backend/content_store.h"

namespace lumora::live {

Ledger::Ledger(std::filesystem::path path) : file(std::move(path)) {
  if (!std::filesystem::exists(file)) return;
  ReadJsonFile(file, [this](const Json& all) {
    const auto dateAt = [](const Json& edition, const char* key) {
      return DateTime::ParseWire(edition.At(key).Text()).value_or(DateTime());
    };
    for (const auto& [key, entry] : all.Members()) {
      entries[key] = {static_cast<uint32_t>(entry.At("version").Int64()), entry.At("hash").Text(),
                      entry.At("date").Text()};
      // Before there were editions, an event had the id of its name, and its dates counted from its last change.
      for (const std::string_view kind : {ContentStore::GameEvents, ContentStore::Experiments})
        if (const std::string above = KeyOf(kind, ""); key.starts_with(above))
          editions[key] = {
              .id = IdOf(key.substr(above.size())), .day = dateAt(entry, "date").Date(), .over = Edition::Unknown()};
      if (const Json* edition = entry.Find("edition"))
        editions[key] = {edition->At("id").Int(), edition->At("number").Int(), dateAt(*edition, "day"),
                         dateAt(*edition, "over")};
    }
  });
}

Ledger::Entry Ledger::Find(const std::string& key) const {
  const auto found = entries.find(key);
  return found == entries.end() ? Entry() : found->second;
}

bool Ledger::Holds(const std::string& key, std::string_view content) const {
  return Find(key).hash == SHA256Digest::Get(content);
}

const Ledger::Entry& Ledger::Enter(const std::string& key, uint32_t version, std::string_view content, DateTime now) {
  return entries[key] = {version, SHA256Digest::Get(content), now.ToUtc().WireText()};
}

Edition Ledger::LastEditionOf(const std::string& key) const {
  const auto found = editions.find(key);
  return found == editions.end() ? Edition() : found->second;
}

std::set<int64_t> Ledger::EditionsStillOn(DateTime now) const {
  std::set<int64_t> ids;
  for (const auto& [key, edition] : editions)
    if (!edition.IsOver(now)) ids.insert(edition.id);
  return ids;
}

void Ledger::Save() const {
  Json all = Json::Object();
  for (const auto& [key, entry] : entries)
    all[key] = Json::Object({{"version", entry.version}, {"hash", entry.hash}, {"date", entry.date}});
  for (const auto& [key, edition] : editions)
    all[key]["edition"] = Json::Object({{"id", edition.id},
                                        {"number", edition.number},
                                        {"day", edition.day.WireText()},
                                        {"over", edition.over.WireText()}});
  const std::string text = all.Write(true);
  if (ReadFile(file) != text) Write(file, text);
}

std::string KeyOf(std::string_view kind, const std::string& name) {
  return kind.empty() ? name : std::string(kind) + '/' + name;
}

void Write(const std::filesystem::path& file, std::string_view bytes) {
  if (!WriteFile(file, bytes)) throw std::runtime_error(file.string() + ": error: cannot be written");
}

}  // namespace lumora::live
