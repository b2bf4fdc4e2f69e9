// The values that generated records are made of, beside numbers, std::vector, OrderedMap, DateTime, TimeSpan and Guid.
#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <variant>

namespace lumora::backend {

// Something that was read does not fit its type, or a value cannot be written.
struct WireError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

namespace wire {

// A string that can also be unset, which is not the same as empty: JSON tells them apart as null and "".
// Records consist of texts, so what the compiler would put into each of their constructors stands in values.cpp.
class Text : public std::string {
 public:
  Text();
  Text(std::nullptr_t) : Text() {}
  Text(const char* text);
  Text(std::string text);
  Text(std::string_view text);
  Text(const Text& other);
  Text(Text&& other) noexcept;
  Text& operator=(const Text& other);
  Text& operator=(Text&& other) noexcept;
  ~Text();

  void Set(std::string_view text);

  explicit operator bool() const { return isSet || !empty(); }

 private:
  bool isSet = false;
};

// A day of the calendar, without time or zone.
struct Date {
  int16_t year = 1;
  uint8_t month = 1, day = 1;
  auto operator<=>(const Date&) const = default;
};

// An std::optional for a record that may hold another of its own kind.
template <class T>
class Recursive {
 public:
  Recursive() = default;
  Recursive(std::nullopt_t) {}
  Recursive(T other) : value(std::make_unique<T>(std::move(other))) {}
  Recursive(const Recursive& other) : value(other ? std::make_unique<T>(*other) : nullptr) {}
  Recursive(Recursive&&) noexcept = default;
  Recursive& operator=(Recursive other) noexcept {
    value.swap(other.value);
    return *this;
  }

  explicit operator bool() const { return value != nullptr; }
  bool has_value() const { return value != nullptr; }
  T& operator*() const { return *value; }
  T* operator->() const { return value.get(); }
  T& emplace() { return *(value = std::make_unique<T>()); }
  void reset() { value.reset(); }

 private:
  std::unique_ptr<T> value;
};

// Stands for bool in lists: std::vector<bool> has no elements to point at.
struct Bool {
  bool value = false;
  Bool(bool value = false) : value(value) {}
  operator bool() const { return value; }
};

}  // namespace wire

// The answer of a method that answers nothing.
struct Void {
  auto operator<=>(const Void&) const = default;
};

// The answer of a method that can fail: a failure on the left or a success on the right.
template <class L, class A>
class Either {
 public:
  Either() = default;
  Either(L failure) : value(std::in_place_index<0>, std::move(failure)) {}
  Either(A success) : value(std::in_place_index<1>, std::move(success)) {}
  // For sides of one type, where the value alone does not tell.
  static Either Left(L failure) { return Either(std::in_place_index<0>, std::move(failure)); }
  static Either Right(A success) { return Either(std::in_place_index<1>, std::move(success)); }

  bool IsLeft() const { return value.index() == 0; }
  bool IsRight() const { return value.index() == 1; }

  const L& GetLeft() const {
    if (!IsLeft()) throw std::logic_error("Either is not in the Left state.");
    return std::get<0>(value);
  }
  const A& GetRight() const {
    if (!IsRight()) throw std::logic_error("Either is not in the Right state.");
    return std::get<1>(value);
  }
  L GetOrElse(L other) const { return IsLeft() ? std::get<0>(value) : std::move(other); }
  A GetOrElse(A other) const { return IsRight() ? std::get<1>(value) : std::move(other); }

  // Calls one of the two and gives what it returns.
  template <class R, class F>
  decltype(auto) Fold(R&& whenRight, F&& whenLeft) const {
    return IsRight() ? whenRight(std::get<1>(value)) : whenLeft(std::get<0>(value));
  }
  template <class R, class F>
  void Match(R&& whenRight, F&& whenLeft) const {
    IsRight() ? (void)whenRight(std::get<1>(value)) : (void)whenLeft(std::get<0>(value));
  }
  template <class F, class B = std::invoke_result_t<F, const A&>>
  Either<L, B> Map(F&& change) const {
    return IsRight() ? Either<L, B>::Right(change(std::get<1>(value))) : Either<L, B>::Left(std::get<0>(value));
  }
  template <class F, class G, class B = std::invoke_result_t<F, const A&>, class V = std::invoke_result_t<G, const L&>>
  Either<V, B> BiMap(F&& changeRight, G&& changeLeft) const {
    return IsRight() ? Either<V, B>::Right(changeRight(std::get<1>(value)))
                     : Either<V, B>::Left(changeLeft(std::get<0>(value)));
  }
  Either<A, L> Swap() const {
    return IsRight() ? Either<A, L>::Left(std::get<1>(value)) : Either<A, L>::Right(std::get<0>(value));
  }
  template <class P>
  Either FilterOrElse(P&& accepts, L zero) const {
    return IsLeft() || accepts(std::get<1>(value)) ? *this : Left(std::move(zero));
  }

  // For the codec: makes an empty value on one side.
  void* Reset(bool right) {
    if (right) return &value.template emplace<1>();
    return &value.template emplace<0>();
  }
  const void* Raw() const { return IsRight() ? static_cast<const void*>(&std::get<1>(value)) : &std::get<0>(value); }

 private:
  template <size_t I, class T>
  Either(std::in_place_index_t<I> side, T side_value) : value(side, std::move(side_value)) {}

  std::variant<L, A> value;
};

}  // namespace lumora::backend
