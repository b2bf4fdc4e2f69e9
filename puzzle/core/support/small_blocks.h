#pragma once

#include <cstddef>
#include <new>

namespace lumora::puzzle {

// Memory for the many small things a level makes and drops all the time. Freed blocks go to the thread that freed them
// and are handed out again from there, so neither takes a lock. Sanitizers see ordinary allocations.
class SmallBlocks {
 public:
  static void* Take(size_t size) {
    size_t kind = (size + 15) / 16;
    if (kind >= kKinds || !free[kind]) return Refill(kind, size);
    Block* block = free[kind];
    free[kind] = block->next;
    return block;
  }
  static void Give(void* memory, size_t size) noexcept {
    size_t kind = (size + 15) / 16;
    if (kind >= kKinds || kPlain) return Release(memory, size);
    free[kind] = new (memory) Block{free[kind]};
  }

 private:
  struct Block {
    Block* next;
  };
  static constexpr size_t kKinds = 33;  // up to 512 bytes
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
  static constexpr bool kPlain = true;
#else
  static constexpr bool kPlain = false;
#endif

  static void* Refill(size_t kind, size_t size);
  static void Release(void* memory, size_t size) noexcept;
  static void ComeBackLater();

  static inline constinit thread_local Block* free[kKinds] = {};
};

// Base of classes whose objects live in small blocks.
struct InSmallBlocks {
  static void* operator new(size_t size) { return SmallBlocks::Take(size); }
  static void* operator new(size_t, void* place) noexcept { return place; }
  static void operator delete(void* memory, size_t size) noexcept { SmallBlocks::Give(memory, size); }
};

}  // namespace lumora::puzzle
