/*
 * Draws repeatable numbers from a table of 55 integers, scales them into ranges, and hashes text
 * into seeds. SetSeed fills the table and resets two indices; each Sample moves both and
 * overwrites one slot, so a result depends on how many draws came before it.
 */
#include "base/random.h"

#include <cmath>
#include <stdexcept>

#include "base/text.h"

namespace lumora {

// Knuth's subtractive generator. Differences may wrap while it is being seeded, hence the unsigned arithmetic.
void SeededRandom::SetSeed(int32_t seed) {
  constexpr int32_t kStart = 161803398;
  auto subtract = [](int32_t a, int32_t b) {
    int32_t result = int32_t(uint32_t(a) - uint32_t(b));
    return result < 0 ? int32_t(uint32_t(result) + INT32_MAX) : result;
  };
  // The negative of INT32_MIN does not fit, so that seed shares the numbers of INT32_MAX. The sign
  // is lost: 5 and -5 give the same sequence.
  int32_t magnitude = seed == INT32_MIN ? INT32_MAX : seed < 0 ? -seed : seed;
  int32_t previous = kStart - magnitude;
  int32_t current = 1;
  seeds = {};
  seeds[55] = previous;
  for (int i = 1; i < 55; ++i) {
    // 21 and 55 share no factor, so the steps 21, 42, 8 ... reach each slot from 1 to 54 once.
    // Slot 0 stays unused.
    int index = 21 * i % 55;
    seeds[index] = current;
    current = subtract(previous, current);
    previous = seeds[index];
  }
  for (int round = 0; round < 4; ++round) {
    for (int i = 1; i < 56; ++i) seeds[i] = subtract(seeds[i], seeds[1 + (i + 30) % 55]);
  }
  next = 0;
  // Sample moves the indices before reading, so the first draw takes slots 1 and 22.
  nextBehind = 21;
}

int32_t SeededRandom::Sample() {
  if (++next == 56) next = 1;
  if (++nextBehind == 56) nextBehind = 1;
  int32_t result = int32_t(uint32_t(seeds[next]) - uint32_t(seeds[nextBehind]));
  // Keeps the result below INT32_MAX, without which NextDouble could return 1.
  if (result == INT32_MAX) --result;
  if (result < 0) result = int32_t(uint32_t(result) + INT32_MAX);
  return seeds[next] = result;
}

int32_t SeededRandom::NextInt(int32_t max) {
  if (max < 0) throw std::invalid_argument("max must not be negative");
  return int32_t(NextDouble() * max);
}

int32_t SeededRandom::NextInt(int32_t min, int32_t max) {
  if (min > max) throw std::invalid_argument("min must not be above max");
  int64_t range = int64_t(max) - min;
  if (range <= INT32_MAX) return int32_t(NextDouble() * double(range)) + min;
  // A wide range costs two draws, one for the size and one for the sign. The sum below then runs
  // from 0 to 4294967292, so the share stays under 1.
  int32_t sample = Sample();
  if (Sample() % 2 == 0) sample = -sample;
  double share = (sample + 2147483646.0) / 4294967293.0;
  return int32_t(int64_t(share * double(range)) + min);
}

float SeededRandom::NextFloat(float min, float max) {
  const float drawn = (max - min) * float(NextDouble()) + min;
  return drawn < max || max <= min ? drawn : std::nextafter(max, min);  // the last of the draws are rounded up
}

uint64_t SeededRandom::Fingerprint() const {
  uint64_t hash = uint64_t(next) + 1;
  for (int32_t seed : seeds) hash = (hash ^ uint32_t(seed)) * 0x9E3779B97F4A7C15u;
  return hash ^ hash >> 32;
}

int SeedTextHash(std::string_view text) {
  // Two sums take the UTF-16 units in turn; a zero ends the text.
  uint32_t sums[2] = {5381, 5381};
  int turn = 0;
  const auto take = [&](uint32_t unit) {
    sums[turn] = (sums[turn] * 33) ^ unit;
    turn = 1 - turn;
  };
  for (size_t position = 0; position < text.size();) {
    const char32_t letter = NextLetter(text, position);
    if (letter == 0) break;
    if (letter < 0x10000) {
      take(letter);
    } else {
      // Units of a surrogate pair: U+1F600 gives 0xD83D, then 0xDE00.
      take(0xD800 + ((letter - 0x10000) >> 10));
      take(0xDC00 + ((letter - 0x10000) & 0x3FF));
    }
  }
  return static_cast<int>(sums[0] + sums[1] * 1566083941u);
}

}  // namespace lumora
