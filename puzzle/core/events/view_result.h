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
#include "puzzle/core/support/checksum.h"

namespace lumora::puzzle {

class Match3Chip;
class Component;
struct ComponentClass;
class QuestTargetBase;

// Sums up the fields of a view result as a number, for replays, and given a text also writes them there, for logs and
// timelines.
class ResultPrinter {
 public:
  explicit ResultPrinter(std::string* text, Checksum start = {}) : text(text), sum(start) {}
  uint64_t Hash() const { return sum.Value(); }

  void Field(int64_t value) {
    sum.Add(uint64_t(value));
    if (text) Write(value);
  }
  void Field(Vec2Int position) {
    sum.Add(uint32_t(position.X));
    sum.Add(uint32_t(position.Y));
    if (text) Write(position);
  }
  void Field(double value);
  void Field(std::string_view value);
  void Field(const Match3Chip* chip);  // by its id
  void Field(const Component* component);
  void Field(std::span<Component* const> components);
  void Field(const ComponentClass* type);
  void Field(const QuestTargetBase* target);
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
  template <class... T>
  void Fields(const T&... values) {
    (Field(values), ...);
  }

 private:
  void Write(int64_t value);
  void Write(Vec2Int position);
  void Write(std::string_view word);

  std::string* text;
  Checksum sum;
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

// Prints every field of a plain struct of up to eight fields, in their order.
template <class T>
void PrintFields(const T& value, ResultPrinter& printer) {
  constexpr size_t count = FieldCount<T>();
  static_assert(count <= 8, "Give this struct fewer fields, or PrintFields more cases");
  if constexpr (count == 1) {
    const auto& [a] = value;
    printer.Fields(a);
  } else if constexpr (count == 2) {
    const auto& [a, b] = value;
    printer.Fields(a, b);
  } else if constexpr (count == 3) {
    const auto& [a, b, c] = value;
    printer.Fields(a, b, c);
  } else if constexpr (count == 4) {
    const auto& [a, b, c, d] = value;
    printer.Fields(a, b, c, d);
  } else if constexpr (count == 5) {
    const auto& [a, b, c, d, e] = value;
    printer.Fields(a, b, c, d, e);
  } else if constexpr (count == 6) {
    const auto& [a, b, c, d, e, f] = value;
    printer.Fields(a, b, c, d, e, f);
  } else if constexpr (count == 7) {
    const auto& [a, b, c, d, e, f, g] = value;
    printer.Fields(a, b, c, d, e, f, g);
  } else if constexpr (count == 8) {
    const auto& [a, b, c, d, e, f, g, h] = value;
    printer.Fields(a, b, c, d, e, f, g, h);
  }
}

template <class T>
inline char resultMark;  // only its address counts

constexpr std::string_view WithoutScope(std::string_view cppName) { return cppName.substr(cppName.rfind(':') + 1); }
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
//
// A struct with a line of its own in logs has `std::string ToString(const ViewResult& timed) const`.
struct ViewResult {
  struct Type {
    const void* mark;
    std::string_view name;
    void (*print)(const ViewResult&, ResultPrinter&);
    uint64_t (*hash)(const ViewResult&);
    std::string (*ownText)(const ViewResult&);  // null for most
  };

  // Tells the types apart. Who merely asks for one thus compiles nothing of its printing.
  template <class T>
  static constexpr const void* MarkOf() {
    return &detail::resultMark<T>;
  }

  const Type* type;
  int32_t StartTimestamp;  // milliseconds since the phase began
  int32_t Duration;

  float StartTimestampInSeconds() const { return float(StartTimestamp) / 1000; }
  float DurationInSeconds() const { return float(Duration) / 1000; }

  template <class T>
  const T* As() const;
  std::string_view Name() const { return type->name; }
  std::string ToString() const { return type->ownText ? type->ownText(*this) : NameAndTimes(); }  // for logs
  std::string NameAndTimes() const;
  std::string Details() const;  // the same with all its fields
  uint64_t Hash() const { return type->hash(*this); }
};

template <class T>
struct ViewResultOf : ViewResult {
  T value;

  static constexpr std::string_view kName = detail::WithoutScope(lumora::detail::CompilerName<T>());
  static void Print(const ViewResult& result, ResultPrinter& printer) {
    detail::PrintFields(static_cast<const ViewResultOf&>(result).value, printer);
  }
  [[gnu::flatten]] static uint64_t Sum(
      const ViewResult& result) {  // in one piece, in which nothing is left of the text
    constexpr Checksum ofName(kName);
    ResultPrinter printer(nullptr, ofName);
    printer.Field(int64_t(result.StartTimestamp) << 32 | uint32_t(result.Duration));
    Print(result, printer);
    return printer.Hash();
  }
  static constexpr decltype(Type::ownText) OwnText() {
    if constexpr (requires { &T::ToString; }) {
      return [](const ViewResult& result) { return static_cast<const ViewResultOf&>(result).value.ToString(result); };
    } else {
      return nullptr;
    }
  }
  static constexpr Type kType = {MarkOf<T>(), kName, &Print, &Sum, OwnText()};
};

template <class T>
const T* ViewResult::As() const {
  return type->mark == MarkOf<T>() ? &static_cast<const ViewResultOf<T>*>(this)->value : nullptr;
}

}  // namespace lumora::puzzle
