#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/date_time.h"
#include "tools/live/sources/edition.h"

namespace lumora::live {

// Remembers in a file which version each document or file was last given and for what content, and its last edition.
class Ledger {
 public:
  struct Entry {
    uint32_t version = 0;
    std::string hash, date;
  };

  Ledger(std::filesystem::path file, DateTime now);  // empty when there is none yet

  Entry Find(const std::string& key) const;  // of version 0 for what it does not know
  bool Holds(const std::string& key, std::string_view content) const;
  const Entry& Enter(const std::string& key, uint32_t version, std::string_view content);
  Edition LastEditionOf(const std::string& key) const;  // long over for what it does not know
  void Enter(const std::string& key, const Edition& edition);
  std::set<int64_t> EditionsStillOn() const;  // their ids, also of those that are withdrawn
  void Save() const;

 private:
  const std::filesystem::path file;
  const DateTime now;
  std::map<std::string, Entry> entries;
  std::map<std::string, std::vector<Edition>> editions;  // the last one by each of its days, the latest first
};

std::string KeyOf(std::string_view kind, const std::string& name);      // in ledgers
void Write(const std::filesystem::path& file, std::string_view bytes);  // or throws

}  // namespace lumora::live
