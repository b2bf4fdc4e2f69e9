#pragma once
#include <functional>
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

  Value& operator[](const Key& key) {
    auto [found, isNew] = places.try_emplace(key, entries.size());
    if (isNew) entries.emplace_back(key, Value());
    return entries[found->second].second;
  }
  template <class K>
  Value* Find(const K& key) {
    auto found = places.find(key);
    return found == places.end() ? nullptr : &entries[found->second].second;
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
    auto found = places.find(key);
    if (found == places.end()) return false;
    const size_t gap = found->second;
    entries.erase(entries.begin() + gap);
    places.erase(found);
    for (auto& [other, place] : places) place -= place > gap;
    return true;
  }
  void Clear() {
    entries.clear();
    places.clear();
  }

  size_t Size() const { return entries.size(); }
  bool Empty() const { return entries.empty(); }
  auto begin() { return entries.begin(); }
  auto end() { return entries.end(); }
  auto begin() const { return entries.begin(); }
  auto end() const { return entries.end(); }
  bool operator==(const OrderedMap& other) const { return entries == other.entries; }

 private:
  std::vector<Entry> entries;
  std::unordered_map<Key, size_t, detail::HashOf<Key>, std::equal_to<>> places;
};

}  // namespace lumora
