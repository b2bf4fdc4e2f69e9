// The values that generated records are made of, beside numbers, std::vector, OrderedMap, DateTime, TimeSpan and Guid.
#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <memory>
#include <new>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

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
  Text() noexcept;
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

[[noreturn]] void FailSide(const char* side);

}  // namespace wire

// The answer of a method that answers nothing.
struct Void {
  auto operator<=>(const Void&) const = default;
};

// The answer of a method that can fail: a failure on the left or a success on the right.
// Not a std::variant: there are hundreds of these, and variants are slow to compile.
template <class L, class A>
class Either {
 public:
  Either() : left() {}
  Either(L failure) : left(std::move(failure)) {}
  Either(A success) : right(std::move(success)), isRight(true) {}
  Either(const Either& other) : isRight(other.isRight) {
    if (isRight) {
      new (&right) A(other.right);
    } else {
      new (&left) L(other.left);
    }
  }
  Either(Either&& other) noexcept { Take(other); }
  Either& operator=(Either other) noexcept {
    Destroy();
    Take(other);
    return *this;
  }
  ~Either() { Destroy(); }

  // For sides of one type, where the value alone does not tell.
  static Either Left(L failure) { return Either(std::in_place_index<0>, std::move(failure)); }
  static Either Right(A success) { return Either(std::in_place_index<1>, std::move(success)); }

  bool IsLeft() const { return !isRight; }
  bool IsRight() const { return isRight; }

  const L& GetLeft() const {
    if (!IsLeft()) wire::FailSide("Left");
    return left;
  }
  const A& GetRight() const {
    if (!IsRight()) wire::FailSide("Right");
    return right;
  }
  L GetOrElse(L other) const { return IsLeft() ? left : std::move(other); }
  A GetOrElse(A other) const { return IsRight() ? right : std::move(other); }

  // Calls one of the two and gives what it returns.
  template <class R, class F>
  decltype(auto) Fold(R&& whenRight, F&& whenLeft) const {
    return IsRight() ? whenRight(right) : whenLeft(left);
  }
  template <class R, class F>
  void Match(R&& whenRight, F&& whenLeft) const {
    if (IsRight()) {
      whenRight(right);
    } else {
      whenLeft(left);
    }
  }
  template <class F, class B = std::invoke_result_t<F, const A&>>
  Either<L, B> Map(F&& change) const {
    return IsRight() ? Either<L, B>::Right(change(right)) : Either<L, B>::Left(left);
  }
  template <class F, class G, class B = std::invoke_result_t<F, const A&>, class V = std::invoke_result_t<G, const L&>>
  Either<V, B> BiMap(F&& changeRight, G&& changeLeft) const {
    return IsRight() ? Either<V, B>::Right(changeRight(right)) : Either<V, B>::Left(changeLeft(left));
  }
  Either<A, L> Swap() const { return IsRight() ? Either<A, L>::Left(right) : Either<A, L>::Right(left); }
  template <class P>
  Either FilterOrElse(P&& accepts, L zero) const {
    return IsLeft() || accepts(right) ? *this : Left(std::move(zero));
  }

  // For the codec: makes an empty value on one side.
  void* Reset(bool toRight) noexcept {
    Destroy();
    isRight = toRight;
    return isRight ? static_cast<void*>(new (&right) A()) : new (&left) L();
  }
  const void* Raw() const { return &left; }  // both sides begin there

 private:
  Either(std::in_place_index_t<0>, L&& failure) : left(std::move(failure)) {}
  Either(std::in_place_index_t<1>, A&& success) : right(std::move(success)), isRight(true) {}

  void Take(Either& other) noexcept {
    isRight = other.isRight;
    if (isRight) {
      new (&right) A(std::move(other.right));
    } else {
      new (&left) L(std::move(other.left));
    }
  }
  [[gnu::noinline]] void Destroy() noexcept { isRight ? right.~A() : left.~L(); }

  union {
    L left;
    A right;
  };
  bool isRight = false;
};

}  // namespace lumora::backend
