/*
 * Hashes names and remembers them in one table for the whole process, locked on each access, so
 * that a number can be turned back into its name.
 */
#include <mutex>
#include <unordered_map>

#include "engine/animation/animator.h"

namespace lumora {
namespace {

// CRC-32.
int HashOf(std::string_view name) {
  // An empty name skips the loop and gives 0, the same as a default id.
  uint32_t hash = ~0u;
  for (const char c : name) {
    hash ^= static_cast<uint8_t>(c);
    for (int bit = 0; bit < 8; ++bit) hash = hash & 1 ? hash >> 1 ^ 0xedb88320u : hash >> 1;
  }
  return static_cast<int>(~hash);
}

struct NameTable {
  std::mutex mutex;
  std::unordered_map<int, std::string> names{{0, ""}};
};
NameTable& Names() {
  static NameTable table;
  return table;
}

}  // namespace

AnimatorId::AnimatorId(std::string_view name) : hash(HashOf(name)) {
  NameTable& table = Names();
  const std::lock_guard lock(table.mutex);
  // The first name stored for a hash stays, even if another name shares the hash.
  table.names.try_emplace(hash, name);
}

AnimatorId AnimatorId::OfHash(int hash) {
  AnimatorId id;
  id.hash = hash;
  return id;
}

std::string AnimatorId::Name() const {
  NameTable& table = Names();
  const std::lock_guard lock(table.mutex);
  const auto found = table.names.find(hash);
  return found == table.names.end() ? std::to_string(hash) : found->second;
}

}  // namespace lumora
