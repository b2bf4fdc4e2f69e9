#include "base/chance.h"

#include <atomic>
#include <mutex>
#include <optional>
#include <random>

namespace lumora {
namespace {

// What other threads draw does not depend on how far the one has come that asked for a repetition.
thread_local std::optional<std::mt19937> ownChance;
std::optional<std::mt19937> othersChance;
std::atomic<bool> chanceRepeats = false;
std::mutex chanceMutex;

}  // namespace

uint32_t Chance() {
  if (ownChance) return static_cast<uint32_t>((*ownChance)());
  if (chanceRepeats) {
    const std::lock_guard lock(chanceMutex);
    return static_cast<uint32_t>((*othersChance)());
  }
  thread_local std::random_device device;  // making one costs far more than a number
  return device();
}

void RepeatChance(uint32_t seed) {
  const std::lock_guard lock(chanceMutex);
  ownChance.emplace(seed);
  othersChance.emplace(~seed);
  chanceRepeats = true;
}

}  // namespace lumora
