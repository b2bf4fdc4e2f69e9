#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

namespace lumora::puzzle {

// Memory for things that live until the next turn phase: taken in one step, given back all at once, then used again.
class Arena {
 public:
  Arena() = default;
  Arena(const Arena&) = delete;
  Arena& operator=(const Arena&) = delete;
  ~Arena() { Clear(); }

  template <class T, class... Args>
  T* New(Args&&... args) {
    static_assert(alignof(T) <= kAlign);
    T* made = new (Allocate(sizeof(T))) T{std::forward<Args>(args)...};
    if constexpr (!std::is_trivially_destructible_v<T>) {
      auto* farewell = static_cast<Farewell*>(Allocate(sizeof(Farewell)));
      *farewell = {[](void* thing) { static_cast<T*>(thing)->~T(); }, made, farewells};
      farewells = farewell;
    }
    return made;
  }

  template <class T>
  std::span<T> Copy(std::span<const T> list) {
    static_assert(std::is_trivially_destructible_v<T> && alignof(T) <= kAlign);
    auto* copy = static_cast<T*>(Allocate(list.size_bytes()));
    std::uninitialized_copy(list.begin(), list.end(), copy);
    return {copy, list.size()};
  }

  void Clear() {
    for (; farewells; farewells = farewells->before) farewells->destroy(farewells->thing);
    block = 0;
    next = end = nullptr;
    if (!blocks.empty()) Open(0);
  }

 private:
  struct Farewell {
    void (*destroy)(void*);
    void* thing;
    Farewell* before;
  };
  struct Block {
    std::unique_ptr<std::byte[]> bytes;
    size_t size;
  };
  static constexpr size_t kBlockSize = 64 * 1024;
  static constexpr size_t kAlign = 16;

  [[gnu::always_inline]] void* Allocate(size_t size) {
    size = (size + kAlign - 1) & ~(kAlign - 1);
    if (size > size_t(end - next)) return AllocateInNextBlock(size);
    return std::exchange(next, next + size);
  }

  void* AllocateInNextBlock(size_t size);

  void Open(size_t index) {
    block = index;
    next = blocks[index].bytes.get();
    end = next + blocks[index].size;
  }

  std::vector<Block> blocks;
  size_t block = 0;
  std::byte* next = nullptr;
  std::byte* end = nullptr;
  Farewell* farewells = nullptr;
};

}  // namespace lumora::puzzle
