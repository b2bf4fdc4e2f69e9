#pragma once

#include <cstdint>
#include <string_view>

namespace lumora::puzzle {

// A sum of numbers and texts in which their order counts; the same on every machine.
class Checksum {
 public:
  constexpr Checksum() = default;
  constexpr explicit Checksum(std::string_view text) { Add(text); }
  constexpr uint64_t Value() const { return sum; }

  constexpr void Add(uint64_t number) {
    sum = (sum ^ number) * 0x9E3779B97F4A7C15u;
    sum ^= sum >> 29;
  }
  constexpr void Add(std::string_view text) {
    Add(text.size());
    const char* next = text.data();
    size_t left = text.size();
    for (; left >= 8; left -= 8, next += 8) Add(Letters(next, 8));
    if (left > 0) Add(Letters(next, left));
  }

 private:
  // Up to eight as one number, the first lowest.
  static constexpr uint64_t Letters(const char* first, size_t count) {
    uint64_t letters = 0;
#pragma GCC unroll 8
    for (size_t i = 0; i < count; ++i) letters |= uint64_t(uint8_t(first[i])) << (8 * i);
    return letters;
  }

  uint64_t sum = 0xCBF29CE484222325u;
};

}  // namespace lumora::puzzle
