#include "sdk/core/util/random_utils.h"

#include "base/chance.h"

namespace lumora {

SeededRandom& RandomUtils::Generator() {
  thread_local SeededRandom random(static_cast<int32_t>(Chance() >> 1));
  return random;
}

DateTime RandomUtils::DateTimeRange(DateTime from, DateTime to) {
  return from + std::chrono::duration_cast<TimeSpan>((to - from) * Double());
}

std::string RandomUtils::String(int length) {
  constexpr std::string_view CHARS_POOL = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
  std::string text;
  while (std::ssize(text) < length) text += CHARS_POOL[Int(CHARS_POOL.size())];
  return text;
}

}  // namespace lumora
