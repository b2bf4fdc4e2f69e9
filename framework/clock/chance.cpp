#include "framework/clock/chance.h"

#include <limits>
#include <stdexcept>

#include "base/text.h"
#include "framework/utilities/lists.h"

namespace lumora {

CustomRandomManager::CustomRandomManager() : random(ClockRandom()) {}

double CustomRandomManager::Next(double from, double to, std::optional<int> seed) {
  if (from > to) throw std::out_of_range("Bigger than value to (valueFrom)");
  return (to - from) * (seed ? SeededRandom(*seed).NextDouble() : random.NextDouble()) + from;
}

int CustomRandomManager::NextInt(int min, int max, std::optional<int> seed) {
  return seed ? SeededRandom(*seed).NextInt(min, max) : random.NextInt(min, max);
}

void UserRewardSeedManager::Inject(Injector& needs) {
  needs(userInfoManager);
  needs(randomManager);
}

int UserRewardSeedManager::Generate(const std::string& base) {
  return SeedTextHash(base + userInfoManager->GetPrimaryId().Text());
}

int UserRewardSeedManager::GenerateRandom() {
  return randomManager->NextInt(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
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
      take(0xD800 + ((letter - 0x10000) >> 10));
      take(0xDC00 + ((letter - 0x10000) & 0x3FF));
    }
  }
  return static_cast<int>(sums[0] + sums[1] * 1566083941u);
}

}  // namespace lumora
