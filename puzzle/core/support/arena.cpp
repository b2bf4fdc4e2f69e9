#include "puzzle/core/support/arena.h"

namespace lumora::puzzle {

void* Arena::AllocateInNextBlock(size_t size) {
  size_t index = next ? block + 1 : 0;
  while (index < blocks.size() && blocks[index].size < size) ++index;
  if (index == blocks.size()) {
    size_t bytes = std::max(kBlockSize, size);
    blocks.push_back({std::make_unique_for_overwrite<std::byte[]>(bytes), bytes});
  }
  Open(index);
  return Allocate(size);
}

}  // namespace lumora::puzzle
