#pragma once
#include <cstdint>
#include <optional>

#include "framework/contracts/services.h"

namespace lumora::yatzy {

// The same numbers for the same seed. Cheap, for a plan takes half a million of them.
class PlanRandom {
 public:
  explicit PlanRandom(int seed) : state(static_cast<uint64_t>(seed)) {}

  int NextInt(int min, int max) {  // below max
    return min + static_cast<int>((Next() >> 32) * static_cast<uint64_t>(max - min) >> 32);
  }
  double NextDouble() { return static_cast<double>(Next() >> 11) * 0x1p-53; }  // below 1
  bool Coin() { return Next() >> 63; }
  int Face() { return NextInt(1, 7); }

 private:
  uint64_t Next() {  // SplitMix64
    uint64_t mixed = state += 0x9e3779b97f4a7c15;
    mixed = (mixed ^ (mixed >> 30)) * 0xbf58476d1ce4e5b9;
    mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111eb;
    return mixed ^ (mixed >> 31);
  }

  uint64_t state;
};

// Dice that fall the same way each time: the seeds of single calls do not matter. Unused in this game.
class YatzyRandom : public IRandomManager {
 public:
  explicit YatzyRandom(int seed) : random(seed) {}
  int NextInt(int min, int max, std::optional<int>) override { return random.NextInt(min, max); }
  double Next(double min, double max, std::optional<int>) override { return min + (max - min) * random.NextDouble(); }

 private:
  PlanRandom random;
};

}  // namespace lumora::yatzy
