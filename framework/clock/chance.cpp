#include "framework/clock/chance.h"

#include <limits>
#include <stdexcept>

#include "base/chance.h"

namespace lumora {

CustomRandomManager::CustomRandomManager() : random(static_cast<int32_t>(Chance())) {}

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

}  // namespace lumora
