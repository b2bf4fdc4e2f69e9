#include "tools/live/ledger.h"

#include "base/json_file.h"
#include "sdk/core/util/hashing.h"

namespace lumora::live {

Ledger::Ledger(std::filesystem::path path) : file(std::move(path)) {
  if (!std::filesystem::exists(file)) return;
  ReadJsonFile(file, [this](const Json& all) {
    for (const auto& [key, entry] : all.Members())
      entries[key] = {static_cast<uint32_t>(entry.At("version").Int64()), entry.At("hash").Text(),
                      entry.At("date").Text()};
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

void Ledger::Save() const {
  Json all = Json::Object();
  for (const auto& [key, entry] : entries)
    all[key] = Json::Object({{"version", entry.version}, {"hash", entry.hash}, {"date", entry.date}});
  const std::string text = all.Write(true);
  if (ReadFile(file) != text) Write(file, text);
}

void Write(const std::filesystem::path& file, std::string_view bytes) {
  if (!WriteFile(file, bytes)) throw std::runtime_error(file.string() + ": error: cannot be written");
}

}  // namespace lumora::live
