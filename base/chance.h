#pragma once
#include <cstdint>

namespace lumora {

// The numbers that nobody can foresee: ids are made of them, and the seeds of all generators that are given none. From
// any thread.
uint32_t Chance();

// For tests: the same numbers come each time from now on.
void RepeatChance(uint32_t seed);

}  // namespace lumora
