#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/type_name.h"
#include "puzzle/core/board/vec2int.h"

namespace lumora::puzzle {

class Match3Chip;
class Component;
struct ComponentClass;
class QuestTargetBase;

// Writes the fields of a view result as text and sums them up as a number, for logs, timelines and replays.
class ResultPrinter {
 public:
  explicit ResultPrinter(std::string* text) : text(text) {}
  uint64_t Hash() const { return hash; }

  void Field(int64_t value);
  void Field(double value);
  void Field(std::string_view value);
  void Field(const Match3Chip* chip);  // by its id
  void Field(const Component* component);
  void Field(const ComponentClass* type);
  void Field(const QuestTargetBase* target);
  void Field(Vec2Int position) {
    Mix(uint32_t(position.X)), Mix(uint32_t(position.Y));
    if (text) Separate(), *text += position.ToString();
  }
  template <class T>
  requires std::is_enum_v<T> || std::integral<T>
  void Field(T value) { Field(int64_t(value)); }
  template <class T>
  void Field(const std::shared_ptr<T>& value) {
    Field(value.get());
  }
  template <class T>
  void Field(const std::optional<T>& value) {
    value ? Field(*value) : Field(std::string_view("none"));
  }
  template <class T>
  requires(!std::convertible_to<T, std::string_view>) && requires(const T& list) {
    list.begin();
    list.size();
  }
  void Field(const T& list) {
    Field(int64_t(list.size()));
    for (const auto& item : list) Field(item);
  }

 private:
  void Mix(uint64_t value) {
    hash = (hash ^ value) * 0x9E3779B97F4A7C15u;
    hash ^= hash >> 29;
  }
  void Separate() { *text += ' '; }

  std::string* text;
  uint64_t hash = 0xCBF29CE484222325u;
};

namespace detail {
struct AnyField {
  template <class T>
  operator T() const;
};
template <class T, class... Fields>
constexpr size_t FieldCount() {
  if constexpr (requires { T{Fields{}..., AnyField{}}; }) {
    return FieldCount<T, Fields..., AnyField>();
  } else {
    return sizeof...(Fields);
  }
}

// Calls visit with every field of a plain struct of up to eight fields, in their order.
template <class T, class Visit>
void ForEachField(const T& value, Visit&& visit) {
  constexpr size_t count = FieldCount<T>();
  static_assert(count <= 8, "Give this struct fewer fields, or ForEachField more cases");
  auto all = [&](const auto&... fields) { (visit(fields), ...); };
  if constexpr (count == 1) {
    const auto& [a] = value;
    all(a);
  } else if constexpr (count == 2) {
    const auto& [a, b] = value;
    all(a, b);
  } else if constexpr (count == 3) {
    const auto& [a, b, c] = value;
    all(a, b, c);
  } else if constexpr (count == 4) {
    const auto& [a, b, c, d] = value;
    all(a, b, c, d);
  } else if constexpr (count == 5) {
    const auto& [a, b, c, d, e] = value;
    all(a, b, c, d, e);
  } else if constexpr (count == 6) {
    const auto& [a, b, c, d, e, f] = value;
    all(a, b, c, d, e, f);
  } else if constexpr (count == 7) {
    const auto& [a, b, c, d, e, f, g] = value;
    all(a, b, c, d, e, f, g);
  } else if constexpr (count == 8) {
    const auto& [a, b, c, d, e, f, g, h] = value;
    all(a, b, c, d, e, f, g, h);
  }
}
}  // namespace detail

// One visual change on the timeline of a turn phase: a piece falls, a counter changes. What changes is a plain struct
// of any name:
//
//   struct MoveResult {
//     Vec2Int FromSlot, ToSlot;
//   };
//   results.AddViewResult(MoveResult{from, to}, start, duration);  // milliseconds from now
//
// and the view takes it out again with As:
//
//   for (const ViewResult* result : results.GetViewResults())
//     if (auto* move = result->As<MoveResult>()) Animate(*move, result->StartTimestampInSeconds());
struct ViewResult {
  struct Type {
    std::string_view (*name)();
    void (*print)(const ViewResult&, ResultPrinter&);
  };

  const Type* type;
  int32_t StartTimestamp;  // milliseconds since the phase began
  int32_t Duration;

  float StartTimestampInSeconds() const { return float(StartTimestamp) / 1000; }
  float DurationInSeconds() const { return float(Duration) / 1000; }

  template <class T>
  const T* As() const;
  std::string_view Name() const { return type->name(); }
  std::string ToString() const;
  uint64_t Hash() const;
};

template <class T>
struct ViewResultOf : ViewResult {
  T value;

  static void Print(const ViewResult& result, ResultPrinter& printer) {
    detail::ForEachField(static_cast<const ViewResultOf&>(result).value,
                         [&](const auto& field) { printer.Field(field); });
  }
  static constexpr Type kType = {&ShortTypeName<T>, &Print};
};

template <class T>
const T* ViewResult::As() const {
  return type == &ViewResultOf<T>::kType ? &static_cast<const ViewResultOf<T>*>(this)->value : nullptr;
}

}  // namespace lumora::puzzle
