#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <utility>

namespace lumora::puzzle {

// The one source of chance of a level: the same seed gives the same numbers on every machine, so a level, a seed and
// the player's actions always give the same game. Designers rely on it, so neither the generator nor the order in
// which the rules draw from it may ever change.
class Match3Random {
 public:
  Match3Random() : Match3Random(0) {}
  explicit Match3Random(int32_t seed) { SetSeed(seed); }
  void SetSeed(int32_t seed);

  int32_t NextInt() { return Sample(); }
  int32_t NextInt(int32_t max);               // 0 <= result < max
  int32_t NextInt(int32_t min, int32_t max);  // min <= result < max, or min when both are equal
  float NextFloat(float max) { return float(NextDouble()) * max; }
  float NextFloat(float min, float max) { return (max - min) * float(NextDouble()) + min; }
  bool NextBool() { return NextInt(2) == 1; }

  // A number that tells two states of the generator apart, for replays and tests.
  uint64_t Fingerprint() const;

 private:
  int32_t Sample();
  double NextDouble() { return Sample() * (1.0 / INT32_MAX); }

  std::array<int32_t, 56> seeds{};
  int next = 0;
  int nextBehind = 0;
};

// Shuffles the whole list.
template <class T>
void RandomizeOrder(std::span<T> list, Match3Random& random) {
  for (int i = int(list.size()) - 1; i > 0; --i) std::swap(list[i], list[random.NextInt(0, i + 1)]);
}

// Shuffles the elements from first to last, both included; a range of one or two elements stays as it is.
template <class T>
void RandomizeOrderByRange(std::span<T> list, Match3Random& random, int first, int last) {
  if (last - first <= 1) return;
  for (; first < last; --last) std::swap(list[last], list[random.NextInt(first, last + 1)]);
}

template <class T>
T& RandomElement(std::span<T> list, Match3Random& random) {
  return list[random.NextInt(0, int(list.size()))];
}

}  // namespace lumora::puzzle
