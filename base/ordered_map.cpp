/*
 * Keeps a multimap from key hashes to entry positions, created by the first Add. Find and Remove
 * use the table without a check, so the caller first tests that the Places converts to true.
 */
#include "base/ordered_map.h"

#include <unordered_map>

namespace lumora::detail {

struct Places::Table : std::unordered_multimap<size_t, size_t> {};

Places::Places(const Places& other) : table(other.table ? new Table(*other.table) : nullptr) {}

void Places::Add(size_t hash, size_t place) {
  if (!table) table = new Table;
  table->emplace(hash, place);
}

void Places::Remove(size_t gap) {
  std::erase_if(*table, [&](const auto& entry) { return entry.second == gap; });
  // With gap 2, places 3 and 4 become 2 and 3.
  for (auto& [hash, place] : *table) place -= place > gap;
}

void Places::Clear() { delete std::exchange(table, nullptr); }

size_t Places::Find(size_t hash, const void* fits, bool (*ask)(const void*, size_t)) const {
  for (auto [entry, end] = table->equal_range(hash); entry != end; ++entry) {
    if (ask(fits, entry->second)) return entry->second;
  }
  return None;
}

}  // namespace lumora::detail
