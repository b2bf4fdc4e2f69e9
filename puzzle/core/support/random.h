#pragma once
#include <span>
#include <utility>

#include "base/random.h"

namespace lumora::puzzle {

// The one source of chance of a level: a level, a seed and the player's actions always give the same game. Designers
// rely on it, so neither the generator nor the order in which the rules draw from it may ever change.
class Match3Random : public SeededRandom {
 public:
  using SeededRandom::SeededRandom;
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
