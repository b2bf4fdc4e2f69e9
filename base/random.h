#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace lumora {

// Random numbers that a seed repeats: the same seed gives the same numbers on every machine and in every version.
// Levels, replays and rewards rely on it.
class SeededRandom {
 public:
  SeededRandom() : SeededRandom(0) {}
  explicit SeededRandom(int32_t seed) { SetSeed(seed); }
  void SetSeed(int32_t seed);

  double NextDouble() { return Sample() * (1.0 / INT32_MAX); }  // 0 <= result < 1
  int32_t NextInt() { return Sample(); }
  int32_t NextInt(int32_t max);               // 0 <= result < max
  int32_t NextInt(int32_t min, int32_t max);  // min <= result < max, or min when both are equal
  float NextFloat(float max) { return NextFloat(0, max); }
  float NextFloat(float min, float max);  // min <= result < max, or min when both are equal
  bool NextBool() { return NextInt(2) == 1; }

  // A number that tells two states of the generator apart, for replays and tests.
  uint64_t Fingerprint() const;

 private:
  int32_t Sample();

  std::array<int32_t, 56> seeds{};
  int next = 0;
  int nextBehind = 0;
};

// A seed made of a text. Players' rewards and experiments depend on it: it must never change.
int SeedTextHash(std::string_view text);

}  // namespace lumora
