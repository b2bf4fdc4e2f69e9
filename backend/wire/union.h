#pragma once

#include <concepts>
#include <cstddef>
#include <utility>

#include "backend/wire/type.h"

namespace lumora::backend::wire {

// Holds the value of one branch, or nothing yet.
class Union {
 public:
  Union() = default;
  Union(const Union& other)
      : branch(other.branch), value(branch ? Clone(*branch->type, *branch->life, other.value) : nullptr) {}
  Union(Union&& other) noexcept
      : branch(std::exchange(other.branch, nullptr)), value(std::exchange(other.value, nullptr)) {}
  Union& operator=(Union other) noexcept {
    std::swap(branch, other.branch);
    std::swap(value, other.value);
    return *this;
  }
  ~Union() {
    if (branch) branch->life->free(value);
  }

  explicit operator bool() const { return branch; }

  // For the codec: the branch's table and its value; a new empty value for a branch.
  const Branch* GetBranch() const { return branch; }
  const void* Raw() const { return value; }
  void* Reset(const Branch& to);

 protected:
  Union(const Branch& branch, void* value) : branch(&branch), value(value) {}
  [[noreturn]] static void FailUnset(const UnionType& type);

  const Branch* branch = nullptr;
  void* value = nullptr;
};

// The branch classes of a union, in order. Each is nothing but its member Value, which is what a union keeps.
template <class... B>
struct Branches {
  template <class T>
  static constexpr bool has = (std::same_as<B, T> || ...);
  template <class T>
  static constexpr size_t IndexOf() {
    size_t index = 0;
    (void)((std::same_as<B, T> || (++index, false)) || ...);
    return index;
  }

  template <class V>
  static decltype(auto) Visit(size_t index, const void* value, V&& visitor) {
    return Next<V, B...>(index, value, visitor);
  }

 private:
  template <class V, class First, class... Rest>
  static decltype(auto) Next(size_t index, const void* value, V& visitor) {
    if constexpr (sizeof...(Rest) > 0) {
      if (index > 0) return Next<V, Rest...>(index - 1, value, visitor);
    }
    return visitor(*static_cast<const First*>(value));
  }
};

// The branches of a union are known only after its base class.
template <class B, class Union>
inline constexpr bool isBranchOf = Union::wireBranches::template has<B>;

// Base of the generated unions. Self has a type wireBranches.
template <class Self>
class UnionOf : public Union {
 public:
  UnionOf() = default;
  template <class B>
  requires(isBranchOf<B, Self>) UnionOf(B branch)
      : Union(Self::wireType.branches[Self::wireBranches::template IndexOf<B>()], new auto(std::move(branch.Value))) {}

  // Calls the visitor with the branch, as in value.Visit(Overloaded{[](const Node::gr& group) {...}, ...}).
  template <class V>
  decltype(auto) Visit(V&& visitor) const {
    if (!branch) FailUnset(Self::wireType);
    return Self::wireBranches::Visit(branch - Self::wireType.branches, value, visitor);
  }

  // The branch, if it is this one.
  template <class B>
  const B* As() const {
    const Branch* own = &Self::wireType.branches[Self::wireBranches::template IndexOf<B>()];
    return branch == own ? static_cast<const B*>(value) : nullptr;
  }
  template <class B>
  B* As() {
    return const_cast<B*>(std::as_const(*this).template As<B>());
  }
};

}  // namespace lumora::backend::wire
