#pragma once
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace lumora {

namespace detail {
struct TextHash {
  using is_transparent = void;
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
template <class Key>
struct HashOf : std::hash<Key> {};
template <>
struct HashOf<std::string> : TextHash {};
}  // namespace detail

// A map whose entries keep the order in which their keys first came. References to values hold until the next insertion
// or removal.
template <class Key, class Value>
class OrderedMap {
 public:
  using Entry = std::pair<Key, Value>;

  OrderedMap() = default;
  OrderedMap(std::initializer_list<Entry> list) {
    for (const Entry& entry : list) (*this)[entry.first] = entry.second;
  }
  OrderedMap(const OrderedMap& other)
      : entries(other.entries), places(other.places ? std::make_unique<Places>(*other.places) : nullptr) {}
  OrderedMap(OrderedMap&&) noexcept = default;
  OrderedMap& operator=(OrderedMap other) noexcept {
    entries.swap(other.entries);
    places.swap(other.places);
    return *this;
  }

  Value& operator[](const Key& key) {
    if (Value* value = Find(key)) return *value;
    entries.emplace_back(key, Value());
    if (places) {
      places->emplace(key, entries.size() - 1);
    } else if (entries.size() > Few) {
      places = std::make_unique<Places>();
      for (size_t i = 0; i < entries.size(); ++i) places->emplace(entries[i].first, i);
    }
    return entries.back().second;
  }
  template <class K>
  Value* Find(const K& key) {
    if (places) {
      auto found = places->find(key);
      return found == places->end() ? nullptr : &entries[found->second].second;
    }
    for (Entry& entry : entries) {
      if (entry.first == key) return &entry.second;
    }
    return nullptr;
  }
  template <class K>
  const Value* Find(const K& key) const {
    return const_cast<OrderedMap*>(this)->Find(key);
  }
  template <class K>
  bool Contains(const K& key) const {
    return Find(key) != nullptr;
  }

  // Costs the length of the map: the entries after it move up.
  bool Remove(const Key& key) {
    const Value* value = Find(key);
    if (!value) return false;
    size_t gap = 0;
    while (&entries[gap].second != value) ++gap;
    if (places) {
      places->erase(key);
      for (auto& [other, place] : *places) place -= place > gap;
    }
    entries.erase(entries.begin() + gap);
    return true;
  }
  void Clear() {
    entries.clear();
    places.reset();
  }

  size_t Size() const { return entries.size(); }
  bool Empty() const { return entries.empty(); }
  auto begin() { return entries.begin(); }
  auto end() { return entries.end(); }
  auto begin() const { return entries.begin(); }
  auto end() const { return entries.end(); }
  bool operator==(const OrderedMap& other) const { return entries == other.entries; }

 private:
  using Places = std::unordered_map<Key, size_t, detail::HashOf<Key>, std::equal_to<>>;
  static constexpr size_t Few = 16;  // so many keys are found faster by looking at each

  std::vector<Entry> entries;
  std::unique_ptr<Places> places;  // of larger maps
};

}  // namespace lumora
