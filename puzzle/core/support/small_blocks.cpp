#include "puzzle/core/support/small_blocks.h"

#include <array>
#include <mutex>
#include <new>
#include <utility>
#include <vector>

namespace lumora::puzzle {

namespace {
constexpr size_t kChunk = 32 * 1024;

// What ended threads leave behind; the next thread that runs out takes it over. Never destroyed: blocks may be freed
// after main has returned.
struct Estate {
  std::mutex mutex;
  std::array<std::vector<void*>, 33> lists;  // heads of chains
  std::vector<void*> chunks;                 // keeps them reachable
};
Estate& TheEstate() {
  static auto* estate = new Estate;
  return *estate;
}
}  // namespace

void* SmallBlocks::Refill(size_t kind, size_t size) {
  if (kind >= kKinds || kPlain) return ::operator new(size);
  ComeBackLater();
  Estate& estate = TheEstate();
  {
    std::lock_guard lock(estate.mutex);
    if (auto& list = estate.lists[kind]; !list.empty()) {
      free[kind] = static_cast<Block*>(list.back());
      list.pop_back();
    } else {
      auto* bytes = static_cast<std::byte*>(::operator new(kChunk));
      estate.chunks.push_back(bytes);
      for (size_t at = kChunk / (kind * 16); at-- > 0;) free[kind] = new (bytes + at * kind * 16) Block{free[kind]};
    }
  }
  return std::exchange(free[kind], free[kind]->next);
}

void SmallBlocks::Release(void* memory, size_t) noexcept { ::operator delete(memory); }

void SmallBlocks::ComeBackLater() {
  struct Will {
    ~Will() {
      Estate& estate = TheEstate();
      std::lock_guard lock(estate.mutex);
      for (size_t kind = 0; kind < kKinds; ++kind) {
        if (free[kind]) estate.lists[kind].push_back(std::exchange(free[kind], nullptr));
      }
    }
  };
  static thread_local Will will;
  (void)will;
}

}  // namespace lumora::puzzle
