#pragma once
#include <string>

#include "base/date_time.h"
#include "base/guid.h"
#include "base/random.h"

namespace lumora {

// Chance that nobody needs to repeat; each thread has a generator of its own. Ranges leave out their upper end.
struct RandomUtils {
  static int Int() { return Generator().NextInt(); }
  static int Int(int maxValue) { return Generator().NextInt(maxValue); }
  static int IntRange(int min, int max) { return Generator().NextInt(min, max); }
  static double Double() { return Generator().NextDouble(); }
  static float Float() { return static_cast<float>(Double()); }
  static double DoubleRange(double min, double max) { return (max - min) * Double() + min; }
  static bool Bool() { return Int(100) % 2 == 0; }
  static DateTime DateTimeRange(DateTime from, DateTime to);
  static std::string String(int length);  // of letters and digits

  static float FloatWithSeed(int seed) { return static_cast<float>(SeededRandom(seed).NextDouble()); }

 private:
  static SeededRandom& Generator();
};

// Unused in this game.
struct GuidUtils {
  static inline const Guid LOCKED_COFFER_UUID = *Guid::Parse("ffffffff-ffff-1fff-bf7f-7f7f7f7f7f7f");
};

}  // namespace lumora
