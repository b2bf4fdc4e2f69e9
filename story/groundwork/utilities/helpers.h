#pragma once
#include <algorithm>
#include <bit>
#include <filesystem>
#include <optional>
#include <ranges>
#include <string>
#include <vector>

#include "base/random.h"
#include "engine/objects/object.h"

// Small things for the story's tools, as far as neither the language nor the engine has them.
// Unused in this game, but for the time.
namespace lumora {

// A value that tells of its changes. "None" is never equal to anything.
template <class T>
class ActiveModel {
 public:
  explicit ActiveModel(std::optional<T> first = {}) : value(std::move(first)) {}

  const std::optional<T>& Value() const { return value; }
  void SetValue(std::optional<T> next) {
    if (value && value == next) return;
    value = std::move(next);
    UpdateEvent.Fire(value);
  }
  Event<const std::optional<T>&> UpdateEvent;

 private:
  std::optional<T> value;
};

namespace DictionaryExtensions {
// A view, which throws as it comes to a key that the map lacks.
auto GetValues(const auto& map, const auto& keys) {
  return keys | std::views::transform([&map](const auto& key) { return map.at(key); });
}
}  // namespace DictionaryExtensions

namespace CollectionExtensions {
template <class T>
std::vector<T> SafeGetRange(const std::vector<T>& all, size_t index, size_t count) {
  index = std::min(index, all.size());
  return {all.begin() + index, all.begin() + index + std::min(count, all.size() - index)};
}
std::string GetAsSingleString(const std::vector<std::string>& all, std::string_view separator);  // "[2]: (a,b,)"
template <class T>
const T* GetRandom(const std::vector<T>& all, SeededRandom& random) {  // null of none
  return all.empty() ? nullptr : &all[random.NextInt(static_cast<int>(all.size()))];
}
}  // namespace CollectionExtensions

namespace ListUtils {
template <class T>
void Shuffle(std::vector<T>& list, int seed) {  // the same seed gives the same order anywhere
  SeededRandom random(seed);
  for (int i = 0, count = static_cast<int>(list.size()); i < count; ++i)
    std::swap(list[i], list[random.NextInt(i, count)]);
}
}  // namespace ListUtils

namespace DelegateExtentions {
template <class Result, class... Parameters, class... Arguments>
Result SafeInvoke(const std::function<Result(Parameters...)>& function, Arguments&&... arguments) {
  return function ? function(std::forward<Arguments>(arguments)...) : Result();
}
}  // namespace DelegateExtentions

namespace PathExtensions {
std::string AssetPathToResourcePath(std::string_view assetPath);  // "Assets/Resources/Configs/X.asset": "Configs/X"
}

namespace Utils::TimeUtils {
inline constexpr int MinTimeUtcValue = 0, MaxTimeUtcValue = INT32_MAX;
int CurrentTimeSec();  // since 1970, by the device's clock
inline int SecondsElapsed(int t1, int t2 = CurrentTimeSec()) { return std::abs(t1 - t2); }
}  // namespace Utils::TimeUtils

// --- scene objects

namespace SceneObjectExtensions {
template <class T>
T* FindComponentInHierarchy(const Object& object, int deepUp) {  // its own, or that of so many parents
  T* const own = object.Get<T>();
  return own || deepUp <= 0 || !object.Parent() ? own : FindComponentInHierarchy<T>(*object.Parent(), deepUp - 1);
}
}  // namespace SceneObjectExtensions

namespace SceneObjectUtils {
Component& CreateUndestroyableObject(World& world, const ClassInfo& component);  // on a new object of its name
}

namespace TransformExtensions {
inline void SynchronizePosition(Object& slave, const Object& master) { slave.SetPosition(master.Position()); }
inline void SynchronizeRotation(Object& slave, const Object& master) { slave.SetRotation(master.Rotation()); }
void Synchronize(Object& slave, const Object& master);
void Reparent(Object& slave, Object& master);  // it stays where it is in the world
}  // namespace TransformExtensions

namespace LayerMaskUtils {
inline int GetLayerNumber(unsigned layerMask) { return static_cast<int>(std::bit_width(layerMask)) - 1; }
void SetLayerMask(Object& object, const std::string& layer);  // of its colliders, and all below it
}  // namespace LayerMaskUtils

struct TestSortingExecutor final : Component {};

}  // namespace lumora
