#pragma once
#include <algorithm>
#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "base/interface.h"
#include "base/text.h"

// Keeps objects that were built once: popups, screens, pooled views.
namespace lumora {

template <class Key, class Value>
struct ICacheManager : Interface {
  virtual Value Get(const Key& key) = 0;  // an empty value when there is none
  virtual void Set(const Key& key, Value value) = 0;
  virtual bool IsKeyInCache(const Key& key) = 0;
  virtual bool IsValueInCache(const Value& value) = 0;
  virtual void RemoveKey(const Key& key) = 0;
  virtual void RemoveValue(const Value& value) = 0;
  virtual void Clear() = 0;
};

namespace detail {
// Things that can be compared (popups, by their ids) match when they compare as equal.
template <class Value>
bool IsSame(const Value& a, const Value& b) {
  if constexpr (requires { a->CompareTo(&*b); }) {
    return a && b ? a->CompareTo(&*b) == 0 : a == b;
  } else {
    return a == b;
  }
}
struct IgnoreCase {
  bool operator()(const std::string& a, const std::string& b) const { return EqualsIgnoreCase(a, b); }
};
}  // namespace detail

// One value for each key: the first one set stays until it is removed. Small enough to be searched from the front.
template <class Key, class Value, class SameKey = std::equal_to<Key>>
class CacheManager : public ICacheManager<Key, Value> {
 public:
  Value Get(const Key& key) override {
    const auto found = Find(key);
    return found == cache.end() ? Value() : found->value;
  }
  void Set(const Key& key, Value value) override {
    if (!IsKeyInCache(key)) cache.push_back({key, std::move(value)});
  }
  bool IsKeyInCache(const Key& key) override { return Find(key) != cache.end(); }
  bool IsValueInCache(const Value& value) override { return FindValue(value) != cache.end(); }
  void RemoveKey(const Key& key) override {
    if (const auto found = Find(key); found != cache.end()) cache.erase(found);
  }
  void RemoveValue(const Value& value) override {
    if (const auto found = FindValue(value); found != cache.end()) cache.erase(found);
  }
  void Clear() override { cache.clear(); }
  std::vector<Value> GetAllValues() const {  // unused in this game
    std::vector<Value> values;
    for (const Entry& entry : cache) values.push_back(entry.value);
    return values;
  }

 private:
  struct Entry {
    Key key;
    Value value;
  };
  auto Find(const Key& key) {
    return std::ranges::find_if(cache, [&](const Entry& entry) { return SameKey()(entry.key, key); });
  }
  auto FindValue(const Value& value) {
    return std::ranges::find_if(cache, [&](const Entry& entry) { return detail::IsSame(entry.value, value); });
  }
  std::vector<Entry> cache;
};
template <class Value>
using InvariantStringCacheManager = CacheManager<std::string, Value, detail::IgnoreCase>;

// Several values for each key, of which the first one answers.
template <class Key, class Value>
class DuplicatedKeysCache : public ICacheManager<Key, Value> {
 public:
  size_t Count() const { return cache.size(); }  // of keys, those without values included

  Value Get(const Key& key) override {
    const Entry* entry = Find(key);
    return entry && !entry->values.empty() ? entry->values.front() : Value();
  }
  void Set(const Key& key, Value value) override {
    Entry* entry = Find(key);
    if (!entry) entry = &cache.emplace_back(Entry{key, {}});
    entry->values.push_back(std::move(value));
  }
  bool IsKeyInCache(const Key& key) override {
    const Entry* entry = Find(key);
    return entry && !entry->values.empty();
  }
  bool IsValueInCache(const Value& value) override {
    return std::ranges::any_of(cache, [&](const Entry& entry) { return std::ranges::any_of(entry.values, Is(value)); });
  }
  void RemoveKey(const Key& key) override {
    std::erase_if(cache, [&](const Entry& entry) { return entry.key == key; });
  }
  void RemoveValue(const Value& value) override {
    for (Entry& entry : cache) std::erase_if(entry.values, Is(value));
  }
  void Clear() override { cache.clear(); }

 private:
  struct Entry {
    Key key;
    std::vector<Value> values;
  };
  Entry* Find(const Key& key) {
    const auto found = std::ranges::find_if(cache, [&](const Entry& entry) { return entry.key == key; });
    return found == cache.end() ? nullptr : &*found;
  }
  static auto Is(const Value& value) {
    return [&value](const Value& other) { return detail::IsSame(other, value); };
  }
  std::vector<Entry> cache;
};

}  // namespace lumora
