#pragma once
#include <algorithm>
#include <chrono>
#include <functional>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "base/random.h"

// What the standard library lacks for lists.
namespace lumora {

template <class T, class Sequence>
void Add(std::vector<T>& list, const Sequence& more) {
  list.insert(list.end(), std::begin(more), std::end(more));
}

// Into an ascending list. A new greatest element costs nothing; an equal one goes behind the last.
template <class T, class Less = std::less<T>>
void AddSorted(std::vector<T>& list, T item, Less less = {}) {
  const bool isLast = list.empty() || !less(item, list.back());
  list.insert(isLast ? list.end() : std::ranges::lower_bound(list, item, less), std::move(item));
}

// Empties the list, and hands each element to the action on its way out. What the action adds stays.
template <class T, class Action>
void ClearAndCleanup(std::vector<T>& list, const Action& action) {
  for (T& element : std::exchange(list, {})) action(element);
}
// For lists of pointers to what can be disposed.
template <class T, class Action>
void DisposeAndCleanup(std::vector<T>& list, const Action& action) {
  ClearAndCleanup(list, [&](T& element) {
    action(element);
    element->Dispose();
  });
}
template <class T>
void Dispose(std::vector<T>& list) {
  DisposeAndCleanup(list, [](T&) {});
}

inline SeededRandom ClockRandom() {
  return SeededRandom(static_cast<int32_t>(std::chrono::steady_clock::now().time_since_epoch().count()));
}

// Every order is equally likely. The same seed always gives the same one.
template <class T>
void Shuffle(std::vector<T>& list, SeededRandom& random) {
  for (size_t i = list.size(); i > 1; --i) std::swap(list[i - 1], list[random.NextInt(static_cast<int>(i))]);
}
template <class T>
void Shuffle(std::vector<T>& list, std::optional<int> seed = {}) {
  SeededRandom random = seed ? SeededRandom(*seed) : ClockRandom();
  Shuffle(list, random);
}
// A copy in another order.
template <class T>
std::vector<T> RandomizeOrder(std::vector<T> list, SeededRandom& random) {
  for (size_t i = 0; i + 1 < list.size(); ++i)
    std::swap(list[i], list[random.NextInt(static_cast<int>(i), static_cast<int>(list.size()))]);
  return list;
}
template <class T>
std::vector<T> RandomizeOrder(std::vector<T> list) {
  SeededRandom random = ClockRandom();
  return RandomizeOrder(std::move(list), random);
}
// Swaps every element with any other of the whole list, so some orders are likelier than others.
template <class T>
void RandomizeInPlace(std::vector<T>& list, SeededRandom& random) {
  for (T& element : list) std::swap(element, list[random.NextInt(static_cast<int>(list.size()))]);
}
template <class T>
void RandomizeInPlace(std::vector<T>& list) {
  SeededRandom random = ClockRandom();
  RandomizeInPlace(list, random);
}

// --- unused in this game

template <class T>
using ReverseComparer = std::greater<T>;

// Into a descending list.
template <class T>
void AddReverseSorted(std::vector<T>& list, T item) {
  AddSorted(list, std::move(item), ReverseComparer<T>());
}
// Exactly `length` elements. Throws std::out_of_range when they are not all there.
template <class T>
std::vector<T> RangeSubset(const std::vector<T>& list, size_t start, size_t length) {
  if (start > list.size() || length > list.size() - start) throw std::out_of_range("The range leaves the list");
  return {list.begin() + start, list.begin() + start + length};
}
// At most `size` elements; empty beyond the end.
template <class T>
std::vector<T> GetPage(const std::vector<T>& list, size_t page, size_t size) {
  const size_t first = std::min(page * size, list.size());
  return {list.begin() + first, list.begin() + std::min(first + size, list.size())};
}

}  // namespace lumora
