#pragma once
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace lumora {

namespace detail {
struct TextHash {
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
template <class Key>
struct HashOf : std::hash<Key> {};
template <>
struct HashOf<std::string> : TextHash {};

// Where the entries of a larger map stand, by the hashes of their keys.
class Places {
 public:
  static constexpr size_t None = -1;

  Places() = default;
  Places(const Places& other);
  Places(Places&& other) noexcept : table(std::exchange(other.table, nullptr)) {}
  Places& operator=(Places other) noexcept { return std::swap(table, other.table), *this; }
  ~Places() {
    if (table) Clear();
  }

  explicit operator bool() const { return table; }
  void Add(size_t hash, size_t place);
  void Remove(size_t gap);  // the later ones move up
  void Clear();
  // The place with this hash that `fits` accepts, or None.
  template <class Fits>
  size_t Find(size_t hash, const Fits& fits) const {
    return Find(hash, &fits, [](const void* fits, size_t place) { return (*static_cast<const Fits*>(fits))(place); });
  }

 private:
  size_t Find(size_t hash, const void* fits, bool (*ask)(const void* fits, size_t place)) const;

  struct Table;
  Table* table = nullptr;
};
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
  OrderedMap(const OrderedMap&) = default;
  OrderedMap(OrderedMap&&) noexcept = default;
  OrderedMap& operator=(OrderedMap other) noexcept {
    entries.swap(other.entries);
    places = std::move(other.places);
    return *this;
  }

  Value& operator[](const Key& key) {
    if (Value* value = Find(key)) return *value;
    entries.emplace_back(key, Value());
    if (places) {
      places.Add(Hash()(key), entries.size() - 1);
    } else if (entries.size() > Few) {
      for (size_t i = 0; i < entries.size(); ++i) places.Add(Hash()(entries[i].first), i);
    }
    return entries.back().second;
  }
  template <class K>
  Value* Find(const K& key) {
    if (places) {
      const size_t found = places.Find(Hash()(key), [&](size_t place) { return entries[place].first == key; });
      return found == places.None ? nullptr : &entries[found].second;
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
    if (places) places.Remove(gap);
    entries.erase(entries.begin() + gap);
    return true;
  }
  void Clear() {
    entries.clear();
    places.Clear();
  }

  size_t Size() const { return entries.size(); }
  bool Empty() const { return entries.empty(); }
  auto begin() { return entries.begin(); }
  auto end() { return entries.end(); }
  auto begin() const { return entries.begin(); }
  auto end() const { return entries.end(); }
  bool operator==(const OrderedMap& other) const { return entries == other.entries; }

 private:
  using Hash = detail::HashOf<Key>;
  static constexpr size_t Few = 16;  // so many keys are found faster by looking at each

  std::vector<Entry> entries;
  detail::Places places;  // of larger maps
};

}  // namespace lumora
