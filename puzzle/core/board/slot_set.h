#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace lumora::puzzle {

// A set of cells of one board, by their index. Going through it costs next to nothing where it is empty, and takes the
// cells column by column, from the bottom up.
class SlotSet {
 public:
  void Resize(int cells) { words.assign((size_t(cells) + 63) / 64, 0); }
  void Add(int cell) { words[cell >> 6] |= Bit(cell); }
  void Remove(int cell) { words[cell >> 6] &= ~Bit(cell); }
  void Set(int cell, bool isIn) { isIn ? Add(cell) : Remove(cell); }
  bool Contains(int cell) const { return words[cell >> 6] & Bit(cell); }
  // The first cell of the set, given one before which there is none; -1 when it is empty.
  int First(int from) const {
    for (size_t i = size_t(from) >> 6; i < words.size(); ++i) {
      if (words[i]) return int(i * 64) + std::countr_zero(words[i]);
    }
    return -1;
  }

  // Calls visit for every cell that is in both sets. Visit may change the sets.
  template <class Visit>
  friend void ForEachInBoth(const SlotSet& a, const SlotSet& b, Visit&& visit) {
    for (size_t i = 0; i < a.words.size(); ++i) {
      for (uint64_t left = a.words[i] & b.words[i]; left; left &= left - 1) {
        visit(int(i * 64) + std::countr_zero(left));
      }
    }
  }
  template <class Visit>
  void ForEach(Visit&& visit) const {
    ForEachInBoth(*this, *this, visit);
  }

 private:
  static uint64_t Bit(int cell) { return uint64_t(1) << (cell & 63); }

  std::vector<uint64_t> words;
};

}  // namespace lumora::puzzle
